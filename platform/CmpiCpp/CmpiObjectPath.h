#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <utility>

#include "CmpiCpp/CmpiBroker.h"
#include "CmpiCpp/CmpiData.h"
#include "CmpiCpp/CmpiName.h"

namespace CmpiCpp {

/// The name of an instance or, without keys, of a class. Copies are independent and cheap.
class CmpiObjectPath {
  public:
    /// A key that is there already gets the new value and keeps its place.
    void addKey(CmpiName const& name, CmpiData const& value);
    /// Throws 12 when there is no such key.
    CmpiData getKey(CmpiName const& name) const;
    /// Keys in the order of addition.
    std::pair<CmpiName, CmpiData> getKeyAt(uint32_t index) const;
    uint32_t getKeyCount() const;

    void setHost(std::string const& host);
    void setNameSpace(std::string const& nameSpace);
    void setClassName(CmpiName const& className);
    std::string const& getHost() const;
    std::string const& getNameSpace() const;
    CmpiName const& getClassName() const;

    /// Whether the path's class is `className` or one of its subclasses; asks the object manager.
    bool classPathIsA(CmpiBroker const& broker, std::string const& className) const;

    /// No namespace, class, host or keys.
    bool empty() const;

    /// The path as a WBEM URI, keys in the order of addition. White space and control characters are
    /// percent-encoded, so the text is one word; the same path gives the same text for ever.
    std::string str() const;

    /// Namespace, class, host and keys, the keys in any order. A reference key without a host equals the same
    /// path with one.
    friend bool operator==(CmpiObjectPath const&, CmpiObjectPath const&);

  private:
    friend CmpiObjectPath makeCmpiObjectPath(CmpiBroker const&);
    struct Rep;
    explicit CmpiObjectPath(std::shared_ptr<Rep> rep) : _rep(std::move(rep)) {}
    Rep& own();
    std::shared_ptr<Rep> _rep;
};

CmpiObjectPath makeCmpiObjectPath(CmpiBroker const& broker);
CmpiObjectPath makeCmpiObjectPath(CmpiBroker const& broker, std::string const& nameSpace,
                                  std::string const& className);
CmpiObjectPath makeCmpiObjectPath(CmpiBroker const& broker, std::string const& nameSpace,
                                  std::string const& className, std::string const& host);

}  // namespace CmpiCpp
