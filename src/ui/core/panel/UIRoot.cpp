#include "ui/core/panel/UIRoot.h"

#include <algorithm>

#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/graphics/Camera.h"
#include "ui/core/WgtMath.h"
#include "ui/core/WgtTools.h"
#include "ui/core/fit/UIOrthoCamera.h"
#include "ui/core/panel/UIDrawCallMaterialCache.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIRoot>();

namespace LightQz {

using namespace runtime;
using UIEnum::eRootConstraint;
using UIEnum::eScaling;

static const Described<UIRoot> describedUIRoot;

static void BroadcastToRoots(std::string_view message, const Value& parameter) {
    const std::vector<Ref<UIRoot>> roots = UIRoot::list();  // A receiver may enable or disable roots.
    for (const Ref<UIRoot>& root : roots) {
        if (root) {
            root->GetNode().Broadcast(message, parameter);
        }
    }
}

std::vector<Ref<UIRoot>>& UIRoot::list() {
    static auto& roots = *new std::vector<Ref<UIRoot>>;
    return roots;
}

void UIRoot::Broadcast(std::string_view message) {
    BroadcastToRoots(message, {});
}

void UIRoot::BroadcastParam(std::string_view message, const Value& parameter) {
    if (parameter.IsNone()) {
        Log::Error(
            "SendMessage is bugged when you try to pass 'null' in the parameter field. It behaves as if no parameter "
            "was specified.");
        return;
    }
    BroadcastToRoots(message, parameter);
}

float UIRoot::GetPixelSizeAdjustmentForSceneNode(const Node* node) {
    const UIRoot* root = node != nullptr ? node->GetAbove<UIRoot>(true) : nullptr;
    return root != nullptr ? root->pixelSizeAdjustment() : 1;
}

eRootConstraint UIRoot::constraint() const {
    if (fitWidth) {
        return fitHeight ? eRootConstraint::eFit : eRootConstraint::eFitWidth;
    }
    return fitHeight ? eRootConstraint::eFitHeight : eRootConstraint::eFill;
}

eScaling UIRoot::activeScaling() const {
    return scalingStyle == eScaling::eConstrainedOnMobiles ? eScaling::eConstrained : scalingStyle;
}

bool UIRoot::IsFittedToWidth() const {
    const Vec2 screen = WgtTools::GetScreenSize();
    const float aspect = screen.x / screen.y;
    const float designAspect = static_cast<float>(manualWidth) / static_cast<float>(manualHeight);
    switch (constraint()) {
        case eRootConstraint::eFit: return aspect < designAspect;
        case eRootConstraint::eFill: return aspect > designAspect;
        default: return fitWidth;
    }
}

int UIRoot::activeHeight() const {
    const Vec2 screen = WgtTools::GetScreenSize();
    const float aspect = screen.x / screen.y;
    if (activeScaling() == eScaling::eFlexible) {
        return FlexibleHeight(screen.y, aspect);
    }
    return IsFittedToWidth() ? RoundToInt(static_cast<float>(manualWidth) / aspect) : manualHeight;
}

int UIRoot::FlexibleHeight(float screenHeight, float aspect) const {
    const auto minimum = static_cast<float>(minimumHeight);
    const float height = screenHeight < minimum ? minimum : std::min(screenHeight, static_cast<float>(maximumHeight));
    const int result = RoundToInt(shrinkPortraitUI && aspect < 1 ? height / aspect : height);
    return adjustByDPI ? WgtMath::AdjustByDPI(static_cast<float>(result)) : result;
}

float UIRoot::pixelSizeAdjustment() const {
    const int height = RoundToInt(WgtTools::GetScreenSize().y);
    return height == -1 ? 1 : GetPixelSizeAdjustment(height);
}

float UIRoot::GetPixelSizeAdjustment(int height) const {
    height = std::max(2, height);
    const int virtualHeight = activeScaling() != eScaling::eFlexible ? activeHeight()
                              : height < minimumHeight               ? minimumHeight
                                                                     : std::min(height, maximumHeight);
    return static_cast<float>(virtualHeight) / static_cast<float>(height);
}

void UIRoot::UpdateScale() {
    const int height = activeHeight();
    if (height <= 0) {
        return;
    }
    const float size = 2 / static_cast<float>(height);
    // Writing the same scale again would mark every widget of the tree as moved.
    if (const Vec3 scale{size, size, size}; Transform().LocalScale() != scale) {
        Transform().SetLocalScale(scale);
    }
}

void UIRoot::Update() {
    UpdateScale();
    const float adjustment = pixelSizeAdjustment();
    const float before = std::exchange(mLastAdjustment, adjustment);
    if (before != adjustment && before != 0) {
        GetNode().Broadcast("MarkAsChanged");  // Labels choose their glyphs by the size of a screen pixel.
    }
}

void UIRoot::Wake() {
    WgtTools::s_hasCamera = false;
    UIDrawCallMaterialCache::ClearAll();
}

void UIRoot::Start() {
    auto* rival = GetNode().GetBelow<UIOrthoCamera>();
    if (rival == nullptr) {
        UpdateScale();
        return;
    }
    Log::Warning("UIRoot should not be active at the same time as UIOrthoCamera. Disabling UIOrthoCamera." +
                 rival->GetNode().Name());
    rival->SetEnabled(false);
    if (auto* camera = rival->GetNode().Get<Camera>()) {
        camera->orthographicSize = 1;
    }
}

void UIRoot::OnEnable() {
    list().emplace_back(this);
}

void UIRoot::OnDisable() {
    std::erase(list(), this);
    UIDrawCallMaterialCache::ClearAll();
}

void UIRoot::Describe(TypeInfo<UIRoot>& type) {
    type.Name("LightQz.CommonSystem.UICommon.UI.UIRoot")
        .Base<StreamDataBehaviour>()
        .Field("scalingStyle", &UIRoot::scalingStyle)
        .Field("manualWidth", &UIRoot::manualWidth)
        .Field("manualHeight", &UIRoot::manualHeight)
        .Field("minimumHeight", &UIRoot::minimumHeight)
        .Field("maximumHeight", &UIRoot::maximumHeight)
        .Field("fitWidth", &UIRoot::fitWidth)
        .Field("fitHeight", &UIRoot::fitHeight)
        .Field("adjustByDPI", &UIRoot::adjustByDPI)
        .Field("shrinkPortraitUI", &UIRoot::shrinkPortraitUI)
        .Message("UpdateScale", &UIRoot::UpdateScale);
}

}  // namespace LightQz
