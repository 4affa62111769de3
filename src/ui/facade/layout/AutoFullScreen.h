#pragma once

#include "runtime/math/Vectors.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {
class BoxCollider2DQuick;
class UIRoot;
class UISprite;
class UITweener;
class UIWidget;
}  // namespace LightQz

namespace luaBridge {

/// Base of the components that make a part of a view cover the screen. They adjust it when they start, when the view is
/// opened for the first time and when the screen has changed its size, and optionally also when they wake and in every
/// frame. A view that is closed by moving it away takes the part along.
class AutoFullScreen : public LightQz::StreamDataBehaviour {
public:
    virtual void Adjust() = 0;
    /// Adjusts the part in the next update.
    void AdjustAgain() { m_adjustedFor = {-1, -1}; }
    /// Keeps the part in the centre of the screen while this tween moves the view. The size stays as it is.
    void StayCentred(LightQz::UITweener& slide);

    void Update() override;
    static void Describe(runtime::TypeInfo<AutoFullScreen>& type);

    bool isAwakeAdjust = false;
    bool isUpdateAdjust = false;

protected:
    void Wake() override;
    virtual void Centre() = 0;
    /// The size of the screen in UI units, or 0 without `uiroot`.
    runtime::Vec2 VirtualScreenSize() const;

    /// The root of the show facade, or null if there was none when the component woke.
    runtime::Ref<LightQz::UIRoot> uiroot;

private:
    runtime::Vec2 m_adjustedFor{-1, -1};
    runtime::Ref<LightQz::UITweener> m_slide;
};

/// Makes the box collider of its node cover the screen, so that a view catches the touches outside its window.
class AutoBoxCollider : public AutoFullScreen {
public:
    bool IsThrough() const { return isThrough; }
    void SetIsThrough(bool value);
    /// Switches the background sprite, if there is one, between the dimming mask and an empty image.
    void SetBg(bool isShowMask);
    /// Does nothing unless the node has moved or the screen has changed its size since the last adjustment.
    void Adjust() override;
    static void Describe(runtime::TypeInfo<AutoBoxCollider>& type);

    runtime::Ref<LightQz::UISprite> background;

protected:
    void Wake() override;
    void Centre() override { Adjust(); }

private:
    LightQz::BoxCollider2DQuick& Collider();

    bool isThrough = false;
    runtime::Ref<LightQz::BoxCollider2DQuick> boxcollider;
    // The world position and the size of the screen at the last adjustment.
    runtime::Vec3 originPos{1, 1, 1};
    runtime::Vec2 m_screenSize;
};

/// Stretches the widget of its node over the screen, and centres the node there.
class AutoFullScreenBG : public AutoFullScreen {
public:
    void Adjust() override;
    static void Describe(runtime::TypeInfo<AutoFullScreenBG>& type);

    /// If it is false, the widget's original size is scaled by the ratio of the screen to the design size.
    bool isForceFullScreen = true;
    /// Whether `extendSize` is added.
    bool isNeedExtendBg = true;
    runtime::Vec2 extendSize{5, 5};

protected:
    void Wake() override;
    void Centre() override;

private:
    runtime::Ref<LightQz::UIWidget> widget;
    int32_t originalW = 0, originalH = 0;
};

}  // namespace luaBridge
