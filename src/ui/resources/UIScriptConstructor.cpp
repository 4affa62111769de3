/*
 * Reads a UI script of a template once and recreates it as a component on each instance.
 * `LoadData` stores the fields, and `LoadRelativeResource` then finds the resources for the stored
 * ids. For an instance, `Instantiate` adds the component with its plain values, and
 * `SetDataToInstantiate` later fills in resources and references to other objects, for which it
 * must find the component under `nObjectId`. Kinds of fields that nested records have too are left
 * to `m_fields`.
 */
#include "ui/resources/UIScriptConstructor.h"

#include "components/option/IComponentFunc.h"
#include "data/stream/ReadCount.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/GF.h"
#include "resources/core/Resource.h"
#include "resources/loaders/RelatedResources.h"
#include "resources/loaders/templates/InstantiatedObjects.h"
#include "resources/loaders/templates/OutterScriptHelper.h"
#include "ui/resources/FontResource.h"

namespace LightQz {
namespace {

const OutterScriptHelper::Entry<UIScriptConstructor> kUIScriptEntry(ResourceToken::FLAG_SCENENODE_UI_SCRIPT_TOKEN);

// With the stored name `Center` and the number 3, a type that now gives `Center` the value 4
// yields 4. The stored type name is used for the lookup only if the field itself is not an
// enumeration.
runtime::Value LoadEnumValue(RuvoStream& stream, const runtime::Type& fieldType) {
    const std::string typeName = stream.ReadString();
    const std::string valueName = stream.ReadString();
    stream.ReadInt();  // The number of the value. The name decides.
    const runtime::Type& type =
        fieldType.GetKind() == runtime::Type::Kind::Enum ? fieldType : *GF::GetType(typeName, true);
    const int64_t* value = type.FindValue(valueName);
    if (value == nullptr) {
        throw runtime::ArgumentError("The enumeration " + typeName + " has no value \"" + valueName + "\"");
    }
    return *value;
}

}  // namespace

bool UIScriptConstructor::LoadData(RuvoStream& stream) {
    m_sScriptTypeName = stream.ReadString();
    // The type has to be set before the loop, because `FindField` searches it.
    m_fields.m_tDataType = GF::GetType(m_sScriptTypeName, true);
    m_sScriptName = stream.ReadString();
    m_bEnable = stream.ReadBool();
    for (int32_t left = ReadCountOrZero(stream, 1); left > 0; --left) {
        const runtime::Field* field = m_fields.FindField(stream.ReadString());
        // How much to read for a value depends on its token and field, so an unknown field cannot
        // be skipped.
        if (field == nullptr) {
            return false;
        }
        const int32_t token = stream.ReadInt();
        switch (LoadField(stream, *field, token)) {
            case Result::Read: break;
            // With three fields, `left` runs 3, 2, 1: a broken record in the second field fails
            // the script, while one in the third does not.
            case Result::LastRecordFailed: return left == 1;  // Only a following field would be misread.
            case Result::UnknownToken:
                UIDataStructConstructor::LogUnknownToken(m_sScriptTypeName, token, *field);
                return false;
            case Result::Failed: return false;
        }
    }
    return true;
}

auto UIScriptConstructor::LoadField(RuvoStream& stream, const runtime::Field& field, int32_t token) -> Result {
    switch (token) {
        case FLAG_SCENENODE_CUSTOM_ENUM_TOKEN:
            m_fields.m_dFieldValue.push_back({&field, LoadEnumValue(stream, field.ValueType())});
            return Result::Read;
        case FLAG_SCENENODE_UICUSTOM_TEXTURE2D_TOKEN:
        case FLAG_SCENENODE_UICUSTOM_MATERIAL_TOKEN:
        case FLAG_SCENENODE_UICUSTOM_UIATLAS_TOKEN:
        case FLAG_SCENENODE_UICUSTOM_UIFONT_TOKEN:
            // Stores the id alone; `LoadRelativeResource` finds the resource for it.
            m_dResourceField.push_back({&field, stream.ReadInt(), 0, {}});
            return Result::Read;
        case FLAG_SCENENODE_UICUSTOM_FONT_TOKEN:
            // Elements in braces are evaluated from left to right, so the id is read before the
            // font size. Function arguments in parentheses would not promise that order.
            m_dFontResourceField.push_back({&field, stream.ReadInt(), stream.ReadInt(), {}});
            return Result::Read;
        case FLAG_SCENENODE_UICUSTOM_STRUCT_TOKEN:
            m_fields.m_dStructFieldValue.push_back({&field, {}});
            return UIDataStructConstructor::LoadRecords(stream, 1, m_fields.m_dStructFieldValue.back(), 0);
        default: return m_fields.LoadField(stream, field, token, m_sScriptName, 0);
    }
}

bool UIScriptConstructor::LoadRelativeResource(const RelatedResources& resources) {
    for (auto* fields : {&m_dResourceField, &m_dFontResourceField}) {
        for (ResourceField& entry : *fields) {
            entry.resource = resources.Find(entry.id);
            // The entry holds a weak reference, so it does not keep the resource alive. One
            // missing id fails the whole script.
            if (entry.resource.expired()) {
                LDebug::Error("template has " + std::to_string(entry.id) +
                              " resource but missing in resourcerelationship csv -->scriptName(" + m_sScriptName + ")");
                return false;
            }
        }
    }
    return true;
}

runtime::Object* UIScriptConstructor::Instantiate(runtime::Node& node, eCullLayerDefine /*layer*/,
                                                  const InstantiatedObjects& /*master*/) {
    runtime::Component* added =
        GF::s_ComFunc != nullptr ? GF::s_ComFunc->FastAddComponent(&node, m_sScriptTypeName) : nullptr;
    auto* component = dynamic_cast<runtime::Switchable*>(added);
    // A fallback delegate may add a component of another type, whose fields would be at other addresses.
    if (component == nullptr || &component->ExactType() != m_fields.m_tDataType) {
        return nullptr;
    }
    component->SetEnabled(m_bEnable);
    component->SetName(m_sScriptName);
    // The cast gives the address of the complete object, which can differ from that of its
    // `Switchable` base.
    m_fields.SetValues(dynamic_cast<void*>(component));
    return component;
}

void UIScriptConstructor::SetDataToInstantiate(const InstantiatedObjects& instance) {
    auto* component = instance.Find<runtime::Component>(nObjectId);
    // In damaged data the id may belong to another component.
    if (component == nullptr || &component->ExactType() != m_fields.m_tDataType) {
        return;
    }
    for (const ResourceField& entry : m_dResourceField) {
        // A resource that is gone by now is skipped, and the field keeps the value it has.
        if (const auto resource = entry.resource.lock(); resource != nullptr && !resource->IsDestroyed()) {
            SetResource(*component, *entry.field, *resource);
        }
    }
    for (const ResourceField& entry : m_dFontResourceField) {
        const auto font = std::dynamic_pointer_cast<FontResource>(entry.resource.lock());
        if (font != nullptr && !font->IsDestroyed()) {
            font->SetFontSize(entry.fontSize);
            SetResource(*component, *entry.field, *font);
        }
    }
    m_fields.SetReferences(dynamic_cast<void*>(component), component->Name(), instance);
}

void UIScriptConstructor::SetResource(runtime::Component& component, const runtime::Field& field, Resource& resource) {
    runtime::Object* content = SharedContentOf(resource);
    const runtime::Type& fieldType = field.ValueType();
    // This is null for a field that is not a reference, which ends in the second error below. For
    // a reference to a component, the content node is searched for that component; for other
    // references, the content itself has to match the type.
    const runtime::Type* wanted =
        fieldType.GetKind() == runtime::Type::Kind::Reference ? &fieldType.Element() : nullptr;

    // The content of an atlas or a UI font is a node, and the field takes the component on it.
    if (wanted != nullptr && wanted->Is(runtime::TypeOf<runtime::Component>())) {
        const auto* node = dynamic_cast<runtime::Node*>(content);
        content = node != nullptr ? node->Get(*wanted) : nullptr;
        if (content == nullptr) {
            LDebug::Error(resource.name() + "资源读取错误 " + component.Name());
            return;
        }
    } else if (wanted == nullptr || content == nullptr || !wanted->Matches(content)) {
        LDebug::Error("逻辑错误，域类型不对应 " + component.Name());
        return;
    }
    // Reached only with content that fits the field; the failures above log and leave the field as
    // it was.
    field.Set(dynamic_cast<void*>(&component), content);
}

}  // namespace LightQz
