#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "kernel/data/WorldType.h"
#include "objects/animevent/ConcomitantEffectData.h"
#include "resources/core/ResourceUse.h"
#include "runtime/core/Object.h"

namespace LightQz {

class DynamicObject;
class EngineObject;

/// One running accompanying effect. An animation object gets it from `ConcomitantEffectManager` when an animation
/// starts, advances it in its late update, and ends it through the manager's `DeleteCCME`.
class ConcomitantEffect {
public:
    ConcomitantEffect(int32_t nCurAnim, std::shared_ptr<const ConcomitantEffectData> data,
                      std::shared_ptr<const ConDataExt> dataExt);
    ~ConcomitantEffect();
    ConcomitantEffect(const ConcomitantEffect&) = delete;
    ConcomitantEffect& operator=(const ConcomitantEffect&) = delete;

    /// Binds the owner, whose position, facing and world the effect uses.
    void SetDependObject(DynamicObject* skeobj);
    bool AnimationChange(int32_t name_new) const { return name_new != m_nCurAnim; }
    /// Returns whether the effect goes on. After `Destroy` it returns false.
    bool UpdateState(float fDTime);
    /// Stops the sound and the shake, and releases the effect object and the material.
    void Destroy();

    /// While it is set, every start of an animation ends all effects of the object.
    static inline bool m_bConEffectPlay = true;

private:
    void OnDependObjectDestroy(EngineObject& owner);
    void ReleaseOwner();
    void UpdateEffectObject();
    void CreateEffectObject();
    void DeleteEffectObject();
    void UpdateSound();
    void StopSound();
    void UpdateMaterial();
    void UpdateShake();
    void StopShake();

    std::shared_ptr<const ConcomitantEffectData> m_plusdata;
    std::shared_ptr<const ConDataExt> m_plusdataExt;
    float m_fCurTime = 0;
    runtime::Ref<DynamicObject> m_skeobj;
    int32_t m_nCurAnim;
    ResourceUse m_material;
    int32_t m_AudioHandle = 0;
    uint32_t m_EffHandle = 0;
    std::optional<eWorldType> m_shakingWorld;  // set while the shake runs
    uint32_t m_shakeNumber = 0;                // the world's `ShakeCount` for this shake
    bool m_bCreatedEffect = false;
    bool m_bCreatedAudio = false;
    bool m_bReplaceMaterial = false;  // The material has been requested.
    float m_fCloseEffectTime = 0;
    float m_fCloseAudioTime = 0;
    float m_fMaxTime = 0;
};

}  // namespace LightQz
