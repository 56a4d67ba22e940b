#pragma once

#include <vector>

#include "Announced.h"
#include "Logger/Logger.h"

/// A value that is null until one is stored: what this machine doesn't tell is not a zero.
template <typename T>
class Property {
  public:
    bool isNull() const { return _isNull; }
    T getValue() const { return _value; }
    void setValue(T const& value) {
        _value = value;
        _isNull = false;
    }

    /// As a getter of a data object: 0 and the value, or 1 with `out` untouched.
    int get(T& out) const {
        if (_isNull) {
            return 1;
        }
        out = _value;
        return 0;
    }

  private:
    bool _isNull = true;
    T _value = {};
};

/// A list is null while it is empty.
template <typename Element>
class Property<std::vector<Element>> {
  public:
    void setValue(std::vector<Element> const& list) { _list = list; }
    int get(std::vector<Element>& out) const {
        if (_list.empty()) {
            return 1;
        }
        out = _list;
        return 0;
    }

  private:
    std::vector<Element> _list;
};

// NOLINTBEGIN(bugprone-macro-parentheses): a type can't stand in parentheses.
/// A property of a data object: its member, `getName` and `setName`.
#define MEMORY_PROPERTY(Name, Type)     \
  private:                              \
    Property<Type> _##Name;             \
                                        \
  public:                               \
    int get##Name(Type& out) const {    \
        return _##Name.get(out);        \
    }                                   \
    void set##Name(Type const& value) { \
        _##Name.setValue(value);        \
    }
// NOLINTEND(bugprone-macro-parentheses)

/// A data object's logger. It takes no part in copying: a copy has none, and an assignment leaves it.
class OwnLogger {
  public:
    OwnLogger() = default;
    OwnLogger(Logger const& logger, char const* className) : _logger(announced(logger, className)) {}
    OwnLogger(OwnLogger const&) noexcept {}
    OwnLogger& operator=(OwnLogger const&) noexcept { return *this; }

    Logger const* operator->() const { return &_logger; }

  private:
    Logger _logger;
};
