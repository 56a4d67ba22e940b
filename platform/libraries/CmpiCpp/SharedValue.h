#pragma once

#include <atomic>
#include <cstdint>
#include <utility>

namespace CmpiCpp {

/// Base of a value that several objects share until one of them changes it.
class SharedValue {
  public:
    SharedValue() = default;
    SharedValue(SharedValue const&) {}
    SharedValue& operator=(SharedValue const&) = delete;
    virtual ~SharedValue() = default;

  private:
    template <typename Value>
    friend class SharedPointer;
    std::atomic<uint32_t> _owners{1};
};

/// One owner of a shared value. It always has one: a move is a copy, so no object is ever left without.
/// `Value` may be incomplete where owners are only copied.
template <typename Value>
class SharedPointer {
  public:
    /// Takes over a value made with `new`.
    explicit SharedPointer(Value* value) : _value(value) {}
    SharedPointer(SharedPointer const& other) noexcept : _value(other._value) {
        _value->_owners.fetch_add(1, std::memory_order_relaxed);
    }
    SharedPointer& operator=(SharedPointer other) noexcept {
        std::swap(_value, other._value);
        return *this;
    }
    ~SharedPointer() {
        if (_value->_owners.fetch_sub(1, std::memory_order_acq_rel) == 1)
            delete _value;
    }

    Value const& operator*() const { return static_cast<Value const&>(*_value); }
    Value const* operator->() const { return &**this; }

    /// The value for changing, which no other owner sees.
    Value& own() {
        if (_value->_owners.load(std::memory_order_acquire) != 1)
            *this = SharedPointer(new Value(**this));
        return static_cast<Value&>(*_value);
    }

  private:
    SharedValue* _value;
};

}  // namespace CmpiCpp
