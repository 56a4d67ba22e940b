/*
 * Tests the arena allocator, the fixed pool and the containers. The allocator tests share one
 * static pool, so each has to give back what it took, and the fixture checks this by taking the
 * whole pool again. The container tests follow lifetimes through objects that append their letter
 * to a string on destruction, so the string shows the number and the order of the deaths.
 */
#include <algorithm>
#include <cstring>
#include <map>
#include <random>

#include "../GlobalStaticAllocator.h"
#include "Support.h"

namespace Common {
namespace {

using Pool = GlobalStaticAllocator;
constexpr size_t WHOLE_ARENA = 65533;

char* take(size_t size) {
    return static_cast<char*>(Pool::allocate(size));
}

// Counts the arenas that are entirely free: it takes whole ones until the pool refuses, then
// releases them. A single small block left in an arena lowers the count.
int wholeArenas() {
    std::vector<char*> arenas;
    while (char* const arena = take(WHOLE_ARENA)) {
        arenas.push_back(arena);
    }
    std::ranges::for_each(arenas, Pool::release);
    return static_cast<int>(arenas.size());
}

class Allocator : public testing::Test {
    // Runs after each test of the fixture, so a leak is reported by the test that caused it.
    void TearDown() override { EXPECT_EQ(10, wholeArenas()); }
};

TEST_F(Allocator, BlocksNeverOverlapAndComeZeroed) {
    std::mt19937 random(7);
    std::map<char*, size_t> used;
    int refused = 0;
    for (int step = 0; step < 20000; ++step) {
        if (!used.empty() && random() % 5 < 2) {
            auto const block = std::next(used.begin(), random() % used.size());
            // Each block was filled with 'x' over its full size, so a neighbour that was zeroed or
            // managed inside it shows up here.
            ASSERT_EQ(std::string(block->second, 'x'), std::string(block->first, block->second));
            Pool::release(block->first);
            used.erase(block);
            continue;
        }
        // A quarter of the steps ask for up to 8999 bytes and the others for up to 11, which mixes
        // exhaustion with fragmentation. Size 0 occurs too and must still get an address of its
        // own.
        size_t const size = random() % (step % 4 == 0 ? 9000 : 12);
        char* const block = take(size);
        if (!block) {
            ++refused;
            continue;
        }
        ASSERT_EQ(std::string(size, '\0'), std::string(block, size));
        ASSERT_TRUE(used.emplace(block, size).second);
        memset(block, 'x', size);
    }
    // Without a refusal the run would not have tested a full pool.
    EXPECT_GT(refused, 0);
    for (auto const& block : used) {
        Pool::release(block.first);
    }
}

TEST_F(Allocator, SearchesTheLeastFragmentedArenaForTheFirstFit) {
    EXPECT_EQ(nullptr, take(WHOLE_ARENA + 1));
    EXPECT_EQ(nullptr, take(SIZE_MAX));
    char* const hole = take(10);
    char* const tiny[] = {take(0), take(1), take(2)};
    // The offsets show the space used: 12 bytes for a block of 10, and 4 for one of 0 or 1.
    EXPECT_THAT(std::vector<void*>(tiny, tiny + 3), testing::ElementsAre(hole + 12, hole + 16, hole + 20));
    Pool::release(hole);

    std::vector<char*> others;
    for (ptrdiff_t arena = 1; arena < 10; ++arena) {
        others.push_back(take(10));
        EXPECT_EQ(arena * 65535, others.back() - hole);
        // This fills the rest of the arena, so that only the first one has room for the sizes
        // below.
        others.push_back(take(WHOLE_ARENA - 12));
    }
    // Blocks cost 2 bytes extra, and the hole is 12 wide. Size 10 fills it and 6 leaves 4, enough
    // for a least block; 9 and 7 would leave 1 and 3, so they land behind the tiny blocks at 24.
    for (auto const& [size, offset] : {std::pair{10, 0}, {9, 24}, {7, 24}, {6, 0}}) {
        char* const block = take(size);
        EXPECT_EQ(offset, block - hole) << size;
        Pool::release(block);
    }

    char outside[4] = {};
    // These must change nothing. The last address lies ten arena steps of 65535 on, just behind
    // the pool.
    Pool::release(nullptr);
    Pool::release(outside);
    Pool::release(hole - 2 + 655350);
    std::ranges::for_each(others, Pool::release);
    std::ranges::for_each(tiny, Pool::release);
}

TEST_F(Allocator, ObjectsAreAlignedAndFoundAgain) {
    struct Object : virtual Pool {
        long double value = 1;
    };
    // The block taken first moves the start of the free space, so alignment can't come out right
    // by chance.
    for (size_t shift = 2; shift < 20; ++shift) {
        char* const before = take(shift);
        std::unique_ptr<Object> const one(new Object), placed(new (Pool()) Object);
        std::unique_ptr<Object[]> const several(new Object[3]);
        for (void* object : {one.get(), placed.get(), several.get()}) {
            EXPECT_EQ(0u, reinterpret_cast<uintptr_t>(object) % alignof(std::max_align_t));
        }
        Pool::release(before);
    }
    // At 16 bytes or more apiece, 5000 objects exceed an arena.
    EXPECT_THROW(std::make_unique<Object[]>(5000), std::bad_alloc);
    Pool::operator delete(nullptr);
}

TEST_F(Allocator, AFixedPoolOverflowsOnlyByItsPolicy) {
    uint8_t blocks[2][3] = {};
    uint8_t flags[2] = {};
    EXPECT_EQ(blocks[0], poolAllocate(3, 2, blocks, flags, 2));
    EXPECT_EQ(blocks[1], poolAllocate(3, 2, blocks, flags, 2));
    EXPECT_EQ(nullptr, poolAllocate(3, 2, blocks, flags, 0));
    EXPECT_EQ(nullptr, poolAllocate(3, 2, blocks, flags, 4));

    void* const overflow = poolAllocate(3, 2, blocks, flags, 2);
    // Policy 0 leaves a block from outside the fixed pool alone, so its arena still counts as
    // used; policy 2 releases it.
    poolFree(overflow, 3, 2, blocks, flags, 0);
    EXPECT_EQ(9, wholeArenas());
    poolFree(overflow, 3, 2, blocks, flags, 2);

    // An address inside a block frees that whole block, and the fill shows that its neighbour
    // isn't touched.
    poolFree(&blocks[1][2], 3, 2, blocks, flags, 0);
    EXPECT_THAT(blocks[0], testing::Each(0));
    EXPECT_THAT(blocks[1], testing::Each(0xDD));
    EXPECT_EQ(blocks[1], poolAllocate(3, 2, blocks, flags, 0));
}

/// Writes its name down when it is destroyed.
struct Mortal {
    Mortal(std::string& deaths, char name) : deaths(deaths), name(name) {}
    virtual ~Mortal() { deaths += name; }
    std::string& deaths;
    char name;
    SharedPtr<Mortal> next;
};

TEST(Containers, APointeeDiesOnceWithItsLastHolder) {
    std::string deaths;
    {
        SharedPtr<Mortal> a(new Mortal(deaths, 'a'));
        SharedPtr<Mortal> b(new Mortal(deaths, 'b'));
        SharedPtr<Mortal> const& same = a;
        a = same;
        SharedPtr<Mortal> copy = a;
        a = copy;
        a = b;
        EXPECT_EQ("", deaths);
        copy->next = SharedPtr<Mortal>(new Mortal(deaths, 'c'));
        // The old pointee holds the new one. The new one must be held before the old is released,
        // or 'c' would die together with 'a'.
        copy = copy->next;
        EXPECT_EQ("a", deaths);
        copy = SharedPtr<Mortal>(nullptr);
        EXPECT_EQ("ac", deaths);
    }
    EXPECT_EQ("acb", deaths);
}

TEST(Containers, ACopiedListHasItsOwnNodes) {
    using Mortals = List<SharedPtr<Mortal>>;
    std::string deaths;
    {
        Mortals list;
        EXPECT_TRUE(list.begin() == list.end());
        for (char const name : "acde"s) {
            list.pushBack(SharedPtr<Mortal>(new Mortal(deaths, name)));
        }
        EXPECT_EQ('b', (*list.insert(++list.begin(), SharedPtr<Mortal>(new Mortal(deaths, 'b'))))->name);
        Mortals const& same = list;
        list = same;
        Mortals copy = list;
        list.popFront();
        list.popBack();
        // The original is down to 'b' and 'c', while the copy still holds all five pointees, so
        // nothing has died yet.
        EXPECT_TRUE(list.erase(--list.end()) == list.end());
        EXPECT_EQ(2, list.size());
        EXPECT_EQ(5, copy.size());
        EXPECT_EQ("", deaths);
        copy = list;
        // Assigning over the copy drops the last holders of 'a', 'd' and 'e', in list order.
        EXPECT_EQ("ade", deaths);
        list.clear();
        list.pushBack(*copy.begin());
        EXPECT_EQ(1, list.size());
        list.clear();
    }
    EXPECT_EQ("adebc", deaths);
}

}  // namespace
}  // namespace Common
