#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "kernel/containers/BetterList.h"
#include "kernel/core/Singleton.h"
#include "runtime/core/OrderedMap.h"
#include "runtime/graphics/Texture.h"

namespace LightQz {

class BitmapData;

/// Owns the textures that the engine creates: those of texture resources, by resource id, and camera render targets, by
/// name. Callers must not destroy them. It also tracks the long-lived temporary render textures that the engine borrows
/// from the runtime.
class TextureManager : public Singleton {
public:
    static inline TextureManager* Inst = nullptr;
    TextureManager();

    /// Takes ownership of a resource's texture. If `data` is not a texture, the id has no texture and null is returned.
    runtime::Texture* CreateEngineTexture(runtime::Object* data, int32_t uRenID, std::string_view name);
    /// Creates a camera's render target. Throws KeyError if the name is in use. `nFillScreen` and `nFillScale` are
    /// ignored.
    runtime::Texture* CreateRenderTexture(int32_t w, int32_t h, int32_t nNeedDepth, int32_t nFillScreen,
                                          int32_t nFillScale, const std::string& _name);
    // These destroy the texture. A texture that is not registered here is ignored.
    /// In developer mode, a resource's texture is unregistered but not destroyed. Id 0 is ignored.
    void RemoveInnerTexture(int32_t texid);
    void RemoveInnerTexture(const std::string& texname);
    void RemoveInnerTexture(const runtime::Texture* textrue);

    runtime::RenderTexture* CreateTempRenderTexture(int32_t w, int32_t h, int32_t d, runtime::PixelFormat rtf);
    /// Ignores a texture that was not created by `CreateTempRenderTexture` or is already released.
    void ReleaseTempRenderTexture(runtime::RenderTexture* tex);

    // Not supported: the first two return null, and the third throws AbstractMethodError.
    runtime::Texture* GetOutputDistortionTexture() const { return nullptr; }
    runtime::Texture* CreateBitmapTexture(BitmapData* /*data*/, bool /*bMipmap*/, std::string_view /*name*/) const {
        return nullptr;
    }
    virtual runtime::Texture* GetorCreateRenderTexture(int32_t w, int32_t h, int32_t nHasDepth, int32_t nFillScreen,
                                                       int32_t nFillScale, std::string_view name);

    void InitSingleton() override {}
    /// Releases the temporary textures and destroys the others. Each leftover texture is logged.
    void UnInitSingleton() override;

    // Textures of the distortion effect. They are null until that effect sets them.
    runtime::Ref<runtime::Texture> OutputDistortionTexture, NormalDistortionTexture, AlphaDistortionTexture;

private:
    runtime::OrderedMap<int32_t, runtime::Ref<runtime::Texture>> m_mapNormalTex;
    runtime::OrderedMap<std::string, runtime::Ref<runtime::Texture>> m_mapRenderTex;
    BetterList<runtime::Ref<runtime::RenderTexture>> m_listTempRenderTex;
};

/// Converts a stored filter mode: 0 is nearest-neighbour, and any other value is bilinear.
struct FilterModeFunc {
    /// For `Texture::SetSmooth`.
    static constexpr bool IntToType(int32_t nMode) { return nMode != 0; }
};

/// Converts a stored wrap mode: 0 is repeat, and any other value is clamp.
struct TextureWrapModeFunc {
    /// For `Texture::SetRepeat`.
    static constexpr bool IntToType(int32_t t) { return t == 0; }
    static constexpr std::string_view GetTexProgramString(int32_t nMode) { return nMode == 0 ? "repeat" : "clamp"; }
};

}  // namespace LightQz
