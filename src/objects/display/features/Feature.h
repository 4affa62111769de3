#pragma once

#include <cstdint>
#include <memory>

#include "kernel/core/LeakTracker.h"
#include "runtime/core/Object.h"

namespace LightQz {

class ConditionBase;
class DisplayObjectQz;
class DynamicObject;
struct DISPLAYCONFIG;

/// The feature slots of a display, in the order in which they are initialised and updated.
enum class eFeatureType : int32_t {
    eFT_EquitManager,
    eFT_Attach,
    eFT_Colorful,
    eFT_AnimationEvent,
    eFT_FindPath,
    eFT_Distortion,
    eFT_Outline,
    eFT_Gray,
    eFT_Physics,
    eFT_XRay,
    eFT_AferImage,
    eFT_EquitFlash,
    eFT_Shadow,
    eFT_RT,
    eFT_Warp,
    eFT_View,
    eFT_VP,
    eFT_Max,
};

/// Base of the objects that each own one aspect of a display, such as its equipment or its shadow. The display creates
/// a feature with `runtime::Make`, keeps it in a slot and destroys it. Subclasses inherit the constructor.
class Feature : public runtime::Object, public LeakTracker {
public:
    Feature(DisplayObjectQz* display, DynamicObject* body, std::shared_ptr<DISPLAYCONFIG> row,
            ConditionBase* condition);

    /// Called once the display has created its features. A feature that is created on demand may not receive it.
    virtual bool InitSelf() { return true; }
    /// Called when the body has been instantiated.
    virtual void OnDisplayBaseInited() {}
    virtual void Update(double /*fTime*/, float /*fDTime*/) {}
    virtual void SetShow(bool /*bShow*/) {}

    // A change of the display id calls the first before the old body is deleted, and the second with the new body.
    virtual bool ResetFeatureBegin(int32_t /*nNewDisplayID*/) { return false; }
    virtual void ResetFeatureEnd(DynamicObject* body, std::shared_ptr<DISPLAYCONFIG> row);

    /// Called when the display is deleted, which can be some frames before `Destroy`.
    virtual void WillDestroy() {}
    /// Overrides call it last. Afterwards references to the feature are null and its delegates do nothing.
    void Destroy() override;
    /// Copies the important flag.
    void CloneTo(LeakTracker* other, bool bShallowCopy) const override;

    /// Whether the body exists and is ready.
    bool IsInited() const;
    void SetCondiction(ConditionBase* condition) { m_con = condition; }
    bool Important() const { return m_ImportantedObject; }
    void SetImportant(bool value) { m_ImportantedObject = value; }
    DisplayObjectQz* displayObject() const { return m_disyplayobject; }

protected:
    bool IsAsset() const override { return false; }

    // These are null after `Destroy`. The body is also null if the registry could not create one.
    runtime::Ref<DynamicObject> m_object;
    std::shared_ptr<DISPLAYCONFIG> m_display;
    ConditionBase* m_con;  // The display is revealed once all of these conditions hold.
    DisplayObjectQz* m_disyplayobject;

    bool m_ImportantedObject = false;
};

}  // namespace LightQz
