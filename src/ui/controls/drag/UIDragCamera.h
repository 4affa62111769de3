#pragma once

#include "runtime/math/Vectors.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

class UIDraggableCamera;

/// Passes the press, drag and wheel events of its node on to a `UIDraggableCamera`.
class UIDragCamera : public StreamDataBehaviour {
public:
    void OnPress(bool isPressed);
    void OnDrag(runtime::Vec2 delta);
    void OnScroll(float delta);

    static void Describe(runtime::TypeInfo<UIDragCamera>& type);

    /// By default it is the nearest one at or above the node.
    runtime::Ref<UIDraggableCamera> draggableCamera;

protected:
    void Wake() override;
    void OnDisable() override;

private:
    bool CanForward() const;

    bool mPressed = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIDragCamera>();
