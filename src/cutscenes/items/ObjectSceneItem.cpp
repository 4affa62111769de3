#include "cutscenes/items/ObjectSceneItem.h"

#include "cutscenes/CutSceneDisplays.h"
#include "cutscenes/data/CutSceneData.h"
#include "cutscenes/keys/DisplayKeyCallBacks.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/engine/SceneNodeHelper.h"
#include "objects/registry/ObjectSingleton.h"
#include "runtime/animation/ClipPlayer.h"

namespace LightQz {

using runtime::Bind;

void ObjectSceneItem::Init() {
    mbNeedInterpolateAfterLastKey = true;
    CutSceneItem::Init();
}

bool ObjectSceneItem::UpdateItem(float time) {
    if (mDisplayObject.WasSet() && displayObj() == nullptr) {  // The game has deleted it, for example with its map.
        Destroy();
    }
    return CutSceneItem::UpdateItem(time);
}

void ObjectSceneItem::Start(float time) {
    CutSceneItem::Start(time);
    if (BorrowsMVP()) {
        DynamicBindMVP();
        return;
    }
    if (Data().IsMVP()) {
        CopyMVP();
    } else {
        mDisplayObject = CutSceneDisplays::CreateRole(Data().DisplayID(), WorldType(),
                                                      Bind<&ObjectSceneItem::OnDisplayLoaded>(this));
    }
    CreatePlaceholder();
}

void ObjectSceneItem::DynamicBindMVP() {
    const uint32_t handle = ObjectSingleton::Inst->GetMVPObject();
    if (handle == 0) {
        LDebug::Error("ObjectSceneItem.DynamicBindMVP ObjectSingleton.Inst.GetMVPObject = 0!");
        return;
    }
    mDisplayObject = ObjectSingleton::Inst->GetDisplayObject(handle);
    if (!mDisplayObject) {
        LDebug::Error("ObjectSceneItem.DynamicBindMVP mDisplayObject = null!  mDisplayId = " +
                      std::to_string(Data().DisplayID()));
        return;
    }
    CreatePlaceholder();
    if (mDisplayObject->IsInited()) {
        OnResLoaded(*displayObj());
    } else {
        mDisplayObject->AddCreatedCallBack(Bind<&ObjectSceneItem::OnDisplayLoaded>(this));
    }
}

void ObjectSceneItem::CopyMVP() {
    ObjectSingleton& registry = *ObjectSingleton::Inst;
    mCopiedMVP = registry.GetDisplayObject(registry.GetMVPObject());
    mDisplayObject = registry.GetDisplayObject(registry.CloneCutSceneObject(
        registry.GetMVPObject(), mCut->IsTrueWold(), Bind<&ObjectSceneItem::OnDisplayLoaded>(this)));
    if (!mDisplayObject) {
        LDebug::Error("信息复制错误");
    }
}

void ObjectSceneItem::CreatePlaceholder() {
    if (RoleEditID() != 0) {
        mPlaceholder = RoleManager().SetFakeSceneNode(RoleEditID(), 0, Data().DisplayName(),
                                                      CutSceneRoleInfo::FakeType::Player, mDisplayObject.Get());
    }
    if (!mPlaceholder) {  // Other items cannot refer to an object without a role, but it is shown.
        mPlaceholder = runtime::Node::Create("_Fake " + Data().DisplayName());
    }
    mPlaceholder->Transform().SetPosition(Data().GetInitialPos());
    if (GetCurKeyByType(eCutSceneKeyType::eRotation) != nullptr && curDirType() == eCutSceneDirectionType::eEulerKey) {
        mPlaceholder->Transform().SetRotation(Data().GetInitialRot());
    }
}

void ObjectSceneItem::OnDisplayLoaded(DisplayObjectQz& display, int32_t /*useID*/, const runtime::Value& /*userData*/) {
    display.RemoveCreatedCallBack(Bind<&ObjectSceneItem::OnDisplayLoaded>(this));
    if (Data().IsMVP() && Data().IsUseClone()) {
        OnCopyLoaded(display);
    } else {
        OnResLoaded(display);
    }
}

void ObjectSceneItem::OnCopyLoaded(DisplayObjectQz& copy) {
    const DisplayObjectQz* source = mCopiedMVP.Get();
    if (source != nullptr) {
        copy.CopyChangePart(*source);
    }
    if (!mCut->IsTrueWold() && copy.GetNode() != nullptr) {
        SceneNodeHelper::SetActiveNodesToLayer(*copy.GetNode(), eCullLayerDefine::eCL_CutSceneWorld);
        copy.SetworldType(eWorldType::eCutSceneWorld);
    }
    OnResLoaded(copy);
    if (source != nullptr) {
        copy.CopyAttachFeature(*source, mCut->IsTrueWold());
        copy.CopyAttachFeatureByInfo(*source);
    }
}

void ObjectSceneItem::OnResLoaded(DisplayObjectQz& display) {
    runtime::Node* body = display.GetNode();
    if (body == nullptr) {
        return;
    }
    if (BorrowsMVP()) {
        mDynBindOriginInfo.emplace().RecordOriginInfo(&display, WorldType());
    }
    NodePose::Of(mPlaceholder.Get()).ApplyTo(body);
    runtime::Destroy(mPlaceholder.Get());
    if (RoleEditID() != 0) {
        RoleManager().DestroyRole(RoleEditID());
        RoleManager().SetRoleInfo(RoleEditID(), display);
    }
    display.SetVisible(true);
    display.SetUseAnimationEventTree(false, 0);
    display.EnablePhysicsFeature(false);
    if (auto* animation = static_cast<AnimKeyCallBack*>(GetKeyCallBack(eCutSceneKeyType::eAnim))) {
        animation->OnItemResLoaded(GetCurKeyByType(eCutSceneKeyType::eAnim));
    }
    if (auto* player = body->Get<runtime::ClipPlayer>()) {
        player->cullingType = runtime::ClipPlayer::CullingType::AlwaysAnimate;
    }
}

void ObjectSceneItem::Destroy() {
    CutSceneItem::Destroy();
    if (!mPlaceholder.WasSet()) {  // It was never on stage, so the role may be bound by another item.
        return;
    }
    RoleManager().DestroyRole(RoleEditID());
    runtime::Destroy(mPlaceholder.Get());
    mPlaceholder = nullptr;
    if (DisplayObjectQz* display = displayObj()) {
        display->RemoveCreatedCallBack(Bind<&ObjectSceneItem::OnDisplayLoaded>(this));
        if (!BorrowsMVP()) {
            display->DetachAllDis();
            ObjectSingleton::Inst->DeleteDisplayObject(display->GetDisplayHandle());
        } else if (mDynBindOriginInfo) {
            mDynBindOriginInfo->ResetOriginInfo(display);
            if (auto* equipment = static_cast<EquipKeyCallBack*>(GetKeyCallBack(eCutSceneKeyType::eEquip))) {
                equipment->Undo();
            }
        }
    }
    mDisplayObject = nullptr;
}

runtime::Node* ObjectSceneItem::ItemSceneNode() const {
    return mPlaceholder || displayObj() == nullptr ? mPlaceholder.Get() : mDisplayObject->GetNode();
}

}  // namespace LightQz
