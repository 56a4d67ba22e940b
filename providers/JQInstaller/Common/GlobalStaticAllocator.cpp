#include "GlobalStaticAllocator.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <new>

namespace Common {
namespace {

constexpr size_t ARENA_COUNT = 10;
constexpr size_t ARENA_SIZE = 65535;
/// A used block begins with the number of bytes that follow.
constexpr size_t USED_HEADER = 2;
/// A free block begins with its whole size and the distance to the next free one, 0 for none.
constexpr size_t FREE_HEADER = 4;
constexpr size_t NEXT_FIELD = 2;
constexpr size_t ALIGNMENT = alignof(std::max_align_t);
constexpr uint8_t FREED_BYTE = 0xDD;

// Headers lie at any address.

size_t load(uint8_t const* field) {
    uint16_t value = 0;
    memcpy(&value, field, sizeof value);
    return value;
}

void store(uint8_t* field, size_t value) {
    auto const narrow = static_cast<uint16_t>(value);
    memcpy(field, &narrow, sizeof narrow);
}

uint8_t* followerOf(uint8_t* block) {
    size_t const distance = load(block + NEXT_FIELD);
    return distance == 0 ? nullptr : block + distance;
}

void setFollower(uint8_t* block, uint8_t const* follower) {
    store(block + NEXT_FIELD, follower ? follower - block : 0);
}

/// Its free blocks are linked by ascending address.
class Arena {
  public:
    uint16_t freeBlocks() const { return _freeBlocks; }

    /// The first block that fits exactly or leaves room for a free one.
    uint8_t* take(size_t need) {
        uint8_t* predecessor = nullptr;
        for (uint8_t* block = _head; block; predecessor = block, block = followerOf(block)) {
            size_t const size = load(block);
            if (size == need) {
                _link(predecessor, followerOf(block));
                --_freeBlocks;
                return block;
            }
            if (size >= need + FREE_HEADER) {
                uint8_t* const remainder = block + need;
                store(remainder, size - need);
                setFollower(remainder, followerOf(block));
                _link(predecessor, remainder);
                return block;
            }
        }
        return nullptr;
    }

    void give(uint8_t* block, size_t size) {
        memset(block, 0, size);
        uint8_t* predecessor = nullptr;
        uint8_t* follower = _head;
        while (follower && follower < block) {
            predecessor = follower;
            follower = followerOf(follower);
        }
        store(block, size);
        setFollower(block, follower);
        _link(predecessor, block);
        ++_freeBlocks;

        _mergeWithFollower(block);
        if (predecessor) {
            _mergeWithFollower(predecessor);
        }
    }

  private:
    void _link(uint8_t* predecessor, uint8_t* block) {
        if (predecessor) {
            setFollower(predecessor, block);
        } else {
            _head = block;
        }
    }

    void _mergeWithFollower(uint8_t* block) {
        uint8_t* const follower = followerOf(block);
        if (follower && follower == block + load(block)) {
            store(block, load(block) + load(follower));
            setFollower(block, followerOf(follower));
            --_freeBlocks;
        }
    }

