/*
 * Tests small value and helper types: a 64-bit number kept as two 32-bit halves, packed colors,
 * camera placements stored as text, container helpers, frame time and type lookup. Several tests
 * change one object step by step, so an expectation there depends on the lines above it. How a
 * helper fails is part of what is tested: some throw, others log or give a zero.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <unordered_map>

#include "kernel/data/ColorEx.h"
#include "kernel/data/ContainerProxy.h"
#include "kernel/data/DISPLAYCAMERADATA.h"
#include "kernel/data/GF.h"
#include "kernel/data/RuvoLong.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/OrderedMap.h"
#include "runtime/core/Types.h"

namespace LightQz {
namespace {

using testing::ElementsAre;

TEST(RuvoLong, ReadsItsHalvesAsOneNumber) {
    const struct {
        // Low half first, then high: {0, 1} is 4294967296. `SIGN` has all 64 bits set, so as text,
        // which is unsigned, it is the largest number, while `ToNum` below gives -1.
        RuvoLong number;
        int32_t radix;
        const char* text;
    } cases[] = {
        {{5, 0}, 10, "5"},
        {{0, 1}, 10, "4294967296"},
        {RuvoLong::SIGN, 10, "18446744073709551615"},
        {{0, 1}, 16, "100000000"},
        {{255, 0}, 16, "FF"},
        {RuvoLong::ZERO, 2, "0"},
        {RuvoLong::SIGN, 2, "1111111111111111111111111111111111111111111111111111111111111111"},
        {{35, 0}, 36, "Z"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.number.ToStringByRadix(c.radix), c.text);
    }
    EXPECT_EQ(RuvoLong::MARK.ToLong(), -128);
    EXPECT_EQ(RuvoLong::SIGN.ToNum(), -1);
    EXPECT_EQ(RuvoLong(300, 0).ByteValue(), 44);

    runtime::Log::Capture log;
    EXPECT_EQ(RuvoLong::ONE.ToStringByRadix(37), "");
    EXPECT_TRUE(log.Contains("从 2 到 36"));
}

TEST(RuvoLong, ComesFromNumbers) {
    // 4294967301 is 2^32 + 5, so the low half is 5 and the high half 1.
    EXPECT_EQ(RuvoLong::FromNumber(4294967301.0), RuvoLong(5, 1));
    EXPECT_EQ(RuvoLong::FromNumber(9007199254740991.0).ToLong(), 9007199254740991);
    EXPECT_EQ(RuvoLong::FromNumber(-5), RuvoLong::ZERO);
    EXPECT_EQ(RuvoLong::FromNumber(NAN), RuvoLong::ZERO);
}

TEST(RuvoLong, CalculatesInPlace) {
    RuvoLong number(0xFFFFFFFF, 0);
    // Making the text before `Add` fills the cache, without which the check after it would prove
    // nothing.
    EXPECT_EQ(number.ToStringByRadix(10), "4294967295");
    number.Add(1);
    EXPECT_EQ(number, RuvoLong(0, 1));
    EXPECT_EQ(number.ToStringByRadix(10), "4294967296");  // the cached string is updated
    // `Div` leaves the quotient in the number and returns the remainder: 4294967296 is 429496729 *
    // 10 + 6.
    EXPECT_EQ(number.Div(10), 6u);
    EXPECT_EQ(number, RuvoLong(429496729, 0));
    EXPECT_THROW(number.Div(0), runtime::ArgumentError);
    number = {0xFFFFFFFF, 0};
    number.Mul(10);
    // The product 42949672950 is 9 * 2^32 + 4294967286, so the carry reaches the high half.
    EXPECT_EQ(number, RuvoLong(4294967286, 9));
    number = {0, 5};
    EXPECT_EQ(number.Div(7), 6u);  // the true remainder for every divisor
    number = RuvoLong::ZERO;
    number.BitwiseNot();
    EXPECT_TRUE(number.Equal(&RuvoLong::SIGN));
    EXPECT_FALSE(number.Equal(nullptr));

    // With another `RuvoLong`, `Add` combines bits and returns a new number instead of adding in
    // place: 6 and 3 share the bit 2.
    const RuvoLong six(6, 6), three(3, 3);
    EXPECT_EQ(six.Add(three), RuvoLong(2, 2));  // the bits that both have
    EXPECT_EQ(six.Or(three), RuvoLong(7, 7));
    EXPECT_EQ(six.Xor(three), RuvoLong(5, 5));
}

TEST(ColorEx, PacksAndMixes) {
    EXPECT_EQ(ColorEx::r(ColorEx::PURPLE), 128u);
    // The order is alpha, red, green, blue. 0.5 * 255 is 127.5 and is cut to 0x7F; values below 0
    // become 0.
    EXPECT_EQ(ColorEx::argbFromFloat(1, 1, 0.5f, 0), 0xFFFF7F00u);
    EXPECT_EQ(ColorEx::argbFromFloat(-1, 0, 0, 1), 0x000000FFu);
    EXPECT_EQ(ColorEx::SetR(0x000F0000, 0xF0), 0x00FF0000u);
    // Each byte stops at 255, since 200 * 2 is 400; alpha is scaled as well.
    EXPECT_EQ(ColorEx::Multiply(0xC8C8C8C8, 2), 0xFFFFFFFFu);
    EXPECT_EQ(ColorEx::Multiply(0xC8C8C8C8, 0.5f), 0x64646464u);
    EXPECT_EQ(ColorEx::Interpolate(ColorEx::WHITE, ColorEx::BLACK, 0.5f), 0xFF7F7F7Fu);
    EXPECT_EQ(ColorEx::Interpolate(ColorEx::WHITE, ColorEx::BLACK, 0), ColorEx::WHITE);
    EXPECT_THAT(ColorEx::NUMBER_AQUA, ElementsAre(0, 1, 1, 1));
    EXPECT_EQ(ColorEx::NUMBER_SILVER[0], 192.0f / 255);

    float numbers[4] = {};
    EXPECT_THAT(ColorEx::ToVector(ColorEx::RED, numbers), ElementsAre(1, 0, 0, 1));
    EXPECT_THROW(ColorEx::ToVector(ColorEx::RED, std::span(numbers, 3)), runtime::IndexError);
    EXPECT_THROW(ColorEx::VectorToColor(std::span(numbers, 3)), runtime::IndexError);
}

TEST(CameraPlacement, IsSavedAsText) {
    DISPLAYCAMERADATA data;
    EXPECT_EQ(data.ToString(), "0_0_0_-1_44_5");
    data._bias = {1.5f, -2, 0.25f};
    data._speed = 7;
    DISPLAYCAMERADATA read;
    read.FromString(data.ToString() + "_more");
    EXPECT_EQ(read.ToString(), "1.5_-2_0.25_-1_44_7");
    // Five parts are too few, and a bad sixth throws. Neither may change the object, not even by
    // the five good numbers before the `x`.
    read.FromString("1_2_3_4_5");
    EXPECT_THROW(read.FromString("9_9_9_9_9_x"), runtime::ParseError);
    EXPECT_EQ(read.ToString(), data.ToString());
}

TEST(CameraPlacement, MovesBetweenTwoOthers) {
    const DISPLAYCAMERADATA from{{0, 0, 0}, 0, 0, 1}, to{{2, 4, 6}, 10, 20, 2};
    DISPLAYCAMERADATA now;
    DISPLAYCAMERADATA::SimpleLerp(from, to, now, 0.5f);
    // The last number is the speed, which is not interpolated: it keeps the default 5.
    EXPECT_EQ(now.ToString(), "1_2_3_5_10_5");
    DISPLAYCAMERADATA::SimpleLerp(from, to, now, 2);
    EXPECT_EQ(now.ToString(), "2_4_6_10_20_5");
    DISPLAYCAMERADATA::Lerp(from, to, now, 10, 20, 15);
    EXPECT_EQ(now._dis, 5);
    // Start and end coincide, so there is no fraction to compute: at that time the result is `to`,
    // before it `from`.
    DISPLAYCAMERADATA::Lerp(from, to, now, 10, 10, 10);
    EXPECT_EQ(now._dis, 10);
    DISPLAYCAMERADATA::Lerp(from, to, now, 10, 10, 9);
    EXPECT_EQ(now._dis, 0);
}

template <class Dictionary>
void CheckDictionary() {
    Dictionary map;
    EXPECT_FALSE(ContainerProxy::DictionaryHasAny(map));
    EXPECT_TRUE(ContainerProxy::DictionaryAdd(map, 1, "a"));
    // A second add with the same key replaces the value and also returns true.
    EXPECT_TRUE(ContainerProxy::DictionaryAdd(map, 1, "b"));
    EXPECT_TRUE(ContainerProxy::DictionaryValueIs(map, 1, "b"));
    EXPECT_FALSE(ContainerProxy::DictionaryValueIs(map, 2, "b"));
    ContainerProxy::DictionaryRemove(map, 2);
    EXPECT_TRUE(ContainerProxy::DictionaryHasAny(map));
    ContainerProxy::DictionaryRemove(map, 1);
    EXPECT_FALSE(ContainerProxy::DictionaryHasAny(map));
}

TEST(ContainerProxy, TreatsAllContainersAlike) {
    CheckDictionary<std::unordered_map<int, std::string>>();
    CheckDictionary<runtime::OrderedMap<int, std::string>>();

    std::vector<int> list{2, 3, 4, 3};
    EXPECT_EQ(ContainerProxy::PushFront(list, 1), 5);
    EXPECT_EQ(ContainerProxy::PopFront(list), 1);
    EXPECT_EQ(ContainerProxy::PopBack(list), 3);
    // Leaves 2 and 4; the removal by index then takes the 2, and index 1 is past the end.
    EXPECT_TRUE(ContainerProxy::SortRemoveItemEx(list, 3));
    ContainerProxy::SortRemoveIndexEx(list, 0);
    EXPECT_THROW(ContainerProxy::SortRemoveIndexEx(list, 1), runtime::IndexError);
    EXPECT_EQ(ContainerProxy::PopBack(list), 4);
    EXPECT_THROW(ContainerProxy::PopBack(list), runtime::IndexError);
    EXPECT_THROW(ContainerProxy::PopFront(list), runtime::IndexError);

    BetterList<int> better;
    ContainerProxy::PushFront_Better(better, 2);
    EXPECT_EQ(ContainerProxy::PushFront_Better(better, 1), 2);
    EXPECT_EQ(ContainerProxy::PopFront_Better(better), 1);
    EXPECT_TRUE(ContainerProxy::SortRemoveItem(better, 2));
    // An empty `BetterList` gives 0, where an empty vector throws.
    EXPECT_EQ(ContainerProxy::PopFront_Better(better), 0);

    const Array<int> array{1, 2, 3, 2};
    EXPECT_EQ(ContainerProxy::ArrayIndexOf(array, 2), 1);
    EXPECT_EQ(ContainerProxy::ArrayIndexOf(array, 9), -1);
    // `const` covers the handle but not the elements, which are reset to 0.
    ContainerProxy::ArrayClear(array, 1, 2);
    EXPECT_THAT(array, ElementsAre(1, 0, 0, 2));
    EXPECT_THROW(ContainerProxy::ArrayClear(array, 3, 2), runtime::IndexError);
}

TEST(GF, KeepsTheFramesTime) {
    runtime::Time::Freeze(1.2345);
    GF::NewFrame();
    runtime::Time::Advance(1);
    EXPECT_EQ(GF::Timer(), 1.2345);
    // 1234.5 milliseconds, cut to whole ones. Both timers keep the time of `NewFrame`, while
    // `RealTimer` follows the clock.
    EXPECT_EQ(GF::MTimer(), 1234);
    EXPECT_DOUBLE_EQ(GF::RealTimer(), 2.2345);
    // The clock is shared, so it must run again for the tests that follow.
    runtime::Time::Thaw();
}

TEST(GF, KnowsTypes) {
    // The second argument asks for an exception if the type is missing, the third ignores case.
    const runtime::Type* type = GF::GetType("NativeEngine.FontStyle", true);
    ASSERT_NE(type, nullptr);
    EXPECT_EQ(GF::CreateInstance(*type), runtime::Value(0));
    const runtime::Type& vector = runtime::TypeOf<runtime::Vec3>();
    EXPECT_EQ(GF::GetClassName(GF::CreateInstance(vector)), vector.Name());
    EXPECT_EQ(GF::GetType("nativeengine.fontstyle", false, true), type);
    EXPECT_EQ(GF::GetType("nativeengine.fontstyle"), nullptr);
    EXPECT_THROW(GF::GetType("No.Such", true), runtime::ArgumentError);
    EXPECT_THROW(GF::GetClassName(nullptr), runtime::NullReferenceError);
    // Counts whole multiples of 2^32 and drops the rest; the negative number gives 0.
    EXPECT_EQ(GF::FloorDoubleUint(3 * 4294967296.0 + 5), 3u);
    EXPECT_EQ(GF::FloorDoubleUint(-1e20), 0u);
}

}  // namespace
}  // namespace LightQz
