#pragma once

#include <cstdint>
#include <string>
#include <type_traits>

#include "CmpiCpp/CmpiData.h"
#include "CmpiCpp/CmpiName.h"

namespace CmpiCpp {

/// Where a provider puts the answer of a request: each delivery adds one object.
class CmpiInstanceResult {
  public:
    virtual ~CmpiInstanceResult();
    virtual void deliver(CmpiInstance const&) = 0;
};

class CmpiObjectPathResult {
  public:
    virtual ~CmpiObjectPathResult();
    virtual void deliver(CmpiObjectPath const&) = 0;
};

/// Takes a method's return value and, by name, its output arguments. What isn't overridden for its type
/// arrives as CmpiData.
class CmpiMethodResult {
  public:
    virtual ~CmpiMethodResult();

    virtual void deliver(CmpiData const&) = 0;
    virtual void deliver(unsigned char value) { deliver(CmpiData(value)); }
    virtual void deliver(signed char value) { deliver(CmpiData(value)); }
    virtual void deliver(unsigned short value) { deliver(CmpiData(value)); }
    virtual void deliver(short value) { deliver(CmpiData(value)); }
    virtual void deliver(unsigned int value) { deliver(CmpiData(value)); }
    virtual void deliver(int value) { deliver(CmpiData(value)); }
    virtual void deliver(unsigned long long value) { deliver(CmpiData(value)); }
    virtual void deliver(long long value) { deliver(CmpiData(value)); }
    virtual void deliver(float value) { deliver(CmpiData(value)); }
    virtual void deliver(double value) { deliver(CmpiData(value)); }
    virtual void deliver(bool value) { deliver(CmpiData(value)); }
    virtual void deliver(char const* value) { deliver(CmpiData(value)); }
    virtual void deliver(std::string const& value) { deliver(CmpiData(value)); }
    virtual void deliver(CmpiObjectPath const& value) { deliver(CmpiData(value)); }

    virtual void deliver(CmpiName const&, CmpiData const&) = 0;
    virtual void deliver(CmpiName const& name, unsigned char value) { deliver(name, CmpiData(value)); }
    virtual void deliver(CmpiName const& name, signed char value) { deliver(name, CmpiData(value)); }
    virtual void deliver(CmpiName const& name, unsigned short value) { deliver(name, CmpiData(value)); }
    virtual void deliver(CmpiName const& name, short value) { deliver(name, CmpiData(value)); }
    virtual void deliver(CmpiName const& name, unsigned int value) { deliver(name, CmpiData(value)); }
    virtual void deliver(CmpiName const& name, int value) { deliver(name, CmpiData(value)); }
    virtual void deliver(CmpiName const& name, unsigned long long value) { deliver(name, CmpiData(value)); }
    virtual void deliver(CmpiName const& name, long long value) { deliver(name, CmpiData(value)); }
    virtual void deliver(CmpiName const& name, float value) { deliver(name, CmpiData(value)); }
    virtual void deliver(CmpiName const& name, double value) { deliver(name, CmpiData(value)); }
    virtual void deliver(CmpiName const& name, bool value) { deliver(name, CmpiData(value)); }
    virtual void deliver(CmpiName const& name, char const* value) { deliver(name, CmpiData(value)); }
    virtual void deliver(CmpiName const& name, std::string const& value) { deliver(name, CmpiData(value)); }
    virtual void deliver(CmpiName const& name, CmpiObjectPath const& value) {
        deliver(name, CmpiData(value));
    }

    // uint64_t is `unsigned long` on one platform and `unsigned long long` on another.
    void deliver(unsigned long value) { deliver(static_cast<UnsignedLong>(value)); }
    void deliver(long value) { deliver(static_cast<SignedLong>(value)); }
    void deliver(CmpiName const& name, unsigned long value) {
        deliver(name, static_cast<UnsignedLong>(value));
    }
    void deliver(CmpiName const& name, long value) { deliver(name, static_cast<SignedLong>(value)); }

  private:
    static constexpr bool longIs64 = sizeof(long) == sizeof(long long);
    using UnsignedLong = std::conditional_t<longIs64, unsigned long long, unsigned int>;
    using SignedLong = std::conditional_t<longIs64, long long, int>;
};

}  // namespace CmpiCpp
