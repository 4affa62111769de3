/*
 * Moves the node to a clicked point and then places the main camera at a fixed offset from it. The
 * move comes first in `Update`, so the camera follows in the same frame.
 */
#include "tools/scenes/test_camera_follow.h"

#include <optional>

#include "runtime/core/Log.h"
#include "runtime/core/TypeInfo.h"
#include "runtime/input/Input.h"
#include "runtime/physics/Collider.h"
#include "runtime/physics/Physics.h"

namespace LightQz {

using runtime::Input;

static const runtime::Described<test_camera_follow> describedTestCameraFollow;

void test_camera_follow::Describe(runtime::TypeInfo<test_camera_follow>& type) {
    type.Name("test_camera_follow").Base<Behaviour>();
}

void test_camera_follow::Start() {
    _cmr = runtime::Camera::Main();
    if (!_cmr) {
        runtime::Log::Error("Can not find main camera!");
        return;
    }
    // This is the world position as it stands, without subtracting the node's: a camera at (0, 10,
    // -8) goes to (3, 10, -6) for a node at (3, 0, 2).
    _cmrBias = _cmr->Transform().Position();
}

void test_camera_follow::Update() {
    if (!_cmr) {
        _cmr = runtime::Camera::Main();
    }
    if (!_cmr) {
        return;
    }
    if (Input::Up(runtime::Key::Mouse0)) {
        MoveAlong(_cmr->ScreenRay(Input::MousePosition()));
    }
    _cmr->Transform().SetPosition(Transform().Position() + _cmrBias);
}

void test_camera_follow::MoveAlong(const runtime::Ray& ray) {
    constexpr int32_t kGroundLayers = 1 << 8;
    const std::vector<runtime::RaycastHit> hits =
        runtime::Physics::RaycastAll(ray, runtime::kAnyDistance, kGroundLayers);
    std::optional<runtime::Vec3> target;
    for (const runtime::RaycastHit& hit : hits) {
        // The greatest height wins, whatever the order of the hits.
        if (hit.collider->GetNode().Name().find("_hm") != std::string::npos && (!target || hit.point.y > target->y)) {
            target = hit.point;
        }
    }
    // With no hit at all, the ray is cut with the level plane through the node: from height 10
    // with a slope of -0.5, height 0 is reached at 20. A nearly level ray would divide by almost
    // zero. Hits without "_hm" leave the node in place.
    if (hits.empty() && std::abs(ray.direction.y) > runtime::kNoLength) {
        const float height = Transform().Position().y;
        target = ray.At((height - ray.origin.y) / ray.direction.y);
        target->y = height;
    }
    if (target) {
        Transform().SetPosition(*target);
    }
}

}  // namespace LightQz
