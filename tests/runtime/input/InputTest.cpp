/*
 * Feeds raw key, touch, mouse, scroll and text reports into Input and checks what a game sees
 * frame by frame. Reports wait in order until Frame takes a snapshot, and a snapshot stops before
 * a report that would hide an earlier one about the same finger or key. Input and the clock are
 * global, so SetUp and TearDown put both back, and time moves only when Tap advances it. An open
 * ScreenKeyboard stands between the reports and the game and takes the keys that type.
 */
#include "runtime/input/Input.h"

#include <gtest/gtest.h>

#include "runtime/core/Clock.h"
#include "runtime/input/ScreenKeyboard.h"

namespace runtime {
namespace {

class InputTest : public testing::Test {
protected:
    void SetUp() override {
        Time::Freeze(100);
        Input::Reset();
    }
    void TearDown() override {
        Input::Reset();
        Time::Thaw();
    }

    /// The next frame's touches as "finger:phase", by their numbers.
    static std::string Frame() {
        // Moves Input on by one frame. In the resulting text 0 is a touch that began, 1 moved, 2
        // stayed where it was, 3 ended and 4 was canceled.
        Input::Snapshot();
        std::string text;
        for (const Touch& touch : Input::Touches()) {
            text += (text.empty() ? "" : " ") + std::to_string(touch.finger) + ":" + std::to_string(int(touch.phase));
        }
        return text;
    }
    // Both reports arrive within one frame, so a game sees the key go down in one frame and up in
    // a later one.
    static void Press(int32_t key) {
        Input::ReportKey(key, true);
        Input::ReportKey(key, false);
    }
    /// A tap that takes `held` seconds, `pause` seconds after whatever came before; gives its tap count.
    static int32_t Tap(Vec2 position, double held = 0.1, double pause = 0.1, Vec2 slide = {}) {
        Time::Advance(pause);
        Input::ReportTouch(7, TouchPhase::Began, position);
        Frame();
        Input::ReportTouch(7, TouchPhase::Moved, position + slide);
        Frame();
        Time::Advance(held);
        Input::ReportTouch(7, TouchPhase::Ended, position + slide);
        Frame();
        return Input::Touches().at(0).tapCount;
    }
};

TEST_F(InputTest, FingersTakeTheLowestFreeNumber) {
    Input::ReportTouch(70, TouchPhase::Began, {1, 1});
    Input::ReportTouch(80, TouchPhase::Began, {2, 2});
    EXPECT_EQ(Frame(), "0:0 1:0");
    EXPECT_TRUE(Input::AnyDown());
    Input::ReportTouch(80, TouchPhase::Moved, {3, 2});
    Input::ReportTouch(80, TouchPhase::Moved, {5, 2});
    Input::ReportTouch(70, TouchPhase::Canceled, {1, 1});
    EXPECT_EQ(Frame(), "0:4 1:1");
    // Two moves in one frame merge: from x = 2 by way of 3 to 5 gives a delta of 3.
    EXPECT_EQ(Input::Touches()[1].delta, (Vec2{3, 0}));
    EXPECT_FALSE(Input::AnyDown());
    Input::ReportTouch(90, TouchPhase::Began, {4, 4});
    // The new finger gets number 0, free since the cancel, but is listed behind finger 1, which
    // began earlier.
    EXPECT_EQ(Frame(), "1:2 0:0");
    EXPECT_EQ(Input::Touches()[0].delta, Vec2());
}

TEST_F(InputTest, WhatHappensWithinOneFrameIsSpreadOverSeveral) {
    Input::ReportTouch(1, TouchPhase::Began, {10, 10});
    Input::ReportTouch(1, TouchPhase::Moved, {200, 10});
    Input::ReportTouch(1, TouchPhase::Ended, {200, 10});
    Input::ReportTouch(1, TouchPhase::Began, {10, 10});
    Press('a');
    Press('a');
    // Began, Moved, Ended and the second Began each need a frame of their own, as they concern the
    // same finger. The key was reported after them and waits its turn, so 'a' goes down only in
    // the fourth frame, together with the second touch.
    EXPECT_EQ(Frame(), "0:0");
    EXPECT_EQ(Frame(), "0:1");
    EXPECT_EQ(Frame(), "0:3");
    EXPECT_FALSE(Input::Down('a'));
    EXPECT_EQ(Frame(), "0:0");
    EXPECT_TRUE(Input::Down('a') && Input::Held('a') && !Input::Up('a'));
    Frame();
    EXPECT_TRUE(!Input::Down('a') && !Input::Held('a') && Input::Up('a'));
    Frame();
    EXPECT_TRUE(Input::Down('a'));
    // The seventh frame brings the second release, and the eighth has nothing left to report.
    Frame();
    Frame();
    EXPECT_FALSE(Input::Up('a'));
}

TEST_F(InputTest, ALostEndCancelsTheTouchBeforeTheNextOne) {
    Input::ReportTouch(1, TouchPhase::Began, {10, 10});
    EXPECT_EQ(Frame(), "0:0");
    Input::ReportTouch(1, TouchPhase::Began, {20, 10});
    // The second Began arrives without an end for the first, so the old touch is canceled in one
    // frame and the new one starts in the next, under the same number.
    EXPECT_EQ(Frame(), "0:4");
    EXPECT_EQ(Frame(), "0:0");
    Input::ReportTouch(5, TouchPhase::Ended, {});  // never began
    EXPECT_EQ(Frame(), "0:2");
}

TEST_F(InputTest, TheLeftMouseButtonIsATouch) {
    Input::ReportMouse({30, 40});
    // Moving the mouse alone makes no touch; it only sets where the next one begins.
    EXPECT_EQ(Frame(), "");
    Press(Key::Mouse0);
    EXPECT_EQ(Frame(), "0:0");
    EXPECT_EQ(Input::Touches()[0].position, (Vec2{30, 40}));
    EXPECT_TRUE(Input::Down(323));
    EXPECT_EQ(Frame(), "0:3");
    // The other button is held as a key but gives no touch.
    Input::ReportKey(324, true);
    EXPECT_EQ(Frame(), "");
    EXPECT_TRUE(Input::Held(324));
}

TEST_F(InputTest, QuickTapsAtOnePlaceCountUp) {
    EXPECT_EQ(Tap({100, 100}), 1);
    // 30 units from the last tap still counts as the same place, while the 41 units further down
    // do not.
    EXPECT_EQ(Tap({130, 100}), 2);
    EXPECT_EQ(Tap({100, 100}), 3);
    EXPECT_EQ(Tap({100, 141}), 1);            // too far
    EXPECT_EQ(Tap({100, 141}, 0.1, 0.4), 1);  // too late
    // The count is settled when the touch begins, so a tap that is then held for half a second
    // still reports 2. It only keeps the next tap from counting on.
    EXPECT_EQ(Tap({100, 141}, 0.5), 2);
    EXPECT_EQ(Tap({100, 141}), 1);  // the last one was held, not tapped
    EXPECT_EQ(Tap({100, 141}, 0.1, 0.1, {50, 0}), 2);
    // Begins exactly where the swipe ended, so distance is not what resets the count.
    EXPECT_EQ(Tap({150, 141}), 1);  // the last one was a swipe
}

TEST_F(InputTest, AxesFollowKeysAndWheel) {
    Input::ReportKey(Key::Left, true);
    Input::ReportKey('w', true);
    Input::ReportScroll(-1);
    Input::ReportScroll(-1);
    Frame();
    EXPECT_EQ(Input::Axis("Horizontal"), -1);
    EXPECT_EQ(Input::Axis("Vertical"), 1);
    // Scroll reports within a frame add up at 0.1 each, and the sum is gone in the next frame.
    EXPECT_FLOAT_EQ(Input::Axis("Mouse ScrollWheel"), -0.2f);
    Input::ReportKey(Key::Right, true);
    Frame();
    // Opposite keys held together cancel out: -1 + 1 = 0.
    EXPECT_EQ(Input::Axis("Horizontal"), 0);
    EXPECT_EQ(Input::Axis("Mouse ScrollWheel"), 0);
    EXPECT_EQ(Input::Axis("Jump"), 0);
    // Key numbers out of range are ignored, both when reported and when asked for.
    Input::ReportKey(-5, true);
    Input::ReportKey(100000, true);
    Frame();
    EXPECT_FALSE(Input::Down(-5) || Input::Held(100000));
}

TEST_F(InputTest, TypedTextIsNeverMixedWithWhatIsComposed) {
    Input::ReportComposing("ni");
    Press(Key::Backspace);  // belongs to the input method
    Frame();
    EXPECT_EQ(Input::Composing(), "ni");
    EXPECT_EQ(Input::Typed(), "");
    Frame();
    Input::ReportText("你");
    Input::ReportComposing("h");
    Frame();
    // The committed text replaces the composed "ni". The new "h" was reported in the same frame
    // but waits for the next one, so a reader never gets both at once.
    EXPECT_EQ(Input::Typed(), "你");
    EXPECT_EQ(Input::Composing(), "");
    Frame();
    EXPECT_EQ(Input::Typed(), "");
    EXPECT_EQ(Input::Composing(), "h");
}

TEST_F(InputTest, AnOpenKeyboardTakesTheKeysThatType) {
    const auto keyboard = ScreenKeyboard::Open("|", 0, false, false, 4);
    Input::ReportText("a你");
    Press('a');
    Input::ReportText("bcd");
    Frame();
    // The limit of 4 counts characters, not bytes: "|", "a", "你" and "b" fill it, and "cd" is
    // dropped.
    EXPECT_EQ(keyboard->text, "|a你b");
    EXPECT_FALSE(Input::Down('a') || Input::Held('a'));
    // The game cannot see which key was pressed, but still learns that something was.
    EXPECT_TRUE(Input::AnyDown());
    Press(Key::Backspace);
    Press(Key::Backspace);
    Frame();
    // The two presses take effect one frame apart, and a backspace removes a whole character, not
    // one byte of it.
    EXPECT_EQ(keyboard->text, "|a你");
    Frame();
    EXPECT_EQ(keyboard->text, "|a");
    Input::ReportComposing("hao");
    Frame();
    // Text being composed is shown even beyond the limit: five characters here. The commit below
    // replaces "hao" and brings the text back to three.
    EXPECT_EQ(keyboard->text, "|ahao");
    Input::ReportText("好");
    Frame();
    EXPECT_EQ(keyboard->text, "|a好");

    Input::ReportKey(Key::Return, true);
    Frame();
    EXPECT_EQ(keyboard->GetState(), ScreenKeyboard::State::Done);
    Input::ReportKey(Key::Return, true);  // repeats: still the keyboard's
    Frame();
    EXPECT_FALSE(Input::Down(Key::Return));
    // Only the release gives the key back to the game; the press after it is seen as usual.
    Input::ReportKey(Key::Return, false);
    Press(Key::Return);
    Frame();
    EXPECT_TRUE(Input::Down(Key::Return));
}

TEST_F(InputTest, KeyboardsEndInTheirOwnWays) {
    const auto first = ScreenKeyboard::Open("");
    auto lines = ScreenKeyboard::Open("", 0, true);
    // Opening a second keyboard takes the focus from the first.
    EXPECT_EQ(first->GetState(), ScreenKeyboard::State::LostFocus);
    Press(Key::Return);
    Frame();
    // With several lines allowed, Return is text; it needs Control to finish the input.
    EXPECT_EQ(lines->text, "\n");
    Input::ReportKey(Key::LeftControl, true);
    Press(Key::Return);
    Frame();
    EXPECT_EQ(lines->GetState(), ScreenKeyboard::State::Done);

    const auto third = ScreenKeyboard::Open("");
    Press(Key::Escape);
    Frame();
    EXPECT_EQ(third->GetState(), ScreenKeyboard::State::Canceled);
    EXPECT_FALSE(Input::Down(Key::Escape));

    lines = ScreenKeyboard::Open("");
    lines = nullptr;  // dropped without a word: the keys come back
    Frame();
    Press(Key::Escape);
    Frame();
    EXPECT_TRUE(Input::Down(Key::Escape));
}

}  // namespace
}  // namespace runtime
