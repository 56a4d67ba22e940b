#include "ManagedResourceInterfaces/SmBios/DmiElement.h"

#include <cstdio>
#include <cstring>

#include "ManagedResourceInterfaces/SmBios/DmiFields.h"

DmiElement::DmiElement(uint8_t* raw)
    : _type(raw[0]), _length(raw[1]), _handle(static_cast<uint16_t>(raw[2] | raw[3] << 8)), _data(raw) {}

DmiElement::~DmiElement() = default;

void DmiElement::print() {
    std::printf("%s (type: %u)\n", _name.c_str(), _type);
    DmiFields page(*this, DmiFields::Pass::Print);
    page.print("Handle", "0x%04X", _handle);
    page.print("Length", "%u", _length);
    fields(page);
}

void DmiElement::decode() {
    DmiFields reader(*this, DmiFields::Pass::Read);
    fields(reader);
}

void DmiElement::printRawData() const {
    std::printf("   Raw Data: ");
    for (uint8_t i = 0; i < _length; ++i) {
        std::printf("%02X ", _data[i]);
    }
    std::printf("\n");
}

char const* DmiElement::_toString(uint8_t number) const {
    char* text = reinterpret_cast<char*>(_data + _length);
    for (; number > 1 && *text; --number) {
        text += std::strlen(text) + 1;
    }
    if (number == 0 || !*text) {
        return "Undefined";
    }
    for (char* c = text; *c; ++c) {
        if (*c < 0x20 || *c >= 0x7F) {
            *c = '.';
        }
    }
    return text;
}

void DmiElement::trim(std::string& text) {
    text.erase(text.find_last_not_of(' ') + 1);
    text.erase(0, text.find_first_not_of(' '));
}
