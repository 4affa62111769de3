#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>

#include "kernel/containers/BetterList.h"
#include "kernel/containers/VaryingList.h"

namespace LightQz {
namespace {

using testing::Each;
using testing::ElementsAre;

template <class... Items>
BetterList<int> Better(Items... items) {
    BetterList<int> list;
    (list.Add(items), ...);
    return list;
}

TEST(BetterList, GrowsByDoublingAndNeverShrinks) {
    BetterList<int> list;
    EXPECT_FALSE(list.buffer);
    for (int i = 0; i < 129; ++i) {
        list.Add(i);
        ASSERT_EQ(list.buffer.Length(), i < 64 ? 64 : i < 128 ? 128 : 256);
    }

    const struct {
        int32_t before, wanted, after;
    } cases[] = {{0, 10, 64}, {64, 300, 300}, {64, 100, 128}, {64, 10, 128}, {64, 64, 64}};
    for (const auto& c : cases) {
        BetterList<int> sized;
        if (c.before > 0) {
            sized.Add(7);
        }
        sized.SetCapacity(c.wanted);
        EXPECT_EQ(sized.buffer.Length(), c.after) << c.before << " " << c.wanted;
    }
}

TEST(BetterList, AddRangeTakesTheOthersCapacityWhenItHasNone) {
    BetterList<int> list, other;
    list.AddRange(other);
    EXPECT_FALSE(list.buffer);

    for (int i = 0; i < 100; ++i) {
        other.Add(i);
    }
    other.SetCapacity(300);
    list.AddRange(other);
    EXPECT_EQ(list.buffer.Length(), 300);
    list.AddRange(list);
    EXPECT_EQ(list.Count, 200);
    EXPECT_EQ(list[199], 99);

    BetterList<int> ten = Better(0, 1, 2, 3, 4, 5, 6, 7, 8, 9);
    ten.AddRange(other);
    EXPECT_EQ(ten.buffer.Length(), 128);
    EXPECT_EQ(ten.Count, 110);
}

TEST(BetterList, SharesItsBufferUntilItGrows) {
    BetterList<int> list = Better(1, 2, 3);
    const Array<int> array = list.ToArray();
    EXPECT_THAT(array, ElementsAre(1, 2, 3));
    list[0] = 9;
    EXPECT_EQ(array[0], 9);
    list.Add(4);
    list[0] = 1;
    EXPECT_EQ(array[0], 9);
    EXPECT_THAT(list.ToList(), ElementsAre(1, 2, 3, 4));

    BetterList<int> copy = list;
    copy[0] = 7;
    copy.Add(5);
    EXPECT_THAT(list.ToList(), ElementsAre(1, 2, 3, 4));

    list.Clear();
    EXPECT_EQ(list[0], 1);  // the old value remains in the buffer
    EXPECT_FALSE(list.ToArray());
    EXPECT_THROW(list[0], runtime::NullReferenceError);
}

TEST(BetterList, InsertsRemovesAndFinds) {
    BetterList<int> list = Better(1, 2, 1);
    EXPECT_TRUE(list.Remove(1));
    EXPECT_FALSE(list.Remove(5));
    EXPECT_THAT(list.ToList(), ElementsAre(2, 1));
    EXPECT_EQ(list[2], 0);
    list.RemoveAt(-1);
    list.RemoveAt(2);
    list.Insert(0, 7);
    list.Insert(-1, 8);
    list.Insert(99, 9);
    EXPECT_THAT(list.ToList(), ElementsAre(7, 2, 1, 8, 9));
    EXPECT_EQ(list.IndexOf(7, 1), -1);
    EXPECT_EQ(list.IndexOf(9, 4), 4);
    EXPECT_THROW(list.IndexOf(7, -1), runtime::IndexError);
    EXPECT_EQ(BetterList<int>().IndexOf(7, -1), -1);
    EXPECT_EQ(list.Pop(), 9);
    EXPECT_EQ(BetterList<int>().Pop(), 0);

    // NaN components count as equal.
    BetterList<runtime::Vec3> vectors;
    vectors.Add({NAN, 1, 2});
    EXPECT_TRUE(vectors.Contains({NAN, 1, 2}));
    EXPECT_FALSE(vectors.Contains({NAN, 1, 3}));
}

int calls = 0;
int Ascending(const int& a, const int& b) {
    ++calls;
    return a - b;
}

TEST(BetterList, SortKeepsOrderAndHardlyLooksAtWhatIsSorted) {
    BetterList<int> list = Better(1, 2, 3, 5, 4);
    calls = 0;
    list.Sort(&Ascending);
    EXPECT_THAT(list.ToList(), ElementsAre(1, 2, 3, 4, 5));
    EXPECT_EQ(calls, 7);

    BetterList<int> tens = Better(31, 12, 35, 11, 10, 33);
    tens.Sort([](const int& a, const int& b) { return a / 10 - b / 10; });
    EXPECT_THAT(tens.ToList(), ElementsAre(12, 11, 10, 31, 35, 33));
    Better(1).Sort(nullptr);
    EXPECT_THROW(tens.Sort(nullptr), runtime::NullReferenceError);
}

TEST(BetterList, WalksAListThatChanges) {
    BetterList<int> list = Better(1, 2);
    std::vector<int> seen;
    for (int item : list) {
        seen.push_back(item);
        if (item == 1) {
            for (int i = 0; i < 64; ++i) {
                list.Add(3);  // regrows
            }
        } else if (item == 2) {
            list.Count = 4;
        }
    }
    EXPECT_THAT(seen, ElementsAre(1, 2, 3, 3));
}

TEST(BufferedList, KeepsPowersOfTwoAndDefaultsBehindItsElements) {
    BufferedList<int> list;
    EXPECT_FALSE(list.ToArray());
    EXPECT_FALSE(list.ToApproximateArray());
    EXPECT_EQ(list.Pop(), 0);
    for (int i = 1; i <= 33; ++i) {
        list.Add(i);
    }
    EXPECT_EQ(list.ToArray().Length(), 64);
    EXPECT_EQ(list[32], 33);
    EXPECT_EQ(list[33], 0);
    list.MakeLargerThan(64);
    EXPECT_EQ(list.ToArray().Length(), 64);
    list.MakeLargerThan(65);
    EXPECT_EQ(list.ToArray().Length(), 128);
    list.Clear();
    EXPECT_THAT(list.ToArray(), Each(0));
}

TEST(BufferedList, InsertsAndRemoves) {
    BufferedList<int> list;
    for (int i = 1; i <= 5; ++i) {
        list.Add(i);
    }
    EXPECT_EQ(list.RemoveAll([](int item) { return item % 2 == 0; }), 2);
    EXPECT_THAT(std::vector<int>(list.ToArray().begin(), list.ToArray().begin() + 5), ElementsAre(1, 3, 5, 0, 0));
    list.Insert(1, 2);
    list.Insert(99, 6);
    EXPECT_THROW(list.Insert(-1, 0), runtime::IndexError);
    list.RemoveAt(-1);
    list.RemoveAt(5);
    EXPECT_TRUE(list.Remove(5));
    list.Sort([](const int& a, const int& b) { return b - a; });
    EXPECT_THAT(std::vector<int>(list.ToArray().begin(), list.ToArray().begin() + 5), ElementsAre(6, 3, 2, 1, 0));
}

TEST(BufferedList, ApproximateArraysAreReusedByLevel) {
    BufferedList<int> list;
    int count = 0;
    const struct { int count, length; } cases[] = {{1, 2}, {3, 4}, {4, 4}, {5, 8}, {65536, 65536}, {65537, 131072}};
    for (const auto& c : cases) {
        while (count < c.count) {
            list.Add(++count);
        }
        const Array<int> array = list.ToApproximateArray();
        EXPECT_EQ(array.Length(), c.length);
        EXPECT_EQ(array[count - 1], count);
        EXPECT_TRUE(array == list.ToApproximateArray());
        EXPECT_EQ(array == list.ToArray(), count > 65536);
    }
    while (list.Count() > 3) {
        list.Pop();
    }
    EXPECT_THAT(list.ToApproximateArray(), ElementsAre(1, 2, 3, 0));
}

TEST(VaryingList, ShowsItsFirstElementsWithoutCopying) {
    VaryingIntList list;
    list.TrimBuffer([](const Array<int>&) { FAIL(); });
    for (int i = 0; i < 12; ++i) {
        list.Add(i);
    }
    Array<int> kept;
    const struct { int32_t wanted, shown; } cases[] = {{6, 6}, {20, 12}};
    for (const auto& c : cases) {
        list.AsArrayOfLength(c.wanted, [&](const Array<int>& array) {
            EXPECT_EQ(array.Length(), c.shown);
            EXPECT_THROW(array[c.shown], runtime::IndexError);
            kept = array;
        });
        EXPECT_EQ(kept.Length(), 32);
    }
    list.AsArrayOfLength(0, [](const Array<int>&) { FAIL(); });
    EXPECT_ANY_THROW(list.TrimBuffer([](const Array<int>&) { throw runtime::ArgumentError("no mesh"); }));
    EXPECT_EQ(list.ToArray().Length(), 32);
}

}  // namespace
}  // namespace LightQz
