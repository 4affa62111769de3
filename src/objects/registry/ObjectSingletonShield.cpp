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

// The registry notes which handles it has counted, so that no order of calls can make the counts drift. A display that
// is still under construction, or has been deleted, does not own the handle and is ignored.

void ObjectSingleton::CheckShield(uint32_t handle, DisplayObjectQz& display, bool add) {
    if (!s_bUseShieldStrategy || display.worldType() != eWorldType::eTrueWorld ||
        GetDisplayObject(handle) != &display) {
        return;
    }
    if (add && !m_inShieldCount[handle]) {
        m_inShieldCount.set(handle);
        ++s_ShieldStrategyCount;
    }
    if (!m_inShieldCount[handle] || m_setShieldDisHandle.contains(handle)) {
        return;
    }
    const bool hasRoom = s_ShieldStrategyCount - ShieldCount() <= EngineQualitySet::s_MaxShowComplexObjectNums;
    if (!hasRoom && !display.ImportantDisplayObject()) {
        m_setShieldDisHandle.insert(handle);
        display.SetbShield(true);
    } else if (display.bShield()) {
        display.SetbShield(false);  // It has been detached from a shielded parent.
    }
}

void ObjectSingleton::CheckUnShield(uint32_t handle, DisplayObjectQz& display, bool remove) {
    if (!s_bUseShieldStrategy || GetDisplayObject(handle) != &display) {
        return;
    }
    if (display.worldType() != eWorldType::eTrueWorld) {
        if (display.bShield()) {
            WarnOfShield(
                "ObjectSingleton.CheckUnShield Error！ 可能是在创建形象时 worldType 默认为 TrueWorld "
                "，然后又修改了 worldType 导致的。");
        }
    } else if (remove) {
        LeaveShieldCount(handle);
    } else {
        Unshield(handle);
    }
}

void ObjectSingleton::LeaveShieldCount(uint32_t handle) {
    if (!m_inShieldCount[handle]) {
        return;
    }
    m_inShieldCount.reset(handle);
    --s_ShieldStrategyCount;
    if (m_setShieldDisHandle.contains(handle)) {
        Unshield(handle);
    } else if (s_bAutoUnshield && ShieldCount() > 0 &&
               s_ShieldStrategyCount - ShieldCount() < EngineQualitySet::s_MaxShowComplexObjectNums) {
        Unshield(*m_setShieldDisHandle.begin());
    }
}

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
    } else if (GetDisplayObject(display->GetDisplayHandle()) == display) {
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
    ShadowFeature::s_allowCreateTrueworldShadow = trueWorldShadow;
    ShadowFeature::s_panelShadowDirection.val = direction;
    ForEachDisplay([](DisplayObjectQz& display) { display.ApplyShadowSetting(); });
}

}  // namespace LightQz
