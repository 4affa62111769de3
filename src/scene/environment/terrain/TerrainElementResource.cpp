/*
 * Reads and writes the definitions of terrain elements in a binary and a text form, and keeps them
 * in a table by id. One routine handles the head fields for both forms and both directions, and
 * the shape's own record follows them. The table readers store the data's version in a static
 * field before they load a definition, because each definition takes its layout from there. They
 * empty the table first, so a refused version leaves no old entries behind.
 */
#include "scene/environment/terrain/TerrainElementResource.h"

#include <utility>

#include "data/stream/ElementRuvoText.h"
#include "data/stream/ReadCount.h"
#include "data/stream/RecordArchive.h"
#include "runtime/core/Log.h"

namespace LightQz {

using TerrainFile = TERRAIN_ELEMENT_GLOBAL_CONFIG;

// Data before version 2 has no type field. `mType` then keeps its value, which is `eTET_Default`
// in a new definition.
void TerrainElementData::HeadFields(RecordArchive field) {
    field(m_ID, _uResID, _sResName);
    if (field.Since(2)) {
        field.Enum(mType, &TerrainElementType::IntToType);
    }
    field(b_HasCollider);
    if (b_HasCollider) {
        eColliderShapeType shape = m_ColliderParam->mType;
        field.Enum(shape, &ColliderShapeType::ToType);
        // Only reading makes a new shape, because on writing this would discard the parameters
        // that are saved next. The shape must exist before the caller loads the shape's record
        // into it.
        if (field.Reading()) {
            CreateCollider(shape);
        }
    }
}

void TerrainElementData::Load(RuvoStream& stream) {
    HeadFields({stream, RecordArchive::Read, TerrainFile::s_dataVersion});
    if (b_HasCollider) {
        m_ColliderParam->Load(stream);
    }
}

void TerrainElementData::Save(RuvoStream& stream) {
    HeadFields({stream, RecordArchive::Write});
    if (b_HasCollider) {
        m_ColliderParam->Save(stream);
    }
}

void TerrainElementData::LoadFromTxt(ElementRuvoText& text) {
    HeadFields({text, RecordArchive::Read, TerrainFile::s_dataVersion});
    if (b_HasCollider) {
        m_ColliderParam->LoadFromTxt(text);
    }
}

void TerrainElementData::SaveToTxt(ElementRuvoText& text) {
    HeadFields({text, RecordArchive::Write});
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
    // The error does not end the call. Destroying the resource has emptied the table, so the
    // lookup below gives null.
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
    // The smallest record holds two integers, the length of an empty name and the collider flag.
    // The type is not counted, since version 1 has none.
    constexpr uint32_t kMinDefinitionSize = 2 * RuvoStream::s_IntSize + RuvoStream::s_ShortSize + 1;
    // Taken before the first read, so that a short read in the header is also noticed at the first
    // record.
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
        // A repeated id replaces the earlier definition, whereas `AddTerrainElement` keeps the
        // earlier one.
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
    // Set here because only the binary path goes through `_LoadByCustom`. A newer version returns
    // earlier and leaves the flag as it was.
    m_bLoaded = true;
    return true;
}

bool TerrainElementResource::AddTerrainElement(int32_t id, Definition definition) {
    // Null is tested first, so it cannot take up an id. `emplace` leaves an existing entry
    // untouched and reports that in `second`.
    if (definition == nullptr || !m_MapAllNPC.emplace(id, std::move(definition)).second) {
        runtime::Log::Warning("ID已被使用" + std::to_string(id));
        return false;
    }
    return true;
}

}  // namespace LightQz
