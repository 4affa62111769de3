#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "kernel/config/DataConfig.h"
#include "kernel/core/LeakTracker.h"
#include "runtime/core/Delegate.h"

// The render-context API through which the engine facade and the render service address the device. The runtime does
// the drawing, so these classes ignore what they are told and return constants.

namespace runtime {
class Sprite;
class Texture;
}  // namespace runtime

namespace LightQz {

class Context3D;
class Stage3D;
class Stage3DProxy;

using OnDeviceReCreate = runtime::Delegate<void(Stage3DProxy*)>;

/// The render context. The engine facade creates the global one and asks it each frame whether it is usable.
class Stage3DProxy {
public:
    explicit Stage3DProxy(Stage3D* /*stage*/ = nullptr) {}
    virtual ~Stage3DProxy() = default;

    static std::unique_ptr<Stage3DProxy> s_GlobleStage3D;

    /// The context is never lost, so the callback is never called and the recovery always succeeds.
    void SetDeviceReCreate(const OnDeviceReCreate& /*callback*/) {}
    virtual bool RecoverFromDisposal() { return true; }
    void RequestContext(const std::string& /*profile*/) {}
    void OnContext3DCreate(auto&&...) {}
    void FreeContext3D() {}
    void Destroy() {}
    Context3D* Context() const { return nullptr; }
    std::string DriverInfo() const { return {}; }

    // The back buffer.
    void ConfigureBackBuffer(int32_t /*antiAlias*/, bool /*reconfigure*/, int32_t /*width*/, int32_t /*height*/) {}
    void NotifyViewportUpdated() {}
    runtime::Rect ViewPort() const { return DataConfig::NormalRect; }
    int32_t Width() const { return 0; }
    void SetWidth(int32_t) {}
    int32_t Height() const { return 0; }
    void SetHeight(int32_t) {}
    int32_t AntiAlias() const { return 0; }
    void SetAntiAlias(int32_t) {}
    uint32_t BackGrouudColor() const { return 0; }
    void SetBackGrouudColor(uint32_t) {}
    bool Visible() const { return false; }
    void SetVisible(bool) {}
    bool BufferClear() const { return false; }
    void SetBufferClear(bool) {}
    bool BackBufferEnableDepthAndStencil() const { return false; }
    void SetBackBufferEnableDepthAndStencil(bool) {}

    // Render targets.
    runtime::Texture* CurRenderTarget() const { return nullptr; }
    const std::vector<float>* CurBackGroundColor() const { return nullptr; }
    void ImpSetRenderToTexture(auto&&...) {}
    void SetRenderToTexture(auto&&...) {}
    void Clear(auto&&...) {}

    // Drawing.
    void BeginDraw() {}
    void SetDeviceSamplerTexture(auto&&...) {}
    void SetVertexAt(auto&&...) {}
    void SetVertexConstVectorData(auto&&...) {}
    void SetFragmentConstVectorData(auto&&...) {}
    void SetVertexConstMatrixData(auto&&...) {}
    void SetFragmentConstMatrixData(auto&&...) {}
    void DrawIndexBuffer(auto&&...) {}
    void ClearUnUsedStream() {}
    void ClearUnUsedTexture() {}
    void EndDraw() {}
    void Present() {}
};

inline std::unique_ptr<Stage3DProxy> Stage3DProxy::s_GlobleStage3D;

/// The main view that the render service holds.
class View3D {
public:
    void OnAddToStage(auto&&...) {}
};

/// The limits of the render context.
class RenderConfigProxy {
public:
    static constexpr uint32_t s_AgalVersion = 2;
    static constexpr uint32_t s_MaxJointsPreMesh = 70, s_MaxFreeVC = 250, s_MaxFreeVT = 26;

    static uint32_t AgalVersion() { return s_AgalVersion; }
    static std::string ProfileType() { return {}; }
    static void ScaleViewPort(float /*scale*/, float /*objscale*/) {}
};

/// A texture with the sprites that were cut from it, by name.
class SpriteBundle : public LeakTracker {
public:
    runtime::Ref<runtime::Texture> tTexture;
    std::unordered_map<std::string, runtime::Ref<runtime::Sprite>> dSprites;
};

}  // namespace LightQz
