#pragma once

#include "objects/overlays/OverlayNode.h"
#include "objects/overlays/quads/CombinePlaneInfo.h"

namespace LightQz {

/// A textured rectangle on the screen with a node of its own. It shows nothing until its record has been given a size
/// and a texture rectangle.
class UIQuadObject {
public:
    UIQuadObject(runtime::Texture* texture, bool isUI);

    /// Changes to the record are drawn from the next `Update` on.
    CombinePlaneInfo& Data() { return m_data; }
    void Update();
    /// Stores the depth as the `extra` value of the node's option component.
    void SetDepth(int32_t depth) { m_node.Option().extra = depth; }
    void SetVisible(bool visible) { m_node.SetVisible(visible); }
    bool IsUI() const { return m_isUI; }

private:
    OverlayNode m_node{"ui_quad_object"};
    CombinePlaneInfo m_data;
    bool m_isUI;
};

}  // namespace LightQz
