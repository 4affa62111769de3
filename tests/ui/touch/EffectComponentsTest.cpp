/*
 * Checks that renderers placed among widgets take over the sorting order, clip range, opacity and
 * render queue of the panel or sprite they belong to. A test changes a panel or moves an effect to
 * another parent, runs Frames so that the components can react, and then reads the renderer. The
 * effects start out with the same shared material, so it matters whether a value is written to
 * that material, to a renderer's own material or to its property block.
 */
#include "tests/support/AtlasMaker.h"
#include "tests/support/UIFixture.h"
#include "ui/core/UIWidgetContainer.h"
#include "ui/core/image/UISprite.h"
#include "ui/facade/effect/ChangeEffectRenderQ.h"
#include "ui/facade/effect/UIEffectClip.h"
#include "ui/facade/effect/UIEffectSortOrderBind.h"
#include "ui/facade/effect/UILayer.h"
#include "ui/facade/effect/UIMaterial.h"

namespace {

using namespace LightQz;

class EffectComponentsTest : public UIFixture {
protected:
    // Gives each renderer the fixture's material, so a change made to the shared material would
    // show on the others as well.
    runtime::Renderer* AddEffect(runtime::Node* parent = nullptr) {
        auto* renderer = Add<runtime::MeshRenderer>(parent);
        renderer->SetSharedMaterial(material.Get());
        return renderer;
    }
};

TEST_F(EffectComponentsTest, AnEffectIsRaisedAboveItsPanelOnce) {
    // Panel order 5 and step 3 give 8. Order 0 is not simply added to: with step 1 the result is
    // 2, not 1.
    for (const auto& [panelOrder, step, expected] : {std::array{0, 1, 2}, std::array{5, 3, 8}}) {
        auto* inner = Add<UIPanel>(root);
        inner->SetsortingOrder(panelOrder);
        auto* raise = Add<ChangeEffectRenderQ>(&inner->GetNode());
        raise->SetStep(step);
        runtime::Renderer* hidden = AddEffect(&raise->GetNode());
        // An inactive effect must be raised too, so that it has the right order when it is shown
        // later.
        hidden->GetNode().SetActive(false);
        Frames();
        // The step is applied once, so this later value must leave the order as it is.
        raise->SetStep(100);
        Frames();
        EXPECT_EQ(hidden->SortingOrder(), expected);
    }
}

TEST_F(EffectComponentsTest, AnEffectFollowsTheOrderAndClipOfItsPanel) {
    const auto* window = Add<UIWidgetContainer>(root, {60, 30, 0});
    auto* inner = Add<UIPanel>(&window->GetNode(), {30, 0, 0});
    inner->Setclipping(UIEnum::eClipping::eSoftClip);
    inner->SetbaseClipRegion({0, 0, 300, 120});
    AddQuad(&inner->GetNode());
    runtime::Renderer* effect = AddEffect();
    effect->GetNode().Add<UIEffectSortOrderBind>()->orderOffset = 2;
    effect->GetNode().Add<UIEffectClip>();
    Frames(2);
    // The effect has already run outside the panel, so both components must notice the new parent
    // by themselves.
    effect->GetNode().SetParent(&inner->GetNode(), runtime::Keep::Local);
    Frames();
    EXPECT_EQ(effect->SortingOrder(), inner->mDCSortOrder + 2);
    inner->SetsortingOrder(10);
    Frames();
    EXPECT_EQ(effect->SortingOrder(), 12);

    // The effect is clipped in world space. The screen is 2 world units high.
    const auto range = [effect] { return effect->OwnMaterial()->Vector(runtime::Shader::Id("_ClipRange0")); };
    // The range holds left, top, right and bottom. The panel's centre is at (60 + 30, 30) and its
    // size 300 by 120, so it spans -60 to 240 and -30 to 90. With 600 units on a screen 2 high,
    // each is divided by 300: 240 becomes 0.8.
    EXPECT_LT(Length(range() - runtime::Vec4{-0.2f, 0.3f, 0.8f, -0.1f}), 1e-4) << ToText(range());

    // Panels without a clip show what those above them show, and others cut it further.
    auto* nested = Add<UIPanel>(&inner->GetNode(), {150, 0, 0});
    effect->GetNode().SetParent(&nested->GetNode(), runtime::Keep::Local);
    Frames();
    EXPECT_LT(Length(range() - runtime::Vec4{-0.2f, 0.3f, 0.8f, -0.1f}), 1e-4) << ToText(range());
    nested->Setclipping(UIEnum::eClipping::eSoftClip);
    nested->SetbaseClipRegion({0, 0, 60, 600});
    Frames(2);
    // The nested panel is centred at 90 + 150 = 240 and 60 wide, so it spans 0.7 to 0.9. The outer
    // panel cuts the right side back to 0.8 and, being lower, also sets top and bottom.
    EXPECT_LT(Length(range() - runtime::Vec4{0.7f, 0.3f, 0.8f, -0.1f}), 1e-4) << ToText(range());
    inner->Setclipping(UIEnum::eClipping::eNone);
    nested->Setclipping(UIEnum::eClipping::eNone);
    Frames();
    // Without any clip the range is made huge rather than left at its last value, which would go
    // on cutting the effect.
    EXPECT_GT(range().z, 1000);
}

TEST_F(EffectComponentsTest, AnEffectThatLeavesItsPlaceIsNeitherClippedNorSortedThere) {
    panel->Setclipping(UIEnum::eClipping::eSoftClip);
    auto* clip = Add<UIEffectClip>();
    clip->GetNode().Add<UIEffectSortOrderBind>();
    runtime::Renderer* effect = AddEffect(&clip->GetNode());
    clip->UpdateMatList();
    Frames();
    const auto right = [effect] { return effect->OwnMaterial()->Vector(runtime::Shader::Id("_ClipRange0")).z; };
    EXPECT_LT(right(), 2);
    effect->GetNode().SetParent(root, runtime::Keep::World);
    clip->UpdateMatList();  // Another effect takes its place.
    // Set after the effect has left, so a late write by the sorting component would replace the 30
    // and be noticed.
    effect->SetSortingOrder(30);
    panel->SetsortingOrder(10);
    Frames();
    EXPECT_GT(right(), 1000);
    EXPECT_EQ(effect->SortingOrder(), 30);
}

TEST_F(EffectComponentsTest, AnEffectFadesWithItsPanelButNotWithATransparentWidget) {
    auto* window = Add<UIPanel>(root);
    auto* inner = Add<UIPanel>(&window->GetNode());
    // The effects sit below this widget. If its alpha counted, each opacity would be 0, but only
    // the alphas of the panels are multiplied.
    auto* clickArea = Add<UIWidget>(&inner->GetNode());
    clickArea->SetAlpha(0);
    runtime::Renderer *clipped = AddEffect(&clickArea->GetNode()), *sorted = AddEffect(&clickArea->GetNode()),
                      *layered = AddEffect(&clickArea->GetNode()), *raised = AddEffect(&clickArea->GetNode());
    clipped->GetNode().Add<UIEffectClip>();
    sorted->GetNode().Add<UIEffectSortOrderBind>();
    layered->GetNode().Add<UILayer>();
    raised->GetNode().Add<ChangeEffectRenderQ>();
    const auto opacities = [&] {
        return std::array{clipped->Opacity(), sorted->Opacity(), layered->Opacity(), raised->Opacity()};
    };
    window->SetAlpha(0.5f);
    Frames(2);
    EXPECT_EQ(opacities(), (std::array{0.5f, 0.5f, 0.5f, 0.5f}));
    inner->SetAlpha(0.5f);
    Frames();
    EXPECT_EQ(opacities(), (std::array{0.25f, 0.25f, 0.25f, 0.25f}));

    // One effect now depends on window alone and one has no parent, so both return to 1. The other
    // two still get 1 * 0.5 from inner. The values are exact in binary, so they can be compared
    // without a tolerance.
    clipped->GetNode().SetParent(&window->GetNode(), runtime::Keep::Local);
    sorted->GetNode().SetParent(nullptr, runtime::Keep::Local);
    window->SetAlpha(1);
    Frames();
    EXPECT_EQ(opacities(), (std::array{1.0f, 1.0f, 0.5f, 0.5f}));
}

TEST_F(EffectComponentsTest, LayeredEffectsDrawRightAfterTheirSprite) {
    panel->SetsortingOrder(7);
    UIAtlas* atlas = MakeAtlas({MakeSpriteData("back", {0, 0, 16, 16})});
    UISprite* sprites[2];
    std::vector<runtime::Renderer*> effects;
    for (UISprite*& sprite : sprites) {  // Both are in one draw call.
        sprite = Add<UISprite>();
        sprite->Setatlas(atlas);
        sprite->SetspriteName("back");
        effects.insert(effects.end(), {AddEffect(&sprite->GetNode()), AddEffect(&sprite->GetNode())});
    }
    for (runtime::Renderer* effect : effects) {
        // No draw call exists yet, so the queue starts at 3500. After the frames it is one above
        // that of the draw call, which both sprites share, so all four effects get the same queue.
        effect->GetNode().Add<UILayer>()->F_InitMatList();
        EXPECT_EQ(effect->SharedMaterial()->Queue(), 3500);
    }
    Frames(2);
    ASSERT_EQ(sprites[0]->drawCall, sprites[1]->drawCall);
    for (runtime::Renderer* effect : effects) {
        EXPECT_EQ(effect->SharedMaterial()->Queue(), sprites[0]->drawCall->renderQueue() + 1);
        EXPECT_EQ(effect->SortingOrder(), sprites[0]->drawCall->sortingOrder());
    }
}

TEST_F(EffectComponentsTest, UIMaterialKeepsOwnSharedAndOverriddenValuesApart) {
    runtime::Renderer* effect = AddEffect();
    auto* control = effect->GetNode().Add<UIMaterial>();
    material->SetColor({1, 0.5f, 0, 1});
    // Each setter writes to another place: this one to the shared material, the next to the
    // property block, whose colour keeps the material's red, green and blue, and the last to the
    // renderer's own material, so the shared offset stays zero.
    control->SetMainTexAlpha(0.5f);
    control->SetAlphaPropertyBlock(0.25f);
    control->SetTex2Offset(1, 2);
    EXPECT_EQ(material->Color().a, 0.5f);
    EXPECT_EQ(*effect->GetPropertyBlock()->Find<runtime::Vec4>(runtime::Shader::Id("_Color")),
              (runtime::Vec4{1, 0.5f, 0, 0.25f}));
    EXPECT_EQ(control->GetTex2Offset(), (runtime::Vec2{1, 2}));
    EXPECT_EQ(material->TextureOffset(runtime::Shader::Id("_Texture2")), runtime::Vec2{});

    // There is no renderer here, so the setter has nothing to change and the getter returns zero.
    auto* bare = Add<UIMaterial>();
    bare->SetAlphaPropertyBlock(0);
    EXPECT_EQ(bare->GetMainTexOffset(), runtime::Vec2{});
}

}  // namespace
