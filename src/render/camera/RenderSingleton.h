#pragma once

#include <array>
#include <memory>
#include <span>

#include "kernel/core/Singleton.h"
#include "kernel/data/DISPLAYCAMERADATA.h"
#include "render/camera/CameraMove.h"
#include "render/camera/CameraWorld.h"
#include "runtime/core/Delegate.h"
#include "runtime/math/Matrix.h"

namespace LightQz {

using OnCameraUpdated = runtime::Delegate<void()>;

/// The render service. It holds one camera world for each rendering world, places the main camera from the focus point
/// and animates the camera's moves. It draws nothing itself, because the runtime renders every enabled camera.
class RenderSingleton : public Singleton {
public:
    RenderSingleton();
    ~RenderSingleton() override;
    static inline RenderSingleton* Inst = nullptr;

    /// Creates the main camera world and the primitive meshes.
    void InitSingleton() override;
    void UnInitSingleton() override;
    /// Advances the camera moves and updates the frustum.
    void SingletonUpdate(double fTime, float fDTime) override;
    /// Advances the shakes of all worlds.
    void PrepareRender() override;
    void OnEngineInitedAndProLoadResLoaded() override { m_bStage3DOK = true; }

    /// Replaces the world of that type without destroying it. Its creator and its post effects may still hold it.
    void AddCameraWorld(std::shared_ptr<CameraWorld> world);
    // These return null for an empty slot, and throw OutOfRanceError for a type beyond the slots.
    const std::shared_ptr<CameraWorld>& GetCameraWorld(eWorldType world) const;
    runtime::Camera* GetCamera(eWorldType world) const;
    runtime::Camera* GetMainCamera() const { return GetCamera(eWorldType::eTrueWorld); }
    /// Lends the main camera to a cut scene. Until it is returned, a stand-in takes the settings and the placement that
    /// the game gives to the main camera, so that neither disturbs the other.
    void LendMainCamera();
    void ReturnMainCamera();
    /// The main camera or its stand-in. Whoever sets the game's view does it here.
    runtime::Camera* GetGameCamera() const;
    /// The camera that the frustum follows. It differs from the main camera during a cut scene.
    runtime::Camera* GetCurActiveSceneCamera();
    void SetCurActiveSceneCamera(runtime::Camera* camera);
    /// The camera-to-world matrix. Throws NullReferenceError if the world has no camera.
    runtime::Mat4 _GetCameraWorldMatByWorldType(eWorldType world) const;
    /// The local Euler angles of the world's camera. Without a camera it logs an error and returns zero.
    runtime::Vec3 GetCameraRotationByType(eWorldType world) const;

    /// Only sets the node's active flag, because its layer decides which world shows it.
    void AddScene(bool active, runtime::Node& node, eWorldType world);
    /// Passes the node to the world's `AddOutterRenderObject`. Returns false for an empty slot.
    bool AppendRenderObject(runtime::Node* node, eWorldType world, eLayerDefine layer);
    bool InsertRenderObject(runtime::Node* node, eWorldType world, eLayerDefine layer);
    /// The root node of the main world. Throws NullReferenceError if there is no such world.
    runtime::Node* GetMainWorldScene() const;
    /// The local position of the world's camera. Without a camera it repeats the previous result.
    runtime::Vec3 GetRayOrg(eWorldType world);

    // These change the layers that the main camera shows. `CloseRender` also freezes all shakes.
    void OpenRender();
    void CloseRender();
    void OnlyRenderScene();
    /// Applies the projection settings of `RenderConfig` to the main camera.
    void UpdateConfig();

    /// Renders the world once into a new texture, which the caller must destroy. Returns null for an empty slot.
    runtime::RenderTexture* GetRenderTexture(eWorldType world);
    /// Blurs the texture in place, at most 5 times. A larger count logs a warning and blurs once.
    void BlurTexture(runtime::RenderTexture& texture, int32_t times);

