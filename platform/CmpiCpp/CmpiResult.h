/*
 * Declares the abstract receivers through which a provider hands over instances, object paths or
 * the results of a method. The provider only calls deliver; the implementing class decides what
 * becomes of the object. For methods, overload resolution on the C++ type picks the function, and
 * a leading name separates an output argument from the return value.
 */
#pragma once

#include <cstdint>
#include <string>

#include "CmpiCpp/CmpiData.h"
#include "CmpiCpp/CmpiName.h"

namespace CmpiCpp {

/// Where a provider puts the answer of a request: each delivery adds one object.
class CmpiInstanceResult {
  public:
    // Virtual, so that deleting an implementation through this base also runs the derived
    // destructor.
    virtual ~CmpiInstanceResult();
    virtual void deliver(CmpiInstance const&) = 0;
};

class CmpiObjectPathResult {
  public:
    virtual ~CmpiObjectPathResult();
    virtual void deliver(CmpiObjectPath const&) = 0;
};

/// Takes a method's return value and, by name, its output arguments.
class CmpiMethodResult {
  public:
    virtual ~CmpiMethodResult();

    virtual void deliver(CmpiData const&) = 0;
    // There is no overload for long or unsigned long: such an argument converts equally well to
    // several of these, so the call is ambiguous and needs a cast.
    virtual void deliver(unsigned char) = 0;
    virtual void deliver(signed char) = 0;
    virtual void deliver(unsigned short) = 0;
    virtual void deliver(short) = 0;
    virtual void deliver(unsigned int) = 0;
    virtual void deliver(int) = 0;
    virtual void deliver(unsigned long long) = 0;
    virtual void deliver(long long) = 0;
    virtual void deliver(float) = 0;
    virtual void deliver(double) = 0;
    virtual void deliver(bool) = 0;
    // Without this overload a string literal would go to bool, because a built-in conversion beats
    // the one to std::string.
    virtual void deliver(char const*) = 0;
    virtual void deliver(std::string const&) = 0;
    virtual void deliver(CmpiObjectPath const&) = 0;

    virtual void deliver(CmpiName const&, CmpiData const&) = 0;
    virtual void deliver(CmpiName const&, unsigned char) = 0;
    virtual void deliver(CmpiName const&, signed char) = 0;
    virtual void deliver(CmpiName const&, unsigned short) = 0;
    virtual void deliver(CmpiName const&, short) = 0;
    virtual void deliver(CmpiName const&, unsigned int) = 0;
    virtual void deliver(CmpiName const&, int) = 0;
    virtual void deliver(CmpiName const&, unsigned long long) = 0;
    virtual void deliver(CmpiName const&, long long) = 0;
    virtual void deliver(CmpiName const&, float) = 0;
    virtual void deliver(CmpiName const&, double) = 0;
    virtual void deliver(CmpiName const&, bool) = 0;
    // Needed for the same reason as the unnamed one: a literal would otherwise be delivered as
    // true.
    virtual void deliver(CmpiName const&, char const*) = 0;
    virtual void deliver(CmpiName const&, std::string const&) = 0;
    virtual void deliver(CmpiName const&, CmpiObjectPath const&) = 0;
};

}  // namespace CmpiCpp
