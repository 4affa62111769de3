/*
 * Checks Value, which holds one value of any described type, and OrderedMap, which looks up by key
 * but iterates in order of insertion. A Value keeps its exact kind, compares without converting,
 * and reads as none once the object it points to has been destroyed. The map tests watch lookups,
 * order and the addresses of entries while the map grows, shrinks, is copied and is moved.
 */
#include "runtime/core/Value.h"

#include <gtest/gtest.h>

#include "runtime/core/OrderedMap.h"
#include "runtime/core/Types.h"
#include "runtime/math/Vectors.h"

namespace runtime {
namespace {

TEST(ValueTest, KeepsKindsApart) {
    // Each entry is the zero of its kind. Only the two packed structures, from index 8 on, count
    // as true, and no entry equals another: 0 is neither 0u nor 0.0.
    const Value all[] = {nullptr, false, 0, 0u, int64_t{0}, 0.0f, 0.0, "", Value::Pack(Vec3{}), Value::Pack(Vec2{})};
    const char* kinds[] = {"Void",
                           "Boolean",
                           "Int32",
                           "UInt32",
                           "Int64",
                           "Single",
                           "Double",
                           "String",
                           "NativeEngine.Vec3",
                           "NativeEngine.Vec2"};
    for (std::size_t i = 0; i < std::size(all); ++i) {
        EXPECT_EQ(all[i].Kind().Name(), kinds[i]);
        EXPECT_EQ(all[i].IsNone(), i == 0);
        EXPECT_EQ(all[i].IsTruthy(), i >= 8);
        for (std::size_t j = 0; j < std::size(all); ++j) {
            EXPECT_EQ(all[i] == all[j], i == j) << i << " " << j;
        }
    }
    // None turns into an empty text, so nothing follows the -3.
    EXPECT_EQ(Value(true).ToText() + Value(0.1f).ToText() + Value(-3).ToText() + Value().ToText(), "True0.1-3");
    // As demands the exact kind and does not convert, even from int to float.
    EXPECT_THROW(Value(1).As<float>(), ArgumentError);
    EXPECT_EQ(Value::Pack(std::vector<int>{1, 2}), Value::Pack(std::vector<int>{1, 2}));
}

TEST(ValueTest, ReadsNoneOnceItsObjectIsGone) {
    struct Stone : Object {};
    Stone* stone = Make<Stone>();
    stone->SetName("stone");
    const Value value = stone;
    EXPECT_EQ(value.ToText(), "stone");
    EXPECT_EQ(&value.Kind(), &TypeOf<Stone>());
    Destroy(stone);
    ObjectTable::Collect();
    // The object's memory has been released by now, so the answer cannot come from the object
    // itself.
    EXPECT_TRUE(value.IsNone());
    EXPECT_EQ(value.AsObject(), nullptr);
    EXPECT_EQ(value, Value());
    EXPECT_FALSE(value.IsTruthy());
}

TEST(OrderedMapTest, FindsEveryKeyWhileItGrowsAndShrinks) {
    constexpr int kCount = 30;  // passes the size at which the map builds its index
    OrderedMap<int, int> map;
    const auto expectKeys = [&](int first, int end) {
        // Copied at every size, so that copies are checked on both sides of the threshold for the
        // index.
        const OrderedMap<int, int> copy = map;
        for (int key = 0; key < kCount; ++key) {
            EXPECT_EQ(map.Contains(key), key >= first && key < end) << key;
            EXPECT_EQ(copy.Contains(key), key >= first && key < end) << key;
        }
    };
    // The second round fills a map that has been emptied, which shows that nothing stale is left
    // from the first.
    for (int round = 0; round < 2; ++round) {
        for (int key = 0; key < kCount; ++key) {
            map[key] = key;
            expectKeys(0, key + 1);
        }
        for (int key = 0; key < kCount; ++key) {
            // Removes the oldest entry each time, so every remaining one changes its position and
            // lookups have to follow.
            EXPECT_TRUE(map.Remove(key));
            expectKeys(key + 1, kCount);
        }
    }
}

TEST(OrderedMapTest, KeepsTheOrderOfInsertion) {
    OrderedMap<std::string, int> map;
    map["b"] = 1;
    map["a"] = 2;
    map["c"] = 3;
    // Setting a key that exists changes the value and keeps its place, so b stays first. A key
    // that was removed and added again goes to the end, as a does below.
    map.Set("b", 4);
    // The entry has to stay at this address through the removal, the insertion and the move that
    // follow.
    int* place = map.Find("c");
    EXPECT_TRUE(map.Remove("a"));
    EXPECT_FALSE(map.Remove("a"));
    map["a"] = 5;
    const auto text = [](const OrderedMap<std::string, int>& of) {
        std::string all;
        for (const auto& [key, value] : of) {
            all += key + std::to_string(value);
        }
        return all;
    };
    EXPECT_EQ(text(map), "b4c3a5");
    OrderedMap<std::string, int> copy = map;
    copy["b"] = 0;
    const OrderedMap<std::string, int> moved = std::move(map);
    EXPECT_EQ(text(moved), "b4c3a5");
    EXPECT_EQ(moved.Find("c"), place);
    EXPECT_EQ(text(copy), "b0c3a5");
    EXPECT_THROW(moved.At("x"), KeyError);
}

}  // namespace
}  // namespace runtime
