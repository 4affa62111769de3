/*
 * Checks keyed access to the arrays of Lua tables from two sides: scripts use the API on tables of
 * the running interpreter, and C++ tests pin a hand-built memory image laid out like a table of a
 * 32-bit runtime. The image tests compare raw words with what the accessor reads or writes. The
 * runtime type and the API mode outlive a test, so the fixture puts them back.
 */
#include <gmock/gmock.h>
#include <sys/mman.h>

#include <bit>

#include "runtime/core/Log.h"
#include "script/arrays/Lua51ArrAccess.h"
#include "script/arrays/LuaArrAccessAPI.h"
#include "script/arrays/LuaJitArrAccess.h"
#include "tests/support/TestLua.h"

namespace {

using namespace luaBridge;
using testing::HasSubstr;
using testing::StrEq;
using testing::ThrowsMessage;

class TableArrays : public testing::Test {
protected:
    TableArrays() { LuaJitType::Reset(); }
    ~TableArrays() override {
        munmap(image, kImageSize);
        LuaJitType::Reset();
        // A script may have switched the API to LuaJIT, while Lua51TablesHoldFloatsFromKeyOne
        // needs an accessor with the Lua 5.1 layout.
        LuaArrAccessAPI::Init(false);
    }

    /// Makes `image` a table of a 32-bit runtime. Its array starts at word 8; the indexes say where the header has it.
    void MakeTable(int arrayWord, int sizeWord, uint32_t size) {
        ASSERT_LT(reinterpret_cast<uintptr_t>(image), UINT32_MAX);
        image[arrayWord] = static_cast<uint32_t>(reinterpret_cast<uintptr_t>(image + 8));
        image[sizeWord] = size;
    }

