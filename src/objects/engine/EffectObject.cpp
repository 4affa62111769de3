/*
 * Runs special effects: it restarts their animations on waking, pushes one playback speed into
 * their animated parts and limits how many of them show at once. The factory's update passes ready
 * objects through CheckROV, which switches their renderers, and an object that is refused also
 * misses its update. Speed and visibility both reach the parts through the records cached in the
 * option component.
 */
#include "objects/engine/EffectObject.h"

#include "components/option/SceneNodeOption.h"
#include "data/render/RenderObjectVisiableMask.h"
#include "kernel/config/GlobalConfig.h"
#include "runtime/animation/Animator.h"
#include "runtime/animation/ClipPlayer.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/particles/ParticleSystem.h"

namespace LightQz {
namespace {

template <class Visit>
void ForEachOptionRecord(SceneNodeOption& option, const Visit& visit) {
    if (option._op != nullptr) {
        option._op->WithSiblings(visit);
    }
    for (const auto& [name, record] : option._child) {
        record->WithSiblings(visit);
    }
}

}  // namespace

void EffectObject::SetDeepSleep(bool sleep) {
    // Revive sets eRevived only after this call, so eAsleep still tells a real waking from a call
    // on an object that was not parked.
    if (!sleep && m_nObjectState == eObjectState::eAsleep && m_voz) {
        m_voz->ResetAnimator();
        m_voz->ReplayCustom();
    }
    DynamicObject::SetDeepSleep(sleep);
}

void EffectObject::ApplyUpdateScale() {
    if (m_voz) {
        UpdateAnimatorSpeed(*m_voz, UpdateScale());
    }
}

// The speed replaces the old one and does not multiply it, so passing 0.5 twice still gives 0.5.
void EffectObject::UpdateAnimatorSpeed(SceneNodeOption& option, float speed) {
    option._fUpdateScale = speed;
    option.SetCombinedEffectSpeed(speed);
    ForEachOptionRecord(option, [speed](SCENENODEOPTIONS& record) {
        if (record._ani) {
            for (const auto& state : record._ani->States()) {
                state->speed = speed;
            }
        }
        if (record._ator) {
            record._ator->speed = speed;
        }
        if (record._particle) {
            record._particle->EditSettings().main.simulationSpeed = speed;
        }
    });
}

EffectObjectFactory::EffectObjectFactory() : ObjectFactory(eObjectType::eEffectObject, "effobj") {
    SetcacheMax(GlobalConfig::s_CacheEffect ? GlobalConfig::s_nEffectCacheMax : 0);
}

ObjectWrapper* EffectObjectFactory::CreateObject(Pooled<ObjectBaseInfo>& info, OnCreated notify, uint32_t handle) {
    return handle != 0 ? runtime::Make<EffectObject>(handle, std::move(info), std::move(notify)) : nullptr;
}

void EffectObjectFactory::UpdateObjects(double fTime, float fDTime) {
    ForEachObject([=](ObjectWrapper& object) {
        // An object that is not ready skips CheckROV, which needs m_voz, and so goes on loading
        // even if its group is full.
        if ((!object.IsInited() || CheckROV(object)) && object.NeedAutoUpdate()) {
            object.Update(fTime, fDTime);
        }
    });
}

bool EffectObjectFactory::CheckROV(ObjectWrapper& object) {
    const uint32_t mask = object.ROVMask();
    // An object without a mask, or one that is invisible or not a root, takes no place in a group.
    if (mask == 0 || !object.m_voz->visible() || !object.m_voz->IsRoot()) {
        return true;
    }
    const bool show = RenderObjectVisiableMask::TryShow(mask);
    if (object.m_voz->_CheckRenderer() && object.IsShowing() != show) {
        ForEachOptionRecord(*object.m_voz, [show](SCENENODEOPTIONS& record) {
            if (record._render) {
                record._render->SetEnabled(show);
            }
        });
    }
    return show;
}

}  // namespace LightQz
