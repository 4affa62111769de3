/*
 * Creates, updates and deletes the playing combines and hands out their handles, which index a
 * slot array. A request is validated, its definition looked up and, if configured, its resources
 * tested; then it gets a handle, is counted against the play limits and becomes a combine.
 * Requests that lack resources are parked, and the next update answers their callbacks without
 * playing anything. Since callbacks can create and delete combines, the code takes an entry out of
 * its container before it raises them, and frees a handle only after its combine has been
 * destroyed.
 */
#include "elements/ElementCombineSingleton.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "data/csv/CsvWrapperManager.h"
#include "elements/ElementCombine.h"
#include "elements/ElementLimitConfigCsv.h"
#include "elements/records/CharacterRecords.h"
#include "elements/records/ElementCombineResource.h"
#include "kernel/config/DataConfig.h"
#include "kernel/config/EngineQualitySet.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/core/SingletonDeclare.h"
#include "objects/animevent/AEvent.h"
#include "objects/animevent/AnimationEventNode.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/engine/SceneNodeHelper.h"
#include "objects/registry/ObjectSingleton.h"
#include "objects/tables/DISPLAYCONFIG.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Scope.h"

namespace LightQz {
namespace {

constexpr int32_t kRequestPoolSize = 512;

void AddSkillNode(int32_t event, const char* name, int32_t sameBreak, float protectedTime) {
    auto node = std::make_shared<AnimationEventNode>();
    node->m_strName = name;
    node->m_AnimEventID = event;
    node->m_sameBreak = sameBreak;
    node->m_endReturn = AnimationEventNode::kReturnToRoot;
    node->m_fProtectedTime = protectedTime;
    node->m_uBreakLevel = 2;
    node->m_fLife = 5;
    AnimationEventNode::AddExrAnimationNode(std::move(node));
}

void WarnOfMissingResource(int32_t elementId, const std::string& what) {
    // The switch silences only the log; the callers' results do not depend on it.
    if (GlobalConfig::s_bElementCheckResLogError) {
        LDebug::Warning("元素(" + std::to_string(elementId) + ")", what, {}, 2);
    }
}

bool HasEffectResource(int32_t elementId, const RESOURCE_ELEMENTDATA& record, const ElementCombineLocation& location) {
    // The request is passed along because its names can replace the record's resource. An id of 0
    // leaves nothing to look for and passes.
    const int32_t resId = record.GetRealResID(&location);
    if (resId == 0 || ResourceSingleton::Inst->HasResource(resId)) {
        return true;
    }
    WarnOfMissingResource(elementId, "开发模拟检测ab包时，检测本地资源不存在(" + std::to_string(resId) + ")");
    return false;
}

bool HasAnimationResource(int32_t elementId, const ANIMATION_ELEMENTDATA& record,
                          const ElementCombineLocation& location) {
    using std::to_string;
    const uint32_t handle = record._bPosBindSource ? location._uHandleSrc : location._uHandleDest;
    // Without a display object there is nothing to animate, so the record does not hold the
    // request back. A handle whose object is not found does, in the next check.
    if (handle == 0) {
        return true;
    }
    const DisplayObjectQz* display = ObjectSingleton::Inst->GetDisplayObject(handle);
    if (display == nullptr) {
        return false;
    }
    const int32_t modelId = display->DisplayConfig()->_uResID;
    const int32_t resId = SceneNodeHelper::GetAnimationResId(modelId, record._uAnim);
    if (resId != 0 && ResourceSingleton::Inst->HasResource(resId)) {
        return true;
    }
    const std::string model = "模拟检测ab包时，检测本地资源形象(" + to_string(display->GetDisplayID()) +
                              " 形象资源id: " + to_string(modelId) + ")";
    // A model that lacks this animation altogether passes with a warning. Only an animation that
    // has a resource id, but no resource, makes the check fail.
    if (resId == 0) {
        WarnOfMissingResource(elementId, model + "不存在动作ID(" + to_string(record._uAnim) + ")，自动跳过播放");
        return true;
    }
    WarnOfMissingResource(
        elementId, model + "动作的资源不存在(动作id" + to_string(record._uAnim) + "资源ID(" + to_string(resId) + ")");
    return false;
}

void ReleaseItemGroupLimit(ElementCombineLocation& location) {
    // The exchange empties the request's pointer, so a second call cannot lower a count twice. A
    // request may have been counted for its element but not for a group, hence two separate tests.
    if (const auto item = std::exchange(location._oAddToItemData, nullptr)) {
        --item->_hasCreatNum;
    }
    if (const auto group = std::exchange(location._oAddToGroupData, nullptr)) {
        --group->_hasCreatNum;
    }
}

}  // namespace

ElementCombineSingleton::ElementCombineSingleton()
    : Singleton(true, eSingletonInitDeclare::eElementSingleton, eSingletonDeclare::eElementSingleton),
      m_arrAllElementCombine(static_cast<std::size_t>(GlobalConfig::s_MaxElementAllocate)) {}

ElementCombineSingleton::~ElementCombineSingleton() = default;

void ElementCombineSingleton::InitSingleton() {
    PoolManager::Inst->RegObjectPool(ePoolObjectType::eElementLocation,
                                     MakePool<ElementLocationInfoPool>(kRequestPoolSize));
    ResourceSingleton::Inst->RegManager(eResType::eElement, std::make_unique<ElementCombineResourceManager>());
    for (const int32_t event : {AEvent::s_SkillEvent1, AEvent::s_SkillEvent2, AEvent::s_SkillEvent3}) {
        AEvent::RegSpecialEvent(event, &GetSkillAnim);
    }
    if (GlobalConfig::s_EngineMode == 0) {
        // The table type has to be registered before `GetCsv` below asks for it.
        CsvWrapperManager::Inst->AddCSVCreate<ElementLimitConfigCsv>(eAllCSV::eElementInfo);
    }
    if (s_ElementInfoCsv == nullptr) {
        s_ElementInfoCsv = CsvWrapperManager::Inst->GetCsv<ElementLimitConfigCsv>(eAllCSV::eElementInfo);
    }
}

void ElementCombineSingleton::UnInitSingleton() {
    m_elementData.Release();
    _ClearAllElementCombine(true, true);
    // The parked requests are dropped without their callbacks. This comes after the combines are
    // cleared, so it also removes requests that were parked by callbacks during the clearing.
    m_resUnExitsRecoverLocation.clear();
}

void ElementCombineSingleton::OnEngineInitedAndProLoadResLoaded() {
    // The first node stands for all three, so repeated calls add nothing.
    if (AnimationEventNode::Find(AEvent::s_SkillEvent1) == nullptr) {
        AddSkillNode(AEvent::s_SkillEvent1, "技能阶段1出招", AnimationEventNode::kContinue, 0.2f);
        AddSkillNode(AEvent::s_SkillEvent2, "技能阶段2循环", AnimationEventNode::kReplay, 1);
        AddSkillNode(AEvent::s_SkillEvent3, "技能阶段3收招", AnimationEventNode::kContinue, 0.2f);
    }
}

int32_t ElementCombineSingleton::GetSkillAnim(int32_t eventId, const runtime::Value& extra) {
    // The animation id comes from the event's extra value; other events, and skill events without
    // a value, give 0.
    return AEvent::IsSkillEvent(eventId) && !extra.IsNone() ? extra.As<int32_t>() : 0;
}

void ElementCombineSingleton::SingletonUpdate(double /*fTime*/, float fDTime) {
    // A request that one of these callbacks adds waits for the next update.
    auto& waiting = m_resUnExitsRecoverLocation;
    // The count is fixed at the start: if 3 requests wait and the first callback adds a fourth, 3
    // are handled now. The test for empty covers a callback that clears the list.
    for (std::size_t count = waiting.size(); count > 0 && !waiting.empty(); --count) {
        // The request leaves the list before its callbacks run, because they may change the list
        // and invalidate references into it.
        const WaitingRequest request = std::move(waiting.front());
        waiting.erase(waiting.begin());
        _RecoverResUnExitsLocation(request);
    }

    // The bound is read again on each pass, so a combine that a callback creates under a new
    // highest handle is updated in this frame already.
    for (uint32_t handle = 1; handle <= m_nCurEmptyMax; ++handle) {
        const Slot& slot = m_arrAllElementCombine[handle];
        // This copy keeps the combine alive if a callback deletes it during its own update.
        const std::shared_ptr<ElementCombine> combine = slot.combine;
        // After the update the slot may be empty or hold a different combine under the same
        // handle, so it is compared before deletion. Without `autoDelete`, a completed combine
        // stays until someone deletes it.
        if (combine != nullptr && combine->UpdateElementCombine(fDTime) && slot.combine == combine && slot.autoDelete) {
            _DeleteElementCombine(handle, true);
        }
    }
}

/// Raises the callbacks that the combine would have raised if it had played.
void ElementCombineSingleton::_RecoverResUnExitsLocation(const WaitingRequest& request) {
    ElementCombineLocation& location = *request.location;
    int32_t index = 0;
    for (const auto& record : request.data->_listElement) {
        // A value of -1 means that the record has no configured hit time.
        if (record->_nBeAttackTime != -1 && location._ElementConfigTimeHitTarget) {
            location._ElementConfigTimeHitTarget(location._uHandleID, location, index, record->_eType);
        }
        // Animation records report the end of the skill animation and no hit. Other records report
        // a hit only if their end time counts as invalid.
        if (record->_eType == eElementType::eAniamtion) {
            if (location._SrcSkillAnimEventEnd) {
                location._SrcSkillAnimEventEnd({}, location._useCallIDSkillAnimEvent);
            }
        } else if (record->EndTimeIsInvalid() && location._ElementHitTarget) {
            location._ElementHitTarget(location._uHandleID, location, index, record->_eType);
        }
        if (location._ElementItemTrackEnd) {
            location._ElementItemTrackEnd(index, location, record->_eType);
        }
        // Disabled records are counted and reported as well, so the index is the record's position
        // in the definition.
        ++index;
    }
    if (location._ElementCombineEnd) {
        location._ElementCombineEnd(location);
    }
}

uint32_t ElementCombineSingleton::_CreateElementCombine(Pooled<ElementCombineLocation> location, bool autoDelete) {
    // A result of 0 means that nothing plays and no callback will follow. A NaN in x is enough to
    // reject a position.
    if (location == nullptr || location->_uElementCombineID == 0 || std::isnan(location->_vSrcPos.x) ||
        std::isnan(location->_vDestPos.x)) {
        return 0;
    }
    std::shared_ptr<ELEMENTCOMBINE_DATA> data = FindDefinition(location->_uElementCombineID);
    if (data == nullptr) {
        return 0;
    }
    if (GlobalConfig::s_bElementCheckResIsExits && !_JudgeAllResourceIsExist(*data, *location)) {
        // The array size is not 0, so the caller sees a success, yet it lies beyond every real
        // handle: with 1000 slots those are 1 to 999. Lookups and deletions with it find nothing.
        const auto noHandle = static_cast<uint32_t>(m_arrAllElementCombine.size());
        location->_uHandleID = noHandle;
        m_resUnExitsRecoverLocation.push_back({std::move(location), std::move(data)});
        return noHandle;
    }
    // The handle is taken before the limits are counted; otherwise a request that fails here would
    // leave its counts raised.
    const uint32_t handle = GetHandle();
    if (handle == 0) {
        return 0;
    }
    // The total is tested first, so a request that exceeds it is not counted for its element or
    // group. A limited request still becomes a combine and only carries the flag.
    if (!location->_ImportElementCombine &&
        (ms_AllowElementCombineNums >= EngineQualitySet::s_MaxTheSameTimeElementCombineNums ||
         JudgeItemGroupLimit(*location, *data))) {
        location->_bIsLimitState = true;
    }

    // Tracks that end during their creation already report the handle. The slot is filled afterwards, also if a
    // callback throws, so that no callback can delete a combine that is half built.
    location->_uHandleID = handle;
    auto combine = std::make_shared<ElementCombine>(handle, std::move(location), std::move(data));
    const runtime::ScopeExit fillSlot([&] {
        // The weight only decides whether the combine counts: a weight of 5 adds 1, like a weight
        // of 1. Deletion uses the same test, so the sums stay in step.
        ms_AllowElementCombineNums += combine->GetWeight() > 0 ? 1 : 0;
        ++ms_ElCombineNums;
        // The new serial tells this combine from earlier ones that had the same handle.
        m_arrAllElementCombine[handle] = {std::move(combine), ++m_lastSerial, autoDelete};
    });
    combine->Init();
    return handle;
}

uint32_t ElementCombineSingleton::GetHandle() {
    // Freed handles are reused first, the latest one before the others, which keeps the range that
    // the update walks short.
    if (!m_lisEmptyPos.empty()) {
        const uint32_t handle = m_lisEmptyPos.back();
        m_lisEmptyPos.pop_back();
        return handle;
    }
    // Handle 0 is never given out, so 4 slots allow 3 handles: once the maximum is 3, 3 + 1 >= 4
    // ends the supply.
    if (m_nCurEmptyMax + 1 >= m_arrAllElementCombine.size()) {
        LDebug::Warning("out of rance ElementCombine total numbers", m_nCurEmptyMax, {}, 2);
        return 0;
    }
    return ++m_nCurEmptyMax;
}

void ElementCombineSingleton::_DeleteElementCombine(uint32_t handle, bool toTargetState) {
    // Unknown handles are ignored, including 0 and the one given to parked requests, so deleting
    // twice does no harm.
    if (FindCombine(handle) == nullptr) {
        return;
    }
    // The slot is emptied first, so a callback raised by `Destroy` that deletes the same handle
    // finds nothing. The local pointer keeps the combine alive until the end.
    const std::shared_ptr<ElementCombine> combine = std::exchange(m_arrAllElementCombine[handle], {}).combine;
    // The handle becomes free only on leaving, even after an exception. A combine that a callback
    // creates during `Destroy` therefore cannot get the same handle.
    const runtime::ScopeExit freeHandle([&] { m_lisEmptyPos.push_back(handle); });
    ms_AllowElementCombineNums -= combine->GetWeight() > 0 ? 1 : 0;
    // The counts are given back before `Destroy`, so a callback that plays the next combine
    // already finds the room.
    ReleaseItemGroupLimit(combine->GetLocation());
    --ms_ElCombineNums;
    combine->Destroy(toTargetState);
}

void ElementCombineSingleton::_ClearAllElementCombine(bool bInCludeUnAutoDestroy, bool toTargetState) {
    for (uint32_t handle = 1; handle <= m_nCurEmptyMax; ++handle) {
        if (bInCludeUnAutoDestroy || m_arrAllElementCombine[handle].autoDelete) {
            _DeleteElementCombine(handle, toTargetState);
        }
    }
}

ElementCombine* ElementCombineSingleton::FindCombine(uint32_t handle) const {
    // The slot keeps the ownership, so the pointer must not be used after a call that may delete
    // the combine.
    return handle < m_arrAllElementCombine.size() ? m_arrAllElementCombine[handle].combine.get() : nullptr;
}

uint64_t ElementCombineSingleton::GetSerial(uint32_t handle) const {
    // Callers can keep the serial with the handle: if the handle is later reused, the serial
    // differs, and 0 means that nothing plays there.
    return FindCombine(handle) != nullptr ? m_arrAllElementCombine[handle].serial : 0;
}

void ElementCombineSingleton::SetElementVisible(uint32_t handle, bool visible) {
    if (ElementCombine* combine = FindCombine(handle)) {
        combine->SetVisible(visible);
    }
}

bool ElementCombineSingleton::GetElementVisible(uint32_t handle) const {
    const ElementCombine* combine = FindCombine(handle);
    // A handle without a combine counts as visible.
    return combine == nullptr || combine->GetVisible();
}

/// Counts the request against the limits of its element and its group. Returns true if it exceeds one.
bool ElementCombineSingleton::JudgeItemGroupLimit(ElementCombineLocation& location, const ELEMENTCOMBINE_DATA& data) {
    // Combines without weight, combines outside the true world and elements without a table row
    // are exempt and not counted.
    if (data._creatNumWeight == 0 || !GlobalConfig::s_bElementOpenGroupLimit ||
        location._WorldType != eWorldType::eTrueWorld || s_ElementInfoCsv == nullptr) {
        return false;
    }
    const auto item = s_ElementInfoCsv->Find(location._uElementCombineID);
    if (item == nullptr) {
        return false;
    }
    // With a limit of 3, the third request finds a count of 2 and is counted; the fourth finds 3
    // and is refused without being counted.
    if (item->_hasCreatNum >= item->_limitNum) {
        return true;
    }
    ++item->_hasCreatNum;
    // The request remembers the row it was counted in, so deletion lowers that same count.
    location._oAddToItemData = item;

    // A group of 0 or less means none, and a group without an entry has no limit.
    const std::shared_ptr<ELEMENTGROUPDATA>* group = item->_group > 0 ? m_groupLimit.Find(item->_group) : nullptr;
    if (group == nullptr) {
        return false;
    }
    // If the group is full, the element's count stays raised until the combine is deleted, as the
    // combine plays all the same.
    if ((*group)->_hasCreatNum >= (*group)->_limitNum) {
        return true;
    }
    ++(*group)->_hasCreatNum;
    location._oAddToGroupData = *group;
    return false;
}

void ElementCombineSingleton::_SetElementItemLimit(int32_t elementId, int32_t limit) {
    if (const auto item = s_ElementInfoCsv != nullptr ? s_ElementInfoCsv->Find(elementId) : nullptr) {
        // A limit below the current count stops nothing that plays; it only affects later
        // requests.
        item->_limitNum = limit;
    }
}

void ElementCombineSingleton::_SetElementGroupLimit(int32_t group, int32_t limit) {
    if (group < 0) {
        LDebug::Log("请输入有效的元素分组ID!!");
        return;
    }
    std::shared_ptr<ELEMENTGROUPDATA>& entry = m_groupLimit[group];
    // An existing entry keeps its count when the limit changes, so combines that are still playing
    // can lower it correctly later.
    if (entry == nullptr) {
        entry = std::make_shared<ELEMENTGROUPDATA>();
        entry->_group = group;
    }
    entry->_limitNum = limit;
}

void ElementCombineSingleton::_ClearElementGroupLimit(int32_t group) {
    for (const auto& [id, entry] : m_groupLimit) {
        // A group below 1 selects all groups. Their limits are raised to the maximum instead of
        // removing the entries, which keeps the running counts.
        if (group < 1 || id == group) {
            entry->_limitNum = std::numeric_limits<int32_t>::max();
        }
    }
}

bool ElementCombineSingleton::_GetCurrentElementPlayInfo(ELEMENT_PLAY_INFO& info, bool /*detail*/) const {
    if (s_ElementInfoCsv == nullptr) {
        LDebug::Error("请运行游戏，或等引擎初始化完毕后在调用接口");
        return false;
    }
    info.creatTotalCount = ms_ElCombineNums;
    info.CreatWeightCount = ms_AllowElementCombineNums;
    info.itemInfo = s_ElementInfoCsv->Rows();
    // The caller may pass the same structure again, so old groups must go before the current ones
    // are added.
    info.groupInfo.clear();
    for (const auto& group : m_groupLimit) {
        info.groupInfo.push_back(group.second);
    }
    return true;
}

ElementCombineResource* ElementCombineSingleton::GetElementResource() {
    // The definitions are requested on first use and again after `UnInitSingleton` has released
    // them. The cast gives null if the resource is of another type.
    if (!m_elementData) {
        m_elementData.Request(DataConfig::s_ElementCombineResID);
    }
    return dynamic_cast<ElementCombineResource*>(m_elementData.Get().get());
}

/// Logs an error for an unknown element.
std::shared_ptr<ELEMENTCOMBINE_DATA> ElementCombineSingleton::FindDefinition(int32_t elementId) {
    const ElementCombineResource* resource = GetElementResource();
    // The shared pointer lets a playing combine keep its definition even if the resource is
    // released.
    auto data = resource != nullptr ? resource->GetElementCombineData(elementId) : nullptr;
    if (data == nullptr) {
        LDebug::Error("ElementData can not find ID:", std::to_string(elementId));
    }
    return data;
}

const ELEMENTCOMBINE_SUB_DATA* ElementCombineSingleton::_GetElementRefHandleInfo(int32_t elementId) {
    const auto data = FindDefinition(elementId);
    // The pointer leads into the definition, whose local reference ends here, so it is valid only
    // while the resource or a combine still holds the definition.
    return data != nullptr ? &data->_subData : nullptr;
}

bool ElementCombineSingleton::_GetElementAnimationInfo(int32_t elementId, ELEMENT_ANIMATION_INFO_DATA& info) {
    const auto data = FindDefinition(elementId);
    return data != nullptr && data->_bHasDisplayAnim && info.GetAnimationInfo(*data);
}

bool ElementCombineSingleton::_JudgeElementResIsSafe(int32_t elementId, const ElementCombineLocation& location) {
    // An element of 0 skips the lookup and its error log. It counts as complete, and so does an
    // unknown element.
    const auto data = elementId != 0 ? FindDefinition(elementId) : nullptr;
    return data == nullptr || _JudgeAllResourceIsExist(*data, location);
}

/// Only a positive answer is cached, because an extra pack can still bring what is missing, and only if it does not
/// depend on the request.
bool ElementCombineSingleton::_JudgeAllResourceIsExist(const ELEMENTCOMBINE_DATA& data,
                                                       const ElementCombineLocation& location) {
    // Animations depend on the models of the request's display objects, and replacement names
    // change the resource ids, so neither result may be reused for another request.
    const bool dependsOnRequest = data._bHasDisplayAnim || location.NamesReplacement();
    if (!dependsOnRequest && m_allResourceIsExist.contains(data._uID)) {
        return true;
    }
    // The search stops at the first record that lacks its resource. Disabled records are checked
    // too, while records that are neither effects nor animations pass.
    const bool exists = std::ranges::all_of(data._listElement, [&](const auto& record) {
        if (const RESOURCE_ELEMENTDATA* resource = record->AsResource()) {
            return HasEffectResource(data._uID, *resource, location);
        }
        return record->_eType != eElementType::eAniamtion ||
               HasAnimationResource(data._uID, dynamic_cast<const ANIMATION_ELEMENTDATA&>(*record), location);
    });
    if (exists && !dependsOnRequest) {
        m_allResourceIsExist.insert(data._uID);
    }
    return exists;
}

std::vector<int32_t> ElementCombineSingleton::GetElementsNeedResIDs(std::span<const int32_t> elementIds) {
    std::vector<int32_t> resIds;
    const ElementCombineResource* resource = GetElementResource();
    for (const int32_t elementId : elementIds) {
        // The resource is asked directly, since `FindDefinition` would log an error for each
        // unknown element; here those are skipped silently.
        const auto data = resource != nullptr ? resource->GetElementCombineData(elementId) : nullptr;
        if (data == nullptr) {
            continue;
        }
        for (const auto& record : data->_listElement) {
            const RESOURCE_ELEMENTDATA* effect = record->AsResource();
            // Sounds are left out, and the ids are those of the definition, without any
            // replacement by a request. An id that several records use appears several times.
            if (effect != nullptr && effect->_bEnable && effect->_eType != eElementType::eSound &&
                effect->_uResID != 0) {
                resIds.push_back(effect->_uResID);
            }
        }
    }
    return resIds;
}

}  // namespace LightQz
