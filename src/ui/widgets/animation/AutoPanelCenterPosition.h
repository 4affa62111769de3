#pragma once

#include "runtime/math/Vectors.h"
#include "runtime/scene/Component.h"

namespace LightQz {
class UIPanel;
}

namespace ZUroz {

/// Moves its node to the centre of a clipped panel's visible area whenever that centre changes, so that the node stays
/// in view while the panel scrolls. Templates carry it.
class AutoPanelCenterPosition : public runtime::Behaviour {
public:
    void Update() override;
    static void Describe(runtime::TypeInfo<AutoPanelCenterPosition>& type);

    /// Without one, the panel of the parent node is used.
    runtime::Ref<LightQz::UIPanel> muipanel;

protected:
    void Wake() override;

private:
    runtime::Vec2 lastCenter, lastOffset;
};

}  // namespace ZUroz
