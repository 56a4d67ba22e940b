#include "Output.h"

#include <algorithm>

namespace {

using namespace CmpiCpp;

/// A text from the hardware must neither break the line nor steer the terminal.
std::string printable(std::string text) {
    std::replace_if(
        text.begin(), text.end(), [](unsigned char c) { return c < ' ' || c == 0x7f; }, ' ');
    return text;
}

}  // namespace

std::string valueLine(std::string const& name, CmpiData const& value) {
    return name + " = " + printable(value.str()) + "\n";
}

std::string block(std::string const& heading, CmpiInstance const& instance) {
    auto text = heading + "\n";
    for (uint32_t i = 0; i < instance.getPropertyCount(); ++i) {
        auto const [name, value] = instance.getPropertyAt(i);
        text += "    " + valueLine(name.str(), value);
    }
    return text;
}

std::string summary(CmpiInstance const& instance) {
    auto text = instance.getPath().str();
    for (uint32_t i = 0; i < instance.getPropertyCount(); ++i) {
        auto const [name, value] = instance.getPropertyAt(i);
        if ((name == "ElementName" || name == "Caption") && !value.isNull()) {
            text += "  " + printable(value.str());
            break;
        }
    }
    return text + "\n";
}
