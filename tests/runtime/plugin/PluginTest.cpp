/*
 * Checks the built-in answers of Plugin::Call, how Set and Reset change them, and the login
 * exchange that DesktopPlugin plays out over several frames. In the second test a component asks
 * for the login from inside the first message, so the text it collects records the order of both
 * messages and the call. Plugin keeps its answers between calls, so each test resets it before
 * relying on them.
 */
#include "runtime/plugin/Plugin.h"

#include <gtest/gtest.h>

#include "runtime/core/Errors.h"
#include "runtime/frame/FrameLoop.h"
#include "runtime/plugin/DesktopPlugin.h"
#include "runtime/scene/Component.h"
#include "runtime/scene/Node.h"

namespace runtime {
namespace {

constexpr auto kClass = "com.corvel.tav.newplugin.NativeInterface";

TEST(Plugin, AnswersAsADesktopUntilToldOtherwise) {
    Plugin::Reset();
    EXPECT_EQ(Plugin::Call(kClass, "GetVersion"), Value("1.0.1"));
    EXPECT_EQ(Plugin::Call(kClass, "IsCameraCanUse"), Value(false));
    EXPECT_EQ(Plugin::Call(kClass, "GetFreeDiskSpace"), Value(int64_t{512}));
    EXPECT_TRUE(Plugin::Call(kClass, "whatever the scripts ask for").IsNone());
    EXPECT_THROW(Plugin::Call("org.other.Class", "GetVersion"), NotSupportedError);

    // An answer may replace itself while it runs.
    Plugin::Set(kClass, "GetVersion", [text = std::string(100, 'a')](std::span<const Value> arguments) {
        // Replaces the answer that is running right now. The next line still reads the captured
        // text, so the running callable has to outlive its own replacement.
        Plugin::Set(kClass, "GetVersion", [](auto) { return Value("later"); });
        return Value(text + arguments[0].As<std::string>());
    });
    const Value argument("b");
    EXPECT_EQ(Plugin::Call(kClass, "GetVersion", {&argument, 1}), Value(std::string(100, 'a') + "b"));
    EXPECT_EQ(Plugin::Call(kClass, "GetVersion"), Value("later"));
    Plugin::Reset();
    EXPECT_EQ(Plugin::Call(kClass, "GetVersion"), Value("1.0.1"));
}

/// Logs in as soon as the SDK says that it is ready.
class LoginWatcher : public Component {
public:
    void OnReady(const std::string& status) {
        heard += status + " ";
        Plugin::Call(kClass, "SDKLogin");
        heard += "asked ";
    }
    void OnLogin(const std::string& data) { heard += data; }
    static void Describe(TypeInfo<LoginWatcher>& type) {
        type.Message("OnReceiveSdkInitStatus", &LoginWatcher::OnReady)
            .Message("OnReceiveLoginData", &LoginWatcher::OnLogin);
    }
    std::string heard;
};

TEST(Plugin, SdkStartsAndLogsIn) {
    FrameLoop::Reset();
    Plugin::Reset();
    Node* game = Node::Create("Game");
    DesktopPlugin::StartSdk();
    for (int frame = 0; frame < 3; ++frame) {  // nobody listens yet
        FrameLoop::Frame();
    }
    auto* watcher = game->Add<LoginWatcher>();
    for (int frame = 0; frame < 5; ++frame) {
        FrameLoop::Frame();
    }
    // "asked" stands before the login data, so the data arrives after SDKLogin has returned, not
    // from within it. The status "1" still reaches a watcher that was added three frames after the
    // start.
    EXPECT_EQ(watcher->heard, "1 asked 0_0_0_0_0_0_0_1");
    FrameLoop::Reset();
}

}  // namespace
}  // namespace runtime
