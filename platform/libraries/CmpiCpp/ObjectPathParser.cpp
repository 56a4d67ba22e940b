#include "CmpiCpp/ObjectPathParser.h"

#include <charconv>
#include <string_view>

#include "CmpiCpp/CmpiStatus.h"

namespace CmpiCpp {

namespace {

/// No class has references that nest deeper, and the work grows faster than the depth.
constexpr int DEEPEST = 8;

class Parser {
  public:
    Parser(std::string const& text, int depth) : _text(text), _rest(text), _depth(depth) {}

    CmpiObjectPath path() {
        auto path = makeCmpiObjectPath(nullptr);
        if (_rest.empty())
            return path;
        if (accept("//"))
            path.setHost(upTo('/'));
        else if (!accept("/"))
            malformed();
        path.setNameSpace(upTo(':'));
        auto const classEnd = std::min(_rest.find('.'), _rest.size());
        path.setClassName(decoded(_rest.substr(0, classEnd)));
        _rest.remove_prefix(classEnd);
        while (!_rest.empty()) {
            if (!accept(path.getKeyCount() == 0 ? "." : ","))
                malformed();
            auto const name = upTo('=');
            path.addKey(name, value());
        }
        return path;
    }

  private:
    [[noreturn]] void malformed() const {
        throw CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER, "not an object path: " + _text);
    }

    bool accept(std::string_view expected) {
        bool const found = _rest.starts_with(expected);
        _rest.remove_prefix(found ? expected.size() : 0);
        return found;
    }

    /// Takes the text up to the character, and the character with it.
    std::string upTo(char end) {
        auto const length = _rest.find(end);
        if (length == std::string_view::npos)
            malformed();
        auto const part = _rest.substr(0, length);
        _rest.remove_prefix(length + 1);
        return decoded(part);
    }

    std::string decoded(std::string_view part) const {
        std::string text;
        for (std::size_t i = 0; i < part.size(); ++i) {
            if (part[i] != '%') {
                text += part[i];
                continue;
            }
            auto const digits = part.substr(i + 1, 2);
            unsigned char byte = 0;
            auto const* const end = digits.data() + digits.size();
            if (digits.size() != 2 || std::from_chars(digits.data(), end, byte, 16).ptr != end)
                malformed();
            text += static_cast<char>(byte);
            i += 2;
        }
        return text;
    }

    CmpiData value() {
        if (accept("\"")) {
            bool const reference = _rest.starts_with('/');
            auto const text = upTo('"');
            if (!reference)
                return text;
            if (_depth == DEEPEST)
                throw CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER,
                                 "the references of an object path nest too deep");
            return Parser(text, _depth + 1).path();
        }
        auto const word = _rest.substr(0, _rest.find(','));
        _rest.remove_prefix(word.size());
        if (word == "true" || word == "false")
            return word == "true";
        if (word == "null")
            return CmpiData::null(CMPI_string);
        return word.starts_with('-') ? number<int64_t>(word) : number<uint64_t>(word);
    }

    template <typename Integer>
    CmpiData number(std::string_view word) const {
        Integer value = 0;
        auto const* const end = word.data() + word.size();
        auto const [last, error] = std::from_chars(word.data(), end, value);
        if (error != std::errc() || last != end)
            malformed();
        return value;
    }

    std::string const& _text;
    std::string_view _rest;
    int const _depth;
};

}  // namespace

CmpiObjectPath parseObjectPath(std::string const& text) {
    return Parser(text, 0).path();
}

}  // namespace CmpiCpp
