#include <gmock/gmock.h>

#include <string>

#include "CmpiCpp/CmpiInstance.h"
#include "CmpiCpp/CmpiResult.h"
#include "CmpiCpp/CmpiStatus.h"

using namespace CmpiCpp;

namespace {

template <typename Call>
int failure(Call const& call) {
    try {
        call();
        return 0;
    } catch (CmpiStatus const& status) {
        return status.getRC();
    }
}

/// Keeps the last value that was delivered.
class LastValue : public CmpiMethodResult {
  public:
    using CmpiMethodResult::deliver;
    void deliver(CmpiData const& data) override { value = data; }
    void deliver(CmpiName const&, CmpiData const& data) override { value = data; }
    CmpiData value = "";
};

/// Every way for a value into the binding gives it the same type.
template <typename T>
void expectType(T const& value, CMPIType type, std::string const& text) {
    auto instance = makeCmpiInstance(nullptr, makeCmpiObjectPath(nullptr));
    instance.addProperty("Value", value);
    auto const property = instance.getProperty("Value");
    EXPECT_EQ(property.getType(), type) << text;
    EXPECT_EQ(property.str(), text);

    LastValue result;
    result.deliver(value);
    EXPECT_EQ(result.value, property) << text;
    result.value = "";
    result.deliver("Value", value);
    EXPECT_EQ(result.value, property) << text;

    auto array = makeCmpiArray(nullptr, 1, type);
    array.setElementAt(0, value);
    EXPECT_EQ(array.getElementAt(0), property) << text;
}

TEST(Data, TakesItsTypeFromTheValue) {
    char buffer[] = "buffer";
    expectType("literal", CMPI_string, "literal");
    expectType(static_cast<char*>(buffer), CMPI_string, "buffer");
    expectType(static_cast<char const*>(nullptr), CMPI_string, "null");
    expectType(std::string("text"), CMPI_string, "text");
    expectType(true, CMPI_boolean, "true");
    expectType(uint8_t{200}, CMPI_uint8, "200");
    expectType(uint16_t{2}, CMPI_uint16, "2");
    expectType(uint32_t{2}, CMPI_uint32, "2");
    expectType(uint64_t{1} << 63, CMPI_uint64, "9223372036854775808");
    expectType(1ULL << 63, CMPI_uint64, "9223372036854775808");
    expectType(int8_t{-2}, CMPI_sint8, "-2");
    expectType(int16_t{-2}, CMPI_sint16, "-2");
    expectType(2, CMPI_sint32, "2");
    expectType(int64_t{-2}, CMPI_sint64, "-2");
    expectType(-2LL, CMPI_sint64, "-2");
    expectType(0.1F, CMPI_real32, "0.1");
    expectType(0.1, CMPI_real64, "0.1");
    expectType(makeCmpiDateTime(nullptr, 0), CMPI_dateTime, "19700101000000.000000+000");
    expectType(makeCmpiObjectPath(nullptr, "n", "A"), CMPI_ref, "/n:A");
    expectType(makeCmpiInstance(nullptr, makeCmpiObjectPath(nullptr, "n", "A")), CMPI_instance, "/n:A");
}

TEST(Data, ConvertsWhatTheWantedTypeHolds) {
    EXPECT_EQ(CmpiData(uint8_t{7}).as<uint16_t>(), 7);
    EXPECT_EQ(CmpiData(7).as<unsigned long>(), 7u);
    EXPECT_EQ(CmpiData(uint64_t{7}).as<signed char>(), 7);
    EXPECT_EQ(CmpiData(makeCmpiDateTime(nullptr, 0, true)).as<std::string>(), "00000000000000.000000:000");
    EXPECT_EQ(CmpiData(uint32_t{70000}).toCMPI().uint32, 70000u);

    auto const array = makeCmpiArray(nullptr, 1, CMPI_uint16);
    EXPECT_EQ(CmpiData(array).as<CmpiArray>(), array);
    EXPECT_EQ(failure([] { CmpiData(-1).as<uint64_t>(); }), 13);
    EXPECT_EQ(failure([] { CmpiData(256).as<uint8_t>(); }), 13);
    EXPECT_EQ(failure([] { CmpiData("7").as<int>(); }), 13);
    EXPECT_EQ(failure([] { CmpiData(7).as<std::string>(); }), 13);
    EXPECT_EQ(failure([] { CmpiData(1).as<bool>(); }), 13);
    EXPECT_EQ(failure([] { CmpiData::null(CMPI_string).as<std::string>(); }), 13);
    EXPECT_EQ(failure([&] { CmpiData(array).as<uint16_t>(); }), 13);
}

TEST(Array, HoldsItsSizeAndType) {
    auto array = makeCmpiArray(nullptr, 3, CMPI_uint16);
    array.setElementAt(1, uint16_t{5});
    auto copy = array;
    copy.setElementAt(0, uint16_t{6});

    CmpiData const data = array;
    EXPECT_TRUE(data.isArray());
    EXPECT_EQ(data.getType(), CMPI_uint16);
    EXPECT_EQ(data.str(), "{null, 5, null}");
    EXPECT_EQ(CmpiData(makeCmpiArray(nullptr, 0, CMPI_string)).str(), "{}");
    EXPECT_EQ(failure([&] { array.setElementAt(3, uint16_t{1}); }), 4);
    EXPECT_EQ(failure([&] { array.getElementAt(3); }), 4);
    EXPECT_EQ(failure([&] { array.setElementAt(0, 1); }), 13);
}

TEST(DateTime, ReadsAndWritesItsText) {
    struct Case {
        char const* text;
        uint64_t microseconds;
        char const* written;
    } const cases[] = {
        {"20240229235959.000001+000", 1709251199000001, "20240229235959.000001+000"},
        {"20240301005959.000000+060", 1709251199000000, "20240229235959.000000+000"},
        {"20240229185959.******-300", 1709251199000000, "20240229235959.000000+000"},
        {"99999999235959.999999:000", 8639999999999999999, "99999999235959.999999:000"},
    };
    for (auto const& c : cases) {
        auto const value = makeCmpiDateTime(nullptr, c.text);
        EXPECT_EQ(value.getMicroseconds(), c.microseconds) << c.text;
        EXPECT_EQ(value.str(), c.written);
    }
    EXPECT_EQ(makeCmpiDateTime(nullptr, 1709251199).getTimeT(), 1709251199);
    EXPECT_EQ(makeCmpiDateTime(nullptr, UINT64_MAX, false).str(), "99991231235959.999999+000");

    for (char const* text :
         {"", "20240229235959", "20230229000000.000000+000", "20241301000000.000000+000",
          "20240101240000.000000+000", "20240101000000,000000+000", "2024 101000000.000000+000",
          "20240101000000.000000 000", "00000000000000.000000:001", "20240101000000.000000+0000"}) {
        EXPECT_EQ(failure([&] { makeCmpiDateTime(nullptr, text); }), 4) << text;
    }
}

}  // namespace
