/*
 * Finds or adds a component on a node by its type name. Both operations first resolve the name to
 * a registered component type and leave a name without one to the base class. Install makes the
 * single instance available through GF.
 */
#include "components/option/ComponentFunc.h"

#include "kernel/data/GF.h"
#include "runtime/core/Required.h"
#include "runtime/graphics/Renderer.h"

namespace LightQz {
namespace {

constexpr std::string_view kNativeAudioSourceKey = "LightQz.ObjectSystem.SoundSystem.LightQzAudioSourceNative";
constexpr std::string_view kMiddlewareAudioSourceKey = "LightQz.ObjectSystem.SoundSystem.LightQzAudioSourceMiddleware";

/// Stored data names two of the types differently from the registry.
const runtime::Type* ComponentTypeOfKey(std::string_view key) {
    const runtime::Type* spriteRenderer = &runtime::TypeOf<runtime::SpriteRenderer>();
    if (key == ".SpriteRenderer") {
        return spriteRenderer;
    }
    const runtime::Type* type = runtime::Types::Find(
        key == kNativeAudioSourceKey ? "LightQz.ObjectSystem.SoundSystem.LightQzAudioSource" : key);
    // The sprite renderer is accepted only under its short key above. Its registered name gives
    // null here, as does a type that is not a component, and so goes to the base class.
    return type != nullptr && type != spriteRenderer && type->Is(runtime::TypeOf<runtime::Component>()) ? type
                                                                                                        : nullptr;
}

}  // namespace

void ComponentFunc::Install() {
    // The instance lives until the program ends, so the stored pointer stays valid, and a repeated
    // call stores the same one.
    static ComponentFunc instance;
    GF::s_ComFunc = &instance;
}

runtime::Component* ComponentFunc::FastGetComponent(runtime::Node* node, const std::string& typeName) {
    const runtime::Type* type = ComponentTypeOfKey(typeName);
    return type != nullptr ? runtime::Required(node).Get(*type) : IComponentFunc::FastGetComponent(node, typeName);
}

runtime::Component* ComponentFunc::FastAddComponent(runtime::Node* node, const std::string& typeName) {
    const runtime::Type* type = ComponentTypeOfKey(typeName);
    if (type == nullptr) {
        return IComponentFunc::FastAddComponent(node, typeName);
    }
    // For these two keys the component is only looked up, not added. The test uses the stored key,
    // so the audio source's registered name still takes the adding path.
    const bool isAudioSource = typeName == kNativeAudioSourceKey || typeName == kMiddlewareAudioSourceKey;
    return isAudioSource ? runtime::Required(node).Get(*type) : TryAdd(runtime::Required(node), *type);
}

// Turns a rejected type into null; other exceptions reach the caller.
runtime::Component* ComponentFunc::TryAdd(runtime::Node& node, const runtime::Type& type) {
    try {
        return node.Add(type);
    } catch (const runtime::ArgumentError&) {
        return nullptr;
    }
}

}  // namespace LightQz
