#include "runtime/platform/Device.h"

#include <gtest/gtest.h>

#include "runtime/core/Errors.h"
#include "runtime/platform/Plugin.h"

namespace runtime {
namespace {

TEST(Device, TellsTheSystemsFactsAndKeepsItsId) {
    Device::Reset();
    const Device first = Device::Current();
    EXPECT_GT(first.processorCount, 0);
    EXPECT_GT(first.memoryMegabytes, 100);
    EXPECT_FALSE(first.processor.empty());
    EXPECT_TRUE(first.operatingSystem.starts_with("Linux "));
    EXPECT_EQ(first.uniqueId.size(), 32u);
    Device::Current().model = "Other";
    Device::Reset();
    EXPECT_EQ(Device::Current().model, first.model);
    EXPECT_EQ(Device::Current().uniqueId, first.uniqueId);
}

TEST(Plugin, AnswersAsADesktopUntilToldOtherwise) {
    constexpr auto kClass = "com.corvel.tav.newplugin.NativeInterface";
    Plugin::Reset();
    EXPECT_EQ(Plugin::Call(kClass, "GetVersion"), Value("1.0.1"));
    EXPECT_EQ(Plugin::Call(kClass, "IsCameraCanUse"), Value(false));
    EXPECT_EQ(Plugin::Call(kClass, "GetFreeDiskSpace"), Value(int64_t{512}));
    EXPECT_TRUE(Plugin::Call(kClass, "whatever the scripts ask for").IsNone());
    EXPECT_THROW(Plugin::Call("org.other.Class", "GetVersion"), NotSupportedError);

    // An answer may replace itself while it runs.
    Plugin::Set(kClass, "GetVersion", [text = std::string(100, 'a')](std::span<const Value> arguments) {
        Plugin::Set(kClass, "GetVersion", [](auto) { return Value("later"); });
        return Value(text + arguments[0].As<std::string>());
    });
    const Value argument("b");
    EXPECT_EQ(Plugin::Call(kClass, "GetVersion", {&argument, 1}), Value(std::string(100, 'a') + "b"));
    EXPECT_EQ(Plugin::Call(kClass, "GetVersion"), Value("later"));
    Plugin::Reset();
    EXPECT_EQ(Plugin::Call(kClass, "GetVersion"), Value("1.0.1"));
}

}  // namespace
}  // namespace runtime