    // The focus point is the look-at point plus the three biases. The camera follows it at `UpdateMainCameraPos`.
    void SetLookAtPos(runtime::Vec3 point);
    /// Sets the focus itself, without biases, until it is next recomputed.
    void SetLookAtPosXZ(float x, float z) { m_vFocusPos = {x, 0, z}; }
    runtime::Vec3 GetLookAtPosBias() const { return m_vFocusPosBias; }
    void SetLookAtPosBias(runtime::Vec3 bias);
    runtime::Vec3 GetCameraShakeBias() const { return m_vCameraShakeBias; }
    void SetCameraShakeBias(runtime::Vec3 bias);
    runtime::Vec3 GetCameraBias() const { return m_vCameraBias; }
    /// It enters the focus at the next `SetLookAtPos`.
    void SetCameraBias(runtime::Vec3 bias) { m_vCameraBias = bias; }
    runtime::Vec3 GetCameraEffectPosOffset() const { return m_vCameraEffectPosOffset; }
    /// It turns the camera without moving it.
    void SetCameraEffectPosOffset(runtime::Vec3 offset) { m_vCameraEffectPosOffset = offset; }
    /// The point that the main camera was last turned to.
    runtime::Vec3 FocusPosOffset() const { return m_vFocusPosOffset; }
    void UpdateMainCameraPos();
    /// Sets the one callback that runs after each placement.
    void _SetCameraUpdateed(OnCameraUpdated callback) { m_OnCameraUpdateed = std::move(callback); }

    /// Moves to another setting. Only the distance between the biases decides how long that takes.
    void SetCameraBiasAndDis(const DISPLAYCAMERADATA& setting);
    /// Moves back to the default setting of `RenderConfig`, at the speed of the last move.
    void RestoreCamera();
    void SetCameraDistance(float distance, float seconds);
    /// Takes the running moves to their ends at once.
    void FinishCameraMoves();

    // The runtime's cameras do not need these settings and notifications, so they have no effect.
    void SetWorldUIRoot(eWorldType, runtime::Node*) {}
    void SetSceneRoot(eWorldType, runtime::Node*) {}
    void SetBackRenderRootList(std::span<runtime::Node* const>, std::span<runtime::Camera* const>) {}
    void SetShadowColor(eWorldType, runtime::Color, float /*angle*/) {}
    /// Only logs an error.
    void SetShadowSize(eWorldType world, float size);
    /// The service does not track the pointer, so this is always zero.
    runtime::Vec2 GetMousePos() const { return {}; }

    static inline bool m_bRender3D = true;

private:
    // These throw NullReferenceError if there is none.
    runtime::Camera& MainCamera() const;
    runtime::Camera& GameCamera() const;
    void _UseCameraSetting(const DISPLAYCAMERADATA& setting);
    void UpdateCameraMoves(float seconds);

    std::array<std::shared_ptr<CameraWorld>, static_cast<std::size_t>(eWorldType::eMaxWorld)> m_vCameras;
    runtime::Ref<runtime::Camera> m_standIn;  // set while the main camera is lent
    runtime::Ref<runtime::Camera> m_curActiveSceneCam;
    bool m_bStage3DOK = false;

    runtime::Vec3 m_vRayOrg;
    runtime::Vec3 m_vLookAtPos;
    runtime::Vec3 m_vFocusPosBias;     // from the map's camera setting
    runtime::Vec3 m_vCameraBias;       // from the current camera setting
    runtime::Vec3 m_vCameraShakeBias;  // from a shake of the camera's node
    runtime::Vec3 m_vFocusPos;
    runtime::Vec3 m_vCameraEffectPosOffset;  // from effects, and from a shake of the focus
    runtime::Vec3 m_vFocusPosOffset;
    OnCameraUpdated m_OnCameraUpdateed;

    CameraMove<DISPLAYCAMERADATA> m_settingMove{.running = false};
    CameraMove<float> m_distanceMove{.running = false};
};

}  // namespace LightQz
