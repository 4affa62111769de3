/*
 * Checks the overlays that float over the world: short-lived texts made of sprites, and panels
 * that hold sprites, bars, frame effects and font texts. The fixture builds an animation clip,
 * fonts and a small atlas in memory, and the tests then compare single pixels or the quads handed
 * to the shader. Tests that need an exact time pass it to the service through DrawAt, while those
 * that depend on the running clock or on loading use Frames. Objects come from the service's
 * Create methods and are drawn once they are in a panel with a target.
 */
#include "objects/overlays/floating/FloatStringEffectManager.h"
#include "objects/overlays/floating/FloatStringResource.h"
#include "objects/overlays/floating/OverlayAnchor.h"
#include "objects/tables/FloatStringCsv.h"
#include "tests/objects/overlays/OverlayFixture.h"
#include "tests/support/Allocations.h"
#include "tests/support/BundleWriter.h"
#include "ui/language/CustomFontManager.h"
#include "ui/resources/UIAssetManagers.h"

namespace LightQz {
namespace {

using enum eCombineType;

class FloatingTextTest : public OverlayFixture {
protected:
    // The sprites: the left column of the swatches, the blue square, and the whole texture with borders of 5.
    static constexpr int32_t kColumn = 1, kSquare = 2, kFrame = 3;
    static constexpr int32_t kDamagedFile = 35, kFontFile = 61, kDamagedFont = 62;
    static constexpr char kSprites[] = "ScreenCombineTransSprite";

    FloatingTextTest() {
        AddCompressedFile({.id = 34, .name = "clips", .type = "floatstring"}, ClipFile());
        AddCompressedFile({.id = kDamagedFile, .name = "cut", .type = "floatstring"}, Bytes().Int(1, 1 << 30).all);
        AddFile({.id = kFontFile, .name = "main", .type = "font", .extraString = "main"},
                BundleWriter().Add("Main.ttf", runtime::AssetKind::Font, "DejaVu Sans").Bytes());
        AddFile({.id = kDamagedFont, .name = "damaged", .type = "font", .extraString = "damaged"}, {1, 2, 3});
        AddService<CustomFontManager>();
        RegisterUIAssetManagers(Service());
        service.InitSingleton();
        Start();
        // The clip file has to be loaded and the table row below added before the service is told
        // that the resources are there.
        Load(34);
        const auto table = CsvWrapperManager::Inst->GetCsv<FloatStringCsv>(eAllCSV::eFloatString);
        // The row links the effect name "hit" to the clip "rise". A name without a row, such as
        // "unknown", shows no text.
        table->Add(std::make_shared<FLOATSTRING_STRUCT>(FLOATSTRING_STRUCT{"hit", "rise"}));
        service.OnEngineInitedAndProLoadResLoaded();

        std::vector<AtlasInfo> infos(3);
        UISpriteData sprite;
        sprite.SetRect(0, 0, 10, 20);
        infos[0].SetInfo(kColumn, sprite, 20, 20);
        sprite.SetRect(10, 0, 10, 10);
        infos[1].SetInfo(kSquare, sprite, 20, 20);
        sprite.SetRect(0, 0, 20, 20);
        sprite.SetBorder(5, 5, 5, 5);
        infos[2].SetInfo(kFrame, sprite, 20, 20);
        // Both combine types get the same sprites and texture, so a test can compare transparent
        // and opaque drawing with one sprite index.
        service.SetUIAtlas(infos, atlas.Get(), eCT_ImageTrans);
        service.SetUIAtlas(infos, atlas.Get(), eCT_ImageUnTrans);
    }

