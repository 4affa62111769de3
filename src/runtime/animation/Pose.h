#pragma once

#include <array>
#include <vector>

#include "runtime/animation/AnimationClip.h"

namespace runtime {

/// The properties that clips animate below one node: each is found by its text once, then written without a lookup.
/// Clips that play together meet here and are mixed by weight, the higher layers first.
///
/// Writing may run anybody's code (a node is switched off, a field has a setter), which may change clips and this pose.
/// What was started then ends where it is.
class Pose {
public:
    /// One clip's curves, tied to the properties that they drive.
    struct Tracks {
        struct Track {
            int32_t target = 0;
            bool euler = false;
            std::array<int32_t, 4> curves{-1, -1, -1, -1};  // among the clip's bindings
            std::array<int32_t, 4> segments{};              // where each curve was last
        };
        std::vector<Track> all;
        int32_t clipVersion = 0;  // of the clip and the pose when they were tied
        int32_t round = 0;
    };

    /// Bindings to what is not there are left out.
    Tracks Bind(const AnimationClip& clip, Node& root);
    /// False once the clip or this pose has changed; such tracks write nothing.
    bool Fits(const Tracks& tracks, const AnimationClip& clip) const {
        return tracks.round == round_ && tracks.clipVersion == clip.Version();
    }
    /// Forgets everything found.
    void Clear();

    /// Writes one clip's values.
    void Write(const AnimationClip& clip, Tracks& tracks, float time);
    void Write(const AnimationClip& clip, Tracks&& tracks, float time) { Write(clip, tracks, time); }

    /// Adds one of several clips; call it from the highest layer down. A layer leaves to those below what its weights
    /// lack to 1.
    void Mix(const AnimationClip& clip, Tracks& tracks, float time, float weight, int32_t layer);
    void WriteMix();

private:
    using Numbers = std::array<float, 4>;

    struct Target {
        enum class Kind : uint8_t { Position, Rotation, Scale, Active, Field, Reference, Float, Vector, TextureFrame };

        Kind kind = Kind::Field;
        Ref<Object> object;            // the transform, node, component or renderer
        const Field* field = nullptr;  // of the object
        std::shared_ptr<void> record;  // a place for the field's value, if it is a record behind operations
        int32_t property = -1;         // of the renderer's material

        // The mix so far: the finished layers with the share they left, and the present layer.
        Numbers done{};
        float left = 1;
        Numbers sum{};
        float weight = 0;
        int32_t layer = 0;
        // Objects do not mix: the one with the largest share is shown.
        Ref<Object> shown;
        float shownShare = 0;

        bool Same(const Target& other) const;
        Numbers Read() const;
        void Write(const Numbers& numbers);
        void Show(Object* shown);
        void EndLayer();
    };

    static bool Find(const AnimationClip::Binding& binding, Node& node, Target& target, int32_t& channel, bool& euler);
    static void Sample(const AnimationClip& clip, Tracks::Track& track, float time, Numbers& numbers);

    std::vector<Target> targets_;
    int32_t round_ = 0;  // grows with every `Clear`
};

}  // namespace runtime
