#pragma once

#include <cstdint>
#include <string>
#include <utility>

#include "CmpiCpp/CmpiBroker.h"
#include "CmpiCpp/CmpiData.h"
#include "CmpiCpp/CmpiName.h"
#include "CmpiCpp/SharedValue.h"

namespace CmpiCpp {

/// The name of an instance or, without keys, of a class. Copies are independent and cheap.
class CmpiObjectPath {
  public:
    /// A key that is there already gets the new value and keeps its place.
    void addKey(CmpiName name, CmpiData value);
    /// Throws 12 when there is no such key.
    CmpiData getKey(CmpiName const& name) const;
    /// Keys in the order of addition.
    std::pair<CmpiName, CmpiData> getKeyAt(uint32_t index) const;
    uint32_t getKeyCount() const;

    void setHost(std::string host);
    void setNameSpace(std::string nameSpace);
    void setClassName(CmpiName className);
    std::string const& getHost() const;
    std::string const& getNameSpace() const;
    CmpiName const& getClassName() const;

    /// Whether the path's class is `className` or one of its subclasses; asks the object manager.
    bool classPathIsA(CmpiBroker const& broker, std::string const& className) const;

    /// No namespace, class, host or keys.
    bool empty() const;

    /// The path as a WBEM URI, keys in the order of addition. White space and control characters are
    /// percent-encoded, so the text is one word; the same path gives the same text for ever.
    /// `parseObjectPath` reads it back.
    std::string str() const;

    /// Namespace, class, host and keys, the keys in any order. A reference key without a host equals the same
    /// path with one.
    friend bool operator==(CmpiObjectPath const&, CmpiObjectPath const&);
    /// Equality of two paths that are reference keys.
    friend bool sameReference(CmpiObjectPath const&, CmpiObjectPath const&);

  private:
    friend CmpiObjectPath makeCmpiObjectPath(CmpiBroker const&);
    struct Rep;
    explicit CmpiObjectPath(SharedPointer<Rep> const& rep) : _rep(rep) {}
    SharedPointer<Rep> _rep;
};

CmpiObjectPath makeCmpiObjectPath(CmpiBroker const& broker);
CmpiObjectPath makeCmpiObjectPath(CmpiBroker const& broker, std::string const& nameSpace,
                                  std::string const& className);
CmpiObjectPath makeCmpiObjectPath(CmpiBroker const& broker, std::string const& nameSpace,
                                  std::string const& className, std::string const& host);

}  // namespace CmpiCpp