    static constexpr std::size_t kImageSize = 4096;
    // The address is only a hint to mmap. It has to be low because the image keeps the address of
    // its own array in one 32-bit word; MakeTable checks this before it truncates the pointer.
    uint32_t* const image = static_cast<uint32_t*>(mmap(reinterpret_cast<void*>(0x20000000), kImageSize,
                                                        PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0));
    runtime::Log::Capture log;
};

TEST_F(TableArrays, ScriptsReadAndWriteTablesOfTheLinkedRuntime) {
    TestLua lua;
    // An unpinned accessor ignores writes and reads 0. Key 0 is usable although capacity 3 does
    // not count it, so 4 and -1 are the keys that fail. After the table has grown to 100 entries,
    // the same accessor must find the moved array without a new pin.
    lua.Run(R"(
        Api = stable.LuaArrAccessAPI
        Api.Init(true)
        access = Api.CreateLuaShareAccess()
        access:SetInt(1, 5)
        assert(not access:IsValid() and access:GetInt(1) == 0 and access:GetArrayCapacity() == 0)

        local numbers = require('table.new')(3, 0)  -- a constructor may reserve more slots
        numbers[1], numbers[2], numbers[3] = 32167, 9527.5, -2000000
        Api.PinFunction(numbers, access)
        access:AutoDetectArch()
        assert(access:GetArrayCapacity() == 3 and access:GetInt(2) == 9527 and access:GetInt(0) == 0)
        access:SetInt(0, -2147483648)
        access:SetDouble(3, -2.5)
        assert(numbers[0] == -2147483648 and numbers[3] == -2.5 and access:GetInt(3) == -2)
        assert(select(2, pcall(access.GetInt, access, 4)):find('index error 4 3'))
        assert(select(2, pcall(access.SetInt, access, -1, 0)):find('index error %-1 3'))

        for i = 4, 100 do numbers[i] = i end  -- this moves the array
        assert(access:GetDouble(100) == 100)
    )");
    EXPECT_TRUE(log.Contains("luajit with"));
}

TEST_F(TableArrays, ScriptsCannotReachFreedOrForeignMemory) {
    TestLua lua;
    lua.Run("Api = stable.LuaArrAccessAPI");
    EXPECT_THAT(lua.ErrorOf("Api.PinFunction({1}, Api.CreateLuaShareAccess())"), HasSubstr("Init(true)"));
    lua.Run("Api.IsLuajit = true; access = Api.CreateLuaShareAccess()");
    EXPECT_THAT(lua.ErrorOf("Api.PinFunction(4096, access)"), HasSubstr("Only a table"));
    EXPECT_THAT(lua.ErrorOf("Api.PinFunction({}, nil)"), HasSubstr("object expected"));
    // `watch` holds its values weakly and `t` ends with its chunk, so only the pin keeps the table
    // through the first collection.
    lua.Run("watch = setmetatable({}, {__mode = 'v'}); local t = {7}; watch[1] = t; access:OnPin(t)");
    lua.State().Collect();
    lua.Run("assert(watch[1] and access:GetInt(1) == 7); access:OnGC()");
    lua.State().Collect();
    EXPECT_TRUE(lua.Eval<bool>("watch[1] == nil and access:GetInt(1) == 0"));
}

TEST_F(TableArrays, TheProbeFindsEachIntegerFormat) {
    MakeTable(2, 6, 4);
    LuaJitArrAccess access;
    access.OnPin(image);
    // Slots are two words wide, so word 10 starts key 1. Keys 1 and 3 hold an integer followed by
    // its tag; key 2 holds a double whose high word, 0x40C29BC0, sits where a tag would be.
    const auto fillProbe = [this](uint32_t tag) {
        const uint64_t half = std::bit_cast<uint64_t>(9527.5);
        const uint32_t words[] = {32167, tag, uint32_t(half), uint32_t(half >> 32), uint32_t(-2000000), tag};
        std::ranges::copy(words, image + 10);
    };
    const std::pair<uint32_t, const char*> formats[] = {
        {0xFFFFFFF2, "default arch"}, {0xFFFEFFFF, "LJ64 + !GC64"}, {0xFFF90000, "LJ64 + GC64"}};
    for (const auto& [tag, name] : formats) {
        LuaJitType::Reset();
        fillProbe(tag);
        access.AutoDetectArch();
        EXPECT_TRUE(log.Contains(name)) << name;
        EXPECT_EQ(access.GetDouble(3), -2000000);
        EXPECT_EQ(access.GetIntFast(1), 32167);
        EXPECT_EQ(access.GetDoubleFast(2), 9527.5);
    }
    // Without a reset the type is still that of the last format, so the tag that gave "default
    // arch" from a fresh start is now reported by its full name.
    fillProbe(0xFFFFFFF2);
    access.AutoDetectArch();
    EXPECT_TRUE(log.Contains("LJ32 + !GC64"));
    fillProbe(0);
    EXPECT_THAT([&] { access.AutoDetectArch(); }, ThrowsMessage<LuaAdapterException>(HasSubstr("unknown arch")));
}

TEST_F(TableArrays, Lua51TablesHoldFloatsFromKeyOne) {
    MakeTable(3, 7, 2);
    const auto access = LuaArrAccessAPI::CreateLuaShareAccess();
    LuaArrAccessAPI::PinFunction(image, *access);
    // Slots are three words wide and start at key 1, so key 2 covers words 11 to 13: the float, a
    // word that the write must leave alone, and the type tag 3. A float cannot hold 16777217,
    // which becomes 16777216.
    image[12] = 0xABCD;
    access->SetInt(2, (1 << 24) + 1);
    EXPECT_THAT(std::vector(image + 11, image + 14),
                testing::ElementsAre(std::bit_cast<uint32_t>(16777216.0f), 0xABCD, 3));
    EXPECT_EQ(access->GetInt(2), 1 << 24);
    EXPECT_THAT([&] { access->GetInt(0); }, ThrowsMessage<LuaAdapterException>(StrEq("index error 0 2")));
    EXPECT_THROW(access->SetDouble(3, 0), LuaAdapterException);
}

}  // namespace
