/*
 * Takes the snapshots, splitting a node's scale into its own part and the inherited part.
 */
#include "ui/text/LabelState.h"

#include "runtime/graphics/Camera.h"
#include "ui/text/UILabel.h"

namespace LightQz {

void SizeState::CheckState(const runtime::Transform& transform) {
    lsx = transform.LocalScale().x;
    lsy = transform.LocalScale().y;
    // Dividing out the node's own scale leaves the inherited one: 6 in total and 2 of its own give
    // 3.
    sx = transform.Scale().x / lsx;
    sy = transform.Scale().y / lsy;
    cmrSize = runtime::Ref(runtime::Camera::Main())->orthographicSize;
}

void SizeState::CopyFrom(const SizeState& other) {
    size = other.size;
    sx = other.sx;
    sy = other.sy;
    lsx = other.lsx;
    lsy = other.lsy;
}

void LabelState::CheckState(const UILabel& label) {
    size = label.fontSize();
    CheckState(label.Transform());
}

}  // namespace LightQz
