#pragma once

#include <cstddef>
#include <cstdint>

namespace Common {

/// Gives the classes that derive from it their storage from one pool of the process: ten arenas of 65535
/// bytes. The pool doesn't grow, and its callers see to it that only one uses it at a time.
class GlobalStaticAllocator {
  public:
    /// Zero-filled storage at any address, or null when nothing fits.
    static void* allocate(size_t size);
    /// Ignores a pointer that isn't the pool's.
    static void release(void* pointer);

    /// Aligned for any type; std::bad_alloc when nothing fits.
    static void* operator new(size_t size);
    static void* operator new[](size_t size);
    static void* operator new(size_t size, GlobalStaticAllocator const&);
    static void* operator new[](size_t size, GlobalStaticAllocator const&);

    static void operator delete(void* object);
    static void operator delete[](void* objects);
    static void operator delete(void* object, GlobalStaticAllocator const&);
    static void operator delete[](void* objects, GlobalStaticAllocator const&);
};

/// The policy under which a full pool of fixed blocks overflows into the global one. Under any other it gives
/// null.
inline constexpr int POOL_OVERFLOWS = 2;

/// The first free block of a pool that belongs to the caller; `flags` has a byte for each block, 0 when free.
void* poolAllocate(size_t blockSize, size_t count, void* base, uint8_t* flags, int policy);
void poolFree(void* pointer, size_t blockSize, size_t count, void* base, uint8_t* flags, int policy);

}  // namespace Common
