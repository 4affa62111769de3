#pragma once

namespace runtime {
class ClipPlayer;
}

namespace LightQz {

struct AnimationProxy {
    /// What to walk for the states of an animation component: the component itself.
    static runtime::ClipPlayer& GetEnmulate(runtime::ClipPlayer& ani) { return ani; }
};

}  // namespace LightQz
