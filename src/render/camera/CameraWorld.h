#pragma once

#include <optional>

#include "kernel/core/LeakTracker.h"
#include "kernel/data/CameraShakeData.h"
#include "kernel/data/WorldType.h"
#include "runtime/core/Object.h"
#include "runtime/math/Vectors.h"

namespace runtime {
class Camera;
class Node;
class RenderTexture;
}  // namespace runtime

namespace LightQz {

class Stage3DProxy;

/// The camera of one rendering world: a node with a camera that shows the world's layers, and that camera's shake. Its
/// creator calls `Init` and usually hands it to `RenderSingleton::AddCameraWorld`.
class CameraWorld : public LeakTracker {
public:
    /// A null target is the screen.
    CameraWorld(eWorldType world, runtime::RenderTexture* target, bool drawToBackBuffer);
    /// Creates the node and the camera.
    void Init();
    /// Destroys the camera but not its node.
    void Destroy() override;

    eWorldType World() const { return m_world; }
    runtime::Node* GetRoot() const;
    runtime::Camera* GetCamera() const;
    runtime::RenderTexture* GetTarget() const;
    virtual void SetTarget(runtime::RenderTexture* target);
    bool Active() const { return m_bActive; }
    /// Also enables or disables the camera.
    void SetActive(bool active);
    float GetFar() const;
    /// The far plane stays at least 1 beyond the near plane.
    void SetFar(float distance);

    // These return false, and write nothing, without a camera.
    bool GetWorldPosByScreenPos(runtime::Vec3 screen, runtime::Vec3& world) const;
    bool GetScreenPosByWorldPos(runtime::Vec3 world, runtime::Vec3& screen) const;
    /// Renders once into a new texture of the screen's size, which the caller must destroy.
    static runtime::RenderTexture* GetRenderTexture(runtime::Camera& camera);

    /// Advances the shake. The runtime does the drawing.
    virtual void Render(Stage3DProxy* stage);

    void StartShake(const CameraShakeData& data, float updateScaleFactor);
    void StartShakeDuration(float duration, float speed, float decay);
    void StopShake();
    void PauseShake();
    /// Jumps to this time of the running shake.
    void SetShakeTime(float time);
    bool IsInCameraShake() const;

protected:
    virtual bool InitCameraNode();
    virtual float GetDepth() const { return static_cast<float>(m_world); }

    eWorldType m_world;
    runtime::Ref<runtime::Node> m_root;
    runtime::Ref<runtime::Camera> m_cam;
    runtime::Ref<runtime::RenderTexture> m_target;
    bool m_bDrawToBackBuffer;
    bool m_bActive = true;
};

}  // namespace LightQz
