#pragma once

#include <memory>
#include <string>
#include <vector>

#include "resources/loaders/templates/IEngineObjectConstructor.h"
#include "ui/resources/UIDataStructConstructor.h"

namespace runtime {
class Component;
}

namespace LightQz {

class Resource;

/// Reads one UI component of a template and adds it by the name of its type. Plain values are set once, on the master
/// copy. Resources, nested records and references to other objects are set on each instance.
class UIScriptConstructor final : public IOutterConstructor {
public:
    /// Throws ArgumentError for an unknown type name or enumeration value.
    bool LoadData(RuvoStream& stream) override;
    bool LoadRelativeResource(const RelatedResources& resources) override;
    runtime::Object* Instantiate(runtime::Node& node, eCullLayerDefine layer,
                                 const InstantiatedObjects& master) override;
    void SetDataToInstantiate(const InstantiatedObjects& instance) override;

private:
    using Result = UIDataStructConstructor::Result;
    struct ResourceField {
        const runtime::Field* field = nullptr;
        int32_t id = 0;
        int32_t fontSize = 0;
        std::weak_ptr<Resource> resource;
    };

    Result LoadField(RuvoStream& stream, const runtime::Field& field, int32_t token);
    static void SetResource(runtime::Component& component, const runtime::Field& field, Resource& resource);

    std::string m_sScriptTypeName;
    std::string m_sScriptName;
    bool m_bEnable = true;
    UIDataStructConstructor m_fields;  // The script's type, and the fields that do not name a resource.
    std::vector<ResourceField> m_dResourceField, m_dFontResourceField;
};

}  // namespace LightQz
