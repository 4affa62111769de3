#pragma once

namespace runtime {
class ClipPlayer;
}

namespace LightQz {

/// The way to the states of an animation component.
struct AnimationProxy {
    /// What to walk for the states of an animation component: the component itself.
    static runtime::ClipPlayer& GetEnmulate(runtime::ClipPlayer& ani) { return ani; }
};

}  // namespace LightQz
