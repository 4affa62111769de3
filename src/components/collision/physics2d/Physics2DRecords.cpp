/*
 * Registers the rigid body type and stores polygon points.
 */
#include "components/collision/physics2d/Physics2DRecords.h"

namespace LightQz {

static const runtime::Described<Rigidbody2DEx> describedRigidbody2DEx;

void Rigidbody2DEx::Describe(runtime::TypeInfo<Rigidbody2DEx>& type) {
    type.Name("LightQz.CommonSystem.Proxy.UPhysics.Rigidbody2DEx").Base<RuvoComponent>();
}

void PolygonCollider2DEx::Setpoints(std::span<const runtime::Vec2> value) {
    const auto length = static_cast<int32_t>(value.size());
    // With an equal length the stored array is reused, so holders of the result of `points()` see
    // the new values; otherwise they keep the old array.
    const auto target = mPoints && mPoints.Length() == length ? mPoints : Array<runtime::Vec2>(length);
    for (int32_t i = 0; i < length; ++i) {
        target[i] = value[i];
    }
    mPoints = target;
}

}  // namespace LightQz
