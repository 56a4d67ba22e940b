/*
 * Holds one CIM value as a type, an array flag and a variant. Integers are widened to 64 bits and
 * reals to double, while dates, references, instances and arrays lie behind shared pointers to
 * constant copies. The type therefore remembers the width that the variant has lost, and str and
 * toCMPI choose by it. In contrast, as() goes by the variant's content and checks the range. The
 * two comparisons at the end differ in whether the type counts.
 */
#include "CmpiCpp/CmpiData.h"

#include <charconv>
#include <cstring>
#include <type_traits>
#include <utility>

#include "CmpiCpp/CmpiArray.h"
#include "CmpiCpp/CmpiDateTime.h"
#include "CmpiCpp/CmpiInstance.h"
#include "CmpiCpp/CmpiObjectPath.h"
#include "CmpiCpp/CmpiStatus.h"
#include "CmpiCpp/Handles.h"

namespace CmpiCpp {

namespace {

// Counts steps from the 8 bit type of the same signedness, and relies on the CMPI codes of both
// families being equally far apart. A signed integer of 4 bytes is two steps past CMPI_sint8,
// which is CMPI_sint32.
template <typename Integer>
constexpr CMPIType typeOf() {
    constexpr CMPIType first = std::is_signed_v<Integer> ? CMPI_sint8 : CMPI_uint8;
    constexpr int widths = sizeof(Integer) == 1 ? 0 : sizeof(Integer) == 2 ? 1 : sizeof(Integer) == 4 ? 2 : 3;
    return first + widths * (CMPI_uint16 - CMPI_uint8);
}

template <typename Real>
std::string realText(Real value) {
    char text[64];
    // to_chars writes the shortest text that reads back as the same value and no terminator, so
    // the string is built from the two ends.
    return {text, std::to_chars(text, text + sizeof text, value).ptr};
}

}  // namespace

// Splits the array bit off the type, so that `_type` holds the element type alone, as it does for
// a value made from a CmpiArray. The variant stays at its default.
CmpiData CmpiData::null(CMPIType type) {
    CmpiData data;
    data._type = type & ~CMPI_ARRAY;
    data._isArray = (type & CMPI_ARRAY) != 0;
    return data;
}

CmpiData::CmpiData(std::string text) : _type(CMPI_string), _value(std::move(text)) {}
CmpiData::CmpiData(char const* text) : _type(CMPI_string) {
    // A null pointer gives a string value that is not set.
    if (text != nullptr)
        _value.emplace<std::string>(text);
}
CmpiData::CmpiData(bool v) : _type(CMPI_boolean), _value(v) {}
CmpiData::CmpiData(uint8_t v) : _type(CMPI_uint8), _value(uint64_t{v}) {}
CmpiData::CmpiData(uint16_t v) : _type(CMPI_uint16), _value(uint64_t{v}) {}
CmpiData::CmpiData(uint32_t v) : _type(CMPI_uint32), _value(uint64_t{v}) {}
CmpiData::CmpiData(int8_t v) : _type(CMPI_sint8), _value(int64_t{v}) {}
CmpiData::CmpiData(int16_t v) : _type(CMPI_sint16), _value(int64_t{v}) {}
CmpiData::CmpiData(int32_t v) : _type(CMPI_sint32), _value(int64_t{v}) {}
// The width of long depends on the platform, so its type is computed; with 8 bytes it is
// CMPI_uint64.
CmpiData::CmpiData(unsigned long v) : _type(typeOf<unsigned long>()), _value(uint64_t{v}) {}
CmpiData::CmpiData(unsigned long long v) : _type(CMPI_uint64), _value(uint64_t{v}) {}
CmpiData::CmpiData(long v) : _type(typeOf<long>()), _value(int64_t{v}) {}
CmpiData::CmpiData(long long v) : _type(CMPI_sint64), _value(int64_t{v}) {}
// Every float fits a double exactly, so converting back later gives the same float.
CmpiData::CmpiData(float v) : _type(CMPI_real32), _value(double{v}) {}
CmpiData::CmpiData(double v) : _type(CMPI_real64), _value(v) {}
CmpiData::CmpiData(CmpiDateTime const& v)
    : _type(CMPI_dateTime), _value(std::make_shared<CmpiDateTime const>(v)) {}
CmpiData::CmpiData(CmpiObjectPath const& v)
    : _type(CMPI_ref), _value(std::make_shared<CmpiObjectPath const>(v)) {}
CmpiData::CmpiData(CmpiInstance const& v)
    : _type(CMPI_instance), _value(std::make_shared<CmpiInstance const>(v)) {}
CmpiData::CmpiData(CmpiArray const& v)
    : _type(v.getType()), _isArray(true), _value(std::make_shared<CmpiArray const>(v)) {}

std::string CmpiData::str() const {
    // Must come first, since std::get throws when the variant doesn't hold the requested kind.
    if (isNull())
        return "null";
    if (_isArray) {
        auto const& array = *std::get<std::shared_ptr<CmpiArray const>>(_value);
        std::string text = "{";
        // Elements that are not set appear as "null", so a uint8 array of 1 and an unset element
        // reads "{1, null}".
        for (uint32_t i = 0; i < array.getSize(); ++i)
            text += (i == 0 ? "" : ", ") + array.getElementAt(i).str();
        return text + "}";
    }
    switch (_type) {
        case CMPI_boolean:
            return std::get<bool>(_value) ? "true" : "false";
        case CMPI_real32:
            // Goes back to float before printing: 0.1F reads "0.1", but as a double it would read
            // 0.10000000149011612.
            return realText(static_cast<float>(std::get<double>(_value)));
        case CMPI_real64:
            return realText(std::get<double>(_value));
        case CMPI_ref:
            return std::get<std::shared_ptr<CmpiObjectPath const>>(_value)->str();
        case CMPI_instance:
            return std::get<std::shared_ptr<CmpiInstance const>>(_value)->getPath().str();
        case CMPI_dateTime:
            return std::get<std::shared_ptr<CmpiDateTime const>>(_value)->str();
        case CMPI_string:
            return std::get<std::string>(_value);
    }
    // Integer types have no case above and end up here; the variant tells signed from unsigned.
    if (auto const* const number = std::get_if<int64_t>(&_value))
        return std::to_string(*number);
    return std::to_string(std::get<uint64_t>(_value));
}

std::string CmpiData::typeToString(CMPIType type) {
    // Drops the array bit, so an array is named by its element type; as() adds the word " array"
    // itself.
    switch (type & ~CMPI_ARRAY) {
        case CMPI_null:
            return "null";
        case CMPI_boolean:
            return "boolean";
        case CMPI_real32:
            return "real32";
        case CMPI_real64:
            return "real64";
        case CMPI_uint8:
            return "uint8";
        case CMPI_uint16:
            return "uint16";
        case CMPI_uint32:
            return "uint32";
        case CMPI_uint64:
            return "uint64";
        case CMPI_sint8:
            return "sint8";
        case CMPI_sint16:
            return "sint16";
        case CMPI_sint32:
            return "sint32";
        case CMPI_sint64:
            return "sint64";
        case CMPI_instance:
            return "instance";
        case CMPI_ref:
            return "reference";
        case CMPI_string:
            return "string";
        case CMPI_dateTime:
            return "datetime";
        default:
            return "type " + std::to_string(type);
    }
}

// Fills the one union member that belongs to the type. A null gives a zeroed union, the same as a
// number 0, so the caller has to pass on separately that the value is not set.
CMPIValue CmpiData::toCMPI() const {
    CMPIValue raw;
    std::memset(&raw, 0, sizeof raw);
    if (isNull())
        return raw;
    if (_isArray) {
        // Tested before the switch, because `_type` of an array is its element type and would pick
        // the wrong member.
        raw.array = handleOf<CMPIArray>(*std::get<std::shared_ptr<CmpiArray const>>(_value));
        return raw;
    }
    switch (_type) {
        case CMPI_boolean:
            raw.boolean = std::get<bool>(_value);
            break;
        case CMPI_real32:
            raw.real32 = static_cast<float>(std::get<double>(_value));
            break;
        case CMPI_real64:
            raw.real64 = std::get<double>(_value);
            break;
        case CMPI_uint8:
            raw.uint8 = as<uint8_t>();
            break;
        case CMPI_uint16:
            raw.uint16 = as<uint16_t>();
            break;
        case CMPI_uint32:
            raw.uint32 = as<uint32_t>();
            break;
        case CMPI_uint64:
            raw.uint64 = as<uint64_t>();
            break;
        case CMPI_sint8:
            raw.sint8 = as<int8_t>();
            break;
        case CMPI_sint16:
            raw.sint16 = as<int16_t>();
            break;
        case CMPI_sint32:
            raw.sint32 = as<int32_t>();
            break;
        case CMPI_sint64:
            raw.sint64 = as<int64_t>();
            break;
        case CMPI_string:
            raw.string = handleOf<CMPIString>(std::get<std::string>(_value));
            break;
        case CMPI_ref:
            raw.ref = handleOf<CMPIObjectPath>(*std::get<std::shared_ptr<CmpiObjectPath const>>(_value));
            break;
        case CMPI_instance:
            raw.inst = handleOf<CMPIInstance>(*std::get<std::shared_ptr<CmpiInstance const>>(_value));
            break;
        case CMPI_dateTime:
            raw.dateTime = handleOf<CMPIDateTime>(*std::get<std::shared_ptr<CmpiDateTime const>>(_value));
            break;
    }
    return raw;
}

// Converts by what is stored, not by the declared type. An integer of either sign fits any integer
// type that can hold it: a sint32 of 5 can be read as uint8_t, but a uint8 of 200 as int8_t
// throws, and so does -1 as an unsigned type. Integers, reals and booleans don't convert into each
// other, and a null throws for each T.
template <typename T>
T CmpiData::as() const {
    if constexpr (std::is_integral_v<T> && !std::is_same_v<T, bool>) {
        if (auto const* const value = std::get_if<uint64_t>(&_value); value && std::in_range<T>(*value))
            return static_cast<T>(*value);
        if (auto const* const value = std::get_if<int64_t>(&_value); value && std::in_range<T>(*value))
            return static_cast<T>(*value);
    } else if constexpr (std::is_floating_point_v<T>) {
        if (auto const* const value = std::get_if<double>(&_value))
            return static_cast<T>(*value);
    } else if constexpr (std::is_same_v<T, bool> || std::is_same_v<T, std::string>) {
        if (auto const* const value = std::get_if<T>(&_value))
            return *value;
        // A date can also be read as its text, the one conversion between different kinds.
        if constexpr (std::is_same_v<T, std::string>)
            if (auto const* const value = std::get_if<std::shared_ptr<CmpiDateTime const>>(&_value))
                return (*value)->str();
    } else if (auto const* const value = std::get_if<std::shared_ptr<T const>>(&_value)) {
        return **value;
    }
    throw CmpiStatus(CMPI_RC_ERR_TYPE_MISMATCH,
                     typeToString(_type) + (_isArray ? " array" : "") + (isNull() ? " that is not set" : ""));
}

// The template's body is visible only here, so a T that other sources use has to be instantiated
// in this list. It names the built-in types, so that long and long long are both covered whichever
// of them int64_t is.
template std::string CmpiData::as() const;
template bool CmpiData::as() const;
template signed char CmpiData::as() const;
template unsigned char CmpiData::as() const;
template short CmpiData::as() const;
template unsigned short CmpiData::as() const;
template int CmpiData::as() const;
template unsigned int CmpiData::as() const;
template long CmpiData::as() const;
template unsigned long CmpiData::as() const;
template long long CmpiData::as() const;
template unsigned long long CmpiData::as() const;
template float CmpiData::as() const;
template double CmpiData::as() const;
template CmpiDateTime CmpiData::as() const;
template CmpiObjectPath CmpiData::as() const;
template CmpiInstance CmpiData::as() const;
template CmpiArray CmpiData::as() const;

namespace {

/// Equality of values of one kind: what lies behind a pointer counts, not the pointer.
struct SameValue {
    // Chosen when both sides hold the same kind. The overload for shared pointers is more
    // specialized and wins for those, and the one with two types takes the remaining pairs.
    template <typename T>
    bool operator()(T const& a, T const& b) const {
        return a == b;
    }
    template <typename T>
    bool operator()(std::shared_ptr<T const> const& a, std::shared_ptr<T const> const& b) const {
        return *a == *b;
    }
    template <typename A, typename B>
    bool operator()(A const&, B const&) const {
        return false;
    }
};

// Keys are compared more loosely: integers by value across signedness, and references with
// sameReference.
struct SameKey : SameValue {
    using SameValue::operator();
    // cmp_equal compares mathematically, so -1 doesn't equal the largest uint64_t, as it would
    // with == after conversion.
    bool operator()(uint64_t a, int64_t b) const { return std::cmp_equal(a, b); }
    bool operator()(int64_t a, uint64_t b) const { return std::cmp_equal(a, b); }
    bool operator()(std::shared_ptr<CmpiObjectPath const> const& a,
                    std::shared_ptr<CmpiObjectPath const> const& b) const {
        return sameReference(*a, *b);
    }
};

}  // namespace

// The types must agree too: a uint8 of 5 differs from a uint16 of 5, although both are stored as
// the same uint64_t.
bool operator==(CmpiData const& a, CmpiData const& b) {
    return a._type == b._type && a._isArray == b._isArray && std::visit(SameValue(), a._value, b._value);
}

// Ignores the declared types, so a uint16 of 7 and a sint32 of 7 are the same key, although
// operator== tells them apart.
bool sameKey(CmpiData const& a, CmpiData const& b) {
    return std::visit(SameKey(), a._value, b._value);
}

}  // namespace CmpiCpp
