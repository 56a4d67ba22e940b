#include "Output.h"

#include <algorithm>
#include <iostream>
#include <optional>

#include "CmpiCpp/CmpiArray.h"

namespace {

using namespace CmpiCpp;

/// A text from the hardware must neither break the line nor steer the terminal.
std::string printable(std::string text) {
    std::replace_if(
        text.begin(), text.end(), [](unsigned char c) { return c < ' ' || c == 0x7f; }, ' ');
    return text;
}

/// The property as text, unless it is absent or null; of an array, its first element.
std::optional<std::string> textOf(CmpiInstance const& instance, char const* property) {
    for (uint32_t i = 0; i < instance.getPropertyCount(); ++i) {
        auto const [name, value] = instance.getPropertyAt(i);
        if (name == property && !value.isNull()) {
            bool const hasElements = value.isArray() && value.as<CmpiArray>().getSize() > 0;
            return printable((hasElements ? value.as<CmpiArray>().getElementAt(0) : value).str());
        }
    }
    return std::nullopt;
}

std::string severityOf(CmpiInstance const& alert) {
    constexpr char const* NAMES[] = {"Unknown", "Other", "Information", "Warning",
                                     "Minor",   "Major", "Critical",    "Fatal"};
    std::string const code = textOf(alert, "PerceivedSeverity").value_or("0");
    size_t const index = std::strtoul(code.c_str(), nullptr, 10);
    return index < std::size(NAMES) ? NAMES[index] : code;
}

}  // namespace

void show(std::string const& text) {
    std::cout << text << std::flush;
}

std::string padded(std::string text, size_t width) {
    text.resize(std::max(text.size() + 1, width), ' ');
    return text;
}

std::string atTick(uint64_t tick) {
    return padded("tick " + std::to_string(tick), TICK_WIDTH);
}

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

std::string alertLine(CmpiInstance const& alert) {
    constexpr size_t CLASS_WIDTH =
        sizeof "TRV_KavrelStorageEnclosureTempIndication";  // the longest, and a blank
    auto const location = textOf(alert, "HWLogicalLocation");
    auto const trap = textOf(alert, "TrapID");
    return padded(severityOf(alert), 12) + padded(alert.getClassName().str(), CLASS_WIDTH) +
           padded("event " + textOf(alert, "EventID").value_or("?"), 11) +
           padded(trap ? "trap " + *trap : "no trap", 12) + textOf(alert, "Description").value_or("") +
           (location ? " [" + *location + "]" : "") + "\n";
}
