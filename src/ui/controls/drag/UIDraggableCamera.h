#pragma once

#include "runtime/math/Shapes.h"
#include "runtime/scene/Transform.h"
#include "ui/core/StreamDataBehaviour.h"
#include "ui/core/UIEnum.h"

namespace runtime {
class Camera;
}

namespace LightQz {

class UIRoot;

/// Pans the camera on its node with momentum, and keeps its view within the widgets below `rootForBounds`. Nodes with a
/// `UIDragCamera` pass their pointer events to it.
class UIDraggableCamera : public StreamDataBehaviour {
public:
    runtime::Vec2 currentMomentum() const { return mMomentum; }
    void SetcurrentMomentum(runtime::Vec2 value) { mMomentum = value; }
    /// Brings the view back within the bounds, at once or with a spring. Returns whether that was necessary.
    bool ConstrainToBounds(bool immediate);

    void Press(bool isPressed);
    void Drag(runtime::Vec2 delta);
    void Scroll(float delta);

    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<UIDraggableCamera>& type);

    runtime::Ref<runtime::Transform> rootForBounds;
    /// The factor on the movement for each axis.
    runtime::Vec2 scale{1, 1};
    float scrollWheelFactor = 0;
    UIEnum::eDragEffect dragEffect = UIEnum::eDragEffect::eMomentumAndSpring;
    /// Skips the first step of each drag, which contains the whole drag threshold.
    bool smoothDragStart = true;
    float momentumAmount = 35;

private:
    void MoveBy(runtime::Vec2 offset);

    runtime::Ref<runtime::Camera> mCam;
    runtime::Ref<UIRoot> mRoot;
    runtime::Bounds mBounds;
    runtime::Vec2 mMomentum;
    float mScroll = 0;
    bool mPressed = false;
    bool mDragStarted = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIDraggableCamera>();
