#include "lua_api/ui/WidgetBridge.h"
#include "runtime/scene/Node.h"
#include "runtime/scene/Transform.h"
#include "ui/core/UISpace.h"
#include "ui/facade/UIShowFacade.h"
#include "ui/facade/UIUtilsFacade.h"

namespace luaBridge {

namespace {

using LightQz::UISpace;
using runtime::Transform;
using runtime::Vec3;

/// Gives scripts the parent, position, rotation and scale of a node of a UI instance.
struct TransformBridge {
    static bool SetParent(IdPair childAddress, IdPair parentAddress, bool isResetPos) {
        runtime::Node* child = childAddress.FindNode(RootIndex::ZeroAndMinusOne, Checked::Fully);
        runtime::Node* parent = parentAddress.FindNode(RootIndex::ZeroAndMinusOne, Checked::Fully);
        if (child == nullptr || parent == nullptr) {
            return false;
        }
        UIUtilsFacade::MoveContent(*child, *parent, isResetPos);
        return true;
    }
    static void SetParentToLayer(IdPair address, int32_t layerType) {
        runtime::Node* node = address.FindNode(RootIndex::ZeroAndMinusOne);
        if (node == nullptr) {
            return;
        }
        runtime::Node* layer = UIShowFacade::inst()->GetLayer(layerType);
        if (layer == nullptr) {
            throw runtime::KeyError("The UI root has no layer " + std::to_string(layerType) + ".");
        }
        UIUtilsFacade::SetSceneNodeParent(*node, *layer, false);
    }
    static void SetParentActive(Transform& transform, bool isActive) {
        UIUtilsFacade::SetSceneNodeParentActive(transform.GetNode(), isActive);
    }
    static void RemoveParent(Transform& transform) { UISpace::SetParent(transform.GetNode(), nullptr); }
    static void ResetTransform(Transform& transform) { UIUtilsFacade::ResetTransform(transform, true); }
};

const auto kTransformBridge =
    WidgetBridge<Transform>("TransformBridge", RootIndex::ZeroAndMinusOne)
        // Positions in the world are those with all layers shown, also while a layer is hidden by its scale.
        .GetSet("Position", &UISpace::PositionOf, &UISpace::MoveTo)
        .GetSet("LocalPosition", &Transform::LocalPosition, &Transform::SetLocalPosition)
        // Rotations are Euler angles in degrees.
        .GetSet("Rotate", &Transform::Euler, &Transform::SetEuler)
        .GetSet("LocalRotate", &Transform::LocalEuler, &Transform::SetLocalEuler)
        .GetSet("EulerAngles", &Transform::Euler, &Transform::SetEuler)
        .GetSet("LocalEulerAngles", &Transform::LocalEuler, &Transform::SetLocalEuler)
        .GetSet("LocalScale", &Transform::LocalScale, &Transform::SetLocalScale)
        .Function("GetScale", &Transform::Scale)
        // (x, y, z): converts a position in the world to the space of the node. The next function does the reverse.
        .Function("InverseTransformPoint", &UISpace::ToLocal)
        .Function("TransformPoint", &UISpace::ToWorld)
        .Function("WorldToLocalMatrixMultiplyPoint3x4", &UISpace::ToLocal)
        .Function("ResetTransform", &TransformBridge::ResetTransform)
        .Function("RemoveParent", &TransformBridge::RemoveParent)
        // (isActive)
        .Function("SetParentActive", &TransformBridge::SetParentActive)
        // (childId, childPart, parentId, parentPart, isResetPos): returns false if one of them is missing.
        .Static("SetParent", &TransformBridge::SetParent)
        // (layer): layers are the constants of `UIShowFacade`.
        .Static("SetParentToLayer", &TransformBridge::SetParentToLayer)
        // (x, y, z, layer): converts a position in the world to the space of the layer.
        .Static("WorldToLocalMatrixMultiplyPoint3x4InHeadPanel", &UIShowFacade::WorldToLayer);

}  // namespace

}  // namespace luaBridge
