#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

class DmiFields;

/// A decoded structure of the SMBIOS table. The reader that built it owns it, and the bytes behind `_data`.
class DmiElement {
  public:
    /// The header view of a structure. After the table's last byte there must be two zero bytes.
    explicit DmiElement(uint8_t* raw);
    DmiElement(DmiElement const&) = default;
    virtual ~DmiElement();

    virtual void print();
    virtual void decode();
    /// Goes through the fields in the members' order; decoding and printing both rest on it.
    virtual void fields(DmiFields&) {}

    void printRawData() const;

    /// The text of a string number, made printable in the table itself.
    char const* _toString(uint8_t number) const;
    /// Takes away the spaces around a text, and nothing else.
    static void trim(std::string& text);

    uint8_t _type;
    uint8_t _length;
    uint16_t _handle;
    uint8_t* _data;
    std::string _name = "Unknown";
};

template <size_t size>
struct DmiCaption {
    char text[size];
    consteval DmiCaption(char const (&caption)[size]) {
        for (size_t i = 0; i < size; ++i) {
            text[i] = caption[i];
        }
    }
};

/// What every structure of one type has in common.
template <uint8_t type, DmiCaption caption>
class DmiStructure : public DmiElement {
  public:
    static constexpr uint8_t structureType = type;

    explicit DmiStructure(DmiElement const& header) : DmiElement(header) { _name = caption.text; }
};
