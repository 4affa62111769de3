#pragma once

#include "runtime/math/Vectors.h"
#include "ui/core/StreamDataBehaviour.h"

// Components that keep a node's position or scale in every frame. Templates carry them.

namespace luaBridge {

/// Makes its node follow a target, or stay at one world position. The tutorial scripts set it up for their pointers.
class AutoUpdatePosition : public LightQz::StreamDataBehaviour {
public:
    /// Also records the current world position as the one to keep.
    void SetIsFixedPos(bool value);

    void Update() override;
    static void Describe(runtime::TypeInfo<AutoUpdatePosition>& type);

    /// Whether the node follows `target`, which it only does as a direct child of the UI root. It overrides a fixed
    /// position.
    bool isWorld = false;
    runtime::Ref<runtime::Transform> target;

protected:
    void Wake() override;

private:
    bool isFixedPos = false;
    runtime::Ref<runtime::Node> uiRoot;
    runtime::Vec3 lastPos;
};

/// Keeps the scale of its node, with `isWorld` also against the scaling of its ancestors below the UI root.
class AutoUpdateScale : public LightQz::StreamDataBehaviour {
public:
    void LateUpdate() override;
    static void Describe(runtime::TypeInfo<AutoUpdateScale>& type);

    bool isWorld = true;
    runtime::Vec3 fixScale;

protected:
    void Wake() override;

private:
    runtime::Ref<runtime::Node> uiRoot;
    /// The world scale of the UI root when the component woke.
    runtime::Vec3 rootScale{1, 1, 1};
};

/// Keeps the node `bindGO` at the world position of `target`.
class UIBindPosition : public runtime::Behaviour {
public:
    void Update() override;
    static void Describe(runtime::TypeInfo<UIBindPosition>& type);

    runtime::Ref<runtime::Node> bindGO, target;
};

}  // namespace luaBridge
