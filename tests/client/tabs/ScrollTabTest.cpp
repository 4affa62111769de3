#include <gmock/gmock.h>

#include "runtime/input/Input.h"
#include "tests/support/ClientFixture.h"
#include "ui/controls/scroll/UICenterOnChild.h"
#include "ui/text/UILabel.h"

class ScrollTabTest : public ClientFixture {
protected:
    static runtime::Node& Part(const std::string& name) { return PartNode("GalleryView.tab", name); }
    static std::string TextOf(const std::string& name) { return Part(name).Get<LightQz::UILabel>()->text(); }

    /// Presses the centre of a part, moves by `step` in each of three frames, and leaves the finger down.
    void Drag(const std::string& name, runtime::Vec2 step) {
        const runtime::Vec2 point = ScreenPoint(*Part(name).Parent());
        finger = {point.x, static_cast<float>(runtime::Screen::Height()) - point.y};
        Touch(runtime::TouchPhase::Began);
        for (int i = 0; i < 3; ++i) {
            finger += step;
            Touch(runtime::TouchPhase::Moved);
        }
    }
    void Touch(runtime::TouchPhase phase) {
        runtime::Input::ReportTouch(0, phase, finger);
        RunFrames(1);
    }

    runtime::Vec2 finger;
};

TEST_F(ScrollTabTest, TheListsScrollAndOneIsClosedInMidDrag) {
    Bake();
    PlayToTab("scroll");
    log.Clear();
    ClickPart("GalleryView.tab", "bottom");
    EXPECT_NEAR(Part("quests").Transform().LocalPosition().y, 17 * 52, 0.5);

    EXPECT_EQ(TextOf("row0"), "[ffcc73]1[-]   70000 points");
    Drag("ranking", {0, 50});
    EXPECT_EQ(TextOf("status"), "Dragging");
    Touch(runtime::TouchPhase::Ended);
    RunFrames(50);
    EXPECT_EQ(TextOf("status"), "Released");
    EXPECT_THAT(TextOf("row0"), testing::HasSubstr("]11["));

    Drag("pages", {-20, 0});
    Touch(runtime::TouchPhase::Ended);
    EXPECT_EQ(Part("pages").GetBelow<LightQz::UICenterOnChild>()->centeredObject(), &Part("page2"));

    Drag("ranking", {0, 80});
    RunLua("GalleryView.Show('basics')");
    Touch(runtime::TouchPhase::Ended);
    RunUntilLua("GalleryView.tab and GalleryView.tabName == 'basics'");
    RunFrames(3);
    for (const runtime::LogLine& line : log.Lines()) {
        EXPECT_LT(line.level, runtime::LogLevel::Error) << line.text;
    }
}
