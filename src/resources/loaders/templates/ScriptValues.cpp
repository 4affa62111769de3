#include "resources/loaders/templates/ScriptValues.h"

#include <vector>

#include "data/stream/ReadCount.h"
#include "resources/loaders/ResourceToken.h"
#include "runtime/core/Types.h"

namespace LightQz {

bool IsBaseTypeToken(int32_t token) {
    using T = ResourceToken;
    return (token >= T::FLAG_SCENENODE_CUSTOM_SHORT_TOKEN && token <= T::FLAG_SCENENODE_CUSTOM_BOOL_TOKEN) ||
           token == T::FLAG_SCENENODE_CUSTOM_RECT_TOKEN;
}

runtime::Value LoadBaseTypeObject(RuvoStream& stream, int32_t token) {
    using T = ResourceToken;
    using runtime::Value;
    switch (token) {
        case T::FLAG_SCENENODE_CUSTOM_SHORT_TOKEN: return int32_t{stream.ReadShort()};
        case T::FLAG_SCENENODE_CUSTOM_INT_TOKEN: return stream.ReadInt();
        case T::FLAG_SCENENODE_CUSTOM_FLOAT_TOKEN: return stream.ReadFloat();
        case T::FLAG_SCENENODE_CUSTOM_DOUBLE_TOKEN: return stream.ReadDouble();
        case T::FLAG_SCENENODE_CUSTOM_STRING_TOKEN: return stream.ReadString();
        case T::FLAG_SCENENODE_CUSTOM_COLOR_TOKEN: return Value::Pack(stream.ReadNativeColor());
        case T::FLAG_SCENENODE_CUSTOM_VECTOR2_TOKEN: return Value::Pack(stream.ReadVector2());
        case T::FLAG_SCENENODE_CUSTOM_VECTOR3_TOKEN: return Value::Pack(stream.ReadVector3());
        case T::FLAG_SCENENODE_CUSTOM_VECTOR4_TOKEN: return Value::Pack(stream.ReadVector4());
        case T::FLAG_SCENENODE_CUSTOM_QUATERNION_TOKEN: return Value::Pack(stream.ReadQuaternion());
        case T::FLAG_SCENENODE_CUSTOM_BOOL_TOKEN: return stream.ReadBool();
        case T::FLAG_SCENENODE_CUSTOM_RECT_TOKEN: return Value::Pack(stream.ReadRect());
        default: return {};
    }
}

runtime::Value LoadBaseTypeList(RuvoStream& stream, int32_t elementToken, const runtime::Type& listType) {
    std::vector<runtime::Value> elements(ReadCountOrZero(stream, 1));
    for (runtime::Value& element : elements) {
        element = LoadBaseTypeObject(stream, elementToken);
    }
    // The elements of a std::vector<bool> have no address, so the runtime does not treat it as a list.
    if (&listType == &runtime::TypeOf<std::vector<bool>>()) {
        std::vector<bool> flags;
        for (const runtime::Value& element : elements) {
            flags.push_back(element.As<bool>());
        }
        return runtime::Value::Pack(std::move(flags));
    }
    return listType.MakeList(elements);
}

void SetFields(void* object, std::span<const FieldValue> values) {
    for (const auto& [field, value] : values) {
        field->Set(object, value);
    }
}

}  // namespace LightQz
