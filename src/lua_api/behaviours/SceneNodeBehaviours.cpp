/*
 * Implements three node behaviours that share no state: a camera that follows a target, a delayed
 * destruction and a mesh resize. The camera is placed anew in LateUpdate, the destruction counts
 * up in Update after F_PlayDestroy, and the resize runs when the size is set or the mesh is taken.
 * A resize changes the mesh only if base vertices are present, from F_InitMesh or the described
 * field.
 */
#include "lua_api/behaviours/SceneNodeBehaviours.h"

#include <algorithm>

#include "runtime/animation/Animator.h"
#include "runtime/core/Clock.h"
#include "runtime/graphics/Renderer.h"

namespace luaBridge {

using runtime::Vec3;

static const runtime::Described<CameraLock> describedCameraLock;
static const runtime::Described<ObstacleDisappear> describedObstacleDisappear;
static const runtime::Described<MeshSize> describedMeshSize;

void CameraLock::Describe(runtime::TypeInfo<CameraLock>& type) {
    type.Name("luaBridge.CameraLock")
        .Base<Behaviour>()
        .Field("m_target", &CameraLock::m_target)
        .Field("Dis", &CameraLock::Dis)
        .Field("RotateX", &CameraLock::RotateX)
        .Field("RotateY", &CameraLock::RotateY);
}

void CameraLock::LateUpdate() {
    if (!m_target) {
        return;
    }
    constexpr float kLookHeight = 0.8f;
    const Vec3 target = m_target->Transform().Position();
    // Starting from the unrotated position each time keeps the angles absolute; rotating the
    // current position would add them up frame after frame. LookAt comes before the rotations,
    // which turn around the target itself and not around the raised look point.
    Transform().SetPosition(target - Vec3{0, 0, Dis});
    Transform().LookAt(target + Vec3{0, kLookHeight, 0});
    Transform().RotateAround(target, {1, 0, 0}, RotateX);
    Transform().RotateAround(target, {0, 1, 0}, RotateY);
}

void ObstacleDisappear::Describe(runtime::TypeInfo<ObstacleDisappear>& type) {
    type.Name("luaBridge.ObstacleDisappear")
        .Base<Behaviour>()
        .Field("m_animation", &ObstacleDisappear::m_animation)
        .Field("m_toDestroy", &ObstacleDisappear::m_toDestroy)
        .Field("m_time", &ObstacleDisappear::m_time)
        .Message("F_PlayDestroy", &ObstacleDisappear::F_PlayDestroy);
}

void ObstacleDisappear::F_PlayDestroy(const std::string& /*animationName*/) {
    // A repeated request starts the countdown again.
    m_time = 0;
    m_toDestroy = true;
}

void ObstacleDisappear::Update() {
    constexpr float kSeconds = 1.5f;
    if (!m_toDestroy) {
        return;
    }
    // With frames of 0.4 seconds the total runs 0.4, 0.8, 1.2, 1.6, so the fourth frame destroys
    // the node.
    m_time += runtime::Time::Delta();
    if (m_time >= kSeconds) {
        runtime::DestroyLater(&GetNode());
    }
}

void MeshSize::Describe(runtime::TypeInfo<MeshSize>& type) {
    type.Name("luaBridge.MeshSize")
        .Base<Behaviour>()
        .Field("v_Size", &MeshSize::v_Size)
        .Field("m_vVertex", &MeshSize::m_vVertex)
        .Message("F_Init", &MeshSize::F_Init)
        .Message("F_InitMesh", &MeshSize::F_InitMesh);
}

void MeshSize::SetV_Size(Vec3 size) {
    v_Size = size;
    UpdateSize();
}

void MeshSize::F_Init() {
    auto* filter = GetNode().Get<runtime::MeshFilter>();
    m_Mesh = filter != nullptr ? filter->OwnMesh() : nullptr;
    UpdateSize();
}

void MeshSize::F_InitMesh() {
    const auto* filter = GetNode().Get<runtime::MeshFilter>();
    if (filter != nullptr && filter->SharedMesh() != nullptr) {
        m_vVertex = filter->SharedMesh()->Positions();
    }
}

void MeshSize::UpdateSize() {
    // Without a mesh the new size is not recorded as applied, so F_Init can still apply it later.
    if (v_Size == v_OldSize || !m_Mesh) {
        return;
    }
    v_OldSize = v_Size;
    if (!m_vVertex.empty()) {
        // Scaling starts from the stored base vertices, so sizes do not compound: 2 and then 3
        // gives three times the base, not six.
        std::ranges::transform(m_vVertex, m_Mesh->EditPositions(m_vVertex.size()).begin(),
                               [this](Vec3 vertex) { return runtime::Scale(vertex, v_Size); });
    }
}

}  // namespace luaBridge
