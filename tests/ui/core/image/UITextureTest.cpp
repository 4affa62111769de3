#include "ui/core/image/UITexture.h"

#include "tests/support/UIFixture.h"
#include "ui/core/image/UI2DSprite.h"

namespace {

using namespace LightQz;
using namespace runtime;

using UITextureTest = UIFixture;

TEST_F(UITextureTest, TheRectangleFollowsOddSizesTheAspectAndTheUvRect) {
    UITexture* widget = Add<UITexture>();
    widget->SetMainTexture(Make<Texture2D>(301, 200));
    widget->SetDimensions(602, 100);
    EXPECT_FLOAT_EQ(widget->GetDrawingDimensions().z, 299);

    widget->SetMainTexture(Make<Texture2D>(100, 100));
    widget->SetDimensions(200, 100);
    widget->SetfixedAspect(true);
    widget->SetuvRect({0.5f, 0, 0.5f, 1});
    Frames();
    EXPECT_EQ(widget->drawRegion(), (Vec4{0.25f, 0, 0.75f, 1}));
    EXPECT_EQ(widget->geometry.verts.at(0), (Vec3{-50, -50, 0}));
    EXPECT_EQ(widget->geometry.uvs, (UvList{{0.5f, 0}, {0.5f, 1}, {1, 1}, {1, 0}}));
}

TEST_F(UITextureTest, OnlyAWidgetAloneInItsDrawCallChangesItDirectly) {
    Texture2D *first = Make<Texture2D>(16, 16), *second = Make<Texture2D>(16, 16);
    UITexture* widget = Add<UITexture>();
    widget->SetSpriteType(UIEnum::eUISpriteType::eTiled);
    widget->SetMainTexture(first);
    Frames();
    UIDrawCall* call = widget->drawCall.Get();
    widget->SetMainTexture(second);
    EXPECT_EQ(widget->drawCall, call);
    EXPECT_EQ(call->mainTexture(), second);

    widget->SetMainTexture(Make<Texture2D>(50, 50));
    Frames();
    EXPECT_EQ(widget->GetVertsNum(), 16);

    UITexture* neighbour = Add<UITexture>();
    neighbour->SetMainTexture(widget->GetMainTexture());
    Frames();
    ASSERT_EQ(widget->drawCall, neighbour->drawCall);
    widget->SetTexture(first, nullptr);
    Frames();
    EXPECT_EQ(widget->drawCall->mainTexture(), first);
    EXPECT_EQ(neighbour->drawCall->mainTexture(), neighbour->GetMainTexture());
    EXPECT_TRUE(log.Contains("set Alpha Texture Value  is Null"));
}

TEST_F(UITextureTest, AWidgetThatIsShownAgainSharesItsDrawCallAtOnce) {
    Texture2D *first = Make<Texture2D>(16, 16), *second = Make<Texture2D>(16, 16);
    UITexture *shown = Add<UITexture>(), *hidden = Add<UITexture>();
    for (UITexture* changed : {shown, hidden}) {
        shown->SetMainTexture(first);
        hidden->SetMainTexture(first);
        hidden->GetNode().SetActive(false);
        Frames(2);
        hidden->GetNode().SetActive(true);
        changed->SetMainTexture(second);
        Frames();
        for (UITexture* widget : {shown, hidden}) {
            EXPECT_EQ(widget->drawCall->mainTexture(), widget->GetMainTexture());
        }
    }
}

TEST_F(UITextureTest, NothingTakesThePlaceOfADestroyedTexture) {
    Texture2D* image = Make<Texture2D>(16, 16);
    UITexture* widget = Add<UITexture>();
    widget->SetMainTexture(image);
    Frames();
    EXPECT_TRUE(widget->hasVertices());
    Destroy(image);
    Frames();
    EXPECT_FALSE(widget->hasVertices());
}

TEST_F(UITextureTest, ATrimmedSpriteKeepsItsPlaceInTheWidget) {
    Sprite* sprite = Make<Sprite>(Make<Texture2D>(64, 64), Rect{16, 32, 16, 8}, Vec2{});
    sprite->trimmed = {4, 2, 0, 0};
    UI2DSprite* widget = Add<UI2DSprite>();
    widget->nextSprite = sprite;
    Frames(2);
    EXPECT_EQ(widget->sprite2D(), sprite);
    EXPECT_EQ(widget->GetDrawingDimensions(), (Vec4{-30, -30, 50, 50}));
    EXPECT_EQ(widget->geometry.uvs.at(2), (Vec2{0.5f, 0.625f}));
    widget->MakePixelPerfect();
    EXPECT_EQ(widget->GetLocalSize(), (Vec2{20, 10}));

    // Without a sprite, the material's texture takes its place.
    material->SetMainTexture(Make<Texture2D>(8, 8));
    widget->Setsprite2D(nullptr);
    widget->SetMaterial(material.Get());
    widget->SetfixedAspect(true);
    Frames();
    EXPECT_EQ(widget->GetDrawingDimensions(), (Vec4{-5, -5, 5, 5}));
}

TEST_F(UITextureTest, AMaterialAndAShaderReplaceEachOther) {
    Texture2D* image = Make<Texture2D>(30, 20);
    material->SetMainTexture(image);
    UITexture* widget = Add<UITexture>();
    widget->SetMaterial(material.Get());
    widget->MakePixelPerfect();
    Frames();
    EXPECT_EQ(widget->GetLocalSize(), (Vec2{30, 20}));
    EXPECT_EQ(widget->drawCall->mainTexture(), image);

    Shader* shader = Shader::Find("Unlit/Text");
    widget->SetShader(shader);
    Frames();
    EXPECT_FALSE(widget->hasVertices());
    widget->SetMainTexture(image);
    Frames();
    EXPECT_EQ(widget->drawCall->shader(), shader);
}

TEST_F(UITextureTest, TheColoursOfAPhotoFadeWithItsPanel) {
    Shader *ofImages = Shader::Find("Unlit/Transparent Colored"),
           *ofPhotos = Shader::Find("Unlit/Premultiplied Colored");
    UITexture* widget = Add<UITexture>();
    panel->SetAlpha(0.25f);
    const auto expect = [&](Shader* shader, Color color) {
        Frames();
        EXPECT_EQ(widget->drawCall->shader(), shader);
        EXPECT_EQ(widget->geometry.cols.at(0), color);
    };
    widget->SetPhotoTexture(Make<RenderTexture>(30, 20));
    expect(ofPhotos, {0.25f, 0.25f, 0.25f, 0.25f});
    widget->SetShader(ofImages);
    expect(ofImages, {1, 1, 1, 0.25f});
    widget->SetPhotoTexture(Make<RenderTexture>(30, 20));
    expect(ofPhotos, {0.25f, 0.25f, 0.25f, 0.25f});
}

}  // namespace
