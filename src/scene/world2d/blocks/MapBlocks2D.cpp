#include "scene/world2d/blocks/MapBlocks2D.h"

#include "data/stream/ReadCount.h"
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

void TransparentData2D::Read(RuvoStream& stream, int32_t /*version*/) {
    std::size_t cell = 0;
    for (int32_t left = ReadCountOrZero(stream, RuvoStream::s_UIntSize); left > 0; --left) {
        const uint32_t word = stream.ReadUInt();
        for (std::size_t bit = 0; bit < kFlagsPerWord && cell < m_bTransparent.size(); ++bit) {
            m_bTransparent[cell++] = (word >> bit & 1) != 0;
        }
    }
}

bool TransparentData2D::WriteBlockData(RuvoStream& stream) {
    std::vector<uint32_t> words((m_bTransparent.size() + kFlagsPerWord - 1) / kFlagsPerWord);
    for (std::size_t cell = 0; cell < m_bTransparent.size(); ++cell) {
        words[cell / kFlagsPerWord] |= (m_bTransparent[cell] ? 1u : 0u) << cell % kFlagsPerWord;
    }
    stream.WriteInt(static_cast<int32_t>(words.size()));
    for (const uint32_t word : words) {
        stream.WriteUInt(word);
    }
    return true;
}

SceneCutData2D::SceneCutData2D()
    : VersionedSceneBlock(SceneDBType2D::Inst().s_SceneCutData, {}), m_unitPixel(RenderConfig::WidthPixel) {}

void SceneCutData2D::Read(RuvoStream& stream, int32_t /*version*/) {
    m_imageSize = stream.ReadInt();
    m_unitPixel = stream.ReadFloat();
}

bool SceneCutData2D::WriteBlockData(RuvoStream& stream) {
    stream.WriteInt(m_imageSize);
    stream.WriteFloat(m_unitPixel);
    return true;
}

CameraSetting2D::CameraSetting2D() : VersionedSceneBlock(SceneDBType2D::Inst().s_CameraSetting, {}) {}

void CameraSetting2D::Read(RuvoStream& stream, int32_t /*version*/) {
    m_orthographic = stream.ReadBool();
    m_far = stream.ReadFloat();
    m_position = stream.ReadVector3();
    m_rotation = stream.ReadQuaternion();
    m_flags = stream.ReadInt();
}

bool CameraSetting2D::WriteBlockData(RuvoStream& stream) {
    stream.WriteBool(m_orthographic);
    stream.WriteFloat(m_far);
    stream.WriteVector3(m_position);
    stream.WriteQuaternion(m_rotation);
    stream.WriteInt(m_flags);
    return true;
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
