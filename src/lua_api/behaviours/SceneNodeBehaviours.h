#pragma once

#include <string>
#include <vector>

#include "runtime/graphics/Mesh.h"
#include "runtime/scene/Node.h"

namespace runtime {
class Animator;
}

// Small behaviours that the authors of scenes and effects put on nodes.

namespace luaBridge {

/// Keeps the camera on its node at a fixed distance and angle from a target.
class CameraLock final : public runtime::Behaviour {
public:
    void SetTarget(runtime::Node* target) { m_target = target; }

    runtime::Ref<runtime::Node> m_target;
    float Dis = 0;
    float RotateX = 0, RotateY = 0;  // Degrees around the target.

    static void Describe(runtime::TypeInfo<CameraLock>& type);

    void LateUpdate() override;
};

/// Destroys its node 1.5 seconds after it is asked to.
class ObstacleDisappear final : public runtime::Behaviour {
public:
    void F_PlayDestroy(const std::string& animationName);

    runtime::Ref<runtime::Animator> m_animation;  // Only stored.

    static void Describe(runtime::TypeInfo<ObstacleDisappear>& type);

    void Update() override;

private:
    bool m_toDestroy = false;
    float m_time = 0;
};

/// Scales the mesh of its node vertex by vertex, which leaves the node's children and colliders as they are.
class MeshSize final : public runtime::Behaviour {
public:
    runtime::Vec3 V_Size() const { return v_Size; }
    void SetV_Size(runtime::Vec3 size);
    /// Takes the node's own copy of its mesh and scales it.
    void F_Init();
    /// Takes the base vertices from the node's shared mesh.
    void F_InitMesh();

    static void Describe(runtime::TypeInfo<MeshSize>& type);

    void Wake() override { F_Init(); }

private:
    void UpdateSize();

    runtime::Vec3 v_Size{1, 1, 1};
    runtime::Vec3 v_OldSize;  // The size that was applied last.
    std::vector<runtime::Vec3> m_vVertex;
    runtime::Ref<runtime::Mesh> m_Mesh;
};

}  // namespace luaBridge
