#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "resources/core/ResourceManager.h"

namespace LightQz {

class ELEMENTCOMBINE_DATA;
class RecordArchive;
class ElementRuvoText;

/// The element data: the definitions of all combines by id. The engine loads it at start-up, and the element service
/// and the cut-scene player look definitions up in it.
class ElementCombineResource : public Resource {
public:
    using Definition = std::shared_ptr<ELEMENTCOMBINE_DATA>;
    using Resource::Resource;

    bool IsLoadBytes() const override { return true; }
    bool IsLoaded() const override { return m_bLoaded; }
    void SetSceneNode(runtime::Object*) override {}
    /// A file that `ReadFromStream` refuses also counts as loaded, because start-up waits for it.
    bool LoadCustom() override;

    // These replace all definitions. An unsupported version or an unknown track type is logged and gives false; the
    // definitions before such a track stay. Other damage throws.
    bool ReadFromStream(RuvoStream& stream);
    bool ReadFromeTxt(ElementRuvoText& text);

    /// Returns null for an unknown id.
    Definition GetElementCombineData(int32_t id) const;
    /// The distinct resource ids of all records of a definition, including disabled records and sounds.
    std::vector<int32_t> GetElementRefResID(int32_t id) const;
    const std::unordered_map<int32_t, Definition>& AllCombines() const { return m_mapAllCombine; }

    // For editing tools.
    /// Adds an empty definition unless the id is taken.
    bool TryCreateEC(int32_t id, std::string description, std::string className);
    /// Renames a definition and moves it to `newId`, replacing the definition there.
    bool RestBindEC(int32_t id, int32_t newId, std::string description, std::string className);
    bool AddCombine(int32_t id, Definition data);
    void RemoveCombine(int32_t id) { m_mapAllCombine.erase(id); }
    void RemoveAllCombine() { m_mapAllCombine.clear(); }

protected:
    void _DestoryRes() override { RemoveAllCombine(); }

private:
    bool ReadCombines(RecordArchive& field, const RuvoStream* stream);

    std::unordered_map<int32_t, Definition> m_mapAllCombine;
    bool m_bLoaded = false;
};

class ElementCombineResourceManager : public ResourceManagerOf<ElementCombineResource> {
public:
    ElementCombineResourceManager() : ResourceManagerOf(eResType::eElement, "element") {}
};

}  // namespace LightQz
