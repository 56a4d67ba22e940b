#pragma once

#include <cstddef>
#include <type_traits>
#include <utility>

/// The value in the key's row of a table of pairs.
template <typename Key, typename Value, size_t rows>
constexpr Value lookUp(std::pair<Key, Value> const (&table)[rows], std::type_identity_t<Key> key,
                       std::type_identity_t<Value> otherwise) {
    for (auto const& row : table) {
        if (row.first == key) {
            return row.second;
        }
    }
    return otherwise;
}
