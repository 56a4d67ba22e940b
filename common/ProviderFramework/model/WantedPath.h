#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "CmpiCpp/CmpiObjectPath.h"

namespace TRV {

/// A path that many instances are compared with. It is taken apart once, so that an instance only has to show
/// its keys: that costs a fraction of building its path.
class WantedPath {
  public:
    explicit WantedPath(CmpiCpp::CmpiObjectPath const& path);

    CmpiCpp::CmpiObjectPath const& path() const { return _path; }
    /// Whether namespace and host fit an instance of this namespace, whose host is always the local one.
    bool isIn(std::string_view nameSpace) const;

    size_t keyCount() const { return _keys.size(); }
    bool hasKey(std::string_view name, std::string_view value) const;
    /// The value of a reference key, or null.
    WantedPath const* reference(std::string_view name) const;

  private:
    struct Key {
        std::string name;
        std::optional<std::string> text;
        std::unique_ptr<WantedPath> reference;
    };
    WantedPath(CmpiCpp::CmpiObjectPath const& path, bool isLocal);
    Key const* find(std::string_view name) const;

    CmpiCpp::CmpiObjectPath const _path;
    bool const _isLocal;
    std::vector<Key> _keys;
};

}  // namespace TRV
