#pragma once

#include <string>

#include "resources/loaders/ResourceLoaderBase.h"
#include "runtime/graphics/Material.h"

namespace LightQz {

/// The stored type of a material property. Material sections may use only the first three.
enum class eLightQzShaderPropertyType : int32_t { eVector, eFloat, eTexEnv, eRGBAlphaTex = 11, eUndefined = 100 };

/// Reads a material section and builds the material, which it owns. Subclasses decide how textures are referred to.
/// Main thread only.
class MaterialLoaderBase : public ResourceLoaderBase {
public:
    MaterialLoaderBase(std::string resourceName, RuvoStream* stream, bool parseAtOnce);
    /// Also destroys the material.
    void Destroy() override;

    /// Null for a section without a material record.
    runtime::Material* GetResult() const { return m_resultMaterial.Get(); }

protected:
    int32_t EndToken() const override { return FLAG_MATERIAL_END_TOKEN; }
    bool ParseAtOnce() const override { return m_bParseAtOnce; }
    void _Parse(int32_t token) override;

    /// Whether a time-sliced loader checks its budget after the property that it has just read.
    virtual bool _MaterialDataNeedBreak() const { return false; }
    /// Reads the texture reference of a property.
    virtual runtime::Texture* LoadSingleTexture() = 0;
    /// The texture for a reference that is empty or cannot be resolved.
    static runtime::Texture* ErrorTexture();

    int32_t m_nPropertyNum = -1;

private:
    /// Returns false at a check point, and continues there when it is called again.
    bool LoadMaterialData();
    void ReadHeader();
    void ReadProperty();

    bool m_bParseAtOnce;
    bool m_bParsingMaterial = false;  // The record stopped at a check point.
    int32_t m_nPropertyIndex = -1;
    runtime::Ref<runtime::Material> m_resultMaterial;
};

}  // namespace LightQz
