/*
 * Keeps the number of unshielded displays near a quality limit by shielding the surplus, and also
 * applies group visibility masks and shadow settings. A display enters the count through
 * `CheckShield`, may be shielded at once if the limit is exceeded, and gives its place to a
 * shielded one when it leaves. `m_inShieldCount` marks the counted handles,
 * `s_ShieldStrategyCount` is their number and `m_setShieldDisHandle` holds the shielded ones, so
 * the three must change together.
 */
#include "components/option/SceneNodeOption.h"
#include "data/render/RenderObjectVisiableMask.h"
#include "kernel/config/EngineQualitySet.h"
#include "kernel/core/LDebug.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/display/features/ShadowFeature.h"
#include "objects/registry/ObjectSingleton.h"

namespace LightQz {
namespace {

void WarnOfShield(std::string_view text) {
    LDebug::Warning(text, {}, {}, 2);
}

}  // namespace

/// Whether the registry knows the display. One that is under construction, or has been deleted, is not counted.
bool ObjectSingleton::OwnsHandle(const DisplayObjectQz& display) const {
    return GetDisplayObject(display.GetDisplayHandle()) == &display;
}

void ObjectSingleton::CheckShield(DisplayObjectQz& display) {
    const uint32_t handle = display.GetDisplayHandle();
    // Nothing happens unless the display's quota status differs from what is counted, so repeated
    // calls do not count it twice.
    if (!s_bUseShieldStrategy || !OwnsHandle(display) || m_inShieldCount[handle] == display.IsSubjectToQuota()) {
        return;
    }
    if (m_inShieldCount[handle]) {
        LeaveShieldCount(handle);
    } else {
        m_inShieldCount.set(handle);
        ++s_ShieldStrategyCount;
        ShieldIfFull(handle);
    }
}

void ObjectSingleton::OnImportanceChanged(DisplayObjectQz& display) {
    const uint32_t handle = display.GetDisplayHandle();
    if (!s_bUseShieldStrategy || !OwnsHandle(display) || !m_inShieldCount[handle]) {
        return;
    }
    if (display.ImportantDisplayObject()) {
        Unshield(handle);
    } else {
        ShieldIfFull(handle);
    }
}

// The handle must already be counted. With a limit of 10, an eleventh unshielded display gives 11
// - 0 > 10 and is shielded, after which 11 - 1 = 10 is no longer too many. Important displays are
// passed over, so they can push the number above the limit.
void ObjectSingleton::ShieldIfFull(uint32_t handle) {
    DisplayObjectQz& display = *m_arrDisplayObjects[handle];
    const bool isFull = s_ShieldStrategyCount - ShieldCount() > EngineQualitySet::s_MaxShowComplexObjectNums;
    if (isFull && !display.ImportantDisplayObject() && m_setShieldDisHandle.insert(handle).second) {
        display.SetbShield(true);
    }
}

void ObjectSingleton::LeaveShieldCount(uint32_t handle) {
    if (!m_inShieldCount[handle]) {
        return;
    }
    m_inShieldCount.reset(handle);
    --s_ShieldStrategyCount;
    // A shielded display that leaves frees no place. If an unshielded one leaves 12 counted with 2
    // shielded at a limit of 10, 11 - 2 = 9 lets one shielded display return.
    if (m_setShieldDisHandle.contains(handle)) {
        Unshield(handle);
    } else if (s_bAutoUnshield && ShieldCount() > 0 &&
               s_ShieldStrategyCount - ShieldCount() < EngineQualitySet::s_MaxShowComplexObjectNums) {
        Unshield(*m_setShieldDisHandle.begin());
    }
}

// The erase guards the call, so a display that was not shielded is left alone.
void ObjectSingleton::Unshield(uint32_t handle) {
    if (m_setShieldDisHandle.erase(handle) != 0) {
        m_arrDisplayObjects[handle]->SetbShield(false);
    }
}

void ObjectSingleton::ForceUnShield(DisplayObjectQz* display) {
    if (s_bAutoUnshield) {
        WarnOfShield("ForceUnShield 只有在禁用了自动解除屏蔽 ObjectSingleton.s_bAutoUnshield 的情况下，才可以去调用。");
    } else if (display == nullptr) {
        WarnOfShield("ObjectSingleton.ForceUnShield display == null");
    } else if (OwnsHandle(*display)) {
        Unshield(display->GetDisplayHandle());
    }
}

void ObjectSingleton::ClearAllShield() {
    s_ShieldStrategyCount = 0;
    m_inShieldCount.reset();
    m_setShieldDisHandle.clear();
}

bool ObjectSingleton::CheckMaskDisplay(DisplayObjectQz& display) {
    const uint32_t mask = display.ROVMask();
    if (mask == 0 || !display.IsInited() || !display.IsRoot()) {
        return true;
    }
    // Only a display that is requested to show takes one of its group's places.
    const bool visible =
        display.IsShow() ? RenderObjectVisiableMask::TryShow(mask) : (mask & RenderObjectVisiableMask::s_ROVMask) == 0;
    if (visible != display.IsShowing()) {
        display.SetVisible(visible);
    }
    return visible;
}

void ObjectSingleton::ApplyShadowSetting(runtime::Vec4 direction, bool trueWorldShadow) {
    // The displays' `ApplyShadowSetting` takes no arguments, so the shared settings are stored
    // before the displays are told.
    ShadowFeature::s_allowCreateTrueworldShadow = trueWorldShadow;
    ShadowFeature::s_panelShadowDirection.val = direction;
    ForEachDisplay([](DisplayObjectQz& display) { display.ApplyShadowSetting(); });
}

}  // namespace LightQz
