/*
 * Keeps a collider or a background widget as large as the screen and centred on it. While the part
 * is in sight, the base class compares the screen size in UI units with the last one and calls
 * Adjust on a difference, or only Centre while a tween slides the view. The collider shifts its
 * offset and leaves its node in place, whereas the background moves the node itself. Both prepare
 * their state before the base Wake, which may already call Adjust.
 */
#include "ui/facade/layout/AutoFullScreen.h"

#include <cmath>

#include "components/collision/Collider2DQuick.h"
#include "host/platform/SafeAreaUtils.h"
#include "runtime/core/Numbers.h"
#include "runtime/scene/Node.h"
#include "ui/controls/tween/UITweener.h"
#include "ui/core/UISpace.h"
#include "ui/core/image/UISprite.h"
#include "ui/core/panel/UIRoot.h"
#include "ui/facade/UIShowFacade.h"

namespace luaBridge {

using namespace runtime;
using LightQz::UISpace;

static const Described<AutoBoxCollider> describedAutoBoxCollider;
static const Described<AutoFullScreenBG> describedAutoFullScreenBG;

namespace {

/// In world units. The screen is two of them high, and views that are closed by moving them away are farther off.
constexpr float kOutOfSight = 5;

}  // namespace

void AutoFullScreen::Wake() {
    uiroot = UIShowFacade::inst()->uirootComponent;
    if (isAwakeAdjust) {
        Adjust();
    }
}

void AutoFullScreen::StayCentred(LightQz::UITweener& slide) {
    m_slide = &slide;
}

void AutoFullScreen::Update() {
    // Nothing is recorded for a part that is out of sight, so a change of the screen size in the
    // meantime is caught up on when it returns.
    if (std::abs(UISpace::PositionOf(Transform()).x) >= kOutOfSight) {
        return;
    }
    const Vec2 screenSize = VirtualScreenSize();
    if (isUpdateAdjust || screenSize != m_adjustedFor) {
        m_adjustedFor = screenSize;
        Adjust();
    } else if (m_slide) {
        Centre();
    }
    // This check follows the centring, so the part is still centred at the tween's end position
    // before the tween is let go.
    if (m_slide && !m_slide->Enabled() && m_slide->tweenFactor() == 1) {  // The view has not just slid out.
        m_slide = nullptr;
    }
}

Vec2 AutoFullScreen::VirtualScreenSize() const {
    if (!uiroot) {
        return {};
    }
    // Multiplying before dividing keeps a whole result exact, so that rounding up does not add a pixel.
    const Rect screen = ZUroz::SafeAreaUtils::Get();
    const auto width = static_cast<float>(uiroot->manualWidth), height = static_cast<float>(uiroot->manualHeight);
    // With a design size of 1280 x 720, a 2400 x 1080 screen fitted to the height gives a width of
    // 720 * 2400 / 1080 = 1600. A 1024 x 768 screen fitted to the width gives a height of 1280 *
    // 768 / 1024 = 960.
    return uiroot->IsFittedToWidth() ? Vec2{width, width * screen.height / screen.width}
                                     : Vec2{height * screen.width / screen.height, height};
}

void AutoFullScreen::Describe(TypeInfo<AutoFullScreen>& type) {
    type.Name("ZUroz.UI.AutoFullScreen")
        .Base<StreamDataBehaviour>()
        .Field("isAwakeAdjust", &AutoFullScreen::isAwakeAdjust)
        .Field("isUpdateAdjust", &AutoFullScreen::isUpdateAdjust)
        .Message("Adjust", &AutoFullScreen::Adjust);
}

// The collider.

void AutoBoxCollider::Wake() {
    SetIsThrough(isThrough);
    SetBg(false);
    AutoFullScreen::Wake();
}

LightQz::BoxCollider2DQuick& AutoBoxCollider::Collider() {
    // The field is described to the runtime, so it may be set already. Otherwise the node's
    // collider is used, or a new one is added.
    if (!boxcollider) {
        boxcollider = GetNode().GetOrAdd<LightQz::BoxCollider2DQuick>();
    }
    return *boxcollider;
}

void AutoBoxCollider::SetIsThrough(bool value) {
    Collider().isThrough = isThrough = value;
}

void AutoBoxCollider::SetBg(bool isShowMask) {
    if (background) {
        background->SetspriteName(isShowMask ? "comm_sp_0099" : "comm_sp_empty");
    }
}

void AutoBoxCollider::Adjust() {
    const Vec3 position = UISpace::PositionOf(Transform());
    const Vec2 screenSize = VirtualScreenSize();
    if (position == originPos && screenSize == m_screenSize) {
        return;
    }
    originPos = position;
    m_screenSize = screenSize;
    // The world origin is the centre of the screen. Without scaling or rotation, a node at x = 1
    // gets the offset -1.
    const Vec3 center = UISpace::ToLocal(Transform(), {});
    Collider().offset = {center.x, center.y};
    if (uiroot) {
        Collider().size = screenSize;
    }
}

void AutoBoxCollider::Describe(TypeInfo<AutoBoxCollider>& type) {
    type.Name("ZUroz.UI.AutoBoxCollider")
        .Base<AutoFullScreen>()
        .Field("isThrough", &AutoBoxCollider::isThrough)
        .Field("background", &AutoBoxCollider::background)
        .Field("boxcollider", &AutoBoxCollider::boxcollider);
}

// The background.

void AutoFullScreenBG::Wake() {
    widget = GetNode().GetOrAdd<LightQz::UIWidget>();
    // The size must be read before the base Wake, whose Adjust may overwrite it. Otherwise an
    // already stretched size would be scaled again.
    originalW = widget->width();
    originalH = widget->height();
    AutoFullScreen::Wake();
}

void AutoFullScreenBG::Adjust() {
    if (!uiroot) {
        return;
    }
    Vec2 size = VirtualScreenSize();
    if (!isForceFullScreen) {
        // For an original width of 640 in a 1280 design, a screen 1600 wide gives 1600 * 640 /
        // 1280 = 800, and 805 with the default extension.
        size.x = size.x * static_cast<float>(originalW) / static_cast<float>(uiroot->manualWidth);
        size.y = size.y * static_cast<float>(originalH) / static_cast<float>(uiroot->manualHeight);
    }
    const Vec2 extra = isNeedExtendBg ? extendSize : Vec2{};
    widget->Setwidth(ToInt(std::ceil(size.x) + std::ceil(extra.x)));
    widget->Setheight(ToInt(std::ceil(size.y) + std::ceil(extra.y)));
    Centre();
}

void AutoFullScreenBG::Centre() {
    UISpace::MoveTo(Transform(), {});
}

void AutoFullScreenBG::Describe(TypeInfo<AutoFullScreenBG>& type) {
    type.Name("ZUroz.UI.AutoFullScreenBG")
        .Base<AutoFullScreen>()
        .Field("isForceFullScreen", &AutoFullScreenBG::isForceFullScreen)
        .Field("isNeedExtendBg", &AutoFullScreenBG::isNeedExtendBg)
        .Field("extendSize", &AutoFullScreenBG::extendSize);
}

}  // namespace luaBridge
