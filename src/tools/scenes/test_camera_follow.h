#pragma once

#include "runtime/graphics/Camera.h"

namespace LightQz {

/// A click-to-move test. A click moves the node to the highest ground under the pointer, and the main camera follows.
/// Ground is a collider on layer 8 whose node has "_hm" in its name.
class test_camera_follow final : public runtime::Behaviour {
public:
    /// Takes the camera's position as its offset from the node.
    void Start() override;
    void Update() override;

    static void Describe(runtime::TypeInfo<test_camera_follow>& type);

private:
    void MoveAlong(const runtime::Ray& ray);

    runtime::Ref<runtime::Camera> _cmr;
    runtime::Vec3 _cmrBias;
};

}  // namespace LightQz
