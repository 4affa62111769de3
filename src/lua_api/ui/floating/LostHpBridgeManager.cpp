#include "lua_api/ui/floating/LostHpBridgeManager.h"

#include <string>
#include <vector>

#include "kernel/data/StringProxy.h"
#include "objects/overlays/floating/FloatStringEffectManager.h"
#include "runtime/core/Required.h"
#include "runtime/core/Text.h"
#include "runtime/lua/Module.h"
#include "script/callbacks/CallBackManager.h"
#include "script/calls/CsCallLuaMgr.h"
#include "ui/core/image/UIAtlas.h"
#include "ui/resources/UIObjectSingleton.h"

namespace ZUroz {

using LightQz::UIObjectSingleton;

// Loads the atlas of the damage numbers. When that has ended, the callback receives its own id. Returns false while a
// load is running.
static const runtime::lua::Module kLostHpModule =
    runtime::lua::Module("ZUroz.LostHpBridgeManager").Function("SetFlowEffect", &LostHpBridgeManager::SetFlowEffect);

LostHpBridgeManager& LostHpBridgeManager::Ins() {
    static auto& instance = *new runtime::Ref<LostHpBridgeManager>;
    if (!instance) {
        instance = runtime::Node::Create("LostHpBridgeManager")->Add<LostHpBridgeManager>();
    }
    return *instance;
}

bool LostHpBridgeManager::SetFlowEffect(luaBridge::CallbackId callId) {
    LostHpBridgeManager& self = Ins();
    const bool isLoading = self.m_state == State::Loading;
    if (isLoading && self.m_CallId.IsCurrent()) {
        return false;
    }
    if (self.m_state == State::Complete) {
        luaBridge::CallBackManager::CallOnLoadComplete(callId, {.value0 = {callId}});
        return true;
    }
    UIObjectSingleton::Require();
    self.m_CallId = callId;
    if (!isLoading) {
        self.m_state = State::Loading;
        self.Request();
    }
    return true;
}

void LostHpBridgeManager::Request() {
    runtime::Node* node = m_atlas.Get();
    if (node == nullptr) {
        const auto onLoaded = runtime::Bind<&LostHpBridgeManager::UILostHpLoadOver>(this);
        node = UIObjectSingleton::Require().CreateUIByName(textureStr, 0, {}, onLoaded, 1);
    }
    // The service does not call back for a template that was created before, or that no table names.
    if (node != nullptr || UIObjectSingleton::Require().GetUIResourece(textureStr) == nullptr) {
        UILostHpLoadOver(node, 0, {});
    }
}

void LostHpBridgeManager::Update() {
    if (m_state != State::Loading || UIObjectSingleton::Inst == nullptr) {
        return;
    }
    const std::shared_ptr<LightQz::Resource> resource = UIObjectSingleton::Inst->GetUIResourece(textureStr);
    if (resource == nullptr || resource->HasFailed()) {
        UILostHpLoadOver(nullptr, 0, {});
    } else if (resource->GetResState() == LightQz::eResourceState::eLoaded) {
        Request();  // `DestroyUIByName` has dropped the callback.
    }
}

void LostHpBridgeManager::UILostHpLoadOver(runtime::Object* instance, int32_t /*useId*/,
                                           const runtime::Value& /*userData*/) {
    if (m_state != State::Loading) {
        return;
    }
    m_state = State::NotRequested;
    m_atlas = dynamic_cast<runtime::Node*>(instance);
    if (m_atlas) {
        m_atlas->SetActive(false);
    }
    if (!m_CallId.IsCurrent()) {
        return;  // The scripts have been restarted, and the new ones have not asked yet.
    }
    // The event is delivered later, so it is queued first: numbering the sprites calls Lua, which may fail.
    luaBridge::CallBackManager::CallOnLoadComplete(m_CallId, {.value0 = {m_CallId}});
    if (m_atlas) {
        RegisterAtlas(*m_atlas);
        m_state = State::Complete;
    }
}

void LostHpBridgeManager::RegisterAtlas(runtime::Node& node) {
    auto* atlas = node.Get<LightQz::UIAtlas>();
    runtime::Material* material = atlas != nullptr ? atlas->spriteMaterial() : nullptr;
    const runtime::Texture* texture = material != nullptr ? material->MainTexture() : nullptr;
    if (texture == nullptr) {  // It is no atlas, or its image is missing or damaged.
        return;
    }
    const int32_t width = texture->Width(), height = texture->Height();
    const std::vector<LightQz::UISpriteData> sprites = atlas->spriteList();
    std::vector<LightQz::AtlasInfo> infos;
    for (const LightQz::UISpriteData& sprite : sprites) {
        if (const int32_t index = GlyphIndex(sprite.name); index != 0) {
            infos.emplace_back().SetInfo(index, sprite, width, height);
        }
    }
    runtime::Required(LightQz::FloatStringEffectManager::Inst)
        .SetUIAtlas(infos, material, LightQz::eCombineType::eCT_ImageTrans);
}

int32_t LostHpBridgeManager::GlyphIndex(std::string_view spriteName) {
    const std::vector<std::string> parts = runtime::text::Split(spriteName, "_");
    if (parts.size() != 3 && parts.size() != 4) {
        return 0;
    }
    int64_t index = int64_t{CsCallLuaMgr::GetFightResultKeyByType(parts[2])} * 100;
    if (parts.size() == 4) {
        const std::string& sign = parts[3];
        index += sign == "+" ? 10 : sign == "-" ? 11 : sign == "0" ? 12 : LightQz::StringProxy::String2Int(sign);
    }
    return static_cast<int32_t>(index);
}

}  // namespace ZUroz
