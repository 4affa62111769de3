#pragma once

#include <array>
#include <memory>

#include "kernel/core/Singleton.h"
#include "kernel/data/DISPLAYCAMERADATA.h"
#include "render/camera/CameraWorld.h"
#include "runtime/core/Delegate.h"

namespace LightQz {

using OnCameraUpdated = runtime::Delegate<void()>;

/// The render service. It holds one camera world for each rendering world, places the main camera from the focus point
/// and animates the camera's moves.
class RenderSingleton : public Singleton {
public:
    RenderSingleton();
    static inline RenderSingleton* Inst = nullptr;

    void InitSingleton() override;
    void UnInitSingleton() override;
    void SingletonUpdate(float fTime, float fDTime) override;
    void PrepareRender() override;
    void OnEngineInitedAndProLoadResLoaded() override;

    /// Replaces the world of that type without destroying it. Its creator and its post effects may still hold it.
    void AddCameraWorld(std::shared_ptr<CameraWorld> world);
    // These return null for an empty slot, and throw OutOfRanceError for a type beyond the slots.
    const std::shared_ptr<CameraWorld>& GetCameraWorld(eWorldType world) const;
    runtime::Camera* GetCamera(eWorldType world) const;
    runtime::Camera* GetMainCamera() const { return GetCamera(eWorldType::eTrueWorld); }
    /// The camera that the frustum follows. It differs from the main camera during a cut scene.
    runtime::Camera* GetCurActiveSceneCamera();
    void SetCurActiveSceneCamera(runtime::Camera* camera);

    // These change the layers that the main camera shows. `CloseRender` also freezes all shakes.
    void OpenRender();
    void CloseRender();
    void OnlyRenderScene();
    /// Applies the projection settings of `RenderConfig` to the main camera.
    void UpdateConfig();

    /// Renders the world once into a new texture, which the caller must destroy.
    runtime::RenderTexture* GetRenderTexture(eWorldType world);
    void BlurTexture(runtime::RenderTexture& texture, int32_t times);

    // The focus point is the look-at point plus the biases. The camera follows it at `UpdateMainCameraPos`.
    void SetLookAtPos(runtime::Vec3 point);
    void SetLookAtPosXZ(float x, float z);
    void SetLookAtPosBias(runtime::Vec3 bias);
    void SetCameraShakeBias(runtime::Vec3 bias);
    void SetCameraBias(runtime::Vec3 bias);
    void SetCameraEffectPosOffset(runtime::Vec3 offset);
    /// The point that the main camera looks at.
    runtime::Vec3 FocusPosOffset() const;
    void UpdateMainCameraPos();
    void _SetCameraUpdateed(OnCameraUpdated callback);

    /// Moves to another setting. Only the distance between the biases decides how long that takes.
    void SetCameraBiasAndDis(const DISPLAYCAMERADATA& setting);
    void RestoreCamera();
    void SetCameraDistance(float distance, float seconds);

    static inline bool m_bRender3D = true;

private:
    std::array<std::shared_ptr<CameraWorld>, static_cast<std::size_t>(eWorldType::eMaxWorld)> m_vCameras;
};

}  // namespace LightQz
