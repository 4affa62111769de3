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

/// Owns the textures that the engine makes itself: those of texture resources, by resource id, and the targets of
/// cameras, by name. Callers never destroy them. It also tracks the temporary textures that the engine borrows from the
/// runtime for longer than a moment.
class TextureManager : public Singleton {
public:
    static inline TextureManager* Inst = nullptr;
    TextureManager();

    /// Takes over the texture of a resource. What is no texture leaves the id without one, and gives null.
    runtime::Texture* CreateEngineTexture(runtime::Object* data, int32_t uRenID, std::string_view name);
    /// A camera's target. Throws KeyError for a name that is taken. The last two numbers have no effect.
    runtime::Texture* CreateRenderTexture(int32_t w, int32_t h, int32_t nNeedDepth, int32_t nFillScreen,
                                          int32_t nFillScale, const std::string& _name);
    // Destroy the texture; what is not here is ignored.
    /// While developing, the texture of a resource is only forgotten. Id 0 is ignored.
    void RemoveInnerTexture(int32_t texid);
    void RemoveInnerTexture(const std::string& texname);
    void RemoveInnerTexture(const runtime::Texture* textrue);

    runtime::RenderTexture* CreateTempRenderTexture(int32_t w, int32_t h, int32_t d, runtime::PixelFormat rtf);
    /// Ignores what was not borrowed here, or is back already.
    void ReleaseTempRenderTexture(runtime::RenderTexture* tex);

    // Not served by this engine: null, null and AbstractMethodError.
    runtime::Texture* GetOutputDistortionTexture() const { return nullptr; }
    runtime::Texture* CreateBitmapTexture(BitmapData* /*data*/, bool /*bMipmap*/, std::string_view /*name*/) const {
        return nullptr;
    }
    virtual runtime::Texture* GetorCreateRenderTexture(int32_t w, int32_t h, int32_t nHasDepth, int32_t nFillScreen,
                                                       int32_t nFillScale, std::string_view name);

    void InitSingleton() override {}
    /// Gives back what is still borrowed and destroys the rest; each texture left over is a line in the log.
    void UnInitSingleton() override;

    // Of the distortion effect. Null until whoever draws it sets them.
    runtime::Ref<runtime::Texture> OutputDistortionTexture, NormalDistortionTexture, AlphaDistortionTexture;

private:
    runtime::OrderedMap<int32_t, runtime::Ref<runtime::Texture>> m_mapNormalTex;
    runtime::OrderedMap<std::string, runtime::Ref<runtime::Texture>> m_mapRenderTex;
    BetterList<runtime::Ref<runtime::RenderTexture>> m_listTempRenderTex;
};

/// How stored settings number the filter: 0 takes the nearest pixel, the others are smooth.
struct FilterModeFunc {
    /// For `Texture::SetSmooth`.
    static constexpr bool IntToType(int32_t nMode) { return nMode != 0; }
};

/// How stored settings number what lies beyond a texture's edge: 0 repeats it, the others stretch the edge.
struct TextureWrapModeFunc {
    /// For `Texture::SetRepeat`.
    static constexpr bool IntToType(int32_t t) { return t == 0; }
    static constexpr std::string_view GetTexProgramString(int32_t nMode) { return nMode == 0 ? "repeat" : "clamp"; }
};

}  // namespace LightQz
