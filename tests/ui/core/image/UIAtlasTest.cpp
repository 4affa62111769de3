/*
 * Checks how an atlas finds its sprites by name, forwards to a replacement atlas, and reads two
 * stored forms of sprite data. The atlases are built in memory, and the older form comes from JSON
 * text. Rectangles count from the top of the texture, while borders and paddings are compared in
 * the order left, bottom, right, top.
 */
#include "ui/core/image/UIAtlas.h"

#include <gmock/gmock.h>

#include "runtime/core/Json.h"
#include "tests/support/AtlasMaker.h"
#include "tests/support/Bytes.h"
#include "tests/support/SceneFixture.h"

namespace {

using namespace LightQz;
using namespace runtime;
using testing::ElementsAre;

using UIAtlasTest = SceneFixture;

TEST_F(UIAtlasTest, LookupsAndSearchesStayRightAfterSorting) {
    UIAtlas* atlas = MakeAtlas({MakeSpriteData("Red Button", {1}), MakeSpriteData("", {2}), MakeSpriteData("icon", {3}),
                                MakeSpriteData("button_red_2", {4}), MakeSpriteData("icon", {5})});
    // Of two sprites with the same name the later one wins. Lookups respect case, and the empty
    // name finds nothing although an entry has it.
    EXPECT_EQ(atlas->GetSprite("icon")->x, 5);
    EXPECT_EQ(atlas->GetSprite("Icon"), nullptr);
    EXPECT_EQ(atlas->GetSprite(""), nullptr);
    // Each word has to occur somewhere in the name, in any order and case.
    EXPECT_THAT(atlas->GetListOfSprites(" RED  but"), ElementsAre("Red Button", "button_red_2"));
    EXPECT_THAT(atlas->GetListOfSpritesMatch("red button"), ElementsAre("Red Button"));
    EXPECT_EQ(atlas->GetRandomSprite("but"), "button_red_2");
    EXPECT_EQ(atlas->GetRandomSprite("icon"), "icon");
    EXPECT_EQ(atlas->GetRandomSprite("x"), std::nullopt);

    atlas->SortAlphabetically();
    EXPECT_THAT(atlas->GetListOfSprites(), ElementsAre("button_red_2", "icon", "icon", "Red Button"));
    // Sorting moves the entries, so a lookup that kept old positions would now return another
    // sprite.
    EXPECT_EQ(atlas->GetSprite("Red Button")->x, 1);
}

TEST_F(UIAtlasTest, ReplacementsNeverFormACycle) {
    UIAtlas *a = MakeAtlas({}), *b = MakeAtlas({}), *c = MakeAtlas({});
    a->Setreplacement(b);
    b->Setreplacement(c);
    // The value passes along the chain to c, where it is limited to 4.
    a->SetpixelSize(10);
    EXPECT_EQ(c->pixelSize(), 4);
    EXPECT_EQ(a->spriteMaterial(), c->spriteMaterial());

    // This would close the circle a, b, c. The link from b is cut instead, leaving c, a, b as the
    // chain.
    c->Setreplacement(a);
    EXPECT_EQ(b->replacement(), nullptr);
    EXPECT_TRUE(c->References(b));
    // Naming itself as the replacement means having none, which separates c from a.
    c->Setreplacement(c);
    EXPECT_FALSE(UIAtlas::CheckIfRelated(a, c));
}

TEST_F(UIAtlasTest, AnOlderSpriteListIsConvertedOnFirstUse) {
    UIAtlas* atlas = MakeAtlas({}, Make<Texture2D>(256, 128));
    FromJson(R"({"mCoordinates": 1, "sprites": [{"name": "old", "paddingLeft": 0.125,
                 "outer": {"x": 0.5, "y": 0.5, "width": 0.25, "height": 0.25},
                 "inner": {"x": 0.5625, "y": 0.53125, "width": 0.125, "height": 0.125}}]})",
             *atlas);
    const UISpriteData* sprite = atlas->GetSprite("old");
    ASSERT_NE(sprite, nullptr);
    // Fractions of 256 by 128 counted from the bottom become pixels from the top: y is (1 - 0.5 -
    // 0.25) * 128 = 32.
    EXPECT_EQ(sprite->PixelRect(), (Rect{128, 32, 64, 32}));
    // The inner rectangle spans 68 to 84 from the bottom and the outer one 64 to 96, which gives 4
    // below and 12 above.
    EXPECT_EQ(sprite->Border(), (Vec4{16, 4, 16, 12}));
    EXPECT_EQ(sprite->paddingLeft, 8);
    EXPECT_FALSE(atlas->Upgrade());
}

TEST_F(UIAtlasTest, ASpriteRecordStoresTopBeforeBottom) {
    RuvoStream stream = Bytes().Text("key").Text("other").Int(1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12).Stream();
    UISpriteData sprite;
    sprite.UnSerializable(stream);
    EXPECT_EQ(sprite.name, "key");
    EXPECT_EQ(sprite.PixelRect(), (Rect{1, 2, 3, 4}));
    // The record holds left, right, top, bottom as 5, 6, 7, 8.
    EXPECT_EQ(sprite.Border(), (Vec4{5, 8, 6, 7}));
    EXPECT_EQ(sprite.Padding(), (Vec4{9, 12, 10, 11}));
}

}  // namespace
