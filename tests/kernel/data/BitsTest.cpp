/*
 * Checks bit sets that a `BitFactory` hands out from pools: which kind a length gives, how single
 * bits and fields are read and written, and what happens outside the range. The fixture installs a
 * `PoolManager` of its own and captures the log, because refused calls are reported there. Tests
 * take cleared sets from `Get`; the one about reuse asks the factory directly, since clearing
 * would hide what it looks for.
 */
#include <gtest/gtest.h>

#include "kernel/data/BitFactory.h"
#include "kernel/pool/PoolManager.h"
#include "runtime/core/Log.h"

namespace LightQz {
namespace {

class Bits : public testing::Test {
protected:
    Bits() {
        PoolManager::Inst = &pools;
        factory = std::make_unique<BitFactory>();
    }
    // Members are destroyed after this body in reverse order, so the factory goes while `Inst` is
    // already null, but before `pools`.
    ~Bits() override { PoolManager::Inst = nullptr; }

    Pooled<Bit> Get(int32_t length, std::initializer_list<int32_t> active = {}) {
        Pooled<Bit> bits = factory->GetBit(length);
        // A pooled set may still hold the bits of its last use, as 32-bit sets do.
        bits->Clear();
        for (const int32_t digit : active) {
            bits->SetBitByBool(digit, true);
        }
        return bits;
    }

