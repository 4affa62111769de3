#include "scene/environment/terrain/TerrainElementResource.h"

#include <utility>

#include "data/stream/ElementRuvoText.h"
#include "data/stream/ReadCount.h"
#include "runtime/core/Log.h"

namespace LightQz {

using TerrainFile = TERRAIN_ELEMENT_GLOBAL_CONFIG;

template <class Stream>
void TerrainElementData::ReadHead(Stream& stream) {
    m_ID = stream.ReadInt();
    _uResID = stream.ReadInt();
    _sResName = stream.ReadString();
    if (TerrainFile::s_dataVersion > 1) {
        mType = TerrainElementType::IntToType(stream.ReadInt());
    }
    b_HasCollider = stream.ReadBool();
    if (b_HasCollider) {
        CreateCollider(ColliderShapeType::ToType(stream.ReadInt()));
    }
}

template <class Stream>
void TerrainElementData::WriteHead(Stream& stream) const {
    stream.WriteInt(m_ID);
    stream.WriteInt(_uResID);
    stream.WriteString(_sResName);
    stream.WriteInt(static_cast<int32_t>(mType));
    stream.WriteBool(b_HasCollider);
    if (b_HasCollider) {
        stream.WriteInt(static_cast<int32_t>(m_ColliderParam->mType));
    }
}

void TerrainElementData::Load(RuvoStream& stream) {
    ReadHead(stream);
    if (b_HasCollider) {
        m_ColliderParam->Load(stream);
    }
}

void TerrainElementData::Save(RuvoStream& stream) const {
    WriteHead(stream);
    if (b_HasCollider) {
        m_ColliderParam->Save(stream);
    }
}

void TerrainElementData::LoadFromTxt(ElementRuvoText& text) {
    ReadHead(text);
    if (b_HasCollider) {
        m_ColliderParam->LoadFromTxt(text);
    }
}

void TerrainElementData::SaveToTxt(ElementRuvoText& text) const {
    WriteHead(text);
    if (b_HasCollider) {
        m_ColliderParam->SaveToTxt(text);
    }
}

void TerrainElementData::CreateCollider(eColliderShapeType type) {
    switch (type) {
        case eColliderShapeType::CST_Circle: m_ColliderParam = std::make_unique<ColliderShapeCircleParams>(); break;
        case eColliderShapeType::CST_Quad: m_ColliderParam = std::make_unique<ColliderShapeQuadParams>(); break;
        case eColliderShapeType::CST_Triangle: m_ColliderParam = std::make_unique<ColliderShapeTriangleParams>(); break;
        default: runtime::Log::Error("暂不支持");
    }
}

TerrainElementResource::Definition TerrainElementResource::GetTerrainElementData(int32_t id) const {
    if (IsDestroyed()) {
        runtime::Log::Error("NPC资源未加载");
    }
    const auto found = m_MapAllNPC.find(id);
    return found != m_MapAllNPC.end() ? found->second : nullptr;
}

bool TerrainElementResource::_LoadByCustom() {
    if (!HasData()) {
        return false;
    }
    ReadFromStream(*m_Streamdata);
    m_bLoaded = true;
    return true;
}

bool TerrainElementResource::ReadFromStream(RuvoStream& stream) {
    constexpr uint32_t kMinDefinitionSize = 2 * RuvoStream::s_IntSize + RuvoStream::s_ShortSize + 1;
    const uint32_t shortReads = stream.ShortReads();
    RemoveAllElement();
    TerrainFile::s_dataVersion = stream.ReadInt();
    if (TerrainFile::s_dataVersion > TerrainFile::s_curVersion) {
        runtime::Log::Error("引擎版本过低");
        return false;
    }
    TerrainFile::s_extDataFlag = stream.ReadString();
    for (int32_t count = ReadCount(stream, kMinDefinitionSize); count > 0; --count) {
        const auto definition = std::make_shared<TerrainElementData>();
        definition->Load(stream);
        if (stream.ShortReads() != shortReads) {
            throw runtime::ParseError("The terrain-element data is cut short");
        }
        m_MapAllNPC[definition->m_ID] = definition;
    }
    stream.Close();
    return true;
}

bool TerrainElementResource::ReadFromeTxt(ElementRuvoText& text) {
    RemoveAllElement();
    TerrainFile::s_dataVersion = text.ReadInt();
    if (TerrainFile::s_dataVersion > TerrainFile::s_curVersion) {
        runtime::Log::Error("NPC数据读取异常，无法使用低版本逻辑(" + std::to_string(TerrainFile::s_curVersion) +
                            ") 解析高版本数据(" + std::to_string(TerrainFile::s_dataVersion) + "）");
        return false;
    }
    TerrainFile::s_extDataFlag = text.ReadString();
    const int32_t count = text.ReadInt();
    text.ReadString();  // The strings between the records only lay out the text, and each record repeats its id.
    for (int32_t i = 0; i < count; ++i) {
        text.ReadInt();
        text.ReadString();
        const auto definition = std::make_shared<TerrainElementData>();
        definition->LoadFromTxt(text);
        text.ReadString();
        m_MapAllNPC[definition->m_ID] = definition;
    }
    m_bLoaded = true;
    return true;
}

bool TerrainElementResource::AddTerrainElement(int32_t id, Definition definition) {
    if (definition == nullptr || !m_MapAllNPC.emplace(id, std::move(definition)).second) {
        runtime::Log::Warning("ID已被使用" + std::to_string(id));
        return false;
    }
    return true;
}

}  // namespace LightQz
