/*
 * Turns events of the animation and of the scene into calls that change state elsewhere. The
 * behaviours on animator states tell `OriginSceneManager` when a state begins or ends, whichever
 * animator it was, and keep nothing themselves. Leaving a step forward runs the Lua callback and
 * then unlocks the next selection, while leaving a step back goes to the controller alone.
 */
#include "lua_api/login/LoginBehaviours.h"

#include "lua_api/login/OriginSceneManager.h"

namespace OriginLoad {

static const runtime::Described<CameraAttackAct> describedCameraAttackAct;
static const runtime::Described<StandAct> describedStandAct;
static const runtime::Described<LoginShadowCloser> describedLoginShadowCloser;
static const runtime::Described<OriginCameraAdapt> describedOriginCameraAdapt;

void CameraAttackAct::Describe(runtime::TypeInfo<CameraAttackAct>& type) {
    type.Name("OriginLoad.CameraAttackAct").Base<runtime::StateBehaviour>();
}

void CameraAttackAct::OnEnter(runtime::Animator& /*animator*/) {
    OriginSceneManager::GetIns().StateEnter();
}

void CameraAttackAct::OnExit(runtime::Animator& /*animator*/) {
    OriginSceneManager::GetIns().StateExit();
}

void StandAct::Describe(runtime::TypeInfo<StandAct>& type) {
    type.Name("OriginLoad.StandAct").Base<runtime::StateBehaviour>();
}

void StandAct::OnExit(runtime::Animator& /*animator*/) {
    OriginSceneManager::GetIns().BackStateExit();
}

void LoginShadowCloser::Describe(runtime::TypeInfo<LoginShadowCloser>& type) {
    type.Name("OriginLoad.LoginShadowCloser")
        .Base<runtime::Behaviour>()
        .Field("_toCloseShadow", &LoginShadowCloser::_toCloseShadow);
}

void LoginShadowCloser::OnEnable() {
    for (const runtime::Ref<runtime::Renderer>& renderer : _toCloseShadow) {
        // Entries without a renderer or material are skipped. The shared material itself is
        // changed, and nothing here turns the pass on again.
        if (runtime::Material* material = renderer ? renderer->SharedMaterial() : nullptr) {
            material->SetPassEnabled("SHADOW", false);
        }
    }
}

void OriginCameraAdapt::Describe(runtime::TypeInfo<OriginCameraAdapt>& type) {
    type.Name("OriginLoad.OriginCameraAdapt").Base<runtime::Behaviour>();
}

}  // namespace OriginLoad
