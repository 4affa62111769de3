#pragma once

namespace runtime {
class ClipPlayer;
}

namespace LightQz {

/// Gives access to the states of an animation component.
struct AnimationProxy {
    /// Returns the object whose states are enumerated, which is the component itself.
    static runtime::ClipPlayer& GetEnmulate(runtime::ClipPlayer& ani) { return ani; }
};

}  // namespace LightQz
