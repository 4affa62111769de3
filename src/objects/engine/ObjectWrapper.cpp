/*
 * Takes an engine object from its record to a visible node, and through parking, revival and
 * destruction. Update starts the load when the frame's quota allows, shows a placeholder if the
 * wait grows long, and swaps in the real node once the resource is there. FinishLoad then finds
 * the bones, applies the record and raises the ready notification. A parked object keeps its node
 * and resource; Revive gives it a new record, which the next Update applies. m_nObjectState tells
 * the life stage and m_load the fate of the request, and the order in which the two change matters
 * in most steps.
 */
#include "objects/engine/ObjectWrapper.h"

#include "components/option/SceneNodeOption2D.h"
#include "kernel/config/DataConfig.h"
#include "kernel/config/EngineQualitySet.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/EngineErrors.h"
#include "kernel/core/LDebug.h"
#include "kernel/math/MathEx.h"
#include "objects/animevent/UseEventData.h"
#include "objects/registry/ObjectSingleton.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Required.h"
#include "runtime/graphics/Renderer.h"

namespace LightQz {
namespace {

// Progress runs to 0.7 during the download, so a half finished one reads 0.35. It is 0.9 once the
// bones are synchronised and 1 when the record is applied.
constexpr float kProgressDownloaded = 0.7f, kProgressBonesFound = 0.9f;
constexpr float kMaxInstantiationSeconds = 0.012f;  // per frame

}  // namespace

// Loading -------------------------------------------------------------------------------------------------------------

void ObjectWrapper::ResetInitNum() {
    s_nFrameObjectInitNums = EngineQualitySet::s_InitObjectSpeed;
    s_nFrameObjectInstan = EngineQualitySet::s_InstObjectSpeed;
}

bool ObjectWrapper::CanInited() const {
    // The decrement comes first, so a quota of 5 lets four ordinary calls pass (4, 3, 2, 1) and
    // refuses at 0. Important objects always pass, but they use up the quota too.
    return --s_nFrameObjectInitNums > 0 || m_use.important;
}

bool ObjectWrapper::CanInst() {
    // Each call uses up one instantiation, even if the time limit then refuses it.
    return s_nFrameObjectInstan-- >= 1 && GlobalConfig::s_fInstSceneNodeElsp <= kMaxInstantiationSeconds;
}

void ObjectWrapper::SetImportObjectWrapper(bool important) {
    // The flag is kept in m_use as well, so that UpdateOption can hand it to a node that arrives
    // later.
    m_use.important = important;
    if (IsInited() && m_voz) {
        m_voz->_bImportRenderObject = important;
    }
}

bool ObjectWrapper::Update(double /*fTime*/, float fDTime) {
    if (m_nObjectState == eObjectState::eRevived) {
        FinishRevival();
    } else if (m_load == eLoadStep::eWaiting) {
        if (!CanInited()) {
            return IsSleep();
        }
        StartLoad();
    }
    // This also runs right after StartLoad, so a resource that is already loaded can be
    // instantiated in the same update.
    if (m_nObjectState == eObjectState::eNotInstantiated) {
        UpdateLoad(fDTime);
    }
    return !IsSleep();
}

void ObjectWrapper::StartLoad() {
    const eResType type = ResourceSingleton::Inst->GetResourceType(m_ObjectInfo->m_uResID);
    if (type != eResType::eEffect && type != eResType::eModel && type != eResType::eSound && type != eResType::eVideo &&
        type != eResType::eSkeletonModel2D) {
        // The wrong type is only logged; the request goes ahead.
        LDebug::Error("形象不可使用非，特效，模型，3D声音的资源作为形象", m_strOrigName);
    }
    // With smooth instantiation no callback is passed. UpdateLoad then polls the resource and
    // spreads the instantiations over the frames through CanInst.
    RequestResource(!s_bUseSmoothInst);
    if (!m_res) {
        LDebug::Error("can\"t find res " + m_ObjectInfo->m_strResName +
                      " ,m_ObjectInfo.m_uResID=" + std::to_string(m_nResID));
    }
    m_DefaultObjTime = DataConfig::s_ModelDelayTime;
}

void ObjectWrapper::RequestResource(bool instantiate) {
    // The step is set before the request, so that a callback raised inside Request can still
    // change it.
    m_load = eLoadStep::eRequested;
    m_nResID = m_ObjectInfo->m_uResID;
    const ResourceUse::OnEnded onEnded = runtime::Bind<&ObjectWrapper::OnLoadEnded>(this);
    m_res.Request(m_nResID, instantiate ? onEnded : nullptr, m_ObjectInfo->m_uDownWeigth);
}

void ObjectWrapper::OnLoadEnded(bool loaded) {
    if (loaded) {
        ResourceLoaded(*m_res.Get());
    } else {
        m_load = eLoadStep::eFailed;
    }
}

bool ObjectWrapper::HasLoadFailed() const {
    // eRefused means that the resource arrived but gave no usable node. The second test also
    // covers polled loads, for which no callback sets eFailed.
    return m_load == eLoadStep::eRefused || (IsRequested() && m_res.HasEnded() && !m_res.IsLoaded());
}

void ObjectWrapper::UpdateDownloadProgress() {
    if (m_nObjectState == eObjectState::eNotInstantiated && m_res) {
        m_fObjectInitProcess = kProgressDownloaded * m_res.Get()->GetDownLoadProcess();
    }
}

void ObjectWrapper::UpdateLoad(float fDTime) {
    UpdateDownloadProgress();
    // CanInst must stay last, because asking uses up quota that only a loaded resource should
    // take.
    if (IsRequested() && m_res.IsLoaded() && CanInst()) {
        ResourceLoaded(*m_res.Get());
    }
    if (m_nObjectState == eObjectState::eNotInstantiated && m_ObjectInfo->m_bUseDefaultModel && !m_bDestroyed) {
        // With a delay of 0.1 and steps of 0.04 the timer goes 0.06, 0.02, -0.02, and the fourth
        // update asks for the placeholder. Later updates ask again, which does nothing once it is
        // shown.
        if (m_DefaultObjTime > 0) {
            m_DefaultObjTime -= fDTime;
        } else {
            UseDefaultResource(ResourceSingleton::Inst->GetDefaultModelRes().get());
        }
    }
}

void ObjectWrapper::ResourceLoaded(Resource& resource) {
    if (m_nObjectState != eObjectState::eNotInstantiated) {
        LDebug::Error("can not be here!");
        return;
    }
    // The placeholder goes first, since adopting the real node overwrites m_voz.
    ReleasePlaceholder();
    m_load = eLoadStep::eRefused;  // It stays so if the next call throws.
    _GetSceneNodeByRes(resource);
    if (!IsInited()) {
        return;
    }
    m_load = eLoadStep::eRequested;
    FinishLoad();
}

void ObjectWrapper::FinishLoad() {
    // The notification comes last, so its listener receives an object with its bones and its whole
    // record applied.
    _SyncBone();
    m_fObjectInitProcess = kProgressBonesFound;
    _UpdateObjectInfo();
    OnInited();
}

void ObjectWrapper::UseEmptyNode() {
    const std::string model = ResourceSingleton::Inst->GetResourceName(m_nResID);
    LDebug::Error("The object stays invisible, because its resource cannot be loaded: ", model);
    ReleasePlaceholder();
    // This step makes _DestroyInnerObject destroy the node directly, since it does not come from
    // the resource.
    m_load = eLoadStep::eReplaced;
    runtime::Node& node = *runtime::Node::Create(model);
    node.SetLayer(static_cast<int32_t>(m_ObjectInfo->m_eCulllayer));
    node.Add<runtime::MeshRenderer>();  // It has no mesh, but what hangs on the object is seen only if this is enabled.
    SceneNodeOption& option = GlobalConfig::Is2DGame() ? *node.Add<SceneNodeOption2D>() : *node.Add<SceneNodeOption>();
    option.CatchComponent(node, true);
    option.Optimize();
    AdoptNode(node);
    FinishLoad();
}

void ObjectWrapper::_GetSceneNodeByRes(Resource& resource) {
    runtime::Object* instance = m_res.Instantiate(m_ObjectInfo->m_eCulllayer);
    if (AdoptInstance(instance, resource)) {
        m_strOrigName = resource.GetOrgName();
    } else {
        m_res.DestroyInstance(instance);
    }
}

bool ObjectWrapper::AdoptInstance(runtime::Object* instance, const Resource& resource) {
    // A null instance fails the cast and is refused like a wrong type. Both checks come before any
    // member changes, so a refusal leaves the object as it was.
    auto* node = dynamic_cast<runtime::Node*>(instance);
    if (node == nullptr || node->Get<SceneNodeOption>() == nullptr) {
        LDebug::Error("The resource is not an object template: ", resource.GetOrgName());
        return false;
    }
    AdoptNode(*node);
    return true;
}

void ObjectWrapper::AdoptNode(runtime::Node& node) {
    m_Object = &node;
    m_voz = &runtime::Required(node.Get<SceneNodeOption>());
    UpdateOption();
    m_fObjectInitProcess = kProgressDownloaded;
    // ResourceLoaded recognises success by this state. UseDefaultResource has to take it back.
    m_nObjectState = eObjectState::eReady;
}

void ObjectWrapper::UpdateOption() {
    m_voz->_bImportRenderObject = m_use.important;
    m_voz->_fUpdateScale = m_use.updateScale;
    m_voz->_iEngineObjectHandle = m_uHandle;
}

void ObjectWrapper::ApplyPlacement() {
    __InnerSetPos();
    __InnerSetScale();
    __InnerSetEuler();
}

void ObjectWrapper::_UpdateObjectInfo() {
    m_fObjectInitProcess = 1;
    ApplyPlacement();
    SetCullLayer(m_ObjectInfo->m_eCulllayer);
    // Default values are skipped here and below. For the sorting order and the collider this works
    // on a revived object because SetDeepSleep has reset both.
    if (m_ObjectInfo->m_nSortingOrder != 0) {
        SetSortingOrder(m_ObjectInfo->m_nSortingOrder);
    }
    if (m_ObjectInfo->m_ColliderParams != nullptr) {
        UpdateCollider();
    }
    _SetShader();
    if (m_use.colorIsPending) {
        _SetColor();
    }
    if (m_ObjectInfo->m_fAlpha != 1) {
        _SetAlpha();
    }
    SetROVMask(m_ObjectInfo->m_uROV);
    _Show();
    _SetActive();
    ApplyUpdateScale();
}

void ObjectWrapper::OnInited() {
    m_nObjectState = eObjectState::eReady;
    // The member is emptied before the call, so the notification is raised once, and one that the
    // listener adds is kept.
    if (const OnCreated notify = std::exchange(m_InitNotify, nullptr)) {
        notify(*this, static_cast<uint32_t>(m_ObjectInfo->m_uUserData), m_ObjectInfo->m_UserObject);
    }
}

void ObjectWrapper::InitReadyObject() {
    // m_Object is null while only the placeholder is shown, so that does not count as ready.
    if (m_Object) {
        OnInited();
    }
}

// The placeholder -----------------------------------------------------------------------------------------------------

void ObjectWrapper::UseDefaultResource(Resource* resource) {
    if (resource == nullptr || !resource->IsLoaded() || m_nObjectState != eObjectState::eNotInstantiated ||
        m_DefaultObject) {
        return;
    }
    runtime::Object* instance = resource->InstantiateSceneNodeAndCombine(m_ObjectInfo->m_eCulllayer);
    if (!AdoptInstance(instance, *resource)) {
        resource->DestroySceneNode(instance);
        return;
    }
    // The placeholder stands in as the real node just long enough to be placed and shown. Then the
    // state goes back, so that loading continues, and the node moves to m_DefaultObject. m_voz
    // keeps pointing to the placeholder's component until the real node replaces it.
    __InnerSetPos();
    __InnerSetScale();
    _Show();
    _SetActive();
    m_nObjectState = eObjectState::eNotInstantiated;
    m_DefaultObject = std::exchange(m_Object, nullptr);
}

void ObjectWrapper::ReleasePlaceholder() {
    if (runtime::Node* placeholder = std::exchange(m_DefaultObject, nullptr).Get()) {
        ObjectSingleton::RemoveDefaultModel(placeholder);
    }
}

// Delayed activation --------------------------------------------------------------------------------------------------

void ObjectWrapper::SetDelay(int32_t minimum, int32_t maximum) {
    // The delay is in milliseconds, because UpdateDelay subtracts DTime_Ms from it.
    m_use.activationDelay = MathEx::RandomMinMax(static_cast<float>(minimum), static_cast<float>(maximum));
    SetActive(false);
}

void ObjectWrapper::UpdateDelay() {
    // The time runs only once the object is ready. A delay of 50 with frames of 20 goes 30, 10,
    // -10 and activates in the third.
    if (!IsInited() || !m_use.activationDelay) {
        return;
    }
    *m_use.activationDelay -= GlobalConfig::DTime_Ms();
    if (*m_use.activationDelay < 0) {
        m_use.activationDelay.reset();
        SetActive(true);
    }
}

// Parking and revival -------------------------------------------------------------------------------------------------

void ObjectWrapper::SetDeepSleep(bool sleep) {
    if (!sleep) {
        return;
    }
    _SetSleep();
    if (m_ObjectInfo->m_nSortingOrder != 0) {
        SetSortingOrder(0);
    }
    // Clearing the parameters before UpdateCollider lets it bring the node in line with a record
    // that wants no collider.
    if (std::exchange(m_ObjectInfo->m_ColliderParams, nullptr) != nullptr) {
        UpdateCollider();
    }
    m_nObjectState = eObjectState::eAsleep;
    // This drops the importance, the update scale, a pending colour and a running delay, so the
    // next user has to set them again.
    m_use = {};
    m_fHeightOffset = 0;
}

bool ObjectWrapper::AdoptRecord(uint32_t handle, Pooled<ObjectBaseInfo> info, OnCreated notify) {
    // The handle and the notification are replaced even if the method then fails, but the old
    // record stays.
    m_InitNotify = std::move(notify);
    m_uHandle = handle;
    if (info == nullptr) {
        LDebug::Error("复活传入的信息为null");
    }
    if (info == nullptr || !m_res) {
        LDebug::Error("res or info is null");
        return false;
    }
    m_ObjectInfo = std::move(info);
    m_world = m_ObjectInfo->m_worldType;
    return true;
}

void ObjectWrapper::Revive(uint32_t handle, Pooled<ObjectBaseInfo> info, OnCreated notify) {
    if (!AdoptRecord(handle, std::move(info), std::move(notify))) {
        return;
    }
    // Waking must come before eRevived is set, because EffectObject restarts its animations only
    // if it still finds eAsleep.
    SetDeepSleep(false);
    if (m_voz) {
        UpdateOption();
        m_voz->SetIsRoot(true);  // The node may last have hung on another object.
    }
    RealRevive();
    m_nObjectState = eObjectState::eRevived;
}

void ObjectWrapper::SetReviveMatProperty() {
    if (m_voz) {
        m_voz->ReSetMainColor();
        m_voz->SetAllFloat("_FlashCol", 0);
    }
}

void ObjectWrapper::RestoreMaterials() {
    if (m_voz) {
        // Effects and models call this from RealRevive to undo the last user's look. The new
        // record's shader is set in the next update, so it is not wiped here.
        m_voz->ReSetAllShader();
        m_voz->_bOutline = m_voz->_bDistortion = m_voz->_bGray = false;
        SetReviveMatProperty();
    }
}

void ObjectWrapper::FinishRevival() {
    m_nObjectState = eObjectState::eReady;
    _UpdateObjectInfo();
    OnInited();
    m_load = eLoadStep::eRequested;
}

// Destruction ---------------------------------------------------------------------------------------------------------

void ObjectWrapper::Destroy() {
    // The listeners raised further down may call Destroy again; that call ends here.
    if (std::exchange(m_bDestroyed, true)) {
        return;
    }
    if (m_load == eLoadStep::eWaiting && !m_res) {
        m_evtRealDestroy.Clear();  // Nobody hears of an object whose load never began.
    } else {
        m_arrBone = {};
        m_arrBoneOpt = {};
        // The node goes back through m_res, so this must come before the release.
        _DestroyInnerObject();
        m_res.Release();
        m_nResID = 0;
    }
    EngineObject::Destroy();
}

void ObjectWrapper::_DestroyInnerObject() {
    // An object that shows only its placeholder is still eNotInstantiated and has no node of its
    // own to give back.
    if (m_nObjectState != eObjectState::eNotInstantiated && m_nObjectState != eObjectState::eReleased) {
        m_nObjectState = eObjectState::eReleased;
        SetActive(false);
        const runtime::Ref<runtime::Node> node = std::exchange(m_Object, nullptr);
        m_load == eLoadStep::eReplaced ? runtime::Destroy(node.Get()) : m_res.DestroyInstance(node.Get());
    }
    ReleasePlaceholder();
    m_voz = nullptr;
}

// Operations that only some kinds have --------------------------------------------------------------------------------

bool ObjectWrapper::Ray(const runtime::Ray& /*ray*/) {
    throw AbstractMethodError();
}

void ObjectWrapper::_SetActive() {
    // _UpdateObjectInfo and UseDefaultResource both call this, so a kind that is loaded must
    // override it.
    throw AbstractMethodError();
}

void ObjectWrapper::_SetSleep() {
    // SetDeepSleep calls this first, so a kind that is parked must override it.
    throw AbstractMethodError();
}

void ObjectWrapper::PassEvent(Pooled<UseEventData> /*usd*/) {}

void ObjectWrapper::PassFullEvent(int32_t /*nEventTree*/, Pooled<UseEventData> /*usd*/) {}

}  // namespace LightQz
