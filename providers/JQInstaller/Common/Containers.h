#pragma once

#include <cstdint>
#include <memory>
#include <utility>

/// The installer's utility library. It reports failure by return values and takes no locks.
namespace Common {

/// A doubly linked list, circular through a sentinel. A list that is never used allocates nothing.
template <typename T>
class List {
    struct Node {
        Node* next = this;
        Node* previous = this;
        T value{};
    };

    template <typename Value>
    class Position {
      public:
        Value& operator*() const { return _node->value; }
        Value* operator->() const { return &_node->value; }
        Position& operator++() {
            _node = _node->next;
            return *this;
        }
        Position& operator--() {
            _node = _node->previous;
            return *this;
        }
        bool operator==(Position const&) const = default;

      private:
        friend List;
        explicit Position(Node* node) : _node(node) {}
        Node* _node;
    };

  public:
    using iterator = Position<T>;
    using const_iterator = Position<T const>;

    List() = default;
    List(List const& other) : List() {
        for (T const& value : other) {
            pushBack(value);
        }
    }
    List(List&& other) noexcept = default;
    List& operator=(List other) noexcept {
        _sentinel.swap(other._sentinel);
        return *this;
    }
    ~List() {
        if (_sentinel) {
            _eraseAll();
        }
    }

    iterator begin() { return iterator(_end()->next); }
    iterator end() { return iterator(_end()); }
    const_iterator begin() const { return const_iterator(_end()->next); }
    const_iterator end() const { return const_iterator(_end()); }

    /// Puts a copy before the position.
    iterator insert(iterator position, T const& value) {
        auto node = std::make_unique<Node>();
        node->value = value;
        node->next = position._node;
        node->previous = position._node->previous;
        node->previous->next = node.get();
        node->next->previous = node.get();
        return iterator(node.release());
    }
    void pushBack(T const& value) { insert(end(), value); }

    /// The position is an element, never the end. Returns the one that follows.
    iterator erase(iterator position) {
        std::unique_ptr<Node> const node(position._node);
        node->previous->next = node->next;
        node->next->previous = node->previous;
        return iterator(node->next);
    }
    /// The list must not be empty.
    void popBack() { erase(--end()); }
    void popFront() { erase(begin()); }
    void clear() { _eraseAll(); }

    /// Walks the list.
    int32_t size() const {
        int32_t count = 0;
        for (auto position = begin(); position != end(); ++position) {
            ++count;
        }
        return count;
    }

  private:
    Node* _end() const {
        if (!_sentinel) {
            _sentinel = std::make_unique<Node>();
        }
        return _sentinel.get();
    }

    void _eraseAll() {
        for (auto position = begin(); position != end();) {
            position = erase(position);
        }
    }

    mutable std::unique_ptr<Node> _sentinel;
};

/// Owns an object together with its copies; the last one deletes it.
template <typename T>
class SharedPtr {
  public:
    explicit SharedPtr(T* object = nullptr) {
        std::unique_ptr<T> owned(object);
        _count = new int32_t(1);
        _object = owned.release();
    }
    SharedPtr(SharedPtr const& other) : _object(other._object), _count(other._count) { ++*_count; }
    /// By value: the other pointer may be part of the object that this one lets go.
    SharedPtr& operator=(SharedPtr other) {
        std::swap(_object, other._object);
        std::swap(_count, other._count);
        return *this;
    }
    ~SharedPtr() { _release(); }

    T* get() const { return _object; }
    T* operator->() const { return _object; }
    T& operator*() const { return *_object; }

  private:
    // Neither the compiler's nor the linter's search for use after free can follow a count.
    // NOLINTBEGIN(clang-analyzer-cplusplus.NewDelete*)
    [[gnu::noinline]] void _release() {
        if (--*_count == 0) {
            delete _object;
            delete _count;
        }
    }
    // NOLINTEND(clang-analyzer-cplusplus.NewDelete*)

    T* _object = nullptr;
    int32_t* _count = nullptr;
};

}  // namespace Common
