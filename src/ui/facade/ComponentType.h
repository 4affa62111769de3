#pragma once

#include <string_view>

namespace ZUroz {

/// The type names by which UI templates bind the most common components (`TemplateVariable::TypeName`). Except for
/// `SceneNode` and `Transform`, each is the name under which its class describes itself.
struct ComponentType {
    static constexpr std::string_view UIButton = "LightQz.CommonSystem.UICommon.Interaction.UIButton";
    static constexpr std::string_view UIEventListener = "LightQz.CommonSystem.UICommon.Internal.UIEventListener";
    static constexpr std::string_view MyUIButton = "WgtExtend.List.MyUIButton";
    static constexpr std::string_view MyUIGrid = "WgtExtend.List.MyUIGrid";
    static constexpr std::string_view UIGrid = "LightQz.CommonSystem.UICommon.Interaction.UIGrid";
    static constexpr std::string_view UILabel = "LightQz.CommonSystem.UICommon.UI.UILabel";
    static constexpr std::string_view UISprite = "LightQz.CommonSystem.UICommon.UI.UISprite";
    static constexpr std::string_view UIWidget = "LightQz.CommonSystem.UICommon.Internal.UIWidget";
    static constexpr std::string_view SceneNode = "SceneNode";
    static constexpr std::string_view Transform = "Transform";
    static constexpr std::string_view ChatFaceLabel = "WgtExtend.Label.ChatFaceLabel";
    static constexpr std::string_view UIPanel = "LightQz.CommonSystem.UICommon.UI.UIPanel";
    static constexpr std::string_view TemplateBinder = "Core.TemplateBinder.TemplateBinder";
    static constexpr std::string_view UITexture = "LightQz.CommonSystem.UICommon.UI.UITexture";
    static constexpr std::string_view UIPlayAnimation = "LightQz.CommonSystem.UICommon.Interaction.UIPlayAnimation";
    static constexpr std::string_view MyUISlider = "WgtExtend.List.MyUISlider";
    static constexpr std::string_view BoxCollider2DQuick = "LightQz.CommonSystem.Proxy.UPhysics.BoxCollider2DQuick";
    static constexpr std::string_view MyUITable = "WgtExtend.List.MyUITable";
    static constexpr std::string_view TweenAlpha = "LightQz.CommonSystem.UICommon.Tweening.TweenAlpha";
    static constexpr std::string_view TweenScale = "LightQz.CommonSystem.UICommon.Tweening.TweenScale";
    static constexpr std::string_view TweenPosition = "LightQz.CommonSystem.UICommon.Tweening.TweenPosition";
    static constexpr std::string_view UIInput = "LightQz.CommonSystem.UICommon.UI.UIInput";
    static constexpr std::string_view MyUITab = "WgtExtend.List.MyUITab";
    static constexpr std::string_view MyUIScrollView = "WgtExtend.List.MyUIScrollView";
    static constexpr std::string_view UISpriteAnimation = "LightQz.CommonSystem.UICommon.UI.UISpriteAnimation";
    static constexpr std::string_view UIToggle = "LightQz.CommonSystem.UICommon.Interaction.UIToggle";
    static constexpr std::string_view MyUIScrollBar = "WgtExtend.List.MyUIScrollBar";
    static constexpr std::string_view UIButtonScale = "LightQz.CommonSystem.UICommon.Interaction.UIButtonScale";
    static constexpr std::string_view MyMenuList = "WgtExtend.List.MyMenuList";
    static constexpr std::string_view MyTree = "WgtExtend.Tree.MyTree";
    static constexpr std::string_view UIMaterial = "ZUroz.UI.UIMaterial";
    static constexpr std::string_view FilterScript = "WgtExtend.Guide.FilterScript";
    static constexpr std::string_view TweenColor = "LightQz.CommonSystem.UICommon.Tweening.TweenColor";
    static constexpr std::string_view UICenterOnSelect = "ZUroz.UI.UICenterOnSelect";
    static constexpr std::string_view MyUIGridEx = "WgtExtend.List.MyUIGridEx";
};

}  // namespace ZUroz
