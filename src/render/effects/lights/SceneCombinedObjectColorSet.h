#pragma once

#include <vector>

#include "kernel/core/RuvoBehaviour.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

/// Holds the values that differ between the parts of a merged static mesh, and writes them into the mesh's material
/// when it starts, because a stored material cannot hold arrays. The merging tool adds and fills it.
class SceneCombinedObjectColorSet : public RuvoBehaviour {
public:
    void Start() override { Apply(); }
    /// Writes the values again. `SceneLightChecker` calls it after it has replaced the material.
    void Apply();
    static void Describe(runtime::TypeInfo<SceneCombinedObjectColorSet>& type);

    /// The slot of the merged shader in `StaticMeshShaderConfig`. It decides which of the values below are used.
    int32_t m_nShaderType = -1;
    // One entry for each part. Slots 2 and 3 use only the colours, and slots 5 and 6 all five arrays.
    std::vector<runtime::Vec4> m_arrColor, m_arrShadowColor, m_arrRotX;
    std::vector<float> m_arrShadowIntensity, m_arrAmbientIntensity;
    // The tiling (xy) and offset (zw) of the two textures of slot 4.
    runtime::Vec4 m_mainUvOffset, m_secondUvOffset;
};

}  // namespace LightQz
