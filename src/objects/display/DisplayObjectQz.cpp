#include "objects/display/DisplayObjectQz.h"

#include <algorithm>
#include <utility>

#include "data/csv/CsvWrapperManager.h"
#include "kernel/core/LDebug.h"
#include "objects/animevent/AfterImageFeature.h"
#include "objects/animevent/AnimationEventFeature.h"
#include "objects/display/attach/AttachFeature.h"
#include "objects/display/features/ColorfulFeature.h"
#include "objects/display/features/PhysicsFeature.h"
#include "objects/display/features/ShadowFeature.h"
#include "objects/display/features/VPFeature.h"
#include "objects/engine/AnimationObject.h"
#include "objects/equipment/EquipFeature.h"
#include "objects/registry/ObjectSingleton.h"
#include "objects/tables/DisplayConfigCsv.h"
#include "objects/tables/ObjectAnimationResidCsv.h"
#include "objects/tables/VirtualPointCsv.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Log.h"
#include "runtime/core/TypeInfo.h"
#include "runtime/scene/Node.h"

namespace LightQz {

namespace {

bool HasVirtualPoints(int32_t displayID) {
    const auto table = CsvWrapperManager::Inst->GetCsv<VirtualPointCsv>(eAllCSV::eVirtualPoint);
    const auto row = table != nullptr ? table->GetVirtualPoint(displayID) : nullptr;
    return row != nullptr && row->GetValidCount() > 0;
}

// The equipment and the on-demand effects are carried over to a new body. All other features are created anew.
bool OutlivesBody(eFeatureType type) {
    using enum eFeatureType;
    return type == eFT_EquitManager || type == eFT_Distortion || type == eFT_Outline || type == eFT_Gray ||
           type == eFT_XRay || type == eFT_RT;
}

}  // namespace

// Creation ----------------------------------------------------------------------------------------------------------

DisplayObjectQz::DisplayObjectQz(uint32_t handle, Pooled<ObjectBaseInfo> info, OnMoveEnd moveEnd,
                                 OnInitedDisplayObject initedNotify, OnDestroyDisplayObject destroyNotify)
    : m_bNeedWaitAnim(info->m_bNeedWaitAnim),
      m_world(info->m_worldType),
      m_uDisplayHandle(handle),
      m_DisplayID(info->m_uUserData),
      m_initialInfo(std::move(info)),
      m_userID(m_initialInfo->m_nUseID),
      m_userData(m_initialInfo->m_userData),
      m_onMoveEnd(std::move(moveEnd)),
      m_creatorNotify(std::move(destroyNotify)) {
    if (const auto* row = m_initialInfo->m_UserObject.If<std::shared_ptr<DISPLAYCONFIG>>()) {
        m_display = *row;
    }
    if (initedNotify) {
        m_onCreated.Add(std::move(initedNotify));
    }
    AddDestoryNotify(m_creatorNotify);
}

DisplayObjectQz::~DisplayObjectQz() = default;

void DisplayObjectQz::Init() {
    _ReCreateSelf(std::move(m_initialInfo));
    if (m_object) {
        _InitFeatures();
        SetNeedCollider(!m_object->HasParent());
    }
}

void DisplayObjectQz::_ReCreateSelf(Pooled<ObjectBaseInfo> info) {
    CreateBody(std::move(info));
    if (!m_object) {
        return;
    }
    m_object->SetHeightOffset(m_display->_fOffHeight);
    if (HasVirtualPoints(m_DisplayID)) {
        AddFeature<VPFeature>(eFeatureType::eFT_VP);
    }
    SetSize(m_display->_fSize);
    SetImportantDisplayObject(m_ImportantedObject);
    m_object->SetListener(runtime::Bind<&DisplayObjectQz::_OnMoveEnd>(this), {}, {});
    m_object->SetShowListener(runtime::Bind<&DisplayObjectQz::UpdateQuota>(this));
    m_object->SetVisible(false);  // The attach feature reveals the display once its conditions hold.
    AddFeature<ShadowFeature>(eFeatureType::eFT_Shadow);
    AddFeature<AfterImageFeature>(eFeatureType::eFT_AferImage);
    if (CheckNeedEquip()) {
        IniteEquip();
    }
}

void DisplayObjectQz::CreateBody(Pooled<ObjectBaseInfo> info) {
    if (m_display == nullptr) {
        LDebug::Error("错误的 display ID---" + std::to_string(m_DisplayID));
        return;
    }
    info->m_uResID = m_display->_uResID;
    info->m_visibleBoundMin = m_display->_vBoundMin;
    info->m_visibleBoundMax = m_display->_vBoundMax;
    info->m_physicBoundMin = m_display->_vPhysicBoundMin;
    info->m_physicBoundMax = m_display->_vPhysicBoundMax;
    info->m_uMatId = m_display->_uBodyMaterial;
    info->m_bUseAnimTree = m_display->_nAnimTree > 0;
    info->m_nAnimTree = m_display->_nAnimTree;
    info->m_bCastShadow = m_display->_bNeedShadow;
    info->m_bShield = false;  // That of another body does not apply to this one.

    ObjectSingleton& registry = *ObjectSingleton::Inst;
    m_uEntityHandle =
        registry._CreateBaseObject(runtime::Bind<&DisplayObjectQz::_OnObjectCreated>(this), std::move(info));
    m_object = registry.GetDynamicObject<DynamicObject>(m_uEntityHandle);
    m_bAnimatedBody = dynamic_cast<AnimationObject*>(m_object.Get()) != nullptr;
}

void DisplayObjectQz::AddCommonFeatures() {
    AddFeature<ColorfulFeature>(eFeatureType::eFT_Colorful);
    if (GetObjectBaseInfo()->m_bUseAnimTree) {
        AddFeature<AnimationEventFeature>(eFeatureType::eFT_AnimationEvent);
    }
    AddFeature<PhysicsFeature>(eFeatureType::eFT_Physics);
}

void DisplayObjectQz::_InitFeatures() {
    ForEachFeature([](Feature& feature) { feature.InitSelf(); });
}

void DisplayObjectQz::_OnObjectCreated(EngineObject& body, uint32_t /*userValue*/,
                                       const runtime::Value& /*userObject*/) {
    m_onCreated(*this, m_userID, m_userData);
    if (IsWillDestroy() || m_object.Get() != &body) {
        return;  // A callback has deleted or rebuilt the display.
    }
    ForEachFeature([](Feature& feature) { feature.OnDisplayBaseInited(); });
    ApplyLayer();
    if (headSceneLight) {
        headSceneLight->SetParent(GetNode(), runtime::Keep::Local);
        headSceneLight->SetActive(true);
    }
    m_objCreated = true;
}

void DisplayObjectQz::_OnMoveEnd(runtime::Vec3 position, int32_t useID, const runtime::Value& userData) {
    if (m_onMoveEnd) {
        m_onMoveEnd(position, useID, userData);
    }
}

bool DisplayObjectQz::ChangeDisplayID(int32_t displayID) {
    if (displayID == m_DisplayID) {
        return true;
    }
    std::shared_ptr<DISPLAYCONFIG> row = DisplayConfigCsv::FindDisplay(displayID);
    if (row == nullptr || !m_object || IsWillDestroy()) {
        return false;
    }
    m_DisplayID = displayID;
    m_object->SetVisible(false);
    ForEachFeature([displayID](Feature& feature) { feature.ResetFeatureBegin(displayID); });
    ReplaceBody(std::move(row));
    if (m_bIsMVP) {
        ObjectSingleton::Inst->SetMVPObjectByEngineObjectHandle(GetObjectHandle());
    }
    ForEachFeature([this](Feature& feature) { feature.ResetFeatureEnd(m_object.Get(), m_display); });
    return true;
}

void DisplayObjectQz::ReplaceBody(std::shared_ptr<DISPLAYCONFIG> row) {
    const AttachFeature* link = GetAttachFeature();
    if (const DisplayRef parent(link != nullptr ? link->ParentHandle() : 0); parent) {
        std::erase(parent->m_vRefObj, this);  // It could otherwise not take this display back.
        DetachFrom(parent.Handle());          // The record below then has the place in the world.
    }
    // A copy of the record lacks what the move-end callback and picking need.
    const ObjectBaseInfo& oldInfo = *GetObjectBaseInfo();
    Pooled<ObjectBaseInfo> info = oldInfo.CloneFromPool();
    info->m_userData = oldInfo.m_userData;
    info->m_ColliderParams = oldInfo.m_ColliderParams;
    info->m_uUserData = m_DisplayID;
    info->m_UserObject = runtime::Value::Pack(row);
    const bool needCollider = oldInfo.m_bNeedCollider;
    const PickResult pick = m_object->GetPickResult();

    for (std::size_t slot = 0; slot < m_arrFeatures.size(); ++slot) {
        if (const auto type = static_cast<eFeatureType>(slot); m_arrFeatures[slot] && !OutlivesBody(type)) {
            m_arrFeatures[slot]->WillDestroy();
            DestroyFeature(type);
        }
    }
    if (headSceneLight) {
        headSceneLight->SetActive(false);
        headSceneLight->SetParent(nullptr, runtime::Keep::Local);
    }
    m_dirty = m_dirty || GetEquipFeature() != nullptr;  // The body may still wear a suit.
    RetireBody();
    DeleteBody();

    m_display = std::move(row);
    _ReCreateSelf(std::move(info));
    if (m_object) {
        m_object->GetPickResult() = pick;
        m_object->SetCollider(needCollider);
        _InitFeatures();
    }
}

// The frame ---------------------------------------------------------------------------------------------------------

bool DisplayObjectQz::Update(double fTime, float fDTime) {
    if (IsWillDestroy() && !bDelayDestroy) {
        return true;
    }
    if (GetNode() == nullptr) {
        bDelayDestroy = false;
        if (m_object && m_object->HasLoadFailed() &&
            !ResourceSingleton::Inst->MayComeWithExtraPack(m_display->_uResID)) {
            m_dirty = true;  // The body is not parked for later displays of this model.
            m_object->UseEmptyNode();
        }
        return false;
    }
    if (bDelayDestroy) {
        EquipFeature& equipment = *GetEquipFeature();
        equipment.Update(fTime, fDTime);
        bDelayDestroy = !equipment.ChangeOver();
        return true;
    }
    m_condition.Update();
    for (std::size_t slot = 0; slot < m_arrFeatures.size(); ++slot) {
        if (Feature* feature = m_updatedFeatures[slot] ? m_arrFeatures[slot].Get() : nullptr) {
            feature->Update(fTime, fDTime);
        }
    }
    return true;
}

bool DisplayObjectQz::LateUpdate(double fTime, float fDTime) {
    if (IsWillDestroy()) {
        return true;
    }
    if (GetNode() == nullptr) {
        return false;
    }
    if (auto* points = FeatureAt<VPFeature>(eFeatureType::eFT_VP)) {
        points->LateUpdate(fTime, fDTime);
    }
    return true;
}

// Destruction -------------------------------------------------------------------------------------------------------

void DisplayObjectQz::WillDestroy() {
    if (IsWillDestroy()) {
        return;
    }
    m_life = Life::Deleted;
    if (m_bBindDisplay && m_display != nullptr) {
        runtime::Log::Error("被挂接的形象不能直接销毁，需要先detach再去销毁， 形象资源名= " + m_display->_sResName);
    }
    ForEachFeature([](Feature& feature) { feature.WillDestroy(); });
    if (!m_object) {
        return;
    }
    RetireBody();

    // A body that never became ready wears nothing, and its equipment would never finish a change.
    if (EquipFeature* equipment = GetEquipFeature(); equipment != nullptr && m_objCreated) {
        equipment->RemoveAllEquipment();
        bDelayDestroy = true;
    }
}

void DisplayObjectQz::Destroy() {
    if (std::exchange(m_life, Life::Destroyed) == Life::Destroyed) {
        LDebug::Error("display对象被重复删除");
        return;
    }
    if (m_object) {
        m_object->RemoveNotify();
    }
    // A callback may remove a later one, whose target may then be gone.
    for (std::size_t count = m_onDestoryed.size(); count > 0 && !m_onDestoryed.empty(); --count) {
        const OnDestroyDisplayObject callback = m_onDestoryed.front();
        m_onDestoryed.erase(m_onDestoryed.begin());
        callback(*this);
    }
    m_onDestoryed.clear();

    m_condition.Destroy();
    for (std::size_t slot = 0; slot < m_arrFeatures.size(); ++slot) {
        DestroyFeature(static_cast<eFeatureType>(slot));
    }
    if (AnimationObject* animation = GetAnimationObject()) {
        animation->ResetAnim();
    }
    runtime::Destroy(headSceneLight.Get());
    DeleteBody();
    LeakTracker::Destroy();
    runtime::Destroy(this);
}

void DisplayObjectQz::DestroyFeature(eFeatureType type) {
    if (Feature* feature = GetFeature(type)) {
        feature->Destroy();
    }
    m_arrFeatures[static_cast<std::size_t>(type)] = nullptr;
}

void DisplayObjectQz::RetireBody() {
    // The handle may soon belong to another display, so a late load must not report this one as ready.
    m_object->RemoveNotify();
    // The parent's node may be destroyed first, and would take the body's node with it.
    if (m_object->HasParent()) {
        m_object->SetParent(nullptr);
    }
    m_object->SetActive(false);
}

void DisplayObjectQz::DeleteBody() {
    if (m_object) {
        m_object->RemoveListener();
    }
    const DisplayBody body = std::exchange(static_cast<DisplayBody&>(*this), {});
    ObjectSingleton::Inst->_DeleteObject(body.m_uEntityHandle, false, !body.m_dirty);
}

void DisplayObjectQz::AddDestoryNotify(OnDestroyDisplayObject callback) {
    if (callback && std::find(m_onDestoryed.begin(), m_onDestoryed.end(), callback) == m_onDestoryed.end()) {
        m_onDestoryed.push_back(std::move(callback));
    }
}

void DisplayObjectQz::RemoveDestoryNotify(const OnDestroyDisplayObject& callback) {
    std::erase(m_onDestoryed, callback);
}

// Access ------------------------------------------------------------------------------------------------------------

AnimationObject* DisplayObjectQz::GetAnimationObject() const {
    return m_bAnimatedBody ? static_cast<AnimationObject*>(m_object.Get()) : nullptr;
}

AttachFeature* DisplayObjectQz::GetAttachFeature() const {
    return FeatureAt<AttachFeature>(eFeatureType::eFT_Attach);
}

EquipFeature* DisplayObjectQz::GetEquipFeature() const {
    return FeatureAt<EquipFeature>(eFeatureType::eFT_EquitManager);
}

AnimationEventFeature* DisplayObjectQz::GetAnimationEventFeature() const {
    return FeatureAt<AnimationEventFeature>(eFeatureType::eFT_AnimationEvent);
}

PhysicsFeature* DisplayObjectQz::GetPhysicsFeature() const {
    return FeatureAt<PhysicsFeature>(eFeatureType::eFT_Physics);
}

EquipData& DisplayObjectQz::equipData() {
    return ObjectSingleton::Inst->EquipCache();
}

std::vector<int32_t> DisplayObjectQz::GetNeededResID() const {
    if (m_display == nullptr) {
        return {};
    }
    std::vector<int32_t> ids = {m_display->_uResID};
    const AttachFeature* attachments = GetAttachFeature();
    for (std::size_t slot = 0; attachments != nullptr && slot < kBoneSlots; ++slot) {
        const auto bone = static_cast<eBoneName>(slot);
        if (const DisplayObjectInfo* record = attachments->FindDisplayInfo(bone)) {
            if (const auto row = DisplayConfigCsv::FindDisplay(record->_displayID)) {
                ids.push_back(row->_uResID);
            } else {
                LDebug::Warning(
                    "DisplayObjectQz.GetNeededResID 角色挂接形象信息没找到 displayID = ", record->_displayID, {}, 2);
            }
        }
        attachments->ForeachObject(bone, [&ids](const AttachInfo& attachment) { ids.push_back(attachment.m_uResId); });
    }
    if (const EquipFeature* equipment = GetEquipFeature()) {
        const std::vector<int32_t> parts = equipment->GetPartResIDs();
        ids.insert(ids.end(), parts.begin(), parts.end());
    }
    const std::vector<int32_t> animations = ObjectAnimationResidCsv::FindMainAnimations(m_display->_uResID);
    ids.insert(ids.end(), animations.begin(), animations.end());
    return ids;
}

void DisplayObjectQz::GetInitialEquip(std::vector<int32_t>* recordEquip, std::vector<std::vector<int32_t>>* recordRes,
                                      std::vector<int32_t>* recordDis) const {
    constexpr auto kSlots = static_cast<std::size_t>(eBoneName::ePart_end);
    if (m_display == nullptr) {
        return;
    }
    if (recordEquip != nullptr) {
        const std::array<int32_t, 5> suit = m_display->SuitIDs();
        recordEquip->assign(suit.begin(), suit.end());
    }
    if (recordDis != nullptr) {
        recordDis->assign(kSlots, 0);  // A row has no default displays.
    }
    if (recordRes != nullptr) {
        recordRes->assign(kSlots, {});
        for (const auto& [bone, ids] : m_display->_mapDefaultDisplay) {
            recordRes->at(static_cast<std::size_t>(bone)) = ids;
        }
    }
}

}  // namespace LightQz
