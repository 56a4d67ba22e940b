#pragma once

#include <atomic>
#include <map>
#include <mutex>
#include <utility>

namespace sim {

/// Values by key, for all threads. It is there before any constructor runs and is never destroyed: the
/// process opens files before main and flushes them last of all. While it is empty, looking up costs one
/// comparison.
template <typename Key, typename Value>
class Registry {
  public:
    void put(Key const& key, Value value) {
        std::lock_guard const lock(_mutex);
        if (!_values) {
            _values = new std::map<Key, Value>;
        }
        std::swap((*_values)[key], value);
        _size = _values->size();
    }
    /// The value, or an empty one.
    Value find(Key const& key) const {
        return look(key, [](auto) {});
    }
    Value take(Key const& key) {
        return look(key, [this](auto found) {
            _values->erase(found);
            _size = _values->size();
        });
    }

  private:
    template <typename Then>
    Value look(Key const& key, Then const& then) const {
        if (_size == 0) {
            return {};
        }
        std::lock_guard const lock(_mutex);
        auto const found = _values->find(key);
        if (found == _values->end()) {
            return {};
        }
        Value value = found->second;
        then(found);
        return value;
    }

    mutable std::mutex _mutex;
    std::atomic<size_t> _size = 0;
    std::map<Key, Value>* _values = nullptr;
};

}  // namespace sim
