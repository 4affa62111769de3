/*
 * Draws a wire box from one of two sources: the node's world placement or the position, scale and
 * rotation stored in the fields. Both end in `DrawCube`, which can also be called without an
 * instance.
 */
#include "tools/scenes/TriggerAreaDrawer.h"

#include "runtime/core/TypeInfo.h"
#include "runtime/scene/Transform.h"
#include "runtime/screen/DebugDraw.h"

namespace LightQz {

using runtime::Vec3;

static const runtime::Described<TriggerAreaDrawer> describedTriggerAreaDrawer;

void TriggerAreaDrawer::Describe(runtime::TypeInfo<TriggerAreaDrawer>& type) {
    using Self = TriggerAreaDrawer;
    type.Name("TriggerAreaDrawer")
        .Base<Behaviour>()
        .Field("m_color", &Self::m_color)
        .Field("m_fromTransform", &Self::m_fromTransform)
        .Field("m_visible", &Self::m_visible)
        .Field("m_pos", &Self::m_pos)
        .Field("m_scale", &Self::m_scale)
        .Field("m_rotation", &Self::m_rotation)
        .Message("Draw", &Self::Draw);
}

void TriggerAreaDrawer::Draw() {
    // Being hidden also stops the turning of the node below.
    if (!m_visible) {
        return;
    }
    runtime::Transform& transform = Transform();
    if (m_fromTransform) {
        DrawCube(transform.Position(), transform.Scale(), transform.Rotation(), m_color);
    } else {
        // The turn shows on the node alone, as the box takes its rotation from `m_rotation`.
        transform.SetRotation(runtime::FromEuler(transform.Euler() + Vec3{1, 0, 0}));
        DrawCube(m_pos, m_scale, m_rotation, m_color);
    }
}

void TriggerAreaDrawer::DrawCube(Vec3 center, Vec3 size, runtime::Quat rotation, runtime::Color color) {
    // `WireBox` gets half edges from the centre: a size of (2, 4, 6) gives 1, 2 and 3, each turned
    // by the rotation.
    const Vec3 half = size * 0.5f;
    runtime::DebugDraw::WireBox(center, rotation * Vec3{half.x, 0, 0}, rotation * Vec3{0, half.y, 0},
                                rotation * Vec3{0, 0, half.z}, color);
}

}  // namespace LightQz
