/*
 * Tests points, circles and rays against shapes in the XY plane, and keeps the enabled colliders
 * registered. A ray is reduced to the point where it meets the node's z, so a shape that overrides
 * `OverlapPoint` gets both ray tests with it. The box works out its world rectangle anew for every
 * test, so a moved node needs no notice.
 */
#include "components/collision/Collider2DQuick.h"

#include <algorithm>

#include "components/collision/ColliderManager.h"
#include "runtime/scene/Node.h"

// Goes with the `extern template` lines of the header, which keep other sources from instantiating
// these themselves.
template const runtime::Type& runtime::TypeOf<LightQz::Collider2DQuick>();
template const runtime::Type& runtime::TypeOf<LightQz::BoxCollider2DQuick>();

namespace LightQz {

using runtime::Vec2;
using runtime::Vec3;

static const runtime::Described<Collider2DQuick> describedCollider2DQuick;
static const runtime::Described<BoxCollider2DQuick> describedBoxCollider2DQuick;

void Collider2DQuick::Describe(runtime::TypeInfo<Collider2DQuick>& type) {
    type.Name("LightQz.CommonSystem.Proxy.UPhysics.Collider2DQuick")
        .Base<RuvoBehaviour>()
        .Field("isThrough", &Collider2DQuick::isThrough)
        .Field("isPriortyCollider", &Collider2DQuick::isPriortyCollider)
        .Field("colliderRadius", &Collider2DQuick::colliderRadius);
}

int32_t Collider2DQuick::InstanceID() const {
    return GetNode().Id();
}

bool Collider2DQuick::RayCastNonAlloc(const runtime::Ray& ray, RayCastInfo& info) {
    // Such a ray runs parallel to the plane, and the division below would be by zero.
    if (ray.direction.z == 0) {
        return false;
    }
    // From z -10 to a node at z 5 with a direction z of 2, this is 15 / 2 = 7.5.
    const float distance = (Transform().Position().z - ray.origin.z) / ray.direction.z;
    const Vec3 point = ray.At(distance);
    if (!OverlapPoint({point.x, point.y})) {
        return false;
    }
    info._Reset(&GetNode(), distance, point);
    return true;
}

bool Collider2DQuick::RayCast(const runtime::Ray& ray, RayCastInfo& info) {
    // Has to come before the test, as a hit then overwrites it with the real distance and point.
    info._Reset(&GetNode(), 0, {});
    return RayCastNonAlloc(ray, info);
}

void Collider2DQuick::OnEnable() {
    ColliderManager::Add(*this);
}

void Collider2DQuick::OnDisable() {
    ColliderManager::Remove(*this);
}

// BoxCollider2DQuick --------------------------------------------------------------------------------------------

void BoxCollider2DQuick::Describe(runtime::TypeInfo<BoxCollider2DQuick>& type) {
    type.Name("LightQz.CommonSystem.Proxy.UPhysics.BoxCollider2DQuick")
        .Base<Collider2DQuick>()
        .Field("offset", &BoxCollider2DQuick::offset)
        .Field("size", &BoxCollider2DQuick::size);
}

// The offset grows with the scale too. Position 10, scale 2, offset 1 and size 3 give a centre of
// 12 and a half of 3, so the box spans 9 to 15.
BoxCollider2DQuick::WorldBox BoxCollider2DQuick::Placed() const {
    const Vec3 position = Transform().Position();
    const Vec3 scale = Transform().Scale();
    return {{position.x + scale.x * offset.x, position.y + scale.y * offset.y},
            {scale.x * size.x * 0.5f, scale.y * size.y * 0.5f}};
}

bool BoxCollider2DQuick::OverlapPoint(Vec2 point) {
    const auto [center, half] = Placed();
    return center.x - half.x <= point.x && point.x <= center.x + half.x && center.y - half.y <= point.y &&
           point.y <= center.y + half.y;
}

bool BoxCollider2DQuick::OverlapCycleSqrDistance(Vec2 point, float radius) {
    const auto [center, half] = Placed();
    // The box is symmetric, so the distances from its centre without their signs cover all four
    // quarters at once.
    const Vec2 away{std::abs(point.x - center.x), std::abs(point.y - center.y)};
    // The circle lies wholly inside the box, so the distance is 0 without further work.
    if (away.x < half.x - radius && away.y < half.y - radius) {
        colliderRadius = 0;
        return true;
    }
    // How far the centre lies beyond the edges, 0 on an axis where it does not. With a half of (3,
    // 2) and `away` of (5, 1) this is (2, 0), squared 4. A radius of 3 hits, but a radius of 2
    // only touches and misses.
    const Vec2 outside{std::max(away.x - half.x, 0.0f), std::max(away.y - half.y, 0.0f)};
    const float squaredDistance = Dot(outside, outside);
    const bool hit = squaredDistance < radius * radius;
    colliderRadius = hit ? squaredDistance : -1;
    return hit;
}

}  // namespace LightQz
