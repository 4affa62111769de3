#pragma once

#include <algorithm>
#include <limits>
#include <string>
#include <vector>

#include "runtime/animation/Curve.h"
#include "runtime/scene/Node.h"

namespace runtime {

/// A message that is sent when a playing clip passes `time`.
struct AnimationEvent {
    float time = 0;
    std::string message;  // sent to the player's node
    Value argument;
};

/// An animation asset: a set of curves, each bound to a node path below the player, a component type and a property.
/// Properties are "m_LocalPosition.x", "m_LocalRotation.w", "localEulerAngles.y", "m_LocalScale.z", "m_IsActive",
/// "material._Color.a" (on the renderer's own material), or a described field of the component, optionally followed by
/// a channel. The stored form "m_Enabled" also matches the field "enabled". A component whose fields are written
/// receives the message "OnAnimated", if its class registers that.
class AnimationClip final : public Object {
public:
    struct ObjectKey {
        float time = 0;
        Ref<Object> object;
    };
    struct Binding {
        std::string path;
        const Type* type = nullptr;
        std::string property;
        AnimationCurve curve;
        /// Used instead of the curve for a field that refers to an object, such as "m_Sprite". Each key gives the
        /// object from its time on. Sorted by time.
        std::vector<ObjectKey> objects = {};

        bool Empty() const { return curve.Keys().empty() && objects.empty(); }
        /// Returns the object at `time`, or the first key's object before the first key. `objects` must not be empty.
        Object* ObjectAt(float time) const;
    };

    const std::vector<Binding>& Bindings() const { return bindings_; }
    /// Replaces the curve of the same path, type and property; an empty curve removes it.
    void SetCurve(std::string_view path, const Type& type, std::string_view property, const AnimationCurve& curve);
    /// Like SetCurve, for object keys sorted by time.
    void SetObjects(std::string_view path, const Type& type, std::string_view property, std::vector<ObjectKey> keys);
    /// Replaces all curves. If several bind the same property, the last one wins.
    void SetCurves(std::vector<Binding> bindings);
    void Clear();
    /// The time of the last key. An object key counts one frame longer, because otherwise it would never be shown.
    float Length() const { return std::max(length_, lastObject_ + (frameRate > 0 ? 1 / frameRate : 0)); }
    /// Increases with every change of the curves, so that players know when to bind them again.
    int32_t Version() const { return version_; }

    WrapMode wrapMode = WrapMode::Default;
    float frameRate = 60;
    bool legacy = false;                 // authored for a ClipPlayer rather than an Animator; both play either kind
    std::vector<AnimationEvent> events;  // in order of time

    /// Applies the pose at `time` to the node and its descendants. Properties are looked up on every call, unless the
    /// node's ClipPlayer has this clip.
    void Sample(Node& node, float time) const;

    static void Describe(TypeInfo<AnimationClip>& type);

private:
    void Replace(Binding binding);
    void Changed();

    std::vector<Binding> bindings_;
    float length_ = 0;  // of the curves
    float lastObject_ = -std::numeric_limits<float>::infinity();
    int32_t version_ = 0;
};

}  // namespace runtime
