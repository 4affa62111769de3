#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>

#include "objects/registry/DisplayRef.h"

namespace runtime {
class Node;
}

namespace LightQz {

class ObjectCutSceneData;

/// One role of a cut, with the display object and the node that currently stand for it.
class CutSceneRoleInfo {
public:
    /// Who asks for a placeholder.
    enum class FakeType { Player = 1, Preview = 2 };

    explicit CutSceneRoleInfo(const ObjectCutSceneData& roleData) : mRoleData(&roleData) {}

    int32_t RoleEditID() const;
    int32_t DisplayID() const;
    const ObjectCutSceneData& RoleData() const { return *mRoleData; }
    /// 0 while the role is not bound.
    uint32_t RoleHandle() const { return mDisplayObject.Handle(); }
    DisplayObjectQz* RoleDisplayObj() const { return mDisplayObject.Get(); }
    /// The body of the display object, or the placeholder while that loads.
    runtime::Node* sceneNode() const;

    void Clear();
    void SetDisplayObject(DisplayObjectQz& displayObj);
    /// Creates a placeholder, which the caller must destroy. The player binds the role to `disObj`, and the preview to
    /// the display with the handle `allocedHandle`.
    runtime::Node* SetFakeSceneNode(const std::string& displayName, DisplayObjectQz* disObj, uint32_t allocedHandle,
                                    FakeType setType);

private:
    const ObjectCutSceneData* mRoleData;
    DisplayRef mDisplayObject;
    runtime::Ref<runtime::Node> mSceneNode;
};

/// The roles of one cut or preview by their edit ids. Object items bind their roles; element items and rotation keys
/// look them up. Looking up an unknown id logs an error and gives null or 0.
class CutSceneRoleManager {
public:
    CutSceneRoleInfo* GerRoleInfo(int32_t editID);
    int32_t GetRoleDisplayID(int32_t editID);
    runtime::Node* GetRoleSceneNode(int32_t editID);
    uint32_t GetRoleHandle(int32_t editID);
    DisplayObjectQz* GetRoleDisplayObject(int32_t editID);
    /// Logs a warning for an unknown id.
    bool CheckRoleEditID(int32_t editID) const;

    /// Replaces a role with the same id.
    void AddRole(const ObjectCutSceneData& roleData);
    void Clear();

    /// The role that the main player plays, or 0.
    int32_t MVPRoleIdx() const { return mMVPRoleIdx; }
    bool IsMVP(int32_t roleIdx) const { return roleIdx == mMVPRoleIdx; }
    /// An id below 1 means no role. Returns false for an unknown id.
    bool BindRoleAsMVP(int32_t roleIdx);

    runtime::Node* SetFakeSceneNode(int32_t editID, uint32_t disHandle, const std::string& displayName,
                                    CutSceneRoleInfo::FakeType setType, DisplayObjectQz* disObj);
    /// Binds the role to a loaded display object. A role that is still bound logs an error and keeps its binding.
    void SetRoleInfo(int32_t editID, DisplayObjectQz& displayObj);
    /// Unbinds the role. It destroys neither the node nor the display object.
    void DestroyRole(int32_t editID);

private:
    std::unordered_map<int32_t, CutSceneRoleInfo> mCutSceneRoleInfo;
    int32_t mMVPRoleIdx = 0;
};

}  // namespace LightQz
