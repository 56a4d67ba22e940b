#pragma once

#include "Logger/Logger.h"
#include "ManagedResourceAdapters/DataList.h"

namespace TRV {

/// Calls `use` with a data object for each item of a resource adapter, in order. `name` is the adapter's in
/// the log, and `nextName` its name once the first item is read, if that is another. Without a name, failures
/// aren't logged. `adapter` is a pointer of any kind; when it is null there is nothing to read.
///
///     eachData<FanMRADataObject>(_logger, "_fanMRA", _fanMRA, [&](FanMRADataObject const& fan) { … });
template <typename DataObject, typename Adapter, typename Use>
void eachData(Logger& logger, char const* name, Adapter const& adapter, Use const& use,
              char const* nextName = nullptr) {
    if (adapter == nullptr) {
        return;
    }
    DataObject data(logger);
    // Most adapters take the object by pointer, some by reference.
    struct {
        DataObject& data;
        operator DataObject*() const { return &data; }
        operator DataObject&() const { return data; }
    } const target{data};
    int result = adapter->getFirstData(false, target);
    if (result != MRA_FILLED && name != nullptr) {
        logger.error("failed to %s::getFirstData()", name);
    }
    while (result == MRA_FILLED) {
        use(data);
        result = adapter->getNextData(false, target);
        if (result != MRA_FILLED && result != MRA_END_OF_DATA && name != nullptr) {
            logger.error("failed to %s::getNextData()", nextName != nullptr ? nextName : name);
        }
    }
}

}  // namespace TRV
