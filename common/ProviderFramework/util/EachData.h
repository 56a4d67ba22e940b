#pragma once

#include <memory>

#include "Logger/Logger.h"

namespace TRV {

/// Calls `use` with a data object for each item of a resource adapter, in order. `name` is the adapter's in
/// the log, and `nextName` its name once the first item is read, if that is another. Without an adapter there
/// is nothing to read.
///
///     eachData<FanMRADataObject>(_logger, "_fanMRA", _fanMRA, [&](FanMRADataObject const& fan) { … });
template <typename DataObject, typename Adapter, typename Use>
void eachData(Logger& logger, char const* name, std::unique_ptr<Adapter> const& adapter, Use const& use,
              char const* nextName = nullptr) {
    constexpr int NO_MORE = 2;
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
    if (result != 0) {
        logger.error("failed to %s::getFirstData()", name);
    }
    while (result == 0) {
        use(data);
        result = adapter->getNextData(false, target);
        if (result != 0 && result != NO_MORE) {
            logger.error("failed to %s::getNextData()", nextName != nullptr ? nextName : name);
        }
    }
}

}  // namespace TRV
