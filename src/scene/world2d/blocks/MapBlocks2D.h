#pragma once

#include <cstdint>
#include <vector>

#include "runtime/math/Matrix.h"
#include "scene/core/TerrainTypeGrid.h"
#include "scene/core/VersionedSceneBlock.h"

namespace runtime {
class Camera;
}

namespace LightQz {

/// The block "TerrainType" of a 2D map.
class TerrainTypeData2D final : public TerrainTypeGrid {
public:
    TerrainTypeData2D(int32_t width, int32_t height);
};

/// The block "TransparentLayerData": a flag for each cell of the path grid, where the game may draw figures
/// translucent. Cells outside the grid read as false and ignore writes.
class TransparentData2D final : public VersionedSceneBlock {
public:
    /// The size is in cells. The body does not store it.
    TransparentData2D(int32_t width, int32_t height);

    bool GetTransparency(int32_t x, int32_t y) const { return Contains(x, y) && m_bTransparent[x + y * m_nW]; }
    void SetTransparency(int32_t x, int32_t y, bool transparent);

private:
    static constexpr std::size_t kFlagsPerWord = 32;

    void Fields(RecordArchive& field) override;
    bool Contains(int32_t x, int32_t y) const { return x >= 0 && x < m_nW && y >= 0 && y < m_nH; }

    int32_t m_nW, m_nH;
    std::vector<bool> m_bTransparent;
};

/// The block "SceneCutData": the size of the map's terrain tiles.
class SceneCutData2D final : public VersionedSceneBlock {
public:
    SceneCutData2D();

    int32_t m_imageSize = 64;  // The side of a tile in pixels.
    float m_unitPixel;         // Pixels per world unit.

private:
    void Fields(RecordArchive& field) override;
};

/// The block "CameraSetting".
class CameraSetting2D final : public VersionedSceneBlock {
public:
    CameraSetting2D();

    /// Also updates `RenderConfig`, and gives the camera the default orthographic size.
    void ApplySetting(runtime::Camera& camera) const;

    bool m_orthographic = true;
    float m_far = 20;
    runtime::Vec3 m_position{0, 0, -10};
    runtime::Quat m_rotation = runtime::kNoRotation;
    int32_t m_flags = 2;  // A `runtime::ClearFlags`.

private:
    void Fields(RecordArchive& field) override;
};

}  // namespace LightQz
