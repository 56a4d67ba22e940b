#pragma once

#include <iosfwd>
#include <string>
#include <string_view>

namespace CmpiCpp {

/// The name of a class, property, key, role or method. Names compare without regard to case; a null text is
/// the empty name.
class CmpiName {
  public:
    CmpiName() = default;
    CmpiName(char const* text) : _text(text != nullptr ? text : "") {}
    CmpiName(std::string text) : _text(std::move(text)) {}

    std::string const& str() const { return _text; }
    char const* c_str() const { return _text.c_str(); }
    bool empty() const { return _text.empty(); }

    friend bool operator==(CmpiName const& a, CmpiName const& b) { return equal(a._text, b._text); }

    /// Case-insensitive equality of two names that are at hand as text.
    static bool equal(std::string_view a, std::string_view b);

  private:
    std::string _text;
};

std::ostream& operator<<(std::ostream&, CmpiName const&);

}  // namespace CmpiCpp