    /// One clip of 1 s, in which the text rises by 40, doubles its width and fades to half.
    static std::vector<uint8_t> ClipFile() {
        auto clip = std::make_shared<AnimationClipData>();
        clip->_name = "rise";
        const auto add = [&clip](const char* property, std::vector<runtime::CurveKey> keys) {
            AnimationCurveData& curve = *clip->_curves.emplace_back(std::make_unique<AnimationCurveData>());
            curve._propertyName = property;
            curve._keyFrame = std::move(keys);
        };
        // Halfway through the clip the text is 20 higher and has its full double width; only then
        // does it begin to fade. The width stays at 2 after its last key at 0.5 s. The curve for
        // the y scale has no keys and must leave the height as it is.
        add("m_LocalPosition.y", {{0, 0}, {1, 40}});
        add("m_LocalRotation.x", {{0, 7}});
        add("m_LocalScale.x", {{0, 1}, {0.5f, 2}});
        add("material._Color.a", {{0, 1}, {0.5f, 1}, {1, 0.5f}});
        add("m_LocalScale.y", {});
        FloatStringClipData file;
        file.SetAnimationClipsData({clip});
        RuvoStream stream(MemoryBuffer(), false);
        file.Save(stream, 1, 0);
        return stream.PopBuffer().Take();
    }

    /// Draws the overlays at this game time.
    void DrawAt(float time, float step = 0) {
        // The service is updated directly, without a frame of the engine, so the time can jump to
        // any point of a clip.
        service.Update(time, step);
        MainCamera().Render();
    }
    void Show(std::vector<int32_t> flow, runtime::Vec3 offset = {}) {
        service.SetFlowEffect(flow, "hit", nullptr, eBoneName::eMax_Bone, offset);
    }
    std::shared_ptr<Image3DPanel> PanelAt(float x, float y) {
        std::shared_ptr<Image3DPanel> panel = service.CreateImage3DPanel();
        panel->SetTarget(nullptr, eBoneName::eMax_Bone, {x, y, 0});
        return panel;
    }

