#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/animation/Animator.h"
#include "runtime/graphics/Camera.h"
#include "runtime/graphics/Light.h"

namespace OriginLoad {

struct OriginSceneConst {
    /// The two views.
    static constexpr int32_t CreateRole = 1, ChoseRole = 2;
    /// The values of the parameter "playState" that make a role step forward and back.
    static constexpr int32_t PlayStateAttack = 1, PlayStateBack = 2;
};

/// One role that can be selected in the creation view.
struct OriginSceneActionVO {
    int32_t key = 0;
    /// A child "effect" of its node is active while the role is selected.
    runtime::Ref<runtime::Animator> animator;
    /// The states that the camera plays when the role steps forward and back.
    std::string cameraAttackAnim, cameraBackAnim;

    static void Describe(runtime::TypeInfo<OriginSceneActionVO>& type);
};

/// Switches between the two views of the login scene and runs the selection of a role. The scene's authors place it,
/// and it registers with `OriginSceneManager` when it wakes.
///
/// A selection makes the previous role step back. Once that role leaves a state with `StandAct`, the new one steps
/// forward. Further selections are refused until the camera leaves a state with `CameraAttackAct`.
class ActionController final : public runtime::Behaviour {
public:
    /// Shows one of the views of `OriginSceneConst`. Any other number hides both.
    void ChangeRoot(int32_t type);
    /// A selection that changes nothing is reported as finished at once.
    void Select(int32_t key);
    void ChangeToAttackState(int32_t key);
    void BackStateExit();
    void AttackStateExit() { _canChangeAction = true; }
    bool GetCanChangeRole() const { return _canChangeAction; }
    void PlayCameraAnim(std::string_view name) const;
    static void SetIntState(runtime::Animator* animator, int32_t state, std::string_view parameter);
    /// `direction` holds the direction of the light and the height of the ground.
    void SetOpenShadow(runtime::Material* material, runtime::Vec4 direction) const;
    void resetAllState() const;
    /// Destroys the animators, so that their state behaviours report nothing while the scene is unloaded.
    void Destory();

    std::vector<OriginSceneActionVO> actionVOList;
    runtime::Ref<runtime::Animator> _cameraCratePlayer;  // It moves the camera of the creation view.
    runtime::Ref<runtime::Node> createPlayerGo, chosePlayerGo;
    runtime::Ref<runtime::Light> LightGo;  // Shadows fall along its right axis.
    runtime::Ref<runtime::Camera> selectRoleCamera, createRoleCamera;
    int32_t CurrentAnimatorKey = 0;  // -1 while no role is selected
    int32_t currRootType = -1;

    static void Describe(runtime::TypeInfo<ActionController>& type);

protected:
    /// Throws ArgumentError, without registering, if two roles have the same key.
    void Wake() override;

private:
    void LowerQuality();
    void ShowCreationView(runtime::Vec4 shadow);

    std::map<int32_t, OriginSceneActionVO> animatorDic;
    bool _canChangeAction = false;
    int32_t _deviceLevel = 2;
    bool isDestory = false;
    int32_t currState = -1;  // -1, or the play state that the selection has reached
};

}  // namespace OriginLoad
