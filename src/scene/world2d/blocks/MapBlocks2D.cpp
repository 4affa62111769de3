#include "scene/world2d/blocks/MapBlocks2D.h"

#include <algorithm>

#include "data/stream/RecordArchive.h"
#include "kernel/config/RenderConfig.h"
#include "runtime/graphics/Camera.h"
#include "runtime/scene/Transform.h"
#include "scene/world2d/blocks/SceneDBType2D.h"

namespace LightQz {

TerrainTypeData2D::TerrainTypeData2D(int32_t width, int32_t height)
    : TerrainTypeGrid(SceneDBType2D::Inst().s_TType, {}, width, height) {}

TransparentData2D::TransparentData2D(int32_t width, int32_t height)
    : VersionedSceneBlock(SceneDBType2D::Inst().s_TransparentLayer, {}),
      m_nW(width),
      m_nH(height),
      m_bTransparent(static_cast<std::size_t>(width) * height) {}

void TransparentData2D::SetTransparency(int32_t x, int32_t y, bool transparent) {
    if (Contains(x, y)) {
        m_bTransparent[x + y * m_nW] = transparent;
    }
}

void TransparentData2D::Fields(RecordArchive& field) {
    const std::size_t wordCount = (m_bTransparent.size() + kFlagsPerWord - 1) / kFlagsPerWord;
    std::size_t first = 0;
    for (std::size_t left = field.Count(wordCount, RuvoStream::s_UIntSize); left > 0; --left) {
        const std::size_t end = std::min(first + kFlagsPerWord, m_bTransparent.size());
        uint32_t word = 0;
        for (std::size_t cell = first; cell < end; ++cell) {
            word |= (m_bTransparent[cell] ? 1u : 0u) << (cell - first);
        }
        field(word);
        for (std::size_t cell = first; cell < end; ++cell) {
            m_bTransparent[cell] = (word >> (cell - first) & 1) != 0;
        }
        first = end;
    }
}

SceneCutData2D::SceneCutData2D()
    : VersionedSceneBlock(SceneDBType2D::Inst().s_SceneCutData, {}), m_unitPixel(RenderConfig::WidthPixel) {}

void SceneCutData2D::Fields(RecordArchive& field) {
    field(m_imageSize, m_unitPixel);
}

CameraSetting2D::CameraSetting2D() : VersionedSceneBlock(SceneDBType2D::Inst().s_CameraSetting, {}) {}

void CameraSetting2D::Fields(RecordArchive& field) {
    field(m_orthographic, m_far, m_position, m_rotation, m_flags);
}

void CameraSetting2D::ApplySetting(runtime::Camera& camera) const {
    RenderConfig::UseOrtho = camera.orthographic = m_orthographic;
    RenderConfig::Far = camera.farClip = m_far;
    RenderConfig::CameraHeight = camera.orthographicSize = RenderConfig::DefaultCameraOrthoSize;
    camera.clearFlags = static_cast<runtime::ClearFlags>(m_flags);
    camera.Transform().SetPosition(m_position);
    camera.Transform().SetRotation(m_rotation);
}

}  // namespace LightQz
