#pragma once

#include "objects/display/features/Feature.h"
#include "objects/engine/ObjectWrapper.h"

namespace LightQz {

/// Holds an outline request until the 3D display applies it, which is after the body's materials have been changed.
class OutlineFeature final : public Feature {
public:
    using Feature::Feature;

    /// A new body has no outline yet.
    void OnDisplayBaseInited() override { m_preDo = m_preDo || m_bIsOutline; }
    /// Nor has a new part of the suit.
    void OnSuitChanged() { m_preDo = m_preDo || m_bIsOutline; }

    bool IsOutline() const { return m_bIsOutline; }
    /// Ignored, with its colours and size, unless it changes the state.
    void SetCastOutline(bool outline, runtime::Color color1, runtime::Color color2, float size);
    /// Applies a pending request if the body is ready.
    void DoCastOutline();

private:
    bool m_bIsOutline = false;
    bool m_preDo = false;  // A request is pending.
    OutlineStyle m_style;
};

}  // namespace LightQz
