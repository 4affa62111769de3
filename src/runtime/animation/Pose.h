#pragma once

#include <array>
#include <memory>
#include <optional>
#include <vector>

#include "runtime/animation/AnimationClip.h"
#include "runtime/scene/Transform.h"

namespace runtime {

/// The animated properties below one node, used by ClipPlayer and Animator. Each property is looked up by name once and
/// then written directly. Clips that play together are blended here by weight, higher layers first.
///
/// Writing a property may run arbitrary code (a setter, or the hooks of a deactivated node), which may modify clips or
/// this pose. In that case the write in progress stops early.
class Pose final : public DeferredPlacement {
public:
    Pose() = default;
    ~Pose() { ReleaseTransforms(); }
    Pose(const Pose&) = delete;
    Pose& operator=(const Pose&) = delete;

    enum class Kind : uint8_t { Position, Rotation, Scale, Active, Field, Reference, Float, Vector, TextureFrame };

    /// The curves of one clip, resolved to the properties that they animate.
    struct Tracks {
        struct Track {
            Ref<Transform> transform;  // set for a placement, so that writing it need not read the target
            int32_t target = 0;
            Kind kind = Kind::Field;
            bool euler = false;
            std::array<int32_t, 4> curves{-1, -1, -1, -1};  // indexes into the clip's bindings
            std::array<int32_t, 4> segments{};              // the last evaluated segment of each curve
            std::array<float, 4> sampled{};                 // the values that a placement is about to receive
        };
        std::vector<Track> all;
        std::size_t placements = 0;   // the number of tracks at the front of `all` that animate transforms
        std::optional<bool> claimed;  // whether this pose could claim all those transforms, once it has tried
        int32_t clipVersion = 0;      // versions of the clip and the pose at the time of binding
        int32_t poseVersion = 0;
    };

    /// Resolves the clip's bindings below `root`. Bindings whose node or property does not exist are skipped.
    Tracks Bind(const AnimationClip& clip, Node& root);
    /// Returns false once the clip or this pose has changed. Invalid tracks write nothing.
    bool IsValid(const Tracks& tracks, const AnimationClip& clip) const {
        return tracks.poseVersion == version_ && tracks.clipVersion == clip.Version();
    }
    /// Discards all resolved properties, which invalidates all tracks.
    void Clear();

    /// Writes one clip's values.
    void Write(const AnimationClip& clip, Tracks& tracks, float time);
    void Write(const AnimationClip& clip, Tracks&& tracks, float time) { Write(clip, tracks, time); }
    /// Like `Write`, but the curves of transforms are evaluated only when one of them is used, or at `Settle`.
    void WriteDeferred(AnimationClip& clip, const std::shared_ptr<Tracks>& tracks, float time);

    /// Adds one of several clips to the blend; call it from the highest layer down. If the weights of a layer add up to
    /// less than 1, the lower layers get the remainder.
    void Mix(const AnimationClip& clip, Tracks& tracks, float time, float weight, int32_t layer);
    void WriteMix();

private:
    using Numbers = std::array<float, 4>;

    struct Target {
        Kind kind = Kind::Field;
        Ref<Object> object;                         // the transform, node, component or renderer
        const Field* field = nullptr;               // of the object
        const Type::Message* onAnimated = nullptr;  // the object's handler, or null
        std::shared_ptr<void> record;               // temporary storage for a record that has a getter and setter
        int32_t property = -1;                      // of the renderer's material

        // The blend so far: the sum of the finished layers and the weight they left over, then the current layer.
        Numbers done{};
        float left = 1;
        Numbers sum{};
        float weight = 0;
        int32_t layer = 0;
        // Object references cannot be blended, so the one with the largest weight is used.
        Ref<Object> shown;
        float shownShare = 0;

        bool IsPlacement() const { return kind <= Kind::Scale; }
        bool Same(const Target& other) const;
        Numbers Read() const;
        void Write(const Numbers& numbers);
        void Show(Object* shown);
        void EndLayer();
    };

    static bool Find(const AnimationClip::Binding& binding, Node& node, Target& target, int32_t& channel, bool& euler);
    static void Sample(const AnimationClip& clip, Tracks::Track& track, float time, Numbers& numbers);

    void Apply() override;
    bool ClaimTransforms(const Tracks& tracks);
    void ReleaseTransforms();
    void WritePlacements(const AnimationClip& clip, Tracks& tracks, float time);
    void WriteProperties(const AnimationClip& clip, Tracks& tracks, float time);

    std::vector<Target> targets_;
    // The arguments of the last `WriteDeferred`.
    Ref<AnimationClip> deferredClip_;
    std::shared_ptr<Tracks> deferredTracks_;
    float deferredTime_ = 0;
    int32_t version_ = 0;  // incremented by `Clear`
};

}  // namespace runtime
