#include "tests/support/ClientFixture.h"
#include "ui/controls/bar/UIProgressBar.h"
#include "ui/text/UILabel.h"

namespace {

using BarsTabTest = ClientFixture;

TEST_F(BarsTabTest, SlidersAndTogglesReachTheScript) {
    const std::string tab = "GalleryView.tab";
    const auto textOf = [&](const char* part) { return PartNode(tab, part).Get<LightQz::UILabel>()->text(); };
    Bake();
    PlayToTab("bars");
    EXPECT_EQ(textOf("greenValue"), "140");

    ClickPart(tab, "coarse");
    ClickPart(tab, "red");
    EXPECT_EQ(textOf("redValue"), "128");
    EXPECT_EQ(textOf("blueValue"), "64");
    EXPECT_EQ(textOf("status"), "You released the red slider.");

    const auto* brightness = PartNode(tab, "brightness").Get<LightQz::UIProgressBar>();
    EXPECT_NEAR(brightness->Value(), 0.4725f, 1e-4);
    ClickPart(tab, "meter");
    EXPECT_EQ(brightness->alpha(), 0);
}

}  // namespace
