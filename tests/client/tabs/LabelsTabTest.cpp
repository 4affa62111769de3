#include <gmock/gmock.h>

#include "tests/support/ClientFixture.h"
#include "ui/controls/animation/TypewriterEffect.h"
#include "ui/text/UILabel.h"

namespace {

using LabelsTabTest = ClientFixture;

TEST_F(LabelsTabTest, ChangingTheLanguageRestartsTheTypewriter) {
    const std::string tab = "GalleryView.tab";
    const auto textOf = [&](const char* part) { return PartNode(tab, part).Get<LightQz::UILabel>()->text(); };
    Bake();
    PlayToTab("labels");
    const auto* typewriter = PartNode(tab, "story").Get<LightQz::TypewriterEffect>();
    EXPECT_EQ(textOf("effects"), "Effects");
    EXPECT_TRUE(typewriter->isActive());

    ClickPart(tab, "language");
    EXPECT_EQ(textOf("effects"), "文字效果");
    EXPECT_TRUE(typewriter->isActive());
    RunUntil([&] { return !typewriter->isActive(); });
    EXPECT_THAT(textOf("story"), testing::StartsWith("夜幕降临湖面。"));
    Quit();
    PlayToTab("labels");
    EXPECT_EQ(textOf("effects"), "文字效果");
}

}  // namespace
