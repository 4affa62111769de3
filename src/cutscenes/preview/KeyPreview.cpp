/*
 * Computes an item's position, rotation and scale at a time from its keys and writes them to the
 * target node. The key in force is found by walking the track, and the progress within it, limited
 * to 0 to 1, selects the value. Rotation also needs positions, because a key may turn the item
 * along its path or towards another role. It samples these through the same function that moves
 * the item. No result is kept between calls.
 */
#include "cutscenes/preview/KeyPreview.h"

#include <algorithm>
#include <optional>

#include "cutscenes/CutSceneDisplays.h"
#include "cutscenes/data/CutSceneCameraKeys.h"
#include "cutscenes/data/CutSceneItemData.h"
#include "cutscenes/data/CutSceneRoleManager.h"
#include "objects/display/DisplayObjectQz.h"
#include "runtime/scene/Node.h"

namespace LightQz {
namespace {

using runtime::Vec3;
using PathPoint = CutScenePositionKey::PathPoint;

// Returns the last key at or before the time, or the first key if the time is earlier than all of
// them. With keys at 1 and 4, time 0 gives the key at 1 and time 4 the key at 4. An item without
// such keys gives null.
const CutSceneKeyBase* NearestKeyOf(const CutSceneItemBaseData& item, float time, eCutSceneKeyType type) {
    const CutSceneKeyBase* key = item.ContainKey(type) ? item.GetHeadKey(type) : nullptr;
    while (key != nullptr && key->Next() != nullptr && key->Next()->KeyTime() <= time) {
        key = key->Next();
    }
    return key;
}

float ProgressOf(const CutSceneKeyBase& key, float time) {
    return std::clamp(key.GetInterpolateCoe(time), 0.0f, 1.0f);
}

/// The item's position and direction of travel at the time, if it has a usable position key.
std::optional<PathPoint> SamplePath(const CutSceneItemBaseData& item, float time) {
    const auto* key = static_cast<const CutScenePositionKey*>(NearestKeyOf(item, time, eCutSceneKeyType::ePosition));
    if (key == nullptr || key->mData.empty()) {
        return std::nullopt;
    }
    const auto* cameraKey = dynamic_cast<const CutSceneCamPosKey*>(key);
    // A camera key followed by an animation clip blends from its first point to the place where
    // the clip begins, so that the camera meets the clip without a jump. The direction of travel
    // is the straight line between the two.
    if (const CutSceneCamAnimClipKey* clip = cameraKey != nullptr ? cameraKey->GetNextClip() : nullptr) {
        const Vec3 from = key->mData[0], to = clip->ClipBeginPos();
        return PathPoint{CutSceneBlend(key->mTransitionType, from, to, ProgressOf(*key, time)), to - from};
    }
    const auto count = std::min(static_cast<int32_t>(key->mData.size()), CutScenePositionKey::MaxPoint);
    PathPoint point = key->Evaluate(count, std::clamp(key->CalculateInterpolateCoe(time), 0.0f, 1.0f));
    // After the last key the item keeps the direction in which it arrived.
    const auto& keys = item.GetKeys(eCutSceneKeyType::ePosition);
    // The arrival direction is the tangent at the end of the previous key, evaluated at progress
    // 1. If that key has no points, the direction is zero.
    if (key->Next() == nullptr && keys.size() > 1) {
        const auto& previous = static_cast<const CutScenePositionKey&>(*keys[keys.size() - 2]);
        const auto previousCount = static_cast<int32_t>(previous.mData.size());
        point.tangent = previousCount > 0 ? previous.Evaluate(previousCount, 1).tangent : Vec3{};
    }
    return point;
}

}  // namespace

const CutSceneKeyBase* KeyPreview::NearestKey(float time, eCutSceneKeyType type) const {
    return NearestKeyOf(itemData, time, type);
}

const CutSceneKeyBase* KeyPreview::FindByKeyTime(float time, eCutSceneKeyType type) const {
    // `NearestKey` falls back to the first key when the time is before it. That case is turned
    // into null here.
    const CutSceneKeyBase* key = NearestKey(time, type);
    return key != nullptr && key->KeyTime() <= time ? key : nullptr;
}

runtime::Node* KeyPreview::InnerObject() const {
    return targetObj.Get();
}

void KeyPreview::SetInnerObject(runtime::Node* node) {
    targetObj = node;
}

void PosKeyPreview::MainpulateKey(float currentTime) {
    // Without a usable position key the node stays where it is.
    if (const std::optional<PathPoint> point = SamplePath(itemData, currentTime); point && InnerObject() != nullptr) {
        InnerObject()->Transform().SetPosition(point->position);
    }
}

void RotKeyPreview::MainpulateKey(float currentTime) {
    const auto* key = static_cast<const CutSceneRotateKey*>(NearestKey(currentTime, eCutSceneKeyType::eRotation));
    if (key == nullptr || InnerObject() == nullptr) {
        return;
    }
    runtime::Transform& node = InnerObject()->Transform();
    if (key->DirType() == eCutSceneDirectionType::eEulerKey) {
        const auto* cameraKey = dynamic_cast<const CutSceneCamRotKey*>(key);
        // As with positions, a camera key before an animation clip blends towards the angle at
        // which the clip begins.
        const CutSceneCamAnimClipKey* clip = cameraKey != nullptr ? cameraKey->GetNextClip() : nullptr;
        const float coe = ProgressOf(*key, currentTime);
        node.SetRotation(runtime::FromEuler(
            clip != nullptr ? CutSceneBlend(key->mTransitionType, key->mEuler, clip->ClipBeginAngle(), coe)
                            : key->EulerAt(coe)));
        return;
    }

    // Positions are taken from the keys, so that the result does not depend on the order of the updates.
    const PathPoint own = SamplePath(itemData, currentTime).value_or(PathPoint{node.Position(), {}});
    // The tangent is used as it is unless the key's type changes it below. An item without a
    // usable position key has a zero tangent and its node's position.
    Vec3 direction = own.tangent;
    if (key->DirType() == eCutSceneDirectionType::eLevelTangent) {
        direction.y = 0;
    } else if (key->DirType() == eCutSceneDirectionType::eTargetObject) {
        const CutSceneRoleInfo* role = roleManager != nullptr ? roleManager->GerRoleInfo(key->LookRoleID()) : nullptr;
        // A role that is not registered leaves the node's rotation unchanged.
        if (role == nullptr) {
            return;
        }
        const Vec3 target = SamplePath(role->RoleData(), currentTime).value_or(PathPoint{}).position;
        // The offset shifts the point that is looked at. From (1, 0, 0) to a role at (4, 0, 0)
        // with the offset (0, 2, 0), the direction is (3, 2, 0).
        direction = target + key->mLookRoleOffset - own.position;
    }
    // `LookAt` takes a point, so the direction is added to the node's actual position. The node
    // then turns the right way even if it is not at the sampled position yet.
    node.LookAt(node.Position() + direction);
}

void ScaleKeyPreview::MainpulateKey(float currentTime) {
    const auto* key = static_cast<const CutSceneScaleKey*>(NearestKey(currentTime, eCutSceneKeyType::eScale));
    if (key != nullptr && InnerObject() != nullptr) {
        // The limited progress holds the scale at the key's first or last value outside its span.
        InnerObject()->Transform().SetLocalScale(key->ScaleAt(ProgressOf(*key, currentTime)));
    }
}

}  // namespace LightQz
