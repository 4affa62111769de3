/*
 * Keeps the roles of a cut in a map from edit id to CutSceneRoleInfo, and remembers which id the
 * main player takes. AddRole has to come first, because binding a display object or a placeholder
 * works on an existing entry. The getters go through GerRoleInfo, so an unknown id adds no entry.
 * A role holds a pointer to its data record, which therefore has to outlive the entry.
 */
#include "cutscenes/data/CutSceneRoleManager.h"

#include "cutscenes/data/CutSceneItemData.h"
#include "cutscenes/data/CutSceneLog.h"
#include "objects/display/DisplayObjectQz.h"
#include "runtime/scene/Node.h"

namespace LightQz {

using runtime::Node;

int32_t CutSceneRoleInfo::RoleEditID() const {
    return mRoleData->RoleEditID();
}

int32_t CutSceneRoleInfo::DisplayID() const {
    return mRoleData->DisplayID();
}

Node* CutSceneRoleInfo::sceneNode() const {
    return mSceneNode.Get();
}

void CutSceneRoleInfo::Clear() {
    mDisplayObject = nullptr;
    mSceneNode = nullptr;
}

void CutSceneRoleInfo::SetDisplayObject(DisplayObjectQz& displayObj) {
    mDisplayObject = &displayObj;
    mSceneNode = displayObj.GetNode();
}

// Both cases replace whatever the role was bound to, without the check that SetRoleInfo makes. For
// the name Hero, the player creates "_Fake Hero" and the preview "FakeHero".
Node* CutSceneRoleInfo::SetFakeSceneNode(const std::string& displayName, DisplayObjectQz* disObj,
                                         uint32_t allocedHandle, FakeType setType) {
    if (setType == FakeType::Player) {
        mSceneNode = Node::Create("_Fake " + displayName);
        mDisplayObject = disObj;
    } else {
        mSceneNode = Node::Create("Fake" + displayName);
        mDisplayObject = DisplayRef(allocedHandle);
    }
    return mSceneNode.Get();
}

CutSceneRoleInfo* CutSceneRoleManager::GerRoleInfo(int32_t editID) {
    const auto found = mCutSceneRoleInfo.find(editID);
    if (found == mCutSceneRoleInfo.end()) {
        LDebug::Error("CutSceneRoleManager.GerRoleInfo map 中不包含该 editID=" + std::to_string(editID));
        return nullptr;
    }
    return &found->second;
}

int32_t CutSceneRoleManager::GetRoleDisplayID(int32_t editID) {
    const CutSceneRoleInfo* role = GerRoleInfo(editID);
    return role != nullptr ? role->DisplayID() : 0;
}

Node* CutSceneRoleManager::GetRoleSceneNode(int32_t editID) {
    const CutSceneRoleInfo* role = GerRoleInfo(editID);
    return role != nullptr ? role->sceneNode() : nullptr;
}

uint32_t CutSceneRoleManager::GetRoleHandle(int32_t editID) {
    const CutSceneRoleInfo* role = GerRoleInfo(editID);
    return role != nullptr ? role->RoleHandle() : 0;
}

DisplayObjectQz* CutSceneRoleManager::GetRoleDisplayObject(int32_t editID) {
    const CutSceneRoleInfo* role = GerRoleInfo(editID);
    return role != nullptr ? role->RoleDisplayObj() : nullptr;
}

bool CutSceneRoleManager::CheckRoleEditID(int32_t editID) const {
    if (!mCutSceneRoleInfo.contains(editID)) {
        CutSceneWarning("CutSceneRoleManager.CheckRoleEditID 无效的角色EditID = " + std::to_string(editID));
        return false;
    }
    return true;
}

// Replacing an entry also drops its binding, since the new role starts with no display object and
// no node.
void CutSceneRoleManager::AddRole(const ObjectCutSceneData& roleData) {
    mCutSceneRoleInfo.insert_or_assign(roleData.RoleEditID(), CutSceneRoleInfo(roleData));
}

void CutSceneRoleManager::Clear() {
    mMVPRoleIdx = 0;
    mCutSceneRoleInfo.clear();
}

bool CutSceneRoleManager::BindRoleAsMVP(int32_t roleIdx) {
    // The id is checked before mMVPRoleIdx changes, so a failed call keeps the earlier choice. An
    // id of -3 skips the check and is stored as 0.
    if (roleIdx >= 1 && !CheckRoleEditID(roleIdx)) {
        LDebug::Error("CutSceneRoleManager.BindRoleAsMVP Invalid role Index = " + std::to_string(roleIdx));
        return false;
    }
    mMVPRoleIdx = roleIdx >= 1 ? roleIdx : 0;
    return true;
}

Node* CutSceneRoleManager::SetFakeSceneNode(int32_t editID, uint32_t disHandle, const std::string& displayName,
                                            CutSceneRoleInfo::FakeType setType, DisplayObjectQz* disObj) {
    CutSceneRoleInfo* role = GerRoleInfo(editID);
    return role != nullptr ? role->SetFakeSceneNode(displayName, disObj, disHandle, setType) : nullptr;
}

void CutSceneRoleManager::SetRoleInfo(int32_t editID, DisplayObjectQz& displayObj) {
    CutSceneRoleInfo* role = GerRoleInfo(editID);
    if (role == nullptr) {
        return;
    }
    // The test looks at the handle and not at the node, so a placeholder node with handle 0 does
    // not block the binding.
    if (role->RoleHandle() != 0) {
        LDebug::Error("CutSceneRoleManager.SetRoleInfo 该EditID 已经有角色了，是否重复添加？ EditID = " +
                      std::to_string(editID));
        return;
    }
    role->SetDisplayObject(displayObj);
}

// The entry stays in the map with its record, so the role can be bound again under the same id. An
// unknown id is ignored without a log.
void CutSceneRoleManager::DestroyRole(int32_t editID) {
    if (const auto found = mCutSceneRoleInfo.find(editID); found != mCutSceneRoleInfo.end()) {
        found->second.Clear();
    }
}

}  // namespace LightQz
