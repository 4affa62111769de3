#pragma once

#include <cstdint>

#include "runtime/math/Vectors.h"

namespace runtime {
class Node;
class Transform;
}  // namespace runtime

namespace luaBridge {

/// Where a view is placed on the screen. At an edge, it keeps its position along that edge.
struct eUIPositionFacadeType {
    static constexpr int32_t eCustom = 0, eCenter = 1, eLeft = 2, eTop = 3, eRight = 4, eBottom = 5, eLeftTop = 6,
                             eRightTop = 7, eLeftBottm = 8, eRightBottom = 9;
};

/// Helpers for parenting and placing UI nodes. The show facade, the list widgets and the Lua bridges call them.
class UIUtilsFacade : public eUIPositionFacadeType {
public:
    /// Resets the local rotation and scale, and optionally the local position.
    static void ResetTransform(runtime::Transform& transform, bool isResetPos);
    /// Moves the child below the parent at its world position, resets it as ResetTransform does, and gives it the
    /// parent's layer.
    static void SetSceneNodeParent(runtime::Node& child, runtime::Node& parent, bool isResetPos);
    /// Does the same for a node with widgets or effects, which then join the panel, the clip and the layer above them.
    static void MoveContent(runtime::Node& child, runtime::Node& parent, bool isResetPos);
    static void SetTransformParent(runtime::Transform& child, runtime::Transform& parent, bool isResetPos);
    /// If the two layers differ, the child and its descendants get the parent's.
    static void SetChildLayerByParentLayer(runtime::Node& child, const runtime::Node& parent);
    /// Sets the layer of the node, which may be null, and of its descendants.
    static void SetLayer(runtime::Node* node, int32_t layer);
    static void SetSceneNodeParentActive(const runtime::Node& child, bool isActive);
    /// Shows the node's sprite in grey or in colour. `includeChild` covers all sprites below the node, and
    /// `includeLabel` all labels at and below it, including inactive ones. The node may be null.
    static void makeGoGrayByGO(runtime::Node* node, bool isGray, bool includeChild, bool includeLabel);

    /// Returns the position of a view for a position type, and with `setTranPos` moves the view there. For `eCustom` it
    /// is (posX, posY), in local or world space. Otherwise it is a local position in whole units at which the view's
    /// panel is `posX` and `posY` away from the chosen edges.
    static runtime::Vec3 UIPanelLayout(runtime::Transform& target, int32_t uType, float posX, float posY, bool isLocal,
                                       bool setTranPos);
};

}  // namespace luaBridge
