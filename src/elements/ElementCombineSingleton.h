#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <unordered_set>
#include <vector>

#include "kernel/core/Singleton.h"
#include "kernel/data/WorldType.h"
#include "kernel/pool/PoolManager.h"
#include "resources/core/ResourceUse.h"
#include "runtime/core/OrderedMap.h"
#include "runtime/core/Value.h"

namespace LightQz {

class ELEMENTCOMBINE_DATA;
class ELEMENTCOMBINE_SUB_DATA;
class ElementCombine;
class ElementCombineLocation;
class ElementCombineResource;
class ElementLimitConfigCsv;
struct ELEMENT_ANIMATION_INFO_DATA;
struct ELEMENT_PLAY_INFO;
struct ELEMENTGROUPDATA;

/// The service that plays element combines: timed sets of tracks that show a skill or a hit between a source and a
/// destination. Scripts and cut scenes pass it a request, and learn what happens through the request's callbacks. A
/// callback may create and delete combines, including its own.
class ElementCombineSingleton : public Singleton {
public:
    static inline ElementCombineSingleton* Inst = nullptr;

    ElementCombineSingleton();
    ~ElementCombineSingleton() override;

    void InitSingleton() override;
    void UnInitSingleton() override;
    /// Adds the animation-event nodes of the three skill phases, unless the data has them.
    void OnEngineInitedAndProLoadResLoaded() override;
    void SingletonUpdate(double fTime, float fDTime) override;

    /// Plays a combine and returns its handle, from 1 to 255. With `autoDelete` it is deleted when it completes.
    /// 0 means that the request was refused.
    /// 256 means that resources are missing: nothing plays, and the next update raises all callbacks once.
    uint32_t _CreateElementCombine(Pooled<ElementCombineLocation> location, bool autoDelete);
    /// With `toTargetState`, the tracks leave the objects that they change as if they had played to their end. Handles
    /// without a combine are ignored.
    void _DeleteElementCombine(uint32_t handle, bool toTargetState);
    void _ClearAllElementCombine(bool bInCludeUnAutoDestroy, bool toTargetState);
    /// Handles are reused. This number is unique to the combine that has the handle now, and 0 if there is none. An
    /// owner stores it after the creation and compares it before it deletes the combine.
    uint64_t GetSerial(uint32_t handle) const;

    void SetElementVisible(uint32_t handle, bool visible);
    /// True for a handle without a combine.
    bool GetElementVisible(uint32_t handle) const;

    // Play limits. A combine beyond a limit raises its callbacks but shows no effects.
    /// Ignores elements that are not in the limit table.
    void _SetElementItemLimit(int32_t elementId, int32_t limit);
    void _SetElementGroupLimit(int32_t group, int32_t limit);
    /// A group below 1 lifts the limits of all groups.
    void _ClearElementGroupLimit(int32_t group);
    /// Has no effect: combines cannot be hidden by world.
    void SetElementWorldHideState(eWorldType /*world*/, bool /*hidden*/) {}
    /// Returns false while there is no limit table.
    bool _GetCurrentElementPlayInfo(ELEMENT_PLAY_INFO& info, bool detail) const;
    /// The number of playing combines with a positive weight.
    static int32_t AllowElementCombineNums() { return Inst != nullptr ? Inst->ms_AllowElementCombineNums : 0; }

    // Queries of the element data.
    /// The element data, which the first call requests if the start-up has not loaded it. Null if there is none.
    ElementCombineResource* GetElementResource();
    /// Returns null for an unknown element.
    const ELEMENTCOMBINE_SUB_DATA* _GetElementRefHandleInfo(int32_t elementId);
    bool _GetElementAnimationInfo(int32_t elementId, ELEMENT_ANIMATION_INFO_DATA& info);
    /// Whether the resources that the combine needs for this request are installed. True for an unknown element.
    bool _JudgeElementResIsSafe(int32_t elementId, const ElementCombineLocation& location);
    /// The resource ids of the enabled tracks of these combines, with duplicates and without sounds.
    std::vector<int32_t> GetElementsNeedResIDs(std::span<const int32_t> elementIds);

    /// Tells the animation-event system which animation a skill event plays: the one that the track passed with it.
    static int32_t GetSkillAnim(int32_t eventId, const runtime::Value& extra);

private:
    struct Slot {
        std::shared_ptr<ElementCombine> combine;
        uint64_t serial = 0;
        bool autoDelete = false;
    };
    struct WaitingRequest {
        Pooled<ElementCombineLocation> location;
        std::shared_ptr<ELEMENTCOMBINE_DATA> data;
    };

    std::shared_ptr<ELEMENTCOMBINE_DATA> FindDefinition(int32_t elementId);
    ElementCombine* FindCombine(uint32_t handle) const;
    uint32_t GetHandle();
    bool JudgeItemGroupLimit(ElementCombineLocation& location, const ELEMENTCOMBINE_DATA& data);
    bool _JudgeAllResourceIsExist(const ELEMENTCOMBINE_DATA& data, const ElementCombineLocation& location);
    void _RecoverResUnExitsLocation(const WaitingRequest& request);

    std::vector<Slot> m_arrAllElementCombine;  // indexed by handle; slot 0 stays empty
    std::vector<uint32_t> m_lisEmptyPos;       // freed handles; the last one is reused first
    uint32_t m_nCurEmptyMax = 0;               // the highest handle so far
    uint64_t m_lastSerial = 0;
    int32_t ms_ElCombineNums = 0, ms_AllowElementCombineNums = 0;
    std::vector<WaitingRequest> m_resUnExitsRecoverLocation;
    std::unordered_set<int32_t> m_allResourceIsExist;  // the elements whose own resources were found
    runtime::OrderedMap<int32_t, std::shared_ptr<ELEMENTGROUPDATA>> m_groupLimit;
    ResourceUse m_elementData;
    std::shared_ptr<ElementLimitConfigCsv> s_ElementInfoCsv;
};

}  // namespace LightQz
