#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <variant>

#include "Cmpi/cmpi.h"

namespace CmpiCpp {

class CmpiArray;
class CmpiDateTime;
class CmpiInstance;
class CmpiObjectPath;

/// One typed value: a key, a property, an argument or an array element. It takes its CIM type from the C++
/// type that it is made of, so `uint16_t{2}` is a uint16 and a bare 2 a sint32.
class CmpiData {
  public:
    /// A value of the type, or an array of it with the array bit, that is not set.
    static CmpiData null(CMPIType type);

    CmpiData(std::string text);
    CmpiData(std::string_view text) : CmpiData(std::string(text)) {}
    /// A null pointer gives a string value that is not set.
    CmpiData(char const* text);
    CmpiData(bool);
    CmpiData(uint8_t);
    CmpiData(uint16_t);
    CmpiData(uint32_t);
    CmpiData(int8_t);
    CmpiData(int16_t);
    CmpiData(int32_t);
    // `long` and `long long` cover 64 bits on one platform and only the second on another: their size
    // decides.
    CmpiData(unsigned long);
    CmpiData(unsigned long long);
    CmpiData(long);
    CmpiData(long long);
    CmpiData(float);
    CmpiData(double);
    CmpiData(CmpiDateTime const&);
    CmpiData(CmpiObjectPath const&);
    CmpiData(CmpiInstance const&);
    CmpiData(CmpiArray const&);
    /// Any other pointer would silently become a boolean.
    template <typename T>
    CmpiData(T const*) = delete;

    /// The type code; for an array, the code of its elements.
    CMPIType getType() const { return _type; }
    bool isArray() const { return _isArray; }
    bool isNull() const { return std::holds_alternative<std::monostate>(_value); }

    /// Log text of the value.
    std::string str() const;
    /// Name of a type code ("uint16", "string").
    static std::string typeToString(CMPIType type);

    /// The raw value. Handles in it live as long as this object.
    CMPIValue toCMPI() const;

    /// The value as a std::string, bool, integer, float, double, CmpiDateTime, CmpiObjectPath, CmpiInstance
    /// or CmpiArray. An integer converts when the wanted type holds its value; a string does not become a
    /// number. What can't be converted throws 13 (type mismatch), a value that is not set as well.
    template <typename T>
    T as() const;

    /// Same type and same value.
    friend bool operator==(CmpiData const&, CmpiData const&);
    /// Whether two keys of this name mean the same: integers of any width compare by value, references as
    /// paths.
    friend bool sameKey(CmpiData const&, CmpiData const&);

  private:
    using Value = std::variant<std::monostate, bool, uint64_t, int64_t, double, std::string,
                               std::shared_ptr<CmpiDateTime const>, std::shared_ptr<CmpiObjectPath const>,
                               std::shared_ptr<CmpiInstance const>, std::shared_ptr<CmpiArray const>>;
    CmpiData() = default;

    CMPIType _type = CMPI_null;
    bool _isArray = false;
    Value _value;
};

extern template std::string CmpiData::as() const;
extern template bool CmpiData::as() const;
extern template signed char CmpiData::as() const;
extern template unsigned char CmpiData::as() const;
extern template short CmpiData::as() const;
extern template unsigned short CmpiData::as() const;
extern template int CmpiData::as() const;
extern template unsigned int CmpiData::as() const;
extern template long CmpiData::as() const;
extern template unsigned long CmpiData::as() const;
extern template long long CmpiData::as() const;
extern template unsigned long long CmpiData::as() const;
extern template float CmpiData::as() const;
extern template double CmpiData::as() const;
extern template CmpiDateTime CmpiData::as() const;
extern template CmpiObjectPath CmpiData::as() const;
extern template CmpiInstance CmpiData::as() const;
extern template CmpiArray CmpiData::as() const;

}  // namespace CmpiCpp
