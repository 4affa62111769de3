#include <algorithm>

#include "runtime/core/Text.h"
#include "runtime/platform/Desktop.h"
#include "tests/support/ClientFixture.h"
#include "ui/text/UILabel.h"

namespace {

using InputTabTest = ClientFixture;

TEST_F(InputTabTest, TypedPastedAndChosenTextsReachTheScript) {
    using runtime::Input;
    const std::string tab = "GalleryView.tab";
    const auto textOf = [&](const char* part) { return PartNode(tab, part).Get<LightQz::UILabel>()->text(); };
    const auto press = [&](std::initializer_list<int32_t> keys) {
        for (const bool down : {true, false}) {
            for (const int32_t key : keys) {
                Input::ReportKey(key, down);
            }
        }
        RunFrames(8);
    };
    options.width = 640;  // The UI is half as large as it was designed.
    options.height = 360;
    Bake();
    PlayToTab("input");

    ClickPart(tab, "name");
    EXPECT_EQ(runtime::Node::Find("Input Caret")->Transform().LocalPosition(), runtime::Vec3{})
        << "The label's origin.";
    Input::ReportText("Li [ff0000]小");
    runtime::Desktop::SetClipboard("龙龙");
    press({runtime::Key::LeftControl, 'v'});
    press({runtime::Key::Backspace});
    ClickPart(tab, "level");
    Input::ReportText("4x2");
    press({runtime::Key::Return});
    EXPECT_EQ(textOf("status"), "You submitted the level.");

    ClickPart(tab, "class");
    RunFrames(10);
    EXPECT_EQ(LightQz::UICamera::selectedObject(), &PartNode(tab, "class"));
    const runtime::Vec2 item = ScreenPoint(*runtime::Node::Find("Drop-down List/3"));
    EXPECT_NEAR(item.x, ScreenPoint(*PartNode(tab, "class").Child("text")).x, 2);
    Click(static_cast<int32_t>(item.x) + 50, static_cast<int32_t>(item.y) + 10);
    EXPECT_EQ(textOf("summary"), "Li [ff0000]小龙, level 42 剑客");
    RunFrames(2);
    const LightQz::ColorList& colors = PartNode(tab, "summary").Get<LightQz::UILabel>()->geometry.cols;
    ASSERT_FALSE(colors.empty());
    EXPECT_EQ(std::ranges::count(colors, colors.front()), std::ssize(colors)) << "Typed markup has coloured the text.";

    RunLua("Field = luaBridge.UIBridge.UIInputBridge");
    const auto valueOf = [&](const std::string& field) {
        return Eval<std::string>("Field.GetValue(GalleryView.tab.id, GalleryView.tab.parts." + field + ")");
    };
    for (const std::string line : {"湖湖湖湖湖湖湖湖湖湖湖湖湖湖湖湖湖湖", "a\n"}) {
        RunLua("Field.SetValue(GalleryView.tab.id, GalleryView.tab.parts.motto, ([[" + line + "]]):rep(5))");
        RunFrames(8);
        EXPECT_EQ(valueOf("motto"), runtime::text::Trim(line + line + line)) << "The field shows three lines.";
    }

    RunLua("GalleryView.Show('basics') GalleryView.Show('input')");
    RunUntilLua("GalleryView.tab");
    RunFrames(8);
    EXPECT_EQ(valueOf("name"), "Li [ff0000]小龙");
}

}  // namespace
