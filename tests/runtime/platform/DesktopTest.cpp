#include "runtime/platform/Desktop.h"

#include <gtest/gtest.h>

#include "runtime/plugin/Plugin.h"

namespace runtime {
namespace {

TEST(Desktop, PhonePluginsShareTheClipboard) {
    Plugin::Reset();
    constexpr auto kClass = "com.corvel.tav.newplugin.NativeInterface";
    const Value text("对不起 \" ä");
    Plugin::Call(kClass, "CopyTextToClipboard", {&text, 1});
    EXPECT_EQ(Desktop::Clipboard(), text.As<std::string>());
    EXPECT_EQ(Plugin::Call(kClass, "GetTextFromClipboard"), text);
}

TEST(Desktop, OpensNothingButPagesOfTheWeb) {
    for (const char* address : {"", "http", "file:///etc/passwd", "/bin/sh", "--help", "javascript:alert(1)"}) {
        EXPECT_FALSE(Desktop::OpenUrl(address)) << address;
    }
}

}  // namespace
}  // namespace runtime
