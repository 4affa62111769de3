#include <gmock/gmock.h>

#include "tests/support/ClientFixture.h"
#include "ui/text/UILabel.h"

namespace {

using MotionTabTest = ClientFixture;

TEST_F(MotionTabTest, TheScriptPlaysTweensAndReceivesTheirEnds) {
    const std::string tab = "GalleryView.tab";
    const auto textOf = [&](const char* part) { return PartNode(tab, part).Get<LightQz::UILabel>()->text(); };
    Bake();
    PlayToTab("motion");
    EXPECT_EQ(textOf("coins"), "2/5");

    ClickPart(tab, "race");
    for (int i = 0; i < 3; ++i) {
        ClickPart(tab, "throw");
    }
    EXPECT_EQ(textOf("status"), "On the way.");
    RunFrames(70);
    EXPECT_EQ(textOf("status"), "At the end.");
    EXPECT_EQ(PartNode(tab, "bounce").Transform().LocalPosition().x, 130);
    EXPECT_EQ(textOf("coins"), "5/5");

    EXPECT_THAT(textOf("text"), testing::StartsWith("The lake lay still."));
    ClickPart(tab, "again");
    EXPECT_THAT(textOf("text"), testing::AllOf(testing::StartsWith("T"), testing::SizeIs(testing::Lt(12))));
}

}  // namespace
