#pragma once

#include "runtime/math/Vectors.h"
#include "ui/input/EventDelegate.h"

namespace runtime {
class Texture2D;
}

namespace LightQz {

class UICamera;
class UITexture;
class UIWidget;

/// Fills the `UITexture` of its node with all hues from left to right, dark at the bottom and light at the top. The
/// event camera's pointer or pan axes pick a colour in it. A point of the field has coordinates from 0 to 1.
class UIColorPicker : public StreamDataBehaviour {
public:
    static runtime::Color Sample(float x, float y);
    void Select(runtime::Vec2 point);
    /// Picks exactly this colour, and returns the point whose colour is nearest to it.
    runtime::Vec2 Select(runtime::Color color);

    void OnPress(bool isPressed);
    void OnDrag(runtime::Vec2 delta);
    void OnPan(runtime::Vec2 delta);
    void Start() override;
    static void Describe(runtime::TypeInfo<UIColorPicker>& type);

    /// The picker whose callbacks are running.
    static inline runtime::Ref<UIColorPicker> current;

    runtime::Color value = runtime::kWhite;
    /// A marker that is placed on the picked point.
    runtime::Ref<UIWidget> selectionWidget;
    EventDelegateList onChange;

protected:
    void OnNodeDestroyed() override;

private:
    runtime::Vec2 PointOfPixel(int32_t x, int32_t y) const;
    void SelectUnderPointer();
    void Pick(runtime::Vec2 point, runtime::Color color);

    runtime::Ref<UITexture> mUITex;
    runtime::Ref<runtime::Texture2D> mTex;
    runtime::Ref<UICamera> mCam;
    runtime::Vec2 mPos;
    int32_t mWidth = 0, mHeight = 0;
};

}  // namespace LightQz
