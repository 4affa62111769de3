#pragma once

namespace runtime {
class Transform;
}

namespace LightQz {

class UILabel;

/// A snapshot of what decides how large a node appears. Its owner compares two of them to notice a change.
struct SizeState {
    /// Throws NullReferenceError if there is no main camera.
    void CheckState(const runtime::Transform& transform);
    bool IsMatch(const SizeState& other) const { return sx == other.sx && sy == other.sy && cmrSize == other.cmrSize; }
    /// The camera's size is not copied.
    void CopyFrom(const SizeState& other);

    int size = 0;
    /// The scale that the node inherits, and its own.
    float sx = 0, sy = 0, lsx = 0, lsy = 0;
    /// The orthographic size of the main camera.
    float cmrSize = 0;
    /// Only the owner reads and writes these.
    float psx = 0, plsx = 0;
};

/// The snapshot of a label, in which `size` is the font size.
struct LabelState : SizeState {
    using SizeState::CheckState;
    void CheckState(const UILabel& label);
};

}  // namespace LightQz
