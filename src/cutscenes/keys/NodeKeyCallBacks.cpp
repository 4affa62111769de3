#include "cutscenes/keys/NodeKeyCallBacks.h"

#include <utility>

#include "cutscenes/CutSceneCameras.h"
#include "cutscenes/data/CutSceneLog.h"
#include "cutscenes/data/CutSceneRoleManager.h"
#include "cutscenes/items/ObjectSceneItem.h"
#include "cutscenes/player/CutScenes.h"
#include "cutscenes/player/CutScenesSingleton.h"
#include "render/camera/RenderSingleton.h"

namespace LightQz {

using runtime::Vec3;

bool AimingKeyCallBack::IsShaking() const {
    return _camWorld != nullptr && _camWorld->IsInCameraShake();
}

Vec3 AimingKeyCallBack::ShakeOffset() const {
    return IsShaking() ? RenderSingleton::Inst->GetCameraEffectPosOffset() : Vec3{};
}

void AimingKeyCallBack::SetRotation(Vec3 euler) {
    runtime::Transform& node = Target();
    node.SetRotation(runtime::FromEuler(euler));
    if (IsShaking()) {
        LookAt(node.Position() + node.Forward() * CutSceneCameras::kLookDistance);
    }
}

void AimingKeyCallBack::LookAt(Vec3 point) {
    if (IsShaking()) {
        CutScenesSingleton::Inst->isShake = true;
    }
    Target().LookAt(point + ShakeOffset());
}

void PosKeyCallBack::KeyEnter(const CutSceneKeyBase& key) {
    _PosCurKey = &static_cast<const CutScenePositionKey&>(key);
    const auto count = static_cast<int32_t>(_PosCurKey->mData.size());
    if (count == 0) {
        return;
    }
    if (key.Next() == nullptr) {
        mCount = 1;
        Target().SetPosition(_PosCurKey->mData[0]);
    } else if (count <= CutScenePositionKey::MaxPoint) {
        mCount = count;
    }
}

void PosKeyCallBack::Interpolate(float time, float /*coe*/) {
    if (mCount == 0 || _PosCurKey->mData.empty()) {
        return;
    }
    const auto point = _PosCurKey->Evaluate(mCount, _PosCurKey->CalculateInterpolateCoe(time));
    Target().SetPosition(point.position);
    if (mItem.UseTangent()) {
        mTangent = _PosCurKey->Next() != nullptr ? point.tangent : mTangent;
        LookAtTangentDir();
    }
}

void PosKeyCallBack::LookAtTangentDir() {
    if (mItem.curDirType() == eCutSceneDirectionType::eLevelTangent) {
        mTangent.y = 0;
    }
    if (Normalize(mTangent) == Vec3{}) {  // A node that stands still keeps its direction. The shake item shakes it.
        return;
    }
    Target().LookAt(Target().Position() + mTangent * CutSceneCameras::kLookDistance + ShakeOffset());
}

void RotKeyCallBack::KeyEnter(const CutSceneKeyBase& key) {
    _RotCurKey = &static_cast<const CutSceneRotateKey&>(key);
    mItem.SetcurDirType(_RotCurKey->DirType());
    if (key.Next() == nullptr) {
        Orient(0);
    }
}

void RotKeyCallBack::Interpolate(float /*time*/, float coe) {
    Orient(coe);
}

void RotKeyCallBack::Orient(float coe) {
    if (_RotCurKey->DirType() == eCutSceneDirectionType::eTargetObject) {
        LookAtRole(*_RotCurKey);
    } else if (_RotCurKey->DirType() == eCutSceneDirectionType::eEulerKey) {
        SetRotation(_RotCurKey->EulerAt(coe));
    }
}

void RotKeyCallBack::LookAtRole(const CutSceneRotateKey& key) {
    const CutSceneRoleInfo* role = mItem.RoleManager().GerRoleInfo(key.LookRoleID());
    if (role == nullptr) {
        return;
    }
    const ObjectCutSceneData& data = role->RoleData();
    const float time = mItem.Timeline().CurrentTime();
    if (const runtime::Node* node = role->sceneNode()) {
        mWatchingKey = &key;
        LookAt(node->Transform().Position() + key.mLookRoleOffset);
    } else if (time < data.EndTime() && mWatchingKey != &key) {  // Its item may start later in this update.
        LookAt(data.GetInitialPos() + key.mLookRoleOffset);
    } else if (std::exchange(mEndKey, &key) == &key) {
        return;
    } else if (time >= data.EndTime()) {
        LookAt(data.GetEntPos() + key.mLookRoleOffset);
    } else {
        const auto* object = dynamic_cast<const ObjectSceneItem*>(&mItem);
        LDebug::Error("RotKeyCallBack.LookAtRole Should NOT Happen! " +
                      (object != nullptr ? "curRoleID = " + std::to_string(object->RoleEditID()) + "," : "(Camera)") +
                      " LookRoleID = " + std::to_string(key.LookRoleID()) + " , displayName = " + data.DisplayName());
    }
}

void ScaleKeyCallBack::KeyEnter(const CutSceneKeyBase& key) {
    _ScaleCurKey = &static_cast<const CutSceneScaleKey&>(key);
    if (key.Next() == nullptr) {
        Target().SetLocalScale(_ScaleCurKey->mScale);
    }
}

void ScaleKeyCallBack::Interpolate(float /*time*/, float coe) {
    Target().SetLocalScale(_ScaleCurKey->ScaleAt(coe));
}

void ColorKeyCallBack::KeyEnter(const CutSceneKeyBase& key) {
    if (key.Next() == nullptr) {
        CutSceneWarning("ColorKeyCallBack.KeyEnter 暂不支持！");
    }
}

}  // namespace LightQz
