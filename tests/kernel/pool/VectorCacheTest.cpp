/*
 * Checks the cache that lends lists and arrays and takes them back for reuse. Lists are kept in
 * buckets by capacity and arrays by exact length, and what comes back is handed out empty or
 * cleared. Reuse is recognised by comparing memory addresses or array handles. Further tests cover
 * the removal of big arrays that nobody requests, the copy helpers, and use from several threads,
 * with a frozen clock where age matters.
 */
#include <gtest/gtest.h>

#include <set>
#include <thread>

#include "kernel/pool/VectorCacheManager.h"
#include "runtime/core/Log.h"

namespace LightQz {
namespace {

using Cache = VectorCache<int32_t>;

TEST(VectorCacheTest, ListsHaveTheRoomOfTheirBucket) {
    Cache cache;
    VectorCache<bool> bools;
    // Below 50 the size is its own bucket, and up to 1000 it goes up to the next hundred. From
    // there the steps widen, and a size on a step can move to the next one: 1500 gives 2000 and
    // 5000 gives 6000, whereas 1000 stays.
    for (const auto& [size, bucket] : {std::pair{0, 0},
                                       {1, 1},
                                       {49, 49},
                                       {50, 100},
                                       {100, 100},
                                       {101, 200},
                                       {1000, 1000},
                                       {1001, 1500},
                                       {1500, 2000},
                                       {2500, 3000},
                                       {4000, 5000},
                                       {5000, 6000},
                                       {6000, 8000},
                                       {7999, 8000}}) {
        Cache::List list;
        EXPECT_EQ(cache.AttainList(size, list), bucket) << size;
        EXPECT_EQ(list.capacity(), bucket);
        VectorCache<bool>::List flags;
        bools.AttainList(size, flags);
        EXPECT_EQ(flags.capacity(), bucket);
    }
}

TEST(VectorCacheTest, ListsComeBackEmptyToTheBucketOfTheirSize) {
    Cache cache;
    Cache::List list, other;
    // 120 falls into the bucket of 200, and so does the 150 requested later, which is why the same
    // memory can come back.
    const int32_t size = cache.AttainList(120, list);
    list.assign(10, 7);
    const int32_t* memory = list.data();
    cache.ReleaseList(list, size);
    EXPECT_EQ(list.capacity(), 0u);
    cache.ReleaseList(list, size);  // a second release has no effect
    cache.AttainList(150, list);
    EXPECT_EQ(list.data(), memory);
    EXPECT_TRUE(list.empty());
    // The bucket is empty now. Had the second release stored the emptied list, it would come out
    // here without any room.
    cache.AttainList(150, other);
    EXPECT_EQ(other.capacity(), 200u);

    // A list that has grown is kept for its new capacity, if lists of that size have been requested before.
    Cache fresh;
    fresh.AttainList(100, list);
    list.reserve(230);
    // A capacity of 230 matches no requested bucket, so the list is dropped although 200 is passed
    // as its size. The next request gets a new list of exactly 200.
    fresh.ReleaseList(list, 200);
    fresh.AttainList(200, list);
    EXPECT_EQ(list.capacity(), 200u);
    fresh.AttainList(100, other);
    other.reserve(200);
    memory = other.data();
    // Released without a size: the capacity of 200 leads to its bucket, which the request for 200
    // above has created.
    fresh.ReleaseList(other);
    fresh.AttainList(200, other);
    EXPECT_EQ(other.data(), memory);
}

TEST(VectorCacheTest, ArraysComeBackClearedUnderTheirOwnLength) {
    VectorCache<std::string> cache;
    Array<std::string> array;
    EXPECT_EQ(cache.AttainArray(3, array), 3);
    // A second handle to the same array. Comparing handles asks whether it is the same array, not
    // whether the contents are equal, as the last check of this test shows.
    const Array<std::string> first = array;
    array[1] = "x";
    cache.ReleaseArray(array, 3);
    EXPECT_FALSE(array);
    cache.ReleaseArray(array, 3);
    cache.AttainArray(3, array);
    EXPECT_EQ(array, first);
    EXPECT_EQ(array[1], "");

    cache.AttainArray(2, array);
    Array<std::string> wrong = first;
    // An array of length 3 given back as length 2 must not be lent to someone who asks for 2.
    cache.ReleaseArray(wrong, 2);
    cache.AttainArray(2, array);
    EXPECT_EQ(array.Length(), 2);

    Array<std::string> unknown(5);
    const Array<std::string> same = unknown;
    // Length 5 has not been requested yet, so this array is not kept and the next request gets
    // another one.
    cache.ReleaseArray(unknown);
    cache.AttainArray(5, array);
    EXPECT_FALSE(array == same);
}

TEST(VectorCacheTest, BigArraysGoWhenNobodyAskedForThemInTenMinutes) {
    const runtime::Log::Capture log;
    runtime::Time::Freeze(0);
    Cache cache;
    Array<int32_t> a, b, small;
    // Length 1024 is not collected and 1025 is, so only two of the three arrays can go.
    cache.AttainArray(1024, small);
    cache.AttainArray(1025, a);
    cache.AttainArray(1025, b);
    runtime::Time::Advance(300);
    cache.ReleaseArray(a);  // a release does not count as a request
    cache.ReleaseArray(b);
    cache.ReleaseArray(small);
    runtime::Time::Advance(300);
    // Exactly 600 seconds after the request is not old enough; 601 seconds is. Each successful
    // call removes one array, hence two true results and then false.
    EXPECT_FALSE(cache.CheckGC());
    runtime::Time::Advance(1);
    EXPECT_TRUE(cache.CheckGC());
    EXPECT_TRUE(cache.CheckGC());
    EXPECT_FALSE(cache.CheckGC());
    // Comes before the ASSERT, which would leave the test on failure with the clock still frozen.
    runtime::Time::Thaw();
    ASSERT_EQ(log.Lines().size(), 2u);
    EXPECT_EQ(log.Lines()[0].text, "listArray gc ");
}

TEST(VectorCacheTest, CopiesKeepMergedChannelsInStep) {
    const runtime::Log::Capture log;
    Cache::List to;
    to.reserve(4);
    // The assignment keeps the reserved capacity of 4. Writing three values from index 2 ends at
    // 5, which is logged, and the list grows.
    to = {1, 2};
    Cache::CopyList({3, 4, 5}, to, 2, 3);
    EXPECT_EQ(to, (Cache::List{1, 2, 3, 4, 5}));
    // An empty source with a count of 1 appends one zero, and with a count of 0 nothing, so a
    // channel without data can stay as long as the others.
    Cache::CopyList({}, to, 0, 1);
    Cache::CopyList({}, to, 0, 0);
    EXPECT_EQ(to, (Cache::List{1, 2, 3, 4, 5, 0}));

    const Array<int32_t> array(8);
    // From index 4 only four places are left for five values, so nothing is copied and the refusal
    // is logged. From index 3 they fill places 3 to 7 exactly.
    Cache::CopyListToArray({1, 2, 3, 4, 5}, array, 4);
    EXPECT_EQ(array[4], 0);
    Cache::CopyListToArray({1, 2, 3, 4, 5}, array, 3);
    EXPECT_EQ(array[3], 1);
    EXPECT_EQ(array[7], 5);

    ASSERT_EQ(log.Lines().size(), 2u);
    EXPECT_EQ(log.Lines()[0].text, " > nDstCapacity --  4  endPos = 5 nSrcCount=3 dstIdx=2");
    EXPECT_EQ(log.Lines()[1].text, "CopyListToArray srcCount 5 < nLeftLen4");
}

TEST(VectorCacheTest, TheManagerLooksForOldArraysEveryFiveSeconds) {
    const runtime::Log::Capture log;
    runtime::Time::Freeze(0);
    VectorCacheManager manager;
    manager.InitSingleton();
    Array<float> floats;
    manager.floatCache().AttainArray(2000, floats);
    manager.floatCache().ReleaseArray(floats);
    runtime::Time::Advance(1000);
    // The manager adds up the second argument: 4.5 is below the five seconds, and the further 0.5
    // reaches them. The array is old enough both times.
    manager.SingletonUpdate(0, 4.5f);
    EXPECT_TRUE(log.Lines().empty());
    manager.SingletonUpdate(0, 0.5f);
    EXPECT_EQ(log.Lines().size(), 1u);
    runtime::Time::Thaw();
}

TEST(VectorCacheThreads, NothingIsLentTwice) {
    Cache cache;
    std::vector<std::thread> threads;
    for (int32_t id = 1; id <= 12; ++id) {  // more threads than lanes
        threads.emplace_back([&cache, id] {
            for (int round = 0; round < 2000; ++round) {
                Cache::List list;
                Array<int32_t> array;
                // The sizes 60, 160 and 260 and the array lengths 1100 and 1101 make the threads
                // compete for a few buckets.
                const int32_t size = cache.AttainList(60 + round % 3 * 100, list);
                cache.AttainArray(1100 + round % 2, array);
                ASSERT_TRUE(list.empty());
                ASSERT_EQ(array[9], 0);
                list.assign(20, id);
                // Leaves a mark that has to be cleared before the array is lent again. If two
                // threads held the same memory, one would find the other's id in the checks below.
                array[9] = id;
                if (round % 50 == 0) {
                    std::this_thread::yield();
                    cache.CheckGC();
                }
                ASSERT_EQ(std::ranges::count(list, id), 20);
                ASSERT_EQ(array[9], id);
                cache.ReleaseList(list, size);
                cache.ReleaseArray(array);
            }
        });
    }
    for (std::thread& thread : threads) {
        thread.join();
    }
}

TEST(VectorCacheThreads, WhatOneThreadGivesBackAnotherTakes) {
    Cache cache;
    Cache::List list;
    const int32_t size = cache.AttainList(100, list);
    const int32_t* memory = list.data();
    // Each thread is joined before the next starts, so the list is surely back when a different
    // thread asks for it.
    std::thread([&] { cache.ReleaseList(list, size); }).join();
    std::thread([&] { cache.AttainList(100, list); }).join();
    EXPECT_EQ(list.data(), memory);
}

}  // namespace
}  // namespace LightQz
