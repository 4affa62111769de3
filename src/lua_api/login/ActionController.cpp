/*
 * Runs the login scene's two views, one to choose a role and one to create a role, and the
 * animations of the creation view. Wake indexes the roles by key, registers with
 * OriginSceneManager and shows a view that is already requested. Select sends the previous role
 * back first; BackStateExit then brings the new one forward, so the two movements follow each
 * other. `currState`, `CurrentAnimatorKey` and `_canChangeAction` carry this sequence from call to
 * call, and ChangeRoot resets them when the creation view opens.
 */
#include "lua_api/login/ActionController.h"

#include <utility>

#include "kernel/config/GlobalConfig.h"
#include "lua_api/login/OriginSceneManager.h"
#include "objects/registry/ObjectSingleton.h"
#include "render/post/image/Bloom.h"
#include "runtime/core/Log.h"
#include "runtime/core/Required.h"
#include "runtime/graphics/Renderer.h"

namespace OriginLoad {

static const runtime::Described<ActionController> describedActionController;

namespace {

// Select reads this as "no previous role", so no role may use -1 as its key.
constexpr int32_t kNoRole = -1;
constexpr std::string_view kPlayState = "playState";
/// The heights of the ground on which the shadows of the two views lie.
constexpr float kCreationGround = 0.64f, kChoiceGround = 0.06f;

// A role without a child named "effect" is left as it is.
void ShowRoleEffect(const runtime::Animator& animator, bool shown) {
    if (runtime::Node* effect = animator.GetNode().Child("effect")) {
        effect->SetActive(shown);
    }
}

}  // namespace

static const runtime::Described<OriginSceneActionVO> describedOriginSceneActionVO;

void OriginSceneActionVO::Describe(runtime::TypeInfo<OriginSceneActionVO>& type) {
    type.Name("OriginLoad.OriginSceneActionVO")
        .Field("key", &OriginSceneActionVO::key)
        .Field("animator", &OriginSceneActionVO::animator)
        .Field("cameraAttackAnim", &OriginSceneActionVO::cameraAttackAnim)
        .Field("cameraBackAnim", &OriginSceneActionVO::cameraBackAnim);
}

void ActionController::Describe(runtime::TypeInfo<ActionController>& type) {
    type.Name("OriginLoad.ActionController")
        .Base<runtime::Behaviour>()
        .Field("actionVOList", &ActionController::actionVOList)
        .Field("_cameraCratePlayer", &ActionController::_cameraCratePlayer)
        .Field("createPlayerGo", &ActionController::createPlayerGo)
        .Field("chosePlayerGo", &ActionController::chosePlayerGo)
        .Field("CurrentAnimatorKey", &ActionController::CurrentAnimatorKey)
        .Field("LightGo", &ActionController::LightGo)
        .Field("selectRoleCamera", &ActionController::selectRoleCamera)
        .Field("createRoleCamera", &ActionController::createRoleCamera);
}

void ActionController::Wake() {
    // The level has to be known before ChangeRoot runs below, because SetOpenShadow reads it.
    _deviceLevel = LightQz::GlobalConfig::GetDeviceLevel();
    runtime::Log::Information("deviceLevel = " + std::to_string(_deviceLevel));
    if (_deviceLevel < 1) {
        LowerQuality();
    }
    for (const OriginSceneActionVO& action : actionVOList) {
        // `emplace` does not overwrite, so a second role with the same key stops Wake here, before
        // the controller is registered.
        if (!animatorDic.emplace(action.key, action).second) {
            throw runtime::ArgumentError("Two roles of the login scene have the key " + std::to_string(action.key));
        }
    }
    _canChangeAction = true;
    resetAllState();

    OriginSceneManager& manager = OriginSceneManager::GetIns();
    manager.SetActionController(this);
    // A value other than 0 is a view that is still to be shown. ChangeRoot sets it back to 0, so
    // it is not applied twice.
    if (manager.needChangeRootType != 0) {
        ChangeRoot(manager.needChangeRootType);
    }
}

// Used for device levels below 1. It turns off the bloom of the creation camera and the shadows of
// the light, and skips whichever of them the scene lacks.
void ActionController::LowerQuality() {
    if (const runtime::Node* node = runtime::Node::Find("create_player/pre_camera_wd003/Camera/Camera")) {
        createRoleCamera = node->Get<runtime::Camera>();
        if (auto* bloom = node->Get<LightQz::Bloom>()) {
            bloom->SetEnabled(false);
        }
    }
    if (LightGo) {
        LightGo->castsShadows = false;
    }
}

void ActionController::resetAllState() const {
    for (const OriginSceneActionVO& action : actionVOList) {
        if (action.animator) {
            ShowRoleEffect(*action.animator, false);
            action.animator->Rebind();  // The parameter alone leaves a role that has stepped forward where it is.
            action.animator->SetInt(kPlayState, 0);
        }
    }
}

void ActionController::ChangeRoot(int32_t type) {
    currRootType = type;
    // The light's right axis serves as the shadow direction, and without a light the shadow falls
    // straight down. The ground height becomes the fourth component, so the creation view without
    // a light gets (0, -1, 0, 0.64).
    const runtime::Vec3 light = LightGo ? LightGo->Transform().Right() : runtime::Vec3{0, -1, 0};
    runtime::Log::Information("Key ChangeRoot:" + std::to_string(type));
    // Both views are hidden first, so a type that matches neither branch leaves both hidden.
    createPlayerGo->SetActive(false);
    chosePlayerGo->SetActive(false);
    if (type == OriginSceneConst::ChoseRole) {
        runtime::Required(LightQz::ObjectSingleton::Inst)
            .ApplyShadowSetting({light.x, light.y, light.z, kChoiceGround}, true);
        chosePlayerGo->SetActive(true);
    } else if (type == OriginSceneConst::CreateRole) {
        ShowCreationView({light.x, light.y, light.z, kCreationGround});
        resetAllState();
        CurrentAnimatorKey = kNoRole;
        _canChangeAction = true;
        // A BackStateExit that still arrives from an earlier selection now finds no back state and
        // does nothing.
        currState = -1;
        PlayCameraAnim("showappear");
    }
    OriginSceneManager::GetIns().needChangeRootType = 0;
}

void ActionController::ShowCreationView(runtime::Vec4 shadow) {
    createPlayerGo->SetActive(true);
    // The index and the flag are checked in each round, so the loop also ends properly if Destory
    // empties the list meanwhile.
    for (std::size_t i = 0; !isDestory && i < actionVOList.size(); ++i) {
        if (const runtime::Animator* animator = actionVOList[i].animator.Get()) {
            for (runtime::Renderer* renderer : animator->GetNode().GetAllBelow<runtime::Renderer>()) {
                SetOpenShadow(renderer->OwnMaterial(), shadow);
            }
            animator->GetNode().SetActive(true);
        }
    }
}

void ActionController::SetOpenShadow(runtime::Material* material, runtime::Vec4 direction) const {
    // A negative index means that the material has no such pass, and the material then stays
    // unchanged.
    if (material != nullptr && material->FindPass("SHADOW") >= 0) {
        material->Values().SetVector(runtime::Shader::Id("_SDirection"), direction);
        // Level 0 turns this pass off, and level 1 or higher turns it on.
        material->SetPassEnabled("Vertex", _deviceLevel > 0);
    }
}

// Example: with role 2 in front and changes allowed, Select(3) stores 3 as the current key and
// sends role 2 back. BackStateExit later calls ChangeToAttackState(3). With no role in front, role
// 3 steps forward at once.
void ActionController::Select(int32_t key) {
    if (!_canChangeAction || key == CurrentAnimatorKey) {
        // A refused or repeated choice still reports its end to the manager, but changes no state.
        OriginSceneManager::GetIns().StateExit();
        return;
    }
    // Blocks further choices while the roles move. Opening the creation view allows them again.
    _canChangeAction = false;
    // The new key is stored before the old role has gone back, because BackStateExit reads it from
    // here.
    const int32_t previousKey = std::exchange(CurrentAnimatorKey, key);
    const auto previous = previousKey != kNoRole ? animatorDic.find(previousKey) : animatorDic.end();
    if (previous == animatorDic.end()) {
        ChangeToAttackState(key);
        return;
    }
    currState = OriginSceneConst::PlayStateBack;
    SetIntState(previous->second.animator.Get(), currState, kPlayState);
    PlayCameraAnim(previous->second.cameraBackAnim);
}

void ActionController::ChangeToAttackState(int32_t key) {
    currState = OriginSceneConst::PlayStateAttack;
    const auto action = animatorDic.find(key);
    if (action == animatorDic.end()) {
        // An unknown key starts no animation, so the end is reported at once.
        OriginSceneManager::GetIns().StateExit();
        return;
    }
    SetIntState(action->second.animator.Get(), currState, kPlayState);
    PlayCameraAnim(action->second.cameraAttackAnim);
}

void ActionController::BackStateExit() {
    // Calls in any other state are ignored, so the new role is started once for each way back.
    if (currState == OriginSceneConst::PlayStateBack) {
        ChangeToAttackState(CurrentAnimatorKey);
    }
}

void ActionController::SetIntState(runtime::Animator* animator, int32_t state, std::string_view parameter) {
    if (animator == nullptr) {
        return;
    }
    animator->SetInt(parameter, state);
    // The effect shows while a role steps forward and is hidden on its way back. Other states do
    // not touch it.
    if (state == OriginSceneConst::PlayStateAttack || state == OriginSceneConst::PlayStateBack) {
        ShowRoleEffect(*animator, state == OriginSceneConst::PlayStateAttack);
    }
}

void ActionController::PlayCameraAnim(std::string_view name) const {
    // Without a camera animator the roles still move, and just the camera part is skipped.
    if (_cameraCratePlayer) {
        _cameraCratePlayer->StopPlayback();
        _cameraCratePlayer->Play(name, 0, 0.0f);
    }
}

void ActionController::Destory() {
    // Set before anything is destroyed, so that ShowCreationView stops handling roles.
    isDestory = true;
    // The list is emptied before the first animator is destroyed, so nothing can reach a destroyed
    // role through it. The loop runs over the old contents.
    for (const OriginSceneActionVO& action : std::exchange(actionVOList, {})) {
        runtime::Destroy(action.animator.Get());
    }
    animatorDic.clear();
    // The member is already null when the camera animator is destroyed, so a later PlayCameraAnim
    // does nothing.
    runtime::Destroy(std::exchange(_cameraCratePlayer, nullptr).Get());
}

}  // namespace OriginLoad
