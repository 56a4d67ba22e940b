/*
 * Turns one command-line word into a name and a typed CMPI value. parseValue() splits the word,
 * finds the type in a table of names, CMPI codes and parsers, and hands the text to that parser,
 * once or for each element of a list. The number and boolean parsers answer nullopt for text that
 * doesn't fit; parseAs() makes an exception of that, while guess() goes on to the next type.
 */
#include "Values.h"

#include <charconv>
#include <optional>
#include <stdexcept>
#include <vector>

#include "CmpiCpp/CmpiArray.h"
#include "CmpiCpp/CmpiDateTime.h"
#include "CmpiCpp/CmpiStatus.h"
#include "CmpiCpp/ObjectPathParser.h"

namespace {

using namespace CmpiCpp;
using Parse = std::optional<CmpiData> (*)(std::string const&);

template <typename Number>
std::optional<CmpiData> number(std::string const& text) {
    Number value{};
    auto const [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // from_chars stops at the first character that doesn't fit, so the check of the end refuses
    // "12x". A 300 for a uint8 comes back as an error, as does a minus sign for an unsigned type.
    if (error != std::errc() || end != text.data() + text.size()) {
        return std::nullopt;
    }
    return value;
}

std::optional<CmpiData> boolean(std::string const& text) {
    if (text != "true" && text != "false") {
        return std::nullopt;
    }
    return text == "true";
}

struct Type {
    char const* name;
    CMPIType code;
    Parse parse;
};

constexpr Type types[] = {
    {"string", CMPI_string, [](std::string const& text) { return std::optional<CmpiData>(text); }},
    {"boolean", CMPI_boolean, boolean},
    {"uint8", CMPI_uint8, number<uint8_t>},
    {"uint16", CMPI_uint16, number<uint16_t>},
    {"uint32", CMPI_uint32, number<uint32_t>},
    {"uint64", CMPI_uint64, number<uint64_t>},
    {"sint8", CMPI_sint8, number<int8_t>},
    {"sint16", CMPI_sint16, number<int16_t>},
    {"sint32", CMPI_sint32, number<int32_t>},
    {"sint64", CMPI_sint64, number<int64_t>},
    {"datetime", CMPI_dateTime,
     [](std::string const& text) { return std::optional<CmpiData>(makeCmpiDateTime(nullptr, text)); }},
    {"reference", CMPI_ref,
     [](std::string const& text) { return std::optional<CmpiData>(parseObjectPath(text)); }},
};

CmpiData parseAs(Type const& type, std::string const& text) {
    if (auto const value = type.parse(text)) {
        return *value;
    }
    throw std::invalid_argument("\"" + text + "\" is no " + type.name);
}

CmpiData parseList(Type const& type, std::string const& text) {
    std::vector<CmpiData> values;
    // With <= an empty text still gives one element, and "1," gives "1" and an empty one, which
    // the number types refuse. After the last element begin is size() + 1, which ends the loop.
    for (size_t begin = 0; begin <= text.size();) {
        auto const end = std::min(text.find(',', begin), text.size());
        values.push_back(parseAs(type, text.substr(begin, end - begin)));
        begin = end + 1;
    }
    auto array = makeCmpiArray(nullptr, static_cast<uint32_t>(values.size()), type.code);
    for (uint32_t i = 0; i < values.size(); ++i) {
        array.setElementAt(i, values[i]);
    }
    return array;
}

CmpiData guess(std::string const& text) {
    // So "1" becomes a uint32, while "-1" and "4294967296" fit neither parser and stay texts.
    for (Parse const parse : {Parse(boolean), Parse(number<uint32_t>)}) {
        if (auto const value = parse(text)) {
            return *value;
        }
    }
    return text;
}

}  // namespace

std::pair<std::string, CmpiData> parseValue(std::string const& text) {
    // The first '=' splits, so the value may hold more of them: "A=b=c" gives the name A and the
    // text "b=c". An empty value is accepted, an empty name isn't.
    auto const equals = text.find('=');
    if (equals == std::string::npos || equals == 0) {
        throw std::invalid_argument("\"" + text + "\" isn't of the form NAME=VALUE");
    }
    auto const name = text.substr(0, equals);
    auto const value = text.substr(equals + 1);
    auto const colon = name.find(':');
    if (colon == std::string::npos) {
        return {name, guess(value)};
    }
    auto typeName = name.substr(colon + 1);
    bool const isList = typeName.ends_with("[]");
    // The brackets go before the lookup, as the table holds element types only: "uint16[]" shrinks
    // from 8 characters to "uint16".
    typeName.resize(typeName.size() - (isList ? 2 : 0));
    for (auto const& type : types) {
        if (typeName == type.name) {
            return {name.substr(0, colon), isList ? parseList(type, value) : parseAs(type, value)};
        }
    }
    throw std::invalid_argument("there is no type \"" + typeName + "\"");
}
