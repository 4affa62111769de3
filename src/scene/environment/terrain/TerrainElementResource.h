#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>

#include "components/collision/shapes/ColliderShapeParams.h"
#include "resources/core/ResourceManager.h"

namespace LightQz {

class RecordArchive;

struct TERRAIN_ELEMENT_GLOBAL_CONFIG {
    /// The highest version of the data that can be read, and the one that is written.
    static constexpr int32_t s_curVersion = 2;
    // Both are taken from the file that was read last. The version decides the layout of the definitions.
    static inline std::string s_extDataFlag = "npc";
    static inline int32_t s_dataVersion = 0;
};

enum class eTerrainElementType : int32_t { eTET_Default, eTET_Fog };

struct TerrainElementType {
    static eTerrainElementType IntToType(int32_t value) {
        return value == 1 ? eTerrainElementType::eTET_Fog : eTerrainElementType::eTET_Default;
    }
};

/// The definition of a kind of terrain element: a model with an optional trigger shape.
class TerrainElementData {
public:
    void Load(RuvoStream& stream);
    void Save(RuvoStream& stream);
    void LoadFromTxt(ElementRuvoText& text);
    void SaveToTxt(ElementRuvoText& text);
    /// Replaces the shape by a new circle, quad or triangle. Any other type is logged and changes nothing.
    void CreateCollider(eColliderShapeType type);

    bool b_HasCollider = true;
    std::unique_ptr<ColliderShapeParamsBase> m_ColliderParam = std::make_unique<ColliderShapeCircleParams>();
    int32_t m_ID = 0;
    int32_t _uResID = 0;
    std::string _sResName;
    eTerrainElementType mType = eTerrainElementType::eTET_Default;

private:
    /// The fields before the shape's own record.
    void HeadFields(RecordArchive field);
};

/// The table of all definitions of terrain elements, by id.
class TerrainElementResource final : public Resource {
public:
    using Definition = std::shared_ptr<TerrainElementData>;
    using Resource::Resource;

    bool IsLoadBytes() const override { return true; }
    /// A file of a newer version counts as loaded, with an empty table.
    bool IsLoaded() const override { return m_bLoaded; }

    /// Null for an unknown id. After the resource was destroyed it also logs an error.
    Definition GetTerrainElementData(int32_t id) const;
    int32_t Count() const { return static_cast<int32_t>(m_MapAllNPC.size()); }
    // Both replace the table, and return false for a newer version. Damaged data throws.
    bool ReadFromStream(RuvoStream& stream);
    bool ReadFromeTxt(ElementRuvoText& text);

    // For tools.
    /// Refuses null and an id that is in use.
    bool AddTerrainElement(int32_t id, Definition definition);
    void RemoveTerrainElement(int32_t id) { m_MapAllNPC.erase(id); }
    void RemoveAllElement() { m_MapAllNPC.clear(); }

protected:
    bool _LoadByCustom() override;
    void _DestoryRes() override { RemoveAllElement(); }

private:
    std::map<int32_t, Definition> m_MapAllNPC;
    bool m_bLoaded = false;
};

class TerrainElementResourceManager final : public ResourceManagerOf<TerrainElementResource> {
public:
    TerrainElementResourceManager() : ResourceManagerOf(eResType::eTerrainElement, "npc") {}
};

}  // namespace LightQz
