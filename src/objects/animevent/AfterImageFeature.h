#pragma once

#include "objects/animevent/AfterImageCollection.h"
#include "objects/display/features/Feature.h"

namespace LightQz {

/// Leaves fading ghosts of a display behind it while it moves. The after-image track of a skill switches it on.
class AfterImageFeature final : public Feature {
public:
    using Feature::Feature;

    void OnDisplayBaseInited() override;
    void Update(double fTime, float fDTime) override;
    void Destroy() override;
    void CloneTo(LeakTracker* other, bool bShallowCopy) const override;

    /// Removes the ghosts that are showing.
    void Clear() { m_handler.Clear(); }
    bool inited() const { return m_initialization; }

    bool enable() const { return m_handler.m_enable; }
    void Setenable(bool value) { m_handler.m_enable = value; }
    runtime::Color mixColor() const { return m_handler.m_mixedColor; }
    void SetmixColor(runtime::Color value) { m_handler.m_mixedColor = value; }
    float duration() const { return m_handler.m_duration; }
    void Setduration(float seconds) { m_handler.m_duration = seconds; }
    float interval() const { return m_handler.m_interval; }
    void Setinterval(float seconds) { m_handler.m_interval = seconds; }

private:
    AfterImageCollection m_handler;
    bool m_initialization = false;
};

}  // namespace LightQz
