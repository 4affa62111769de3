#include <gmock/gmock.h>

#include "tests/support/ClientFixture.h"
#include "ui/controls/drag/UIDragDropItem.h"
#include "ui/controls/drag/UIDragDropRoot.h"
#include "ui/core/image/UISprite.h"
#include "ui/input/touch/TouchManager.h"
#include "ui/text/UILabel.h"

namespace {

using TouchTabTest = ClientFixture;

TEST_F(TouchTabTest, GemsTheJoystickAndTheChatRespond) {
    using runtime::TouchPhase;
    const auto part = [](const char* name) -> runtime::Node& { return PartNode("GalleryView.tab", name); };
    const auto textOf = [&](const char* name) { return part(name).Get<LightQz::UILabel>()->text(); };
    const auto touch = [&](TouchPhase phase, const char* name, float right = 0) {
        const runtime::Vec2 point = ScreenPoint(part(name));
        runtime::Input::ReportTouch(0, phase,
                                    {point.x + right, static_cast<float>(runtime::Screen::Height()) - point.y});
        RunFrames(6);
    };
    Bake();
    PlayToTab("touch");

    touch(TouchPhase::Began, "slot1");
    touch(TouchPhase::Moved, "slot5");
    touch(TouchPhase::Moved, "slot6");
    EXPECT_TRUE(LightQz::TouchManager::Inst->IsAnyTouched());
    EXPECT_LT(Length(ScreenPoint(*LightQz::UIDragDropRoot::root->GetNode().ChildAt(0)) - ScreenPoint(part("slot6"))),
              1);
    touch(TouchPhase::Ended, "slot6");
    EXPECT_EQ(textOf("dropStatus"), "Moved from slot 1 to 6.");
    EXPECT_EQ(part("gem1").Get<LightQz::UISprite>()->GetAlpha(), 0);

    touch(TouchPhase::Began, "pad");
    touch(TouchPhase::Moved, "pad", 100);
    EXPECT_EQ(textOf("stickStatus"), "90 degrees at 100%");
    touch(TouchPhase::Ended, "pad", 100);
    EXPECT_FALSE(Eval<bool>("luaBridge.joystick.JoystickBridge.IsDraging()"));

    RunUntil([&] { return !textOf("line1").empty(); });
    ClickPart("GalleryView.tab", "say");
    EXPECT_THAT(textOf("line2"), testing::EndsWith("here: \u3000 Old Pier"));
    EXPECT_EQ(part("line4").GetAllBelow<LightQz::UISprite>().size(), 3u);

    // The tab closes in the middle of a drag.
    touch(TouchPhase::Began, "slot2");
    touch(TouchPhase::Moved, "slot8");
    RunLua("GalleryView.Show('basics')");
    runtime::Input::ReportTouch(0, TouchPhase::Ended, {});
    RunFrames(6);
    EXPECT_TRUE(LightQz::UIDragDropItem::draggedItems().empty());
}

}  // namespace
