#include "CmpiCpp/CmpiObjectPath.h"

#include <string_view>

#include "CmpiCpp/CmpiStatus.h"
#include "CmpiCpp/Handles.h"
#include "CmpiCpp/NamedValues.h"

namespace CmpiCpp {

struct CmpiObjectPath::Rep : SharedValue {
    std::string host;
    std::string nameSpace;
    CmpiName className;
    NamedValues keys;

    /// All but the host.
    bool sameObject(Rep const& other) const {
        return keys.size() == other.keys.size() && className == other.className && sameKeys(other) &&
               CmpiName::equal(nameSpace, other.nameSpace);
    }

  private:
    /// From the last key on: it tells the instances of a class apart, the first ones only name the system.
    bool sameKeys(Rep const& other) const {
        for (uint32_t i = keys.size(); i-- > 0;) {
            auto const& [name, value] = keys[i];
            auto const* const theirs =
                name == other.keys[i].first ? &other.keys[i].second : other.keys.find(name);
            if (theirs == nullptr || !sameKey(value, *theirs))
                return false;
        }
        return true;
    }
};

void CmpiObjectPath::addKey(CmpiName name, CmpiData value) {
    _rep.own().keys.set(std::move(name), std::move(value));
}

CmpiData CmpiObjectPath::getKey(CmpiName const& name) const {
    return _rep->keys.get(name, CMPI_RC_ERR_NO_SUCH_PROPERTY);
}

std::pair<CmpiName, CmpiData> CmpiObjectPath::getKeyAt(uint32_t index) const {
    return _rep->keys.at(index, CMPI_RC_ERR_NO_SUCH_PROPERTY);
}

uint32_t CmpiObjectPath::getKeyCount() const {
    return _rep->keys.size();
}

void CmpiObjectPath::setHost(std::string host) {
    if (host != _rep->host)
        _rep.own().host = std::move(host);
}

void CmpiObjectPath::setNameSpace(std::string nameSpace) {
    _rep.own().nameSpace = std::move(nameSpace);
}

void CmpiObjectPath::setClassName(CmpiName className) {
    _rep.own().className = std::move(className);
}

std::string const& CmpiObjectPath::getHost() const {
    return _rep->host;
}

std::string const& CmpiObjectPath::getNameSpace() const {
    return _rep->nameSpace;
}

CmpiName const& CmpiObjectPath::getClassName() const {
    return _rep->className;
}

bool CmpiObjectPath::classPathIsA(CmpiBroker const& broker, std::string const& className) const {
    auto const* const raw = brokerOf(broker);
    CMPIStatus status = {CMPI_RC_OK, nullptr};
    bool const answer =
        raw->bft->classPathIsA(raw, handleOf<CMPIObjectPath>(*this), className.c_str(), &status) != 0;
    throwIfFailed(status);
    return answer;
}

bool CmpiObjectPath::empty() const {
    return _rep->className.empty() && _rep->keys.size() == 0 && _rep->nameSpace.empty() && _rep->host.empty();
}

bool operator==(CmpiObjectPath const& a, CmpiObjectPath const& b) {
    return &*a._rep == &*b._rep ||
           (a._rep->sameObject(*b._rep) && CmpiName::equal(a._rep->host, b._rep->host));
}

bool sameReference(CmpiObjectPath const& a, CmpiObjectPath const& b) {
    bool const hosts =
        a._rep->host.empty() || b._rep->host.empty() || CmpiName::equal(a._rep->host, b._rep->host);
    return hosts && a._rep->sameObject(*b._rep);
}

namespace {

/// Percent-encodes what would end the word, the quoted value or, as `end`, the part that is being written.
void appendEncoded(std::string& out, std::string_view text, char end) {
    static constexpr char hex[] = "0123456789ABCDEF";
    for (char const c : text) {
        auto const byte = static_cast<unsigned char>(c);
        if (byte > 0x20 && byte < 0x7f && c != '%' && c != '"' && c != end) {
            out += c;
        } else {
            out += '%';
            out += hex[byte >> 4];
            out += hex[byte & 15];
        }
    }
}

/// As above for a text where a slash in front would mean something else.
void appendWithoutSlash(std::string& out, std::string_view text, char end) {
    if (text.starts_with('/')) {
        out += "%2F";
        text.remove_prefix(1);
    }
    appendEncoded(out, text, end);
}

/// Quoted texts are strings; a reference is told apart by the slash that it starts with.
void appendValue(std::string& out, CmpiData const& value) {
    bool const quoted = value.getType() == CMPI_string || value.getType() == CMPI_dateTime;
    if (value.isNull() || (!quoted && value.getType() != CMPI_ref)) {
        appendEncoded(out, value.str(), ',');
        return;
    }
    out += '"';
    if (quoted)
        appendWithoutSlash(out, value.str(), '"');
    else if (auto const reference = value.str(); reference.empty())
        out += "/:";
    else
        appendEncoded(out, reference, '"');
    out += '"';
}

}  // namespace

std::string CmpiObjectPath::str() const {
    std::string text;
    if (empty())
        return text;
    if (!_rep->host.empty()) {
        text += "//";
        appendEncoded(text, _rep->host, '/');
    }
    text += '/';
    appendWithoutSlash(text, _rep->nameSpace, ':');
    text += ':';
    appendEncoded(text, _rep->className.str(), '.');
    for (uint32_t i = 0; i < _rep->keys.size(); ++i) {
        auto const& [name, value] = _rep->keys[i];
        text += i == 0 ? '.' : ',';
        appendEncoded(text, name.str(), '=');
        text += '=';
        appendValue(text, value);
    }
    return text;
}

CmpiObjectPath makeCmpiObjectPath(CmpiBroker const&) {
    return CmpiObjectPath(SharedPointer(new CmpiObjectPath::Rep));
}

CmpiObjectPath makeCmpiObjectPath(CmpiBroker const& broker, std::string const& nameSpace,
                                  std::string const& className) {
    auto path = makeCmpiObjectPath(broker);
    path.setNameSpace(nameSpace);
    path.setClassName(className);
    return path;
}

CmpiObjectPath makeCmpiObjectPath(CmpiBroker const& broker, std::string const& nameSpace,
                                  std::string const& className, std::string const& host) {
    auto path = makeCmpiObjectPath(broker, nameSpace, className);
    path.setHost(host);
    return path;
}

}  // namespace CmpiCpp