    uint8_t* _head = nullptr;
    uint16_t _freeBlocks = 0;
};

// Never given back: streams may be destroyed at any point of the process's end.
uint8_t* arenaBase = nullptr;
std::array<Arena, ARENA_COUNT> arenas;

void setUp() {
    if (arenaBase) {
        return;
    }
    arenaBase = new uint8_t[ARENA_COUNT * ARENA_SIZE];
    for (size_t index = 0; index < ARENA_COUNT; ++index) {
        arenas[index].give(arenaBase + index * ARENA_SIZE, ARENA_SIZE);
    }
}

/// For a pointer below the base, more than any pool holds.
size_t distanceFrom(void const* base, void const* pointer) {
    return reinterpret_cast<uintptr_t>(pointer) - reinterpret_cast<uintptr_t>(base);
}

}  // namespace

void* GlobalStaticAllocator::allocate(size_t size) {
    setUp();
    if (size > ARENA_SIZE - USED_HEADER) {
        return nullptr;
    }
    size_t const need = std::max(size + USED_HEADER, FREE_HEADER);
    std::array<bool, ARENA_COUNT> tried{};
    for (size_t step = 0; step < ARENA_COUNT; ++step) {
        // The least fragmented first.
        size_t best = ARENA_COUNT;
        for (size_t index = 0; index < ARENA_COUNT; ++index) {
            if (!tried[index] &&
                (best == ARENA_COUNT || arenas[index].freeBlocks() < arenas[best].freeBlocks())) {
                best = index;
            }
        }
        tried[best] = true;
        if (uint8_t* const block = arenas[best].take(need)) {
            memset(block, 0, need);
            store(block, need - USED_HEADER);
            return block + USED_HEADER;
        }
    }
    return nullptr;
}

void GlobalStaticAllocator::release(void* pointer) {
    setUp();
    size_t const offset = distanceFrom(arenaBase, pointer) - USED_HEADER;
    // No block begins in an arena's last bytes; a pointer just behind the pool would seem to.
    if (offset >= ARENA_COUNT * ARENA_SIZE || offset % ARENA_SIZE > ARENA_SIZE - FREE_HEADER) {
        return;
    }
    uint8_t* const block = arenaBase + offset;
    arenas[offset / ARENA_SIZE].give(block, load(block) + USED_HEADER);
}

// The byte in front of an object says how far it lies from what allocate returned.

void* GlobalStaticAllocator::operator new(size_t size) {
    auto* const storage = static_cast<uint8_t*>(size < ARENA_SIZE ? allocate(size + ALIGNMENT) : nullptr);
    if (!storage) {
        throw std::bad_alloc();
    }
    size_t const padding = ALIGNMENT - reinterpret_cast<uintptr_t>(storage) % ALIGNMENT;
    storage[padding - 1] = static_cast<uint8_t>(padding);
    return storage + padding;
}

void GlobalStaticAllocator::operator delete(void* object) {
    if (auto* const bytes = static_cast<uint8_t*>(object)) {
        release(bytes - bytes[-1]);
    }
}

void* GlobalStaticAllocator::operator new[](size_t size) {
    return operator new(size);
}

void* GlobalStaticAllocator::operator new(size_t size, GlobalStaticAllocator const&) {
    return operator new(size);
}

void* GlobalStaticAllocator::operator new[](size_t size, GlobalStaticAllocator const&) {
    return operator new(size);
}

void GlobalStaticAllocator::operator delete[](void* objects) {
    operator delete(objects);
}

void GlobalStaticAllocator::operator delete(void* object, GlobalStaticAllocator const&) {
    operator delete(object);
}

void GlobalStaticAllocator::operator delete[](void* objects, GlobalStaticAllocator const&) {
    operator delete(objects);
}

void* poolAllocate(size_t blockSize, size_t count, void* base, uint8_t* flags, int policy) {
    for (size_t index = 0; index < count; ++index) {
        if (flags[index] == 0) {
            flags[index] = 1;
            return static_cast<uint8_t*>(base) + index * blockSize;
        }
    }
    return policy == POOL_OVERFLOWS ? GlobalStaticAllocator::allocate(blockSize) : nullptr;
}

void poolFree(void* pointer, size_t blockSize, size_t count, void* base, uint8_t* flags, int policy) {
    size_t const offset = distanceFrom(base, pointer);
    if (offset < count * blockSize) {
        size_t const index = offset / blockSize;
        memset(static_cast<uint8_t*>(base) + index * blockSize, FREED_BYTE, blockSize);
        flags[index] = 0;
    } else if (policy == POOL_OVERFLOWS) {
        GlobalStaticAllocator::release(pointer);
    }
}

}  // namespace Common
