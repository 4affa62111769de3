/*
 * Routes calls for a world and an effect type to the group of that world. Calls that add an effect
 * or change a permission create the group if necessary; the other effect calls look it up and do
 * nothing if it is missing. Two global delegates let code that knows only integers set a float or
 * a permission. They are bound in `InitSingleton` and must be released before this object goes
 * away.
 */
#include "render/post/PostEffectSingleton.h"

#include "components/collision/world/PhysicsWorld.h"
#include "data/csv/CsvWrapperManager.h"
#include "kernel/config/EngineQualitySet.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/SingletonDeclare.h"
#include "render/camera/RenderSingleton.h"
#include "render/post/PostEffectCsv.h"
#include "render/post/PostEffectGroup.h"

namespace LightQz {

PostEffectSingleton::PostEffectSingleton()
    : Singleton(true, eSingletonInitDeclare::ePostEffectSingleton, eSingletonDeclare::ePostEffectSingleton) {}

PostEffectSingleton::~PostEffectSingleton() {
    // This covers the case that `UnInitSingleton` was not called. A delegate left behind would
    // point to a destroyed object.
    RemoveDelegates();
}

void PostEffectSingleton::InitSingleton() {
    // The table is registered only in mode 0, but the delegates are bound in every mode.
    if (GlobalConfig::s_EngineMode == 0) {
        CsvWrapperManager::Inst->AddCSVCreate<PostEffectCsv>(eAllCSV::ePostEffect);
    }
    PostEffectProxy::s_setPostEffect = runtime::Bind<&PostEffectSingleton::SetFloatProxy>(this);
    EngineQualitySet::SetAllowPostEffect = runtime::Bind<&PostEffectSingleton::AllowInTrueWorld>(this);
}

void PostEffectSingleton::UnInitSingleton() {
    RemoveDelegates();
    m_mapGroup.Clear();
}

void PostEffectSingleton::RemoveDelegates() {
    // Each delegate is cleared only if it still points to this object, so a binding that another
    // object has made since then survives. This also makes a second call harmless.
    if (PostEffectProxy::s_setPostEffect.Target() == this) {
        PostEffectProxy::s_setPostEffect = nullptr;
    }
    if (EngineQualitySet::SetAllowPostEffect.Target() == this) {
        EngineQualitySet::SetAllowPostEffect = nullptr;
    }
}

PostEffectGroup* PostEffectSingleton::FindGroup(eWorldType world) const {
    const std::unique_ptr<PostEffectGroup>* group = m_mapGroup.Find(world);
    return group != nullptr ? group->get() : nullptr;
}

PostEffectGroup& PostEffectSingleton::GetOrAddGroup(eWorldType world) {
    if (!m_mapGroup.Contains(world)) {
        // `AddGroup` fills the entry, so the lookup below cannot return null.
        AddGroup(world);
    }
    return *FindGroup(world);
}

void PostEffectSingleton::AddGroup(eWorldType world) {
    const std::shared_ptr<CameraWorld>& camera = RenderSingleton::Inst->GetCameraWorld(world);
    // The index operator makes an empty entry for a new world. For a known world the group is
    // kept, with its effects and forbidden types, and only its camera is replaced.
    std::unique_ptr<PostEffectGroup>& group = m_mapGroup[world];
    if (group == nullptr) {
        group = std::make_unique<PostEffectGroup>();
    }
    group->SetCameraWorld(camera);
}

void PostEffectSingleton::RemoveGroup(eWorldType world) {
    // The forbidden types go with the group, so a group created later for this world starts with
    // every type allowed.
    m_mapGroup.Remove(world);
}

void PostEffectSingleton::AddPostEffect(eWorldType world, ePostEffectType type, bool temporary) {
    GetOrAddGroup(world).AddPostEffect(type, temporary);
}

void PostEffectSingleton::SetAllowPostEffect(eWorldType world, ePostEffectType type, bool allow) {
    // The group is created even if it has no effects yet, so that the flag is remembered and
    // applies once the effect is added.
    GetOrAddGroup(world).SetPostEffectAllow(type, allow);
}

void PostEffectSingleton::AllowInTrueWorld(int32_t type, bool allow) {
    // The quality delegate names no world, so its permissions reach `eTrueWorld` alone.
    SetAllowPostEffect(eWorldType::eTrueWorld, static_cast<ePostEffectType>(type), allow);
}

void PostEffectSingleton::RemovePostEffect(eWorldType world, ePostEffectType type, bool temporary) {
    if (PostEffectGroup* group = FindGroup(world)) {
        group->RemovePostEffect(type, temporary);
    }
}

PostEffect* PostEffectSingleton::GetPostEffect(eWorldType world, ePostEffectType type) const {
    // The lookup has two stages, and null can mean either that the world has no group or that its
    // group lacks this effect.
    PostEffectGroup* group = FindGroup(world);
    return group != nullptr ? group->GetPostEffect(type) : nullptr;
}

void PostEffectSingleton::SetFloat(eWorldType world, ePostEffectType type, const std::string& name, float value) {
    if (PostEffect* effect = GetPostEffect(world, type)) {
        effect->SetFloat(name, value);
    }
}

void PostEffectSingleton::SetFloatProxy(int32_t world, int32_t type, const std::string& name, float value) {
    // Both integers are converted to their enums first, and the call then takes the same path as
    // `SetFloat`, so an effect that was not added is ignored.
    const eWorldType worldType = WorldType::IntToType(world);
    SetFloat(worldType, PostEffectType::GetPostEffectByUint(type), name, value);
}

// The pass number is not used, because the texture goes into a field of the component, found by
// name.
void PostEffectSingleton::SetTexture(eWorldType world, ePostEffectType type, int32_t /*passId*/,
                                     const std::string& name, runtime::Texture* texture) {
    if (PostEffect* effect = GetPostEffect(world, type)) {
        effect->SetTexture(name, texture);
    }
}

void PostEffectSingleton::SetTextureByID(eWorldType world, ePostEffectType type, const std::string& name,
                                         int32_t resourceId) {
    if (PostEffect* effect = GetPostEffect(world, type)) {
        // The effect requests the resource itself and fills the field when the load ends, unlike
        // `SetTexture`, which is given a finished texture.
        effect->SetCusTexture(name, resourceId);
    }
}

void PostEffectSingleton::SetConst(eWorldType world, ePostEffectType type, int32_t passId, const std::string& name,
                                   std::span<const float> data, bool bFrag) {
    if (PostEffectGroup* group = FindGroup(world)) {
        // The values go into the group's pass record and not into the component, so this call does
        // not change a field of the running effect.
        group->SetPostEffectConst(type, passId, name, data, bFrag);
    }
}

}  // namespace LightQz