    runtime::Log::Capture log;
    PoolManager pools;
    std::unique_ptr<BitFactory> factory;
};

TEST_F(Bits, TheLengthChoosesTheKind) {
    const struct {
        int32_t length;
        ePoolObjectType type;
        // Highest usable digit: length - 1 for exactly 32, 64 or 128, but the length itself for
        // the rest, so 33 has digits 0 to 33 and needs two words.
        int32_t last;
    } cases[] = {
        {32, ePoolObjectType::eBit32, 31},  {64, ePoolObjectType::eBit64, 63},  {128, ePoolObjectType::eBit128, 127},
        {16, ePoolObjectType::eBitAny, 16}, {33, ePoolObjectType::eBitAny, 33}, {0, ePoolObjectType::eBitAny, 0},
    };
    for (const auto& c : cases) {
        const auto bits = Get(c.length);
        EXPECT_EQ(bits->m_type, c.type) << c.length;
        EXPECT_EQ(bits->m_uDigit, c.last);
        bits->SetBitByBool(c.last, true);
        EXPECT_TRUE(bits->IsActive(c.last));
        EXPECT_FALSE(bits->IsActive(c.last + 1));
        EXPECT_FALSE(bits->IsActive(-1));
    }
    EXPECT_EQ(static_cast<BitAny&>(*Get(33)).AllValue().size(), 2u);
    EXPECT_TRUE(log.Lines().empty());
    Get(-5, {0});
    EXPECT_TRUE(log.Contains("越界"));
}

TEST_F(Bits, FieldsCrossWords) {
    for (const int32_t length : {64, 128, 100}) {
        const auto bits = Get(length);
        // The field takes bits 28 to 39: its low digit 0xC lands at the top of word 0 and 0xAB at
        // the bottom of word 1.
        bits->SetValue(0xABC, 28, 12);
        EXPECT_EQ(bits->GetValue(28, 12), 0xABCu);
        EXPECT_EQ(bits->GetValue(0, 32), 0xC0000000u);
        EXPECT_EQ(bits->GetValue(32, 8), 0xABu);
        EXPECT_EQ(bits->GetValue(0, 8), 0u);
        bits->SetValue(0, 28, 12);  // sets bits, but never clears any
        EXPECT_EQ(bits->GetValue(28, 12), 0xABCu);
        // Bit 31 is bit 3 of the field, so 0xC becomes 0x4.
        bits->SetBitByBool(31, false);
        EXPECT_EQ(bits->GetValue(28, 12), 0xAB4u);
        bits->SetValue(0x80000001, 0, 32);
        EXPECT_EQ(bits->GetValue(0, 32), 0xC0000001u);
    }
}

TEST_F(Bits, WhatLiesOutsideIsRefusedWithAWarning) {
    const auto bits = Get(64);
    // A start past the end, an end past the end, a negative start, lengths outside 1 to 32, and a
    // sum of offset and length that overflows `int32_t`.
    const struct { int32_t offset, length; } cases[] = {{64, 1}, {60, 5}, {-1, 1}, {0, 0}, {0, 33}, {2147483647, 32}};
    for (const auto& c : cases) {
        log.Clear();
        bits->SetValue(1, c.offset, c.length);
        EXPECT_EQ(bits->GetValue(c.offset, c.length), 0u);
        EXPECT_TRUE(log.Contains("越界")) << c.offset << " " << c.length;
    }
    EXPECT_EQ(bits->GetValue(0, 32) | bits->GetValue(32, 32), 0u);

    log.Clear();
    // 5 is 101 in binary and the field has two bits: it warns, yet still writes the low 01.
    bits->SetValue(5, 0, 2);
    EXPECT_TRUE(log.Contains("value越界"));
    EXPECT_EQ(bits->GetValue(0, 32), 1u);

    // A field may extend past the last bit of a `BitAny`, but not start at it.
    const auto any = Get(33, {32, 33});
    EXPECT_EQ(any->GetValue(32, 32), 3u);
    EXPECT_EQ(any->GetValue(33, 1), 0u);
}

TEST_F(Bits, PatternsMatchLargerSets) {
    const auto pattern = Get(32, {0, 3});
    EXPECT_TRUE(Get(32, {0, 1, 3})->MatchPatten(pattern.get()));
    EXPECT_TRUE(Get(64, {0, 3, 40})->MatchPatten(pattern.get()));
    // Length 31 also ends at digit 31, so it is large enough; length 16 is refused below although
    // it holds both bits.
    EXPECT_TRUE(Get(31, {0, 3})->MatchPatten(pattern.get()));
    EXPECT_FALSE(Get(32, {0, 1})->MatchPatten(pattern.get()));
    EXPECT_FALSE(Get(16, {0, 3})->MatchPatten(pattern.get()));
    EXPECT_FALSE(Get(64)->MatchPatten(Get(128).get()));
    EXPECT_FALSE(pattern->MatchPatten(nullptr));

    EXPECT_TRUE(pattern->Equal(Get(32, {0, 3}).get()));
    EXPECT_FALSE(pattern->Equal(Get(32, {0}).get()));
    EXPECT_FALSE(pattern->Equal(Get(31, {0, 3}).get()));
    EXPECT_FALSE(pattern->Equal(nullptr));
}

TEST_F(Bits, ReturnedSetsComeBackEmptyExceptTheSmallest) {
    for (const int32_t length : {32, 64, 128, 5}) {
        Pooled<Bit> bits = factory->GetBit(length);
        const Bit* const first = bits.get();
        bits->SetBitByBool(3, true);
        // The set must go back before the next request, or the pool could not hand out the same
        // one.
        bits = nullptr;
        bits = factory->GetBit(length);
        EXPECT_EQ(bits.get(), first);
        EXPECT_EQ(bits->IsActive(3), length == 32);
    }
}

TEST(BitWords, CountAndCut) {
    EXPECT_EQ(Bit::GetLength(0), 0);
    EXPECT_EQ(Bit::GetLength(4), 3);
    EXPECT_EQ(Bit::GetLength(-1), 32);
    EXPECT_EQ(Bit::GetIndex(63), 1);
    EXPECT_EQ(Bit::GetOffset(63), 31);
    EXPECT_EQ(Bit::GetSingleBit(33), 2u);
    EXPECT_EQ(Bit::WipeHead(0xFFFFFFFF, 28), 0xFu);
    // The count wraps at 32: 36 wipes the low 4 bits.
    EXPECT_EQ(Bit::WipeTail(0xFFFFFFFF, 36), 0xFFFFFFF0u);
}

}  // namespace
}  // namespace LightQz
