#pragma once

#include <string>

#include "runtime/math/Vectors.h"
#include "runtime/scene/Component.h"

namespace runtime {
class Material;
class Renderer;
}  // namespace runtime

namespace LightQz {

/// Lets scripts scroll the textures and fade the colour of the renderer on its node. Without a renderer or a material,
/// the setters do nothing and the getters return zero.
class UIMaterial : public runtime::Behaviour {
public:
    // Each is taken from the node on first use, and kept.
    runtime::Renderer* mRenderer();
    /// The renderer's own copy of its material.
    runtime::Material* mMaterial();
    runtime::Material* mSharedMaterial();

    // The offsets belong to the renderer's own material.
    void SetTextureOffset(const std::string& texName, float x, float y);
    void SetMainTexOffset(float x, float y) { SetTextureOffset("_MainTex", x, y); }
    void SetTex2Offset(float x, float y) { SetTextureOffset("_Texture2", x, y); }
    runtime::Vec2 GetTextureOffset(const std::string& name);
    runtime::Vec2 GetMainTexOffset() { return GetTextureOffset("_MainTex"); }
    runtime::Vec2 GetTex2Offset() { return GetTextureOffset("_Texture2"); }

    /// Changes the shared material, and so every renderer that uses it.
    void SetMainTexAlpha(float a);
    /// Changes this renderer only.
    void SetAlphaPropertyBlock(float a);

    static void Describe(runtime::TypeInfo<UIMaterial>& type);

private:
    runtime::Ref<runtime::Material> _material, _sharedMaterial;
    runtime::Ref<runtime::Renderer> _renderer;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIMaterial>();
