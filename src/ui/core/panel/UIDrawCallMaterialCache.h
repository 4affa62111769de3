#pragma once

#include <string>

namespace runtime {
class Material;
class Shader;
}  // namespace runtime

namespace LightQz {

/// Recycles the materials of plain draw calls, by shader name and kind of clipping. A Get always returns a material,
/// which then belongs to the caller. A Push resets the material, or returns false if the cache is full; the caller must
/// then destroy it. Shader names have no "Hidden/" prefix and no clipping suffix.
class UIDrawCallMaterialCache {
public:
    static runtime::Material* GetDefaultMaterial(const std::string& shaderName);
    /// Returns a material that is clipped by one to three panels. Other counts are logged as an error.
    static runtime::Material* GeClipCountMaterial(const std::string& shaderName, int clipCount);
    static runtime::Material* GetTextureClipMaterial(const std::string& shaderName);

    static bool PushDeafultMaterial(runtime::Material* material, const std::string& shaderName);
    static bool PushClipCountMaterial(runtime::Material* material, const std::string& shaderName, int clipCount);
    static bool PushTextureClipMaterial(runtime::Material* material, const std::string& shaderName);

    /// Asks the shader service. Returns null for a name that is not in its table.
    static runtime::Shader* GetShaderByName(const std::string& shaderName);
    /// Destroys all parked materials.
    static void ClearAll();
};

/// Recycles the materials of merged draw calls, by the name of their shader.
class UIDrawCallCache {
public:
    /// Returns the material that was parked last for this shader, or null.
    static runtime::Material* GetCacheMaterials(const std::string& shaderName);
    /// Resets and parks the material. Returns false if the cache is full; the caller must then destroy it.
    static bool PushMaterialsToCache(runtime::Material* material);
    /// Destroys all parked materials.
    static void ClearAll();
};

}  // namespace LightQz
