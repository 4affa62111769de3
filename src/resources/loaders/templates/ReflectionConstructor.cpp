/*
 * Reads a script record into a list of fields with their values, and later adds the script to a
 * node and applies that list. Both record layouts resolve the type first, because `LoadField`
 * looks up each field in `tScriptType`. Reading stops at the first type, field or value kind that
 * cannot be handled. `Instantiate` relies on a type having been found.
 */
#include "resources/loaders/templates/ReflectionConstructor.h"

#include "components/option/ComponentFunc.h"
#include "data/stream/ReadCount.h"
#include "kernel/core/LDebug.h"

namespace LightQz {
namespace {

/// The value kind of the elements of an array kind, or none if the kind is not an array.
std::optional<int32_t> ElementKindOf(int32_t kind) {
    using T = ResourceToken;
    switch (kind) {
        case T::FLAG_SCENENODE_CUSTOM_SHORT_ARRAY_TOKEN: return T::FLAG_SCENENODE_CUSTOM_SHORT_TOKEN;
        case T::FLAG_SCENENODE_CUSTOM_INT_ARRAY_TOKEN: return T::FLAG_SCENENODE_CUSTOM_INT_TOKEN;
        case T::FLAG_SCENENODE_CUSTOM_FLOAT_ARRAY_TOKEN: return T::FLAG_SCENENODE_CUSTOM_FLOAT_TOKEN;
        case T::FLAG_SCENENODE_CUSTOM_DOUBLE_ARRAY_TOKEN: return T::FLAG_SCENENODE_CUSTOM_DOUBLE_TOKEN;
        case T::FLAG_SCENENODE_CUSTOM_STRING_ARRAY_TOKEN: return T::FLAG_SCENENODE_CUSTOM_STRING_TOKEN;
        case T::FLAG_SCENENODE_CUSTOM_COLOR_ARRAY_TOKEN: return T::FLAG_SCENENODE_CUSTOM_COLOR_TOKEN;
        case T::FLAG_SCENENODE_CUSTOM_BOOL_ARRAY_TOKEN: return T::FLAG_SCENENODE_CUSTOM_BOOL_TOKEN;
        case T::FLAG_SCENENODE_CUSTOM_VECTOR2_ARRAY_TOKEN: return T::FLAG_SCENENODE_CUSTOM_VECTOR2_TOKEN;
        case T::FLAG_SCENENODE_CUSTOM_VECTOR3_ARRAY_TOKEN: return T::FLAG_SCENENODE_CUSTOM_VECTOR3_TOKEN;
        case T::FLAG_SCENENODE_CUSTOM_VECTOR4_ARRAY_TOKEN: return T::FLAG_SCENENODE_CUSTOM_VECTOR4_TOKEN;
        case T::FLAG_SCENENODE_CUSTOM_QUATERNION_ARRAY_TOKEN: return T::FLAG_SCENENODE_CUSTOM_QUATERNION_TOKEN;
        default: return std::nullopt;
    }
}

const runtime::Type* LoadScriptType(RuvoStream& stream) {
    const std::string name = stream.ReadString();
    const runtime::Type* type = runtime::Types::Find(name);
    if (type == nullptr) {
        LDebug::Error("There is no script type named " + name);
    }
    return type;
}

}  // namespace

// This layout holds neither a script name nor an enabled flag, so `sScriptName` and `bEnable` keep
// their defaults.
bool ReflectionConstructor::OldLoadCustomScript(RuvoStream& stream) {
    nObjectId = stream.ReadInt();
    tScriptType = LoadScriptType(stream);
    if (tScriptType == nullptr) {
        return false;
    }
    // Here the kind comes before the field name, and an end token closes the list instead of a
    // count in front of it.
    for (int32_t kind = stream.ReadInt(); kind != FLAG_SCENENODE_CUSTOM_END_TOKEN; kind = stream.ReadInt()) {
        if (!LoadField(stream, stream.ReadString(), kind)) {
            return false;
        }
    }
    return true;
}

// No object id is read in this layout, so `nObjectId` stays as it was.
bool ReflectionConstructor::LoadCustomScript(RuvoStream& stream) {
    tScriptType = LoadScriptType(stream);
    if (tScriptType == nullptr) {
        return false;
    }
    sScriptName = stream.ReadString();
    bEnable = stream.ReadBool();
    for (int32_t left = ReadCountOrZero(stream, 1); left > 0; --left) {
        // The name comes before the kind here. It is read in a statement of its own because C++
        // does not fix the order in which arguments are evaluated, so two reads within one call
        // could be swapped.
        const std::string fieldName = stream.ReadString();
        if (!LoadField(stream, fieldName, stream.ReadInt())) {
            return false;
        }
    }
    return true;
}

bool ReflectionConstructor::LoadField(RuvoStream& stream, const std::string& fieldName, int32_t kind) {
    const std::optional<int32_t> elementKind = ElementKindOf(kind);
    // Only UI scripts store rectangles.
    if (!elementKind && (!IsBaseTypeToken(kind) || kind == FLAG_SCENENODE_CUSTOM_RECT_TOKEN)) {
        // The value has not been consumed at this point, so the stream stands in the middle of the
        // record and the caller cannot go on to the next field. The same holds for an unknown
        // field name below.
        return false;
    }
    const runtime::Field* field = tScriptType->FindField(fieldName);
    if (field == nullptr) {
        LDebug::Error("The script " + tScriptType->Name() + " has no field " + fieldName);
        return false;
    }
    // A list is loaded with the declared type of the field at hand, a single value by its kind
    // alone.
    vScriptFields.push_back({field, elementKind ? LoadBaseTypeList(stream, *elementKind, field->ValueType())
                                                : LoadBaseTypeObject(stream, kind)});
    return true;
}

runtime::Object* ReflectionConstructor::Instantiate(runtime::Node& node, eCullLayerDefine /*layer*/,
                                                    const InstantiatedObjects& /*master*/) {
    // The cast gives null both when `TryAdd` returns null and when the component is no
    // `Switchable`, so one check covers both cases.
    auto* script = dynamic_cast<runtime::Switchable*>(ComponentFunc::TryAdd(node, *tScriptType));
    if (script == nullptr) {
        LDebug::Error(std::string(tScriptType->ShortName()) + " script missing");
        return nullptr;
    }
    // Casting to `void*` dynamically yields the address of the complete object. The `Switchable`
    // part may lie at an offset inside it, so its own address would not do as the base for the
    // fields.
    SetFields(dynamic_cast<void*>(script), vScriptFields);
    script->SetName(sScriptName);
    script->SetEnabled(bEnable);
    return script;
}

}  // namespace LightQz
