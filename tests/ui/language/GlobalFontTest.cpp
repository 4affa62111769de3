/*
 * Checks that a language's global font takes the place of listed bitmap fonts and sprites, and
 * that the original ones return. The first fixture builds the font data by hand and registers it
 * directly, which suits the tests of single labels and sprites. The last test goes through the
 * resource service instead, from the template named after the language to its release. The global
 * object is static in both cases and has to be destroyed at the end.
 */
#include "kernel/core/LDebug.h"
#include "tests/support/AtlasMaker.h"
#include "tests/support/FontWriter.h"
#include "tests/support/UIFacadeFixture.h"
#include "tests/support/UIFixture.h"
#include "ui/core/image/UISprite.h"
#include "ui/language/LanguageSingleton.h"
#include "ui/language/UIFontGlobalData.h"
#include "ui/language/UIFontGlobalUtil.h"
#include "ui/text/UILabel.h"
#include "ui/text/font/UIFont.h"

namespace {

using namespace LightQz;
using namespace runtime;

/// A global font that replaces the font "digits" and the sprite "title".
class GlobalFontTest : public UIFixture {
protected:
    GlobalFontTest() {
        auto* data = translated->GetNode().Add<UIFontGlobalData>();
        data->itemDatas = {{"digits", translated}};
        data->uispriteDatas = {{"", "title"}};
        data->mAtlas = globalAtlas;
        // The registered object is a label that shows the font, and the font's node holds the
        // data. The template in the last test has the same shape.
        UIFontGlobalUtil::SetGlobalGO(&AddLabel(translated)->GetNode());
    }
    ~GlobalFontTest() override { UIFontGlobalUtil::DestroyGlobalFont(); }

    static UIFont* MakeFont(const char* name) {
        UIFont* font = Node::Create(name)->Add<UIFont>();
        RuvoStream stream = UIFontRecord().Write().Stream();
        font->UnSerializable(stream);
        font->Setatlas(MakeAtlas({MakeSpriteData("glyphs", {0, 0, 32, 32})}));
        return font;
    }
    UILabel* AddLabel(UIFont* font) {
        UILabel* label = Add<UILabel>();
        label->SetbitmapFont(font);
        label->Settext("A");
        return label;
    }

    // Both members are initialized before the constructor body, which needs them for the font
    // data.
    UIFont* translated = MakeFont("translated");
    UIAtlas* globalAtlas = MakeAtlas({MakeSpriteData("title", {0, 0, 8, 8})});
};

TEST_F(GlobalFontTest, OnlyListedBitmapFontsAreSwitched) {
    UIFont* redirected = MakeFont("digits");
    redirected->Setreplacement(MakeFont("other"));
    for (UIFont* font : {MakeFont("digits"), MakeFont("unlisted"), redirected}) {
        UILabel* label = AddLabel(font);
        UIFontGlobalUtil::UpdateGlobalUIFont(*label);
        // Being named "digits" is not enough: a font that already has a replacement keeps it. The
        // unlisted font stays too and is reported in the log.
        EXPECT_EQ(label->bitmapFont(), font->Name() == "digits" && font != redirected ? translated : font);
    }
    EXPECT_TRUE(log.Contains("UIFont替换失败，找不到对应的BMFontunlisted"));
}

TEST_F(GlobalFontTest, AListedSpriteMovesToTheGlobalAtlasAndBack) {
    UIAtlas* authored = MakeAtlas({MakeSpriteData("title", {0, 0, 4, 4}), MakeSpriteData("icon", {0, 0, 4, 4})});
    UISprite* sprite = WgtTools::AddSprite(root, authored, "title");
    EXPECT_EQ(sprite->atlas(), globalAtlas);
    // Both atlases have a "title", 8 pixels wide in the global one and 4 in the authored one, so
    // the width tells which is in use.
    EXPECT_EQ(sprite->GetAtlasSprite()->width, 8);
    // The global atlas has no "icon", so the sprite returns to the atlas it remembered and forgets
    // it again.
    sprite->SetspriteName("icon");
    EXPECT_EQ(sprite->atlas(), authored);
    EXPECT_FALSE(sprite->repleacedSrcAtlas);

    UIFontGlobalUtil::DestroyGlobalFont();
    sprite->SetspriteName("title");
    EXPECT_EQ(sprite->atlas(), authored);
}

TEST_F(GlobalFontTest, ALabelFollowsTheAtlasOfItsFont) {
    UILabel* label = AddLabel(translated);
    Frames();
    // Copied, because the label's geometry is refilled in place after the atlas changes.
    const Vec2 before = label->geometry.uvs.at(0);
    translated->atlas()->Setreplacement(MakeAtlas({MakeSpriteData("glyphs", {64, 0, 32, 32})}));
    Frames();
    // The glyphs lie 64 pixels further right in the new atlas, which is half the width of its
    // texture.
    EXPECT_EQ(label->geometry.uvs.at(0), before + (Vec2{0.5f, 0}));
    EXPECT_EQ(label->drawCall->mainTexture(), translated->texture());
}

using GlobalFontLoadTest = UIFacadeFixture;

TEST_F(GlobalFontLoadTest, TheTemplateOfTheLanguageIsLoadedInstantiatedAndReleased) {
    const std::string font = tree::Component("UI.UIFont") + "," + tree::Component("Ext.UIFontGlobalData");
    const int32_t id = AddTemplate(
        "ui_uifontglobal_english",
        tree::Node("global", tree::Component("UI.UILabel", R"("mFont": "font")"), tree::Node("font", font)));
    LanguageSingleton& languages = AddService<LanguageSingleton>();
    StartUI();
    // Loading is refused while no language is set, and below for korea, which has no template
    // here.
    EXPECT_FALSE(UIFontGlobalUtil::LoadGlobalFont({}));
    languages.SetCurLanguage("korea");
    EXPECT_FALSE(UIFontGlobalUtil::LoadGlobalFont({}));

    int calls = 0;
    languages.SetCurLanguage("English");
    ASSERT_TRUE(UIFontGlobalUtil::LoadGlobalFont([&calls] { ++calls; }));
    // The first load finishes some frames later. The second finds the font in place and calls back
    // before it returns.
    FramesUntil([&calls] { return calls == 1; });
    const int passLevel = LDebug::LogPassLevel();
    // Lowers the log level so that the message about the loaded font gets through; the former
    // level is restored right after the call.
    LDebug::SetLogPassLevel(-1);
    UIFontGlobalUtil::LoadGlobalFont([&calls] { ++calls; });
    LDebug::SetLogPassLevel(passLevel);
    EXPECT_EQ(calls, 2);
    EXPECT_TRUE(log.Contains("uifont global has loaded!"));
    log.Clear();
    UIFontGlobalUtil::InitGlobalResGO();
    EXPECT_FALSE(log.Contains("fail"));
    // One is in the template and one in its instance; calling the initialization again has not
    // added a third. Destroying the global font removes the instance and leaves the template
    // loaded.
    EXPECT_EQ(Loaded<UIFontGlobalData>().size(), 2u);

    UIFontGlobalUtil::DestroyGlobalFont();
    EXPECT_EQ(Loaded<UIFontGlobalData>().size(), 1u);
    EXPECT_EQ(Service().GetResource(id)->GetRef(), 2);
}

}  // namespace
