#pragma once

#include <memory>
#include <span>
#include <string>

#include "kernel/core/Singleton.h"
#include "kernel/data/WorldType.h"
#include "render/post/PostEffectType.h"
#include "runtime/core/OrderedMap.h"

namespace runtime {
class Texture;
}

namespace LightQz {

class PostEffect;
class PostEffectGroup;

/// The post-effect service. It keeps a group of effects for each world that has asked for one. An effect appears as an
/// image-effect component on the world's camera node, with the parameters of its row in the post-effect table.
class PostEffectSingleton : public Singleton {
public:
    PostEffectSingleton();
    ~PostEffectSingleton() override;
    static inline PostEffectSingleton* Inst = nullptr;

    /// Registers the table and installs the delegates of `EngineQualitySet` and `PostEffectProxy`.
    void InitSingleton() override;
    void UnInitSingleton() override;

    // These three create the world's group if necessary. Without a group, all other functions do nothing.
    /// Also binds the group to the world's current camera world.
    void AddGroup(eWorldType world);
    /// A skill passes `temporary` to both, so that its end leaves an effect that the game has also added.
    void AddPostEffect(eWorldType world, ePostEffectType type, bool temporary = false);
    /// A forbidden effect stays in its group but passes the image through.
    void SetAllowPostEffect(eWorldType world, ePostEffectType type, bool allow);

    void RemovePostEffect(eWorldType world, ePostEffectType type, bool temporary = false);
    void DeletePostEffect(eWorldType world, ePostEffectType type) { RemovePostEffect(world, type); }
    /// Leaves the components of the group's effects on the camera.
    void RemoveGroup(eWorldType world);
    PostEffect* GetPostEffect(eWorldType world, ePostEffectType type) const;

    // `name` is a field of the effect's component.
    void SetFloat(eWorldType world, ePostEffectType type, const std::string& name, float value);
    void SetTexture(eWorldType world, ePostEffectType type, int32_t passId, const std::string& name,
                    runtime::Texture* texture);
    void SetTextureByID(eWorldType world, ePostEffectType type, const std::string& name, int32_t resourceId);
    /// Only stores the constant; see `POSTEFFECTINFO`.
    void SetConst(eWorldType world, ePostEffectType type, int32_t passId, const std::string& name,
                  std::span<const float> data, bool bFrag);

private:
    PostEffectGroup* FindGroup(eWorldType world) const;
    PostEffectGroup& GetOrAddGroup(eWorldType world);
    void SetFloatProxy(int32_t world, int32_t type, const std::string& name, float value);
    void AllowInTrueWorld(int32_t type, bool allow);
    void RemoveDelegates();

    runtime::OrderedMap<eWorldType, std::unique_ptr<PostEffectGroup>> m_mapGroup;
};

}  // namespace LightQz
