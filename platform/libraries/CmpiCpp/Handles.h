#pragma once

#include <memory>
#include <string>
#include <utility>

#include "Cmpi/cmpi.h"
#include "CmpiCpp/CmpiBroker.h"
#include "CmpiCpp/CmpiData.h"
#include "CmpiCpp/CmpiStatus.h"

/// The border to the raw interface, for the binding and for the object manager. A raw handle is the address
/// of the binding's object. Handles that are passed into a call are only lent; a handle that a call returns
/// belongs to who called: one side makes it with `give`, the other ends it with `take`.
namespace CmpiCpp {

class CmpiArgs;
class CmpiEnumeration;

// The object behind each kind of handle, for ObjectOf only.
std::string objectType(CMPIString const*);
CmpiObjectPath objectType(CMPIObjectPath const*);
CmpiInstance objectType(CMPIInstance const*);
CmpiArray objectType(CMPIArray const*);
CmpiDateTime objectType(CMPIDateTime const*);
CmpiArgs objectType(CMPIArgs const*);
CmpiEnumeration objectType(CMPIEnumeration const*);
template <typename Handle>
using ObjectOf = decltype(objectType(std::declval<Handle const*>()));

/// The object behind a handle.
template <typename Handle>
ObjectOf<Handle>& objectOf(Handle* handle) {
    return *reinterpret_cast<ObjectOf<Handle>*>(handle);
}
template <typename Handle>
ObjectOf<Handle> const& objectOf(Handle const* handle) {
    return *reinterpret_cast<ObjectOf<Handle> const*>(handle);
}

/// A handle for lending: `handleOf<CMPIInstance>(instance)`. It isn't const, as the members of CMPIValue are
/// not; nobody changes what is lent.
template <typename Handle>
Handle* handleOf(ObjectOf<Handle> const& object) {
    return reinterpret_cast<Handle*>(const_cast<ObjectOf<Handle>*>(&object));
}

/// A handle that who receives it must `take`.
template <typename Handle>
Handle* give(ObjectOf<Handle> object) {
    return reinterpret_cast<Handle*>(new ObjectOf<Handle>(std::move(object)));
}

/// Ends a handle that a call returned; throws 100 when the call returned none.
template <typename Handle>
ObjectOf<Handle> take(Handle* handle) {
    if (handle == nullptr)
        throw CmpiStatus(CMPI_RC_ERROR_SYSTEM, "call without an answer");
    std::unique_ptr<ObjectOf<Handle>> const object(&objectOf(handle));
    return std::move(*object);
}

/// The raw type code: that of the elements, with the array bit for an array.
CMPIType rawType(CmpiData const& data);
/// A copy of a raw value; a null pointer gives a value of the type that is not set. Throws 61 for an unknown
/// type.
CmpiData dataOf(CMPIValue const* value, CMPIType type);
/// As `give` and `take`, for a call that returns any value.
CMPIData giveData(CmpiData const& data);
CmpiData takeData(CMPIData const& data);

/// The raw broker; throws 100 when there is none.
CMPIBroker const* brokerOf(CmpiBroker const& broker);

/// The C form of the exception that is being handled: 100 for all but a CmpiStatus.
CMPIStatus caughtStatus() noexcept;
void throwIfFailed(CMPIStatus const& status);

/// Runs a call that came in through a C table; no exception leaves it.
template <typename Call>
CMPIStatus guarded(Call&& call) noexcept {
    try {
        call();
        return {CMPI_RC_OK, nullptr};
    } catch (...) {
        return caughtStatus();
    }
}

}  // namespace CmpiCpp
