#pragma once

#include <algorithm>
#include <limits>
#include <string>
#include <vector>

#include "runtime/animation/Curve.h"
#include "runtime/scene/Node.h"

namespace runtime {

/// A message that goes out when a playing clip passes its time.
struct AnimationEvent {
    float time = 0;
    std::string message;  // sent to the player's node
    Value argument;
};

/// Curves bound to a node path below the player, a component type and a property: "m_LocalPosition.x",
/// "m_LocalRotation.w", "localEulerAngles.y", "m_LocalScale.z", "m_IsActive", "material._Color.a" (of a renderer's own
/// material), or a described field of the component, with or without the part of it that is meant. "m_Enabled" finds
/// the field "enabled", too.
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
        /// In place of a curve, for a field that refers to an object, such as "m_Sprite": what it refers to from each
        /// key on. In order of time.
        std::vector<ObjectKey> objects = {};

        bool Empty() const { return curve.Keys().empty() && objects.empty(); }
        /// Before the first key, the first one's; there must be one.
        Object* ObjectAt(float time) const;
    };

    const std::vector<Binding>& Bindings() const { return bindings_; }
    /// Replaces the curve of the same path, type and property; an empty curve removes it.
    void SetCurve(std::string_view path, const Type& type, std::string_view property, const AnimationCurve& curve);
    /// The same with objects, in order of time.
    void SetObjects(std::string_view path, const Type& type, std::string_view property, std::vector<ObjectKey> keys);
    /// All curves in place of those there were. Of several for one property the last one holds.
    void SetCurves(std::vector<Binding> bindings);
    void Clear();
    /// To the last key; one with an object lasts a frame more, or it would not be seen.
    float Length() const { return std::max(length_, lastObject_ + (frameRate > 0 ? 1 / frameRate : 0)); }
    /// Grows with every change of the curves, so that players notice.
    int32_t Version() const { return version_; }

    WrapMode wrapMode = WrapMode::Default;
    float frameRate = 60;
    std::vector<AnimationEvent> events;  // in order of time

    /// Writes the pose at that time to the node and what is below it. Properties are looked up each time, unless the
    /// node's ClipPlayer has the clip.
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
