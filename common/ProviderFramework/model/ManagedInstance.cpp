#include "ProviderFramework/model/ManagedInstance.h"

#include "Physloc/TRVPhysloc.h"
#include "ProviderFramework/model/AssociationEnd.h"
#include "ProviderFramework/model/WantedPath.h"
#include "ProviderFramework/util/HostName.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

namespace {

class PathBuilder : public KeyWriter {
  public:
    PathBuilder(std::string_view className, CmpiCpp::CmpiObjectPath& path)
        : KeyWriter(className), _path(path) {}

    KeyWriter& text(char const* name, std::string_view value) override {
        _path.addKey(name, value);
        return *this;
    }
    KeyWriter& reference(char const* name, AssociationEnd const& end) override {
        _path.addKey(name, end.path());
        return *this;
    }

  private:
    CmpiCpp::CmpiObjectPath& _path;
};

/// Compares keys with those of a wanted path, up to the first that differs.
class KeyComparison : public KeyWriter {
  public:
    KeyComparison(std::string_view className, WantedPath const& wanted)
        : KeyWriter(className), _wanted(wanted) {}

    KeyWriter& text(char const* name, std::string_view value) override {
        _equal = _equal && _wanted.hasKey(name, value);
        ++_count;
        return *this;
    }
    KeyWriter& reference(char const* name, AssociationEnd const& end) override {
        WantedPath const* const wanted = _equal ? _wanted.reference(name) : nullptr;
        _equal = wanted != nullptr && end.isAt(*wanted);
        ++_count;
        return *this;
    }

    bool equal() const { return _equal && _count == _wanted.keyCount(); }

  private:
    WantedPath const& _wanted;
    size_t _count = 0;
    bool _equal = true;
};

}  // namespace

ManagedClass::ManagedClass(Logger const& logger, char const* className, LogStyle style, char const* nameSpace)
    : _logger(logger), _className(className), _nameSpace(nameSpace), _style(style) {
    if (_style == LogStyle::CxtorFirst) {
        _logger.info("cxtor()");
    }
    _logger.appendLogSource(std::string(":") + className);
    if (_style == LogStyle::NameTwice) {
        _logger.appendLogSource(std::string(":") + className);
    }
    if (_style != LogStyle::CxtorFirst && _style != LogStyle::Silent) {
        _logger.info("cxtor()");
    }
}

ManagedClass::~ManagedClass() {
    if (_style != LogStyle::Silent && _style != LogStyle::NameTwice) {
        _logger.info("dxtor()");
    }
}

bool ManagedClass::hasPath(WantedPath const& wanted) {
    if (!CmpiCpp::CmpiName::equal(wanted.path().getClassName().str(), _className) ||
        !wanted.isIn(_nameSpace)) {
        return false;
    }
    KeyComparison comparison(_className, wanted);
    keys(comparison);
    return comparison.equal();
}

CmpiCpp::CmpiObjectPath ManagedClass::makePath() {
    logCall("getPath()");
    auto path = CmpiCpp::makeCmpiObjectPath(TRVUtil::getBroker(), _nameSpace, std::string(_className),
                                            HostName::get());
    PathBuilder builder(_className, path);
    keys(builder);
    return path;
}

CmpiCpp::CmpiInstance ManagedClass::makeInstance() {
    logCall("getInstance()");
    auto instance = CmpiCpp::makeCmpiInstance(TRVUtil::getBroker(), makePath());
    PropertyWriter property(instance);
    properties(property);
    return instance;
}

void ManagedClass::logCall(char const* call) const {
    if (_style == LogStyle::Calls || _style == LogStyle::Gets) {
        _logger.info("%s", call);
    }
}

std::string ManagedClass::uniqueId(physloc_t const& location, int number) const {
    return TRVPhysloc::physlocToUniqueID(std::string(_className), location, number);
}

bool hasPath(CmpiManagedInstance& instance, WantedPath const& wanted) {
    if (auto* const managed = dynamic_cast<ManagedClass*>(&instance)) {
        return managed->hasPath(wanted);
    }
    return wanted.path() == instance.getPath();
}

}  // namespace TRV
