#pragma once

#include <memory>
#include <vector>

#include "runtime/core/Object.h"

namespace runtime {
class Node;
}
namespace LightQz {
class UIPanel;
class UIWidget;
}  // namespace LightQz

namespace luaBridge {

class UIToSceneComponent;

/// The one sprite that dims everything below the topmost view that asks for a mask. While it is shown, the head layer
/// is out of sight. `UIShowFacade` tells it about every view that appears or disappears.
class ViewMask {
public:
    using View = std::shared_ptr<UIToSceneComponent>;

    /// Takes the mask's panel from the node, and its sprite from the node's first child.
    void Attach(const runtime::Node& node);

    void OnShown(const View& view);
    void OnNoLongerShown(const View& view);
    /// For a view that is destroyed, perhaps while it is open.
    void Forget(const View& view);
    /// Whether the view is shown and asks for the mask.
    bool IsMasked(const View& view) const;

    bool IsShown() const { return m_curMaskState; }
    bool WasSwitched() const { return m_isChangeMaskState; }

private:
    void SetMasked(const View& view, bool isMasked);
    void Switch();
    /// Puts the mask directly below the topmost masked view, or below all layers while any masked view asks for that.
    /// Its alpha is the topmost view's.
    void FollowTopmost();

    runtime::Ref<LightQz::UIPanel> m_maskPanel;
    runtime::Ref<LightQz::UIWidget> m_maskSpt;
    /// The masked views that are shown.
    std::vector<View> m_maskComp;
    bool m_curMaskState = false;
    bool m_isChangeMaskState = false;
};

}  // namespace luaBridge
