#include "ObjectManager/Context.h"

#include "CmpiCpp/CmpiStatus.h"
#include "CmpiCpp/Handles.h"

namespace sim {

using namespace CmpiCpp;

CMPIContextFT const Context::functions = {
    .getEntry = [](CMPIContext const* raw, char const* name, CMPIStatus* status) -> CMPIData {
        CMPIData value{CMPI_null, true, {}};
        auto const done = guarded([&] {
            auto const& self = *static_cast<Context const*>(raw->hdl);
            std::lock_guard const lock(self._mutex);
            auto const entry = self._entries.find(name);
            if (entry == self._entries.end()) {
                throw CmpiStatus(CMPI_RC_ERR_NO_SUCH_PROPERTY, name);
            }
            value = giveData(entry->second);
        });
        if (status != nullptr) {
            *status = done;
        }
        return value;
    },
    .addEntry =
        [](CMPIContext const* raw, char const* name, CMPIValue const* value, CMPIType type) {
            return guarded([&] { static_cast<Context*>(raw->hdl)->add(name, dataOf(value, type)); });
        },
};

Context::Context(CMPIContext const* origin) {
    if (origin != nullptr) {
        auto const& other = *static_cast<Context const*>(origin->hdl);
        std::lock_guard const lock(other._mutex);
        _entries = other._entries;
    }
}

void Context::add(std::string const& name, CmpiData const& value) {
    std::lock_guard const lock(_mutex);
    _entries.insert_or_assign(name, value);
}

}  // namespace sim
