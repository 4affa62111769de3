#pragma once

#include <cstdint>
#include <string>

#include "runtime/scene/Component.h"
#include "ui/core/IUIScriptDataStruct.h"

namespace ZUroz {

/// One entry of a `TemplateBinder`: it gives a number to a node of the template, or to a component on that node.
class TemplateVariable : public LightQz::IUIScriptDataStruct {
public:
    bool isSceneNode() const;
    runtime::Node* SceneNode() const;
    /// The bound component. It is looked up again while there is none. A variable for a node has no component.
    runtime::Component* Component() {
        runtime::Component* cached = _component.Get();
        return cached != nullptr ? cached : ResolveAgain();
    }
    /// The node of a variable for a node, and otherwise the component.
    runtime::Object* Value();

    /// Looks the component up on the node. A missing node is logged.
    void ResolveComponent();
    /// Forgets the node and the component.
    void Destory();

    bool UnSerializable(LightQz::RuvoStream& stream) override;
    bool BuildRef(const LightQz::InstedObjects& instedObjects) override;
    static void Describe(runtime::TypeInfo<TemplateVariable>& type);

    int32_t Id = 0;
    /// A name for log messages.
    std::string Alias;
    runtime::Ref<runtime::Node> gObj;
    /// The id of the node in UI data, or -1.
    int32_t gObjId = -1;
    /// "SceneNode", "Transform", or the full or short name of a component type (see `ComponentType`).
    std::string TypeName;
    std::string LuaTypeName;

private:
    runtime::Component* ResolveAgain();

    runtime::Ref<runtime::Component> _component;
};

}  // namespace ZUroz
