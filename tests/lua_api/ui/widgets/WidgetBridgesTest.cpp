/*
 * Pins down how the widget bridges treat wrong targets, depths and textures. The calls come from
 * Lua and the widgets are read back in C++, so a change in which calls raise an error shows here
 * before it breaks scripts.
 */
#include <gmock/gmock.h>

#include "tests/support/AtlasMaker.h"
#include "tests/support/WidgetBridgeFixture.h"
#include "ui/core/image/UISprite.h"
#include "ui/core/image/UITexture.h"
#include "ui/text/UILabel.h"

namespace {

using namespace LightQz;
using BasicWidgetBridgesTest = WidgetBridgeFixture;

TEST_F(BasicWidgetBridgesTest, OnlySomeSettersTolerateAMissingTarget) {
    Bind<UIPanel>(1);
    Bind<UISprite>(2);
    // These do nothing, either because the handle -5 is unknown or because the node lacks the
    // component.
    for (const char* call : {"UIWidgetBridge.widthSet(-5, 2, 9)", "UIWidgetBridge.SetColor(h, 1, 1, 1, 1, 1)",
                             "UISpriteBridge.spriteNameSet(h, 1, nil)", "UITextureBridge.SetUVRect(-5, 2, 0, 0, 1, 1)",
                             "UIMaterialBridge.SetMainTexAlpha(h, 2, 1)", "UIBasicSpriteBridge.InitTempData()"}) {
        EXPECT_NO_THROW(lua.Run(std::string("UI.") + call)) << call;
    }
    // The same setters can fail here: widthSet accepts an unknown handle but not a node without a
    // widget, and a nil name is refused once there is a sprite to take it.
    for (const char* call :
         {"UIWidgetBridge.width(-5, 2)", "UIWidgetBridge.widthSet(h, 1, 9)",
          "UIWidgetBridge.SetBorder(h, 2, {1, 2, 3})", "UIWidgetBridge.SetChildrenDepth(h, -2, 0)",
          "UISpriteBridge.spriteNameSet(h, 2, nil)", "UITextureBridge.SetUVRect(h, 2, 0, 0, 1, 1)",
          "UIMaterialBridge.SetMainTexOffset(h, 2, 0, 0)", "UIRectBridge.SetAnchorTransform(h, 2, true)"}) {
        EXPECT_ANY_THROW(lua.Run(std::string("UI.") + call)) << call;
    }
}

TEST_F(BasicWidgetBridgesTest, DepthsAreGivenToTheActiveWidgetsInTreeOrder) {
    UIWidget *first = Bind<UISprite>(1), *label = Bind<UILabel>(2, &first->GetNode()), *hidden = Bind<UISprite>(3),
             *last = Bind<UISprite>(4);
    hidden->GetNode().SetActive(false);
    lua.Run("UI.UIWidgetBridge.SetChildrenDepth(h, 0, 100); UI.UIWidgetBridge.AddChildrenDepth(h, 1, 1000)");
    // The first call gives 110, 102 and 112 and leaves the hidden sprite at 0. The second adds
    // 1000 to node 1 and the label below it, but not to the last sprite.
    EXPECT_THAT((std::array{first->depth(), label->depth(), hidden->depth(), last->depth()}),
                testing::ElementsAre(1110, 1102, 0, 112));
    lua.Run("UI.UIWidgetBridge.pivotSet(h, 1, 42); assert(UI.UIWidgetBridge.GetPivot(h, 1).y == 0)");
}

TEST_F(BasicWidgetBridgesTest, ATextureKeepsItsAlphaTextureUnlessItIsReplaced) {
    auto* widget = Bind<UITexture>(1);
    widget->SetTexture(runtime::Make<runtime::Texture2D>(256, 128), runtime::Make<runtime::Texture2D>(4, 4));
    // No texture has the number 77, so the main texture is lost. An alpha number of 0 means that
    // none was given: the old one stays and a message is logged.
    lua.Run("assert(UI.UITextureBridge.GetSize(h, 1).x == 256); UI.UITextureBridge.SetMainTexture(h, 1, 77, 0, true)");
    EXPECT_TRUE(log.Contains("不允许把有alpha通道的Texture"));
    EXPECT_NE(widget->GetAlphaTexture(), nullptr);
    EXPECT_THAT(lua.ErrorOf("UI.UITextureBridge.GetSize(h, 1)"), testing::HasSubstr("has no texture"));
    // A number other than 0 replaces the alpha texture even if it finds none.
    lua.Run("UI.UITextureBridge.SetMainTexture(h, 1, 77, 78, true)");
    EXPECT_EQ(widget->GetAlphaTexture(), nullptr);
}

}  // namespace
