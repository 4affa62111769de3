/*
 * Checks that every component key listed here still resolves, in the runtime's type registry, to a
 * type that is a component. The table pairs each namespace with its type names, and the one test
 * joins the two with a dot and looks up the result. Odd spellings in the table, such as
 * EffectMaterilBehaviour, are part of the keys and must match the registered names letter for
 * letter. A key that is not in the table is not checked, so a new stored component has to be added
 * here to be covered.
 */
#include <gtest/gtest.h>

#include "runtime/scene/Component.h"

namespace {

// One namespace with the names in it. The space carries no trailing dot because the test puts it
// in: LightQz.RenderSystem and BillBoardBehaviour give LightQz.RenderSystem.BillBoardBehaviour.
struct Family {
    std::string space;
    std::vector<std::string> names;
};

/// The component types that stored interfaces, models and effects name. Renaming one breaks existing content.
const Family kStoredComponents[] = {
    {"LightQz.CommonSystem.Proxy.UPhysics",
     {"BoxCollider2DQuick", "Collider2DQuick", "ColliderBase", "PolygonCollider2DQuick"}},
    {"LightQz.CommonSystem.Proxy.Component",
     {"SceneNodeOption", "SceneNodeOption2D", "SceneCombinedObjectColorSet", "ChainBehaviour", "IgnoreRotation",
      "LinkBehaviourBase", "PlayerEffectControl", "SceneLightChecker", "SceneLightInfo"}},
    {"LightQz.CommonSystem.Proxy", {"ChangeEffectRenderQ", "CustomAnimationController"}},
    {"LightQz.RenderSystem", {"BillBoardBehaviour"}},
    {"LightQz.RenderSystem.SpeEffect",
     {"TrailBehaviour", "LinkTargetBehaviour", "LightingBoltBehaviour", "SmokeTrailBehaviour",
      "EffectMaterilBehaviour"}},
    {"LightQz.CommonSystem.UICommon.UI",
     {"UICamera",
      "LQzLabel",
      "LQzSprite",
      "UI2DSprite",
      "UI2DSpriteAnimation",
      "UIAnchor",
      "UIAtlas",
      "UIComplexLabel",
      "UIFont",
      "UIInput",
      "UIInputOnGUI",
      "UILabel",
      "UILocalize",
      "UIOrthoCamera",
      "UIPanel",
      "UIPhotoTexture",
      "UIRoot",
      "UISprite",
      "UISpriteAnimation",
      "UIStretch",
      "UITextList",
      "UITexture",
      "UITooltip",
      "UIViewport"}},
    {"LightQz.CommonSystem.UICommon.Internal",
     {"UIDrawCall", "ActiveAnimation", "RealTime", "SpringPanel", "UIBasicSprite", "UIBlankWidget", "UIEventListener",
      "UIRect", "UISnapshotPoint", "UIWidget"}},
    {"LightQz.CommonSystem.UICommon.Interaction",
     {"EnvelopContent",
      "LanguageSelection",
      "TypewriterEffect",
      "UIButton",
      "UIButtonActivate",
      "UIButtonColor",
      "UIButtonKeys",
      "UIButtonMessage",
      "UIButtonOffset",
      "UIButtonRotation",
      "UIButtonScale",
      "UICenterOnChild",
      "UICenterOnClick",
      "UIDragCamera",
      "UIDragDropContainer",
      "UIDragDropItem",
      "UIDragDropRoot",
      "UIDraggableCamera",
      "UIDragObject",
      "UIDragScrollView",
      "UIEventTrigger",
      "UIForwardEvents",
      "UIGrid",
      "UIImageButton",
      "UIKeyNavigation",
      "UIPlayAnimation",
      "UIPlaySound",
      "UIPlayTween",
      "UIPopupList",
      "UIProgressBar",
      "UISavedOption",
      "UIScrollBar",
      "UIScrollView",
      "UIShowControlScheme",
      "UISlider",
      "UISoundVolume",
      "UITable",
      "UIToggle",
      "UIToggledComponents",
      "UIToggledObjects",
      "UIWidgetContainer",
      "UIWrapContent"}},
    {"LightQz.CommonSystem.UICommon.Merger", {"UIMergerDrawCall"}},
    {"LightQz.CommonSystem.UICommon", {"StreamDataBehaviour"}},
    {"LightQz.CommonSystem.UICommon.Tweening",
     {"AnimatedAlpha", "AnimatedColor", "AnimatedWidget", "SpringPosition", "TweenAlpha", "TweenColor", "TweenFill",
      "TweenFOV", "TweenHeight", "TweenLetters", "TweenOrthoSize", "TweenPosition", "TweenRotation", "TweenScale",
      "TweenTransform", "TweenVolume", "TweenWidth", "UITweener"}},
    {"LightQz.ObjectSystem.SoundSystem", {"LightQzAudioSourceMiddleware"}},
};

TEST(ComponentKeysTest, EveryStoredKeyNamesAComponentType) {
    for (const Family& family : kStoredComponents) {
        for (const std::string& name : family.names) {
            // The lookup goes by the full name at run time, so a component that is missing from
            // the registry fails here just like a renamed one.
            const runtime::Type* type = runtime::Types::Find(family.space + "." + name);
            // The null check has to come first, since Is is called through the pointer. This is an
            // EXPECT and not an ASSERT, so the loops go on and one run reports all the names that
            // fail.
            EXPECT_TRUE(type != nullptr && type->Is(runtime::TypeOf<runtime::Component>())) << name;
        }
    }
}

}  // namespace
