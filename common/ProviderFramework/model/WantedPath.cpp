#include "ProviderFramework/model/WantedPath.h"

#include "ProviderFramework/util/HostName.h"

namespace TRV {

using CmpiCpp::CmpiName;
using CmpiCpp::CmpiObjectPath;

namespace {

bool hasLocalHost(CmpiObjectPath const& path) {
    return CmpiName::equal(path.getHost(), HostName::get());
}

}  // namespace

WantedPath::WantedPath(CmpiObjectPath const& path) : WantedPath(path, hasLocalHost(path)) {}

WantedPath::WantedPath(CmpiObjectPath const& path, bool isLocal) : _path(path), _isLocal(isLocal) {
    for (uint32_t i = 0; i < path.getKeyCount(); ++i) {
        auto const [name, value] = path.getKeyAt(i);
        Key& key = _keys.emplace_back();
        key.name = name.str();
        if (value.isNull() || value.isArray()) {
            continue;
        }
        if (value.getType() == CMPI_string) {
            key.text = value.as<std::string>();
        } else if (value.getType() == CMPI_ref) {
            // A reference may leave the host out.
            auto const end = value.as<CmpiObjectPath>();
            key.reference.reset(new WantedPath(end, end.getHost().empty() || hasLocalHost(end)));
        }
    }
}

bool WantedPath::isIn(std::string_view nameSpace) const {
    return _isLocal && CmpiName::equal(_path.getNameSpace(), nameSpace);
}

WantedPath::Key const* WantedPath::find(std::string_view name) const {
    for (Key const& key : _keys) {
        if (CmpiName::equal(key.name, name)) {
            return &key;
        }
    }
    return nullptr;
}

bool WantedPath::hasKey(std::string_view name, std::string_view value) const {
    Key const* const key = find(name);
    return key != nullptr && key->text == value;
}

WantedPath const* WantedPath::reference(std::string_view name) const {
    Key const* const key = find(name);
    return key != nullptr ? key->reference.get() : nullptr;
}

}  // namespace TRV
