#include "ui/facade/TemplateVariable.h"

#include "data/stream/RuvoStream.h"
#include "runtime/core/Log.h"
#include "runtime/scene/Node.h"
#include "ui/facade/ComponentType.h"

namespace ZUroz {

static const runtime::Described<TemplateVariable> describedTemplateVariable;

namespace {

runtime::Component* FindComponentByTypeName(const runtime::Node& node, std::string_view typeName) {
    if (const runtime::Type* type = runtime::Types::Find(typeName)) {
        return node.Get(*type);
    }
    for (runtime::Component* component : node.Components()) {
        for (const auto* type = component != nullptr ? &component->ExactType() : nullptr; type != nullptr;
             type = type->Base()) {
            if (!typeName.empty() && type->ShortName() == typeName) {
                return component;
            }
        }
    }
    return nullptr;
}

}  // namespace

bool TemplateVariable::isSceneNode() const {
    return TypeName == ComponentType::SceneNode;
}

runtime::Node* TemplateVariable::SceneNode() const {
    return gObj.Get();
}

runtime::Object* TemplateVariable::Value() {
    if (isSceneNode()) {
        return SceneNode();
    }
    return Component();
}

void TemplateVariable::ResolveComponent() {
    _component = nullptr;
    if (isSceneNode()) {
        return;
    }
    if (!gObj) {
        runtime::Log::Error("template error, id:" + std::to_string(Id) + " Alias:" + Alias + "type:" + TypeName);
        return;
    }
    _component = FindComponentByTypeName(*gObj, TypeName);
}

runtime::Component* TemplateVariable::ResolveAgain() {
    if (gObj) {
        ResolveComponent();
    }
    return _component.Get();
}

void TemplateVariable::Destory() {
    gObj = nullptr;
    _component = nullptr;
}

bool TemplateVariable::UnSerializable(LightQz::RuvoStream& stream) {
    gObjId = stream.ReadInt();
    Id = stream.ReadInt();
    TypeName = stream.ReadString();
    return true;
}

bool TemplateVariable::BuildRef(const LightQz::InstedObjects& instedObjects) {
    if (gObjId != -1) {
        const auto found = instedObjects.find(gObjId);
        gObj = found != instedObjects.end() ? dynamic_cast<runtime::Node*>(found->second.Get()) : nullptr;
    }
    return true;
}

void TemplateVariable::Describe(runtime::TypeInfo<TemplateVariable>& type) {
    type.Name("ZUroz.TemplateBinder.TemplateVariable")
        .Field("Id", &TemplateVariable::Id)
        .Field("gObj", &TemplateVariable::gObj)
        .Field("TypeName", &TemplateVariable::TypeName)
        .Field("Alias", &TemplateVariable::Alias)
        .Field("gObjId", &TemplateVariable::gObjId)
        .Field("LuaTypeName", &TemplateVariable::LuaTypeName);
}

}  // namespace ZUroz