    // This member and the atlas are initialized before the constructor body runs, which already
    // uses both.
    FloatStringEffectManager& service = AddService<FloatStringEffectManager>();
    const runtime::Ref<runtime::Material> atlas = Swatches();
};

TEST_F(FloatingTextTest, ATextIsUprightAndCentredAndFollowsItsClipUntilItEnds) {
    DisplayObjectQz& hero = ReadyDisplay(kStatue, {60, 0});
    const std::vector<int32_t> flow = {kColumn, 99, kSquare};
    service.SetFlowEffect(flow, "unknown", &hero, eBoneName::eMax_Bone, {});
    service.SetFlowEffect(flow, "hit", &hero, eBoneName::eMax_Bone, {0, 20, 0});
    EXPECT_TRUE(log.Contains("图集中没有找到对应信息:99"));
    EXPECT_EQ(service.GetFloatStringCount(), 1);
    // The text keeps the place where it was shown: the display moves to 150, but the pixels below
    // are still around x 60.
    hero.SetPos(150, 0);

    DrawAt(10);
    // Index 99 takes no room, so the text is 20 wide and centred on (60, 20). The column covers x
    // 50 to 60 and y 10 to 30, the square x 60 to 70 and y 15 to 25, which leaves (68, 27) empty.
    EXPECT_EQ(Seen(51, 28), kRed);
    EXPECT_EQ(Seen(58, 11), kGreen);
    EXPECT_EQ(Seen(68, 23), kBlue);
    EXPECT_EQ(Seen(68, 27), runtime::kBlack);
    DrawAt(10.5f);
    // After 0.5 s the centre is at y 40 and the width is 40: the column now covers x 40 to 60 and
    // the square x 60 to 80. The clip started with the first update, at time 10.
    EXPECT_EQ(Seen(41, 48), kRed);
    EXPECT_EQ(Seen(78, 40), kBlue);
    DrawAt(11);
    EXPECT_NEAR(Seen(78, 60).b, 0.5f, 0.01f);

    // The end takes two updates: the first past the clip hides the text but still counts it, the
    // next one removes it.
    DrawAt(11.01f);
    EXPECT_TRUE(Drawing(kSprites).empty());
    EXPECT_EQ(service.GetFloatStringCount(), 1);
    DrawAt(11.02f);
    EXPECT_EQ(service.GetFloatStringCount(), 0);
}

TEST_F(FloatingTextTest, TextsAreLimitedAndReusedWithoutAllocating) {
    // The flow is built once, outside the burst, so that it does not show up in the count of
    // allocations.
    const std::vector<int32_t> flow(6, kSquare);
    const auto burst = [&](float start) {
        for (int i = 0; i < 130; ++i) {
            service.SetFlowEffect(flow, "hit", nullptr, eBoneName::eMax_Bone, {});
        }
        // The count is taken before the updates. These then cover almost 10 s, far more than the
        // clip of 1 s, so each burst starts without texts from the one before.
        const int32_t live = service.GetFloatStringCount();
        for (int frame = 0; frame < 40; ++frame) {
            service.Update(start + 0.25f * float(frame), 0.25f);
        }
        return live;
    };
    EXPECT_EQ(burst(1), 121);
    burst(20);  // It is the first to show meshes that were hidden.
    Frames();   // The scene keeps a record of each activation until the frame ends.
    // Counting starts after two bursts, when the objects and meshes that can be reused exist.
    const Allocations allocations;
    EXPECT_EQ(burst(40), 121);
    EXPECT_EQ(allocations.Count(), 0);
}

TEST_F(FloatingTextTest, AnAtlasThatIsLoadedAgainReplacesTheTextureOfTheMeshes) {
    Show({kSquare});
    DrawAt(1);
    const runtime::Ref<runtime::Material> reloaded = Swatches();
    service.SetUIAtlas({}, reloaded.Get(), eCT_ImageTrans);
    // With the old texture destroyed, a mesh that still used it would have nothing to draw with.
    // The list of sprites is empty in the second call, yet the text that is already shown stays.
    runtime::Destroy(atlas->MainTexture());
    DrawAt(1);
    ASSERT_EQ(Drawing(kSprites).size(), 1u);
    EXPECT_EQ(Drawing(kSprites)[0]->SharedMaterial()->MainTexture(), reloaded->MainTexture());
}

TEST_F(FloatingTextTest, AFullBlockOpensAnotherMesh) {
    Show(std::vector<int32_t>(80, kSquare));
    DrawAt(1);
    ASSERT_EQ(Drawing(kSprites).size(), 2u);
    // The 80 squares fill the first mesh exactly. The second one is already there, and its 80
    // entries are still zero.
    EXPECT_EQ(Vectors(Drawing(kSprites)[1], "_PosOffset"), std::vector<runtime::Vec4>(80));
    const runtime::Vec4 first = Vectors(Drawing(kSprites)[0], "_PosOffset")[0];
    // Positions are in units of half the screen, from its centre. The row is 800 wide and starts
    // at -400, so x is -400 / 100 - 1 = -5, and the width is 10 / 100 = 0.1. The lower edge at -5
    // gives -5 / 50 - 1 = -1.1, stored with the opposite sign.
    EXPECT_LT(Length(runtime::Vec3{first.x + 5, first.y - 1.1f, first.z - 0.1f}), 0.0001f);
}

TEST_F(FloatingTextTest, ADamagedClipFileDoesNotLoad) {
    EXPECT_FALSE(Load(kDamagedFile)->IsLoaded());
}

TEST_F(FloatingTextTest, TheAlphaTextureCutsTransparentSpritesButNotOpaqueOnes) {
    // The colour texture serves as its own alpha texture. The red half stays visible and the green
    // half vanishes, as the red channel counts as alpha.
    atlas->Values().SetTexture(runtime::Shader::Id("_MainTex_Alpha"), atlas->MainTexture());
    for (const eCombineType type : {eCT_ImageTrans, eCT_ImageUnTrans}) {
        const auto sprite = service.CreateImage3DSprite(type);
        sprite->SetSpriteIndex(kColumn);
        PanelAt(type == eCT_ImageTrans ? 0 : 50, 10)->AddSprite(sprite);
    }
    DrawAt(1);
    EXPECT_EQ(Seen(5, 15), kRed);
    EXPECT_EQ(Seen(5, 5), runtime::kBlack);
    EXPECT_EQ(Seen(55, 5), kGreen);
}

TEST_F(FloatingTextTest, APanelFollowsItsBoneAndReturnsWhenTheBoneOrTheDisplayIsGone) {
    DisplayObjectQz& hero = ReadyDisplay(kStatue, {20, 0});
    runtime::Node* bone = hero._GetInnerObject()->AddBone(eBoneName::eEffect1, hero.GetNode(), {});
    const auto sprite = service.CreateImage3D9GridsSprite(eCT_ImageTrans);
    sprite->SetSpriteIndex(kFrame);
    sprite->SetWidth(50);
    // A width of 19, less than the sprite's own 20, has no effect: the frame still reaches from x
    // 100 to 150.
    sprite->SetWidth(19);
    sprite->SetLocalPosition(0, 10);
    const auto panel = service.CreateImage3DPanel();
    panel->AddSprite(sprite);
    panel->SetTarget(&hero, eBoneName::eEffect1, {0, 30, 0});
    hero.SetPos(100, 0);
    DrawAt(1);
    EXPECT_EQ(Seen(101, 41), kRed);
    // The borders keep their 5 pixels, so x 105 to 145 stretches the columns 5 to 15 of the
    // sprite. The change to blue falls on x 125, and 123 is still green.
    EXPECT_EQ(Seen(123, 59), kGreen);
    EXPECT_EQ(Seen(149, 50), kBlue);
    EXPECT_EQ(Seen(151, 50), runtime::kBlack);

    // Without its bone the panel goes back to the place it got in SetTarget, when the display
    // stood at x 20, although the display is now at 100.
    runtime::Destroy(bone);
    DrawAt(1);
    EXPECT_EQ(Seen(21, 41), kRed);

    // A new call of SetTarget takes the present place, x 100, as the one to return to.
    panel->SetTarget(&hero, eBoneName::eMax_Bone, {0, 30, 0});
    Registry().DeleteDisplayObject(hero.GetDisplayHandle());
    // The deletion has to be finished, or the next display could not get the old body. The panel
    // must not follow that body to x 20.
    FramesUntil([] { return Registry().WaitingDisplayNums() == 0; });
    ReadyDisplay(kStatue, {20, 0});  // It gets the body of the deleted one.
    DrawAt(1);
    EXPECT_EQ(Seen(101, 41), kRed);
    service.Panels().DestoryPanel(panel);
    DrawAt(1);
    EXPECT_EQ(Seen(21, 41), runtime::kBlack);
}

TEST_F(FloatingTextTest, WhatIsBehindTheCameraIsOffTheScreen) {
    MainCamera().orthographic = false;
    const OverlayView view = OverlayView::Current();
    EXPECT_LT(runtime::Length(view.ScreenPoint({kWidth / 2, kHeight / 2, 0}) - runtime::Vec2{kWidth / 2, kHeight / 2}),
              1e-3f);
    for (const float x : {0, kWidth / 2, kWidth}) {
        // The camera is at z -20, so these points are 10 behind it. A plain perspective division
        // would put the middle one at the centre of the screen.
        EXPECT_LT(view.ScreenPoint({x, kHeight / 2, -30}).x, -kWidth);
    }
}

TEST_F(FloatingTextTest, BarsMoveToTheirValue) {
    const auto bar = service.CreateImage3DProgress(eCT_ImageTrans);
    bar->SetSpriteIndex(kColumn);
    PanelAt(0, 0)->AddProgress(bar);
    Frames(1);
    // A bar is not drawn until it has both its background and its filling sprite.
    EXPECT_TRUE(Drawing(kSprites).empty());
    bar->SetStrPreSprite(kSquare);
    const auto fill = [] {
        Frames(1);
        const std::vector<runtime::Vec4>& quads = Vectors(Drawing(kSprites).at(0), "_PosOffset");
        // The first quad is the background and the second the filling. Both sprites are 10 wide,
        // so the ratio of their widths is the value shown.
        return quads[1].z / quads[0].z;
    };
    EXPECT_FLOAT_EQ(fill(), 1);

    bar->SetValue(0.2f, true, 0.5f);
    const float start = GlobalConfig::Time();
    Frames(3);
    const float shown = fill();
    // The value runs evenly from 1 to 0.2 in 0.5 s; after 0.1 s it would be 0.84. fill() runs a
    // frame itself, so the time has to be read after it.
    EXPECT_NEAR(shown, 1 - 0.8f * (GlobalConfig::Time() - start) / 0.5f, 0.001f);
    EXPECT_LT(shown, 1);
    bar->SetValue(1.7f, false, 0);  // It ends the timed change.
    EXPECT_FLOAT_EQ(fill(), 1);
    // A timed change that lasts 0 s takes effect at once.
    bar->SetValue(0.5f, true, 0);
    EXPECT_FLOAT_EQ(fill(), 0.5f);
}

TEST_F(FloatingTextTest, FrameEffectsAdvanceOnlyWhenMoreThanAFrameHasPassed) {
    const auto effect = service.CreateImage3DFrameEffect(eCT_ImageTrans);
    effect->SetClipData(std::vector{kSquare, kColumn, kColumn, kColumn});
    effect->SetFPS(4);
    effect->SetMLoop(false);
    effect->Play();
    PanelAt(50, 50)->AddEffect(effect);
    // At 4 frames per second a step of 0.25 s is exactly one frame, which is not yet more than
    // one. The first draw therefore stays on frame 0, and 0.25 s remain over throughout. The fifth
    // draw passes the last frame, returns to 0 and ends the effect.
    for (const int32_t frame : {0, 1, 2, 3, 0}) {
        EXPECT_FALSE(effect->IsFinished());
        DrawAt(1, 0.25f);
        EXPECT_EQ(effect->FrameIndex(), frame);
        EXPECT_EQ(Seen(46, 53), frame == 0 ? kBlue : kRed);
    }
    EXPECT_TRUE(effect->IsFinished());

    effect->SetClipData(std::vector(60, kSquare));
    effect->SetFPS(30);
    effect->Play();
    // Play keeps the time left over from before, so the index is (1 + 0.25) x 30 = 37.5, cut to
    // 37.
    effect->Update(3);
    EXPECT_EQ(effect->FrameIndex(), 37);  // The step counts as 1 s, and 0.25 s were left over.
}

TEST_F(FloatingTextTest, WorldTextsWaitForTheFontAndSurviveItsRebuild) {
    const auto text = service.CreateImage3DText();
    text->SetText("TT", 60, runtime::FontStyle::Bold);
    text->SetTextColor(kRed);
    text->SetEffectStyle(UIEnum::eEffect::eOutline, {2, 2}, kBlue);
    text->SetEffectStyle(UIEnum::eEffect::eShadow, {9, 9}, kGreen);
    // No font is set yet, so the width comes from the font size: 2 x 60, and 4 more with the
    // outline.
    EXPECT_EQ(text->Width(), 124);
    const auto panel = PanelAt(20, 20);
    panel->AddText(text);
    Frames(1);
    EXPECT_TRUE(Drawing("UICombineWord").empty());

    const runtime::Ref font = runtime::Font::Load("DejaVu Sans");
    service.SetFont(font.Get());
    // The glyph is copied because the requests below change the atlas of the font.
    const runtime::Glyph glyph = *font->Find(u'T', 60, runtime::FontStyle::Bold);
    const auto expectLetter = [&] {
        // The second letter is checked: it starts one advance to the right of the panel at x 20,
        // and its baseline is at y 20.
        const int32_t left = 20 + glyph.advance + glyph.minX;
        EXPECT_EQ(Seen(left + 3, 20 + glyph.maxY - 3), kRed);  // The bar of the letter is at the top.
        EXPECT_EQ(Seen(left + 6, 20 + glyph.maxY), kBlue);
        EXPECT_EQ(Seen(left + 3, 23), runtime::kBlack);
    };
    Frames(1);
    expectLetter();

    // Other texts fill the atlas. Their glyphs are removed when nobody shows them, and those of this text stay.
    int32_t size = 300;
    const auto fillAtlas = [&] {
        // The list leaves out T, the letter on show, and each call uses a new size so that none of
        // the glyphs is in the atlas yet.
        font->Request("ABCDEFGHIJKLMNOPQRSUVWXYZabcdefghijklmnopqrstuvwxyz", size++);
        Frames(1);
        expectLetter();
    };
    for (int i = 0; i < 4; ++i) {
        fillAtlas();
    }
    runtime::Glyph removed;
    EXPECT_FALSE(font->GetGlyph(u'A', removed, 300));

    // When all glyphs are in use, the atlas grows and all texture coordinates change.
    const runtime::Delegate<void(runtime::Font&)> keepAll = [](runtime::Font& crowded) {
        // The handler walks over the texture in steps of 0.01 and keeps the glyph at each point,
        // so no large glyph can be removed to make room.
        for (runtime::Vec2 at; at.y < 1;
             at = at.x < 1 ? at + runtime::Vec2{0.01f, 0} : runtime::Vec2{0, at.y + 0.01f}) {
            crowded.Keep({&at, 1});
        }
    };
    runtime::Font::Collecting().Add(keepAll);
    const int32_t height = font->Material()->MainTexture()->Height();
    for (int i = 0; i < 4; ++i) {
        fillAtlas();
    }
    // The list of handlers belongs to no single font, so the delegate would stay in it after this
    // test.
    runtime::Font::Collecting().Remove(keepAll);
    EXPECT_GT(font->Material()->MainTexture()->Height(), height);

    text->SetText(std::string(20, 'T'), 10, runtime::FontStyle::Normal);
    Frames(1);
    // The 20 letters and their effect need more quads than one mesh holds.
    EXPECT_EQ(Drawing("UICombineWord").size(), 3u);
    service.Panels().DestoryPanel(panel);
    Frames(1);
    // Only the test still holds the text. It has not been handed back for reuse, so the next text
    // created is another object.
    EXPECT_EQ(text.use_count(), 1);
    EXPECT_EQ(Drawing("UICombineWord").size(), 1u);
    EXPECT_NE(service.CreateImage3DText(), text);
    service.Texts().RemoveImage3DText(text);
    // Handing it back twice must store it once; otherwise the two texts created next would be the
    // same object.
    service.Texts().RemoveImage3DText(text);
    EXPECT_EQ(service.CreateImage3DText(), text);
    EXPECT_NE(service.CreateImage3DText(), text);
}

TEST_F(FloatingTextTest, TheFontOfWorldTextsIsLoadedByNameAndReleased) {
    const auto text = service.CreateImage3DText();
    text->SetText("T", 60, runtime::FontStyle::Normal);
    PanelAt(20, 20)->AddText(text);
    const std::shared_ptr<Resource> damaged = Load(kDamagedFont);
    // The names are written with a capital here and in lower case in the files, so the search must
    // ignore case.
    service.SetFontName("Damaged");
    EXPECT_EQ(damaged->GetRef(), 2);  // It was given back, so a later request starts afresh.
    service.SetFontName("Main");
    FramesUntil([] { return !Drawing("UICombineWord").empty(); });
    const std::shared_ptr<Resource> font = Load(kFontFile);
    // The count includes the use by this test, so it is compared before and after: Destroy gives
    // back exactly one.
    const int32_t users = font->GetRef();
    service.Texts().Destroy();
    EXPECT_EQ(font->GetRef(), users - 1);
}

}  // namespace
}  // namespace LightQz
