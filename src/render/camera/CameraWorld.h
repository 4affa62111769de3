#pragma once

#include <optional>

#include "kernel/core/LeakTracker.h"
#include "kernel/data/WorldType.h"
#include "render/camera/CameraShake.h"
#include "runtime/core/Object.h"
#include "runtime/math/Vectors.h"

namespace runtime {
class Camera;
class Node;
class RenderTexture;
}  // namespace runtime

namespace LightQz {

/// The camera of one rendering world: a node with a camera that shows the world's layers, and that camera's shake. Its
/// creator calls `Init` and usually hands it to `RenderSingleton::AddCameraWorld`.
class CameraWorld : public LeakTracker {
public:
    /// The target is only stored; the camera draws to the screen until `SetTarget` is called.
    explicit CameraWorld(eWorldType world, runtime::RenderTexture* target = nullptr);
    ~CameraWorld() override;
    /// Creates the node and the camera. Throws OutOfRanceError for a world that has no layers of its own.
    void Init();
    /// Destroys the camera but not its node.
    void Destroy() override;

    eWorldType World() const { return m_world; }
    runtime::Node* GetRoot() const;
    runtime::Camera* GetCamera() const;
    runtime::RenderTexture* GetTarget() const;
    /// Null is the screen.
    void SetTarget(runtime::RenderTexture* target);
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

    /// Throws AbstractMethodError, except in the main world.
    virtual void AddOutterRenderObject(eLayerDefine layer, runtime::Node* node);
    /// The order of the objects has no effect, so this is the same as adding.
    void InsertOutterRenderObject(eLayerDefine layer, runtime::Node* node) { AddOutterRenderObject(layer, node); }

    /// Advances the shake. The runtime does the drawing.
    void Render();

    // All worlds share the shake bias and the effect offset of the render service, so a shake of any world moves the
    // main camera's focus.
    /// Replaces a running shake. The data is copied.
    void StartShake(const CameraShakeData& data, float updateScaleFactor);
    /// Shakes the camera's node with the same amplitude and decay on all axes.
    void StartShakeDuration(float duration, float speed, float decay);
    void StopShake();
    /// Stops the shake that had this `ShakeCount`, unless a later one has replaced it.
    void StopShake(uint32_t number) {
        if (number == m_shakeCount) {
            StopShake();
        }
    }
    /// Keeps the current offset until the shake is stopped or replaced.
    void PauseShake() { m_isPauseShake = true; }
    /// Jumps to this time of the running shake, even while it is paused.
    void SetShakeTime(float time);
    bool IsInCameraShake() const { return m_shake.has_value(); }
    /// The number of shakes started so far, which identifies the latest.
    uint32_t ShakeCount() const { return m_shakeCount; }

protected:
    /// Returns whether the camera exists afterwards.
    virtual bool InitCameraNode();
    virtual float GetDepth() const { return static_cast<float>(m_world); }

    eWorldType m_world;
    runtime::Ref<runtime::Node> m_root;
    runtime::Ref<runtime::Camera> m_cam;
    runtime::Ref<runtime::RenderTexture> m_target;
    bool m_bActive = true;

private:
    void UpdateShake(float seconds);
    void ApplyShake(runtime::Vec3 offset);

    std::optional<CameraShake> m_shake;
    uint32_t m_shakeCount = 0;
    bool m_isPauseShake = false;
};

/// The camera world of `eTrueWorld`, which the render service creates.
class MainCameraWorld final : public CameraWorld {
public:
    MainCameraWorld() : CameraWorld(eWorldType::eTrueWorld) {}

    /// Does nothing, because the camera draws every node on its layers.
    void AddOutterRenderObject(eLayerDefine, runtime::Node*) override {}
};

}  // namespace LightQz
