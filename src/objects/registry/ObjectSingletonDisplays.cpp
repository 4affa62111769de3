/*
 * Builds displays, anchors and cut-scene copies behind numbered handles and takes them apart
 * again. A creation fills a pooled record, takes a handle, constructs the display and puts it into
 * its slot in `m_arrDisplayObjects`. A deletion empties the slot and frees the handle at once,
 * while the object waits in `m_arrDestroy` for `DestroyQueuedDisplays`, `OnRestTime` or
 * `DestroyAllDisplays`. A queued display can therefore share its handle number with a new live
 * one. Anchors have their own handles and slots and skip the queue.
 */
#include "kernel/config/EngineQualitySet.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/pool/PoolManager.h"
#include "objects/display/DisplayObject3D.h"
#include "objects/display/EmptyDisplayObject.h"
#include "objects/display/features/PhysicsFeature.h"
#include "objects/engine/SceneNodeHelper.h"
#include "objects/equipment/EquipData.h"
#include "objects/registry/ObjectSingleton.h"
#include "objects/sprites/DisplayObject2D.h"
#include "objects/sprites/DisplayObjectBolo.h"
#include "runtime/core/Required.h"
#include "runtime/core/Scope.h"

namespace LightQz {

// Handles -------------------------------------------------------------------------------------------------------------

uint32_t ObjectSingleton::HandleSource::Take(uint32_t slots) {
    // Freed handles go first, then fresh ones, then vacant ones. Counting starts at 1, which
    // leaves 0 to mean failure. With 2048 slots the last fresh handle is 2047, as `highest + 1 <
    // slots` fails after it.
    uint32_t handle = 0;
    if (!freed.empty()) {
        handle = freed.back();
        freed.pop_back();
    } else if (highest + 1 < slots) {
        handle = ++highest;
    } else if (!vacant.empty()) {
        handle = vacant.front();
        vacant.pop_front();
    }
    return handle;
}

/// Takes the handle for a display that is built from `info`. Without a record, the handle stays vacant. Without a
/// handle, the record goes back to its pool. So the caller goes on only if `info` is set afterwards.
uint32_t ObjectSingleton::TakeHandleFor(Pooled<ObjectBaseInfo>& info) {
    const uint32_t handle = m_displayHandles.Take(kDisplaySlots);
    if (handle == 0) {
        LDebug::Error("out of rance display total numbers");
        info = nullptr;
    } else if (info == nullptr) {
        // The caller still gets this number, although its slot is empty. In `freed` it would go to
        // the very next creation, and the handle from the failed one would soon name an unrelated
        // display.
        m_displayHandles.vacant.push_back(handle);
    }
    return handle;
}

// Creation ------------------------------------------------------------------------------------------------------------

void ObjectSingleton::RegisterCounted(uint32_t handle, DisplayObjectQz& display) {
    // Cut-scene copies are put into their slots without this method, which keeps them out of
    // `DisplayObjectQzNums`.
    m_arrDisplayObjects[handle] = &display;
    m_isCounted.set(handle);
}

uint32_t ObjectSingleton::CreateDisplayObject(Pooled<DisplayObjectInfo> request, int32_t useID, runtime::Value userData,
                                              OnInitedDisplayObject created, OnDestroyDisplayObject destroyed,
                                              OnMoveEnd moveEnd) {
    const DisplayObjectInfo& wanted = runtime::Required(request.get());
    Pooled<ObjectBaseInfo> info = _CreateBaseInfo(wanted._displayID, wanted._world, wanted._bDefaultShow, wanted._vPos,
                                                  wanted._fDir, wanted._fSize);
    const uint32_t handle = TakeHandleFor(info);
    if (info == nullptr) {
        return handle;
    }
    info->m_nUseID = useID;
    info->m_userData = std::move(userData);
    info->m_eCulllayer = wanted.GetCullLayer(*info->m_UserObject.As<std::shared_ptr<DISPLAYCONFIG>>());
    info->m_uShaderID = wanted._ShaderID;
    info->m_bAutoStart = wanted._bAutoStart;
    info->m_uROV = wanted._uROVMask;
    info->m_bNeedWaitAnim = wanted._bNeedWaitAnim;

    DisplayObjectQz& display =
        *CreateObjectWithConMsg(handle, std::move(info), std::move(moveEnd), std::move(created), std::move(destroyed));
    display.SetPickResultObj(wanted._PickResulf);
    RegisterCounted(handle, display);
    CheckShield(display);
    display.SetImportantDisplayObject(wanted._ImportDisplayer);
    return handle;
}

uint32_t ObjectSingleton::CreateDisplayObjectToEquip(const DisplayObjectInfo& request, OnInitedDisplayObject created,
                                                     OnDestroyDisplayObject destroyed, OnMoveEnd moveEnd) {
    Pooled<ObjectBaseInfo> info =
        _CreateEquipBaseInfo(request._displayID, request._world, request._bDefaultShow, request._vPos, request._fDir);
    const uint32_t handle = TakeHandleFor(info);
    if (info == nullptr) {
        return handle;
    }
    info->m_uMatId = request._uMatId;
    info->m_uROV = request._uROVMask;
    DisplayObjectQz& display =
        *CreateObjectWithConMsg(handle, std::move(info), std::move(moveEnd), std::move(created), std::move(destroyed));
    RegisterCounted(handle, display);
    // Bound displays do not count towards the limit on shown ones, hence no `CheckShield` here.
    // `DestroyAllDisplays` reads this flag to delete them last.
    display.m_bBindDisplay = true;
    return handle;
}

DisplayObjectQz* ObjectSingleton::CreateObjectWithConMsg(uint32_t handle, Pooled<ObjectBaseInfo> info,
                                                         OnMoveEnd moveEnd, OnInitedDisplayObject created,
                                                         OnDestroyDisplayObject destroyed) {
    // This test comes before the 2D one, so it wins even if both hold.
    if (GlobalConfig::GameType() == GlobalConfig::s_GameBolobo) {
        return runtime::Make<DisplayObjectBolo>(handle, std::move(info), std::move(moveEnd), std::move(created),
                                                std::move(destroyed));
    }
    if (GlobalConfig::Is2DGame()) {
        return runtime::Make<DisplayObject2D>(handle, std::move(info), std::move(moveEnd), std::move(created),
                                              std::move(destroyed));
    }
    return runtime::Make<DisplayObject3D>(handle, std::move(info), std::move(moveEnd), std::move(created),
                                          std::move(destroyed));
}

// Deletion ------------------------------------------------------------------------------------------------------------

void ObjectSingleton::DeleteDisplayObject(uint32_t handle) {
    DisplayObjectQz* display = GetDisplayObject(handle);
    if (display == nullptr) {
        return;
    }
    // The slot, the counts and the handle are settled before `WillDestroy` runs. A nested deletion
    // of the same handle then finds an empty slot and returns, so the handle is not freed twice.
    LeaveShieldCount(handle);
    m_isCounted.reset(handle);
    m_arrDisplayObjects[handle] = nullptr;
    m_displayHandles.freed.push_back(handle);
    if (handle == m_uMVPHandle) {
        m_uMVPHandle = m_uMVPOWHandle = 0;  // The next display with this handle is not the main player.
    }
    // The display is queued after those that it deletes, and also if one of its features throws.
    const runtime::ScopeExit enqueue([&] { m_arrDestroy.push_back(display); });
    // If A deletes B in this call, the queue ends in B, A. It is emptied from the back, so A is
    // destroyed before B.
    display->WillDestroy();
}

/// Destroys the last display of the queue. If that one is delayed, it first changes places with the first one from
/// `scanned` on that is not, and the delayed ones on the way are passed to `visitDelayed`. Returns false if no display
/// can be destroyed.
template <class Visit>
bool ObjectSingleton::DestroyOneDisplay(std::size_t& scanned, Visit visitDelayed) {
    if (scanned >= m_arrDestroy.size()) {
        return false;
    }
    // Take a queue of d1, r, d2, where only r is not delayed, and `scanned` 0. The loop visits d1
    // and stops at r, and the swap gives d1, d2, r. Then r is destroyed, `scanned` is 2, and the
    // next call returns false.
    if (m_arrDestroy.back()->bDelayDestroy) {
        const std::size_t last = m_arrDestroy.size() - 1;
        while (m_arrDestroy[scanned]->bDelayDestroy) {
            visitDelayed(*m_arrDestroy[scanned]);
            if (++scanned >= last) {
                return false;
            }
        }
        std::swap(m_arrDestroy[scanned++], m_arrDestroy.back());
    }
    // The display leaves the queue before `Destroy`, so that a display queued during that call is
    // not popped in its place.
    DisplayObjectQz* display = m_arrDestroy.back();
    m_arrDestroy.pop_back();
    display->Destroy();
    return true;
}

void ObjectSingleton::DestroyQueuedDisplays(double fTime, float fDTime) {
    const auto update = [=](DisplayObjectQz& delayed) { delayed.Update(fTime, fDTime); };
    std::size_t scanned = 0;
    int32_t budget = EngineQualitySet::s_DisplayDestroySpeed;
    // Because of `>= 0`, a speed of 2 allows three displays, at budgets 2, 1 and 0. A negative
    // speed allows none.
    while (budget >= 0 && DestroyOneDisplay(scanned, update)) {
        --budget;
    }
}

void ObjectSingleton::OnRestTime(float fRestTime) {
    std::size_t scanned = 0;
    // Here a speed of 3 allows at most two displays, and 1 or less allows none. The time is
    // checked before each one: with `fRestTime` 8, the loop ends once `OneFrameRestTime()` is 4 or
    // less. Delayed displays are passed over without an update.
    int32_t budget = EngineQualitySet::s_DisplayDestroySpeed - 1;
    while (budget > 0 && GlobalConfig::OneFrameRestTime() > fRestTime * 0.5f &&
           DestroyOneDisplay(scanned, [](DisplayObjectQz&) {})) {
        --budget;
    }
}

void ObjectSingleton::DestroyAllDisplays() {
    for (uint32_t handle = 1; handle <= m_emptyHandles.highest; ++handle) {
        DeleteEmptyDisplayObject(handle);
    }
    m_emptyHandles = {};

    // A display detaches and deletes those that hang on it, so the bound ones come last.
    ForEachDisplay([this](DisplayObjectQz& display) {
        if (!display.m_bBindDisplay) {
            DeleteDisplayObject(display.GetDisplayHandle());
        }
    });
    ForEachDisplay([this](DisplayObjectQz& display) { DeleteDisplayObject(display.GetDisplayHandle()); });
    // This loop ignores `bDelayDestroy`, so delayed displays go too. It looks at the back afresh
    // each time, which also covers displays queued during `Destroy`.
    while (!m_arrDestroy.empty()) {
        DisplayObjectQz* display = m_arrDestroy.back();
        m_arrDestroy.pop_back();
        display->Destroy();
    }
    // The reset waits until the queue is empty. A display deleted from within `Destroy` after a
    // reset would put its handle into `freed`, and `highest` would later reach the same number and
    // give it out twice.
    m_displayHandles = {};
    m_CopyForCutScene.clear();
    m_uMVPHandle = m_uMVPOWHandle = 0;
}

// Queries and the main player -----------------------------------------------------------------------------------------

uint32_t ObjectSingleton::LookUpObjectWithDisplayId(int32_t displayID) const {
    for (uint32_t handle = 1; handle <= m_displayHandles.highest; ++handle) {
        if (const DisplayObjectQz* display = m_arrDisplayObjects[handle];
            display != nullptr && display->GetDisplayID() == displayID) {
            return handle;
        }
    }
    // `GetDisplayObject` returns null for this value, so the result can be passed on to it
    // untested.
    return kDisplaySlots;
}

void ObjectSingleton::DisplayObjectPosDirty() {
    ForEachDisplay([](DisplayObjectQz& display) {
        if (PhysicsFeature* physics = display.GetPhysicsFeature()) {
            physics->SetPosDirty(true);
        }
    });
}

EquipData& ObjectSingleton::EquipCache() {
    if (m_equipCache == nullptr) {
        m_equipCache = std::make_unique<EquipData>();
    }
    return *m_equipCache;
}

void ObjectSingleton::SetMVPObject(uint32_t handle) {
    if (handle == 0) {
        LDebug::Error("MPV 对象不能为空对象");
    }
    // The old mark is removed before the new one is set. Naming the current main player again thus
    // leaves it marked; the reverse order would end with no mark.
    if (DisplayObjectQz* previous = GetDisplayObject(m_uMVPHandle)) {
        previous->SetMVP(false);
    }
    m_uMVPHandle = handle;
    DisplayObjectQz* display = GetDisplayObject(handle);
    // `UpdateFocus` follows this engine object, not the display. A handle without a display gives
    // 0, and nobody is followed.
    m_uMVPOWHandle = display != nullptr ? display->GetObjectHandle() : 0;
    if (display != nullptr) {
        display->SetMVP(true);
    }
}

// Copies for cut scenes -----------------------------------------------------------------------------------------------

uint32_t ObjectSingleton::CloneCutSceneObject(uint32_t original, bool trueWorld, OnInitedDisplayObject created) {
    DisplayObjectQz* source = GetDisplayObject(original);
    if (source == nullptr) {
        return 0;
    }
    Pooled<ObjectBaseInfo> info = Take<ObjectBaseInfo>();
    if (!source->CloneObjBaseInfo(*info)) {
        return 0;
    }
    const uint32_t handle = TakeHandleFor(info);
    if (info != nullptr) {
        DisplayObjectQz* copy =
            CreateObjectWithConMsg(handle, std::move(info), source->GetMoveEnd(), std::move(created));
        // The slot is filled before `CloneSelf`, so a lookup by handle from there already finds
        // the copy.
        m_arrDisplayObjects[handle] = copy;
        source->CloneSelf(*copy, trueWorld);
    }
    return handle;
}

void ObjectSingleton::AddCopyForCutScene(DisplayObjectQz& copy, uint32_t handle, bool trueWorld) {
    if (!trueWorld) {
        copy.SetworldType(eWorldType::eCutSceneWorld);
        if (runtime::Node* node = copy.GetNode()) {
            SceneNodeHelper::SetActiveNodesToLayer(*node, eCullLayerDefine::eCL_CutSceneWorld);
        }
    }
    m_arrDisplayObjects.at(handle) = &copy;
    m_CopyForCutScene.emplace_back(&copy);
}

void ObjectSingleton::DeleteCopyForCutScene() {
    // The list is emptied before the first deletion. A copy added while the loop runs goes into
    // the new list, so it cannot disturb the iteration and stays for the next call.
    for (const DisplayRef& copy : std::exchange(m_CopyForCutScene, {})) {
        DeleteDisplayObject(copy.Handle());
    }
}

// Anchors -------------------------------------------------------------------------------------------------------------

uint32_t ObjectSingleton::CreateEmptyDisplayObject(eWorldType world, runtime::Vec3 position, runtime::Vec3 direction,
                                                   float size) {
    // At most 127 anchors exist at once. Their numbers are independent of the displays', so handle
    // 5 may name one of each.
    const uint32_t handle = m_emptyHandles.Take(kEmptyDisplaySlots);
    if (handle == 0) {
        LDebug::Error("out of rance emptydisplay total numbers");
    } else {
        m_arrEmtpyDisObjs[handle] = runtime::Make<EmptyDisplayObject>(handle, world, position, direction, size);
    }
    return handle;
}

void ObjectSingleton::DeleteEmptyDisplayObject(uint32_t handle) {
    if (EmptyDisplayObject* anchor = GetEmptyDisplayObject(handle)) {
        // Clearing the slot before `Destroy` makes a nested deletion of this anchor do nothing, so
        // its handle is freed once.
        m_emptyHandles.freed.push_back(handle);
        m_arrEmtpyDisObjs[handle] = nullptr;
        anchor->Destroy();
    }
}

}  // namespace LightQz
