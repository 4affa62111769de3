/*
 * Connects the curves of animation clips to properties of a node tree and writes the sampled
 * values. Bind resolves a clip into Tracks, which refer by index to targets shared by all clips of
 * the pose. Write applies one clip at once, while WriteDeferred writes properties at once but can
 * leave transforms to Apply. For blending, Mix is called for each clip, layer by layer from the
 * highest down, and WriteMix then writes the result. Setters can run foreign code that changes the
 * pose, so loops that write recheck the version or validity on each round.
 */
#include "runtime/animation/Pose.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "runtime/core/Numbers.h"
#include "runtime/graphics/Renderer.h"

namespace runtime {
namespace {

using Numbers = std::array<float, 4>;

// Values of every numeric kind are spread over four floats, with unused ones at 0, so that
// sampling and blending need no case for each type.
Numbers Spread(Vec3 v) {
    return {v.x, v.y, v.z, 0};
}
Numbers Spread(Quat q) {
    return {q.x, q.y, q.z, q.w};
}
Numbers Spread(Vec4 v) {
    return {v.x, v.y, v.z, v.w};
}
Vec3 ToVec3(const Numbers& n) {
    return {n[0], n[1], n[2]};
}
Quat ToQuat(const Numbers& n) {
    return {n[0], n[1], n[2], n[3]};
}

/// The same as `Normalize`. It is inlined here, because it runs for every bone.
Quat UnitRotation(Vec3 axis, float w) {
    const float length = std::sqrt(Dot(axis, axis) + w * w);
    const float scale = 1 / length;
    // A zero length makes `scale` infinite, but the comparison then picks kNoRotation, as it does
    // for a NaN length.
    return length > kNoLength ? Quat{axis.x * scale, axis.y * scale, axis.z * scale, w * scale} : kNoRotation;
}

/// Stored clips name the fields of built-in components in the form "m_LocalScale", "m_Enabled".
std::string PlainName(std::string_view name) {
    std::string plain(name.starts_with("m_") ? name.substr(2) : name);
    // Only a name that had the prefix is changed: "m_LocalScale" becomes "localScale", while
    // "LocalScale" stays as it is.
    if (plain.size() < name.size() && !plain.empty() && plain[0] >= 'A' && plain[0] <= 'Z') {
        plain[0] += 'a' - 'A';
    }
    return plain;
}

/// 0 to 3 for x to w and r to a, -1 for anything else.
int32_t ChannelOf(std::string_view part) {
    // The two alphabets lie four apart, so "g" at index 5 gives channel 1, the same as "y".
    const std::size_t index = part.size() == 1 ? std::string_view("xyzwrgba").find(part[0]) : std::string_view::npos;
    return index == std::string_view::npos ? -1 : static_cast<int32_t>(index % 4);
}

bool IsNumber(const Type& type) {
    switch (type.GetKind()) {
        case Type::Kind::Bool:
        case Type::Kind::Integer:
        case Type::Kind::Enum:
        case Type::Kind::Float: return true;
        default: return false;
    }
}

float ReadNumber(const Field& field, const void* object) {
    const Value value = field.Get(object);
    double number = 0;
    // A value that does not convert to a number counts as 1 or 0 by its truth.
    return value.ToNumber(number) ? static_cast<float>(number) : static_cast<float>(value.IsTruthy());
}

/// Tells a component that one of its fields was written.
void Notify(const Ref<Object>& component, const Type::Message* onAnimated) {
    if (onAnimated != nullptr && component) {
        (*onAnimated)(component.Get(), {});
    }
}

void WriteNumber(const Field& field, void* object, float number) {
    // Blending can produce fractions for any kind, so a bool switches at 0.5, and integers and
    // enums are rounded.
    switch (field.ValueType().GetKind()) {
        case Type::Kind::Bool: field.Set(object, number >= 0.5f); break;
        case Type::Kind::Float: field.Set(object, number); break;
        default: field.Set(object, RoundToInt(number)); break;
    }
}

}  // namespace

// Finding -------------------------------------------------------------------------------------------------------

bool Pose::Find(const AnimationClip::Binding& binding, Node& node, Target& target, int32_t& channel, bool& euler) {
    // Fills `target` and returns whether the binding can be animated on this node. After a false
    // result the outputs may be half filled and must be dropped, as Bind does. Materials, nodes
    // and transforms have fixed property names; other components are looked up through their type
    // description.
    std::string_view property = binding.property;
    // Bind passes both of these uninitialised.
    euler = false;
    channel = 0;

    const bool material = binding.type->Is(TypeOf<Material>());
    if (material || property.starts_with("material.")) {
        // A binding to the material type names the property directly, one to another type needs
        // the prefix.
        property.remove_prefix(material ? 0 : std::string_view("material.").size());
        target.object = node.Get<Renderer>();
        // The last dot separates the channel: "_Color.g" is channel 1 of the vector "_Color",
        // while a name without a dot is a single float.
        const std::size_t dot = property.rfind('.');
        const std::string_view name = property.substr(0, dot);
        target.kind = dot == std::string_view::npos ? Kind::Float : Kind::Vector;
        target.property = Shader::Id(name);
        if (target.kind == Kind::Vector) {
            channel = ChannelOf(property.substr(dot + 1));
            // Scale and offset of a texture share one vector, so "_MainTex_ST.z" becomes channel 2
            // of the frame of "_MainTex", which Read fills with the x offset.
            if (name.ends_with("_ST")) {
                target.kind = Kind::TextureFrame;
                target.property = Shader::Id(name.substr(0, name.size() - 3));
            }
        }
        return target.object && channel >= 0;
    }

    const std::size_t dot = property.find('.');
    const std::string plain = PlainName(property.substr(0, dot));
    const std::string_view part = dot == std::string_view::npos ? "" : property.substr(dot + 1);
    if (binding.type == &TypeOf<Node>()) {
        target.kind = Kind::Active;
        target.object = &node;
        return plain == "isActive";
    }
    if (binding.type == &TypeOf<Transform>()) {
        // Angles and quaternions both drive the same rotation target. `euler` records how the
        // curves are to be read.
        euler = plain.starts_with("localEulerAngles");
        // Field stands here for a name that a transform does not support, and the return below
        // rejects it.
        target.kind = plain == "localPosition"            ? Kind::Position
                      : plain == "localScale"             ? Kind::Scale
                      : euler || plain == "localRotation" ? Kind::Rotation
                                                          : Kind::Field;
        target.object = &node.Transform();
        channel = ChannelOf(part);
        return target.kind != Kind::Field && channel >= 0;
    }

    Component* component = node.Get(*binding.type);
    if (component == nullptr) {
        return false;
    }
    const Type& type = component->ExactType();
    target.kind = Kind::Field;
    target.object = component;
    target.onAnimated = type.FindMessage("OnAnimated");
    // The name as stored has priority, so a field that really begins with "m_" is found before the
    // plain form is tried.
    target.field = type.FindField(property.substr(0, dot));
    if (target.field == nullptr) {
        target.field = type.FindField(plain);
    }
    if (target.field == nullptr || !target.field->CanWrite()) {
        return false;
    }
    const Type& fieldType = target.field->ValueType();
    // Object keys can only replace a whole reference field. Each object must fit its element type,
    // or be null, because Show assigns it without another check.
    if (!binding.objects.empty()) {
        target.kind = Kind::Reference;
        return part.empty() && fieldType.GetKind() == Type::Kind::Reference &&
               std::ranges::all_of(binding.objects, [&](const AnimationClip::ObjectKey& key) {
                   return !key.object || fieldType.Element().Matches(key.object.Get());
               });
    }
    if (part.empty()) {
        return IsNumber(fieldType);
    }
    const Field* found = fieldType.GetKind() == Type::Kind::Record ? fieldType.FindField(part) : nullptr;
    // The position in the field list is the channel, which is also the order in which Read and
    // Write go through the record.
    channel = found != nullptr ? static_cast<int32_t>(found - fieldType.Fields().data()) : -1;
    // A record without an address can be reached only as a whole, so it needs a buffer into which
    // Read loads it and from which Write stores it.
    if (channel >= 0 && target.field->Address(component) == nullptr) {
        target.record = fieldType.MakeValue();
    }
    // A record must fit into the four floats, and all its fields must be numeric, because Write
    // sets every one of them.
    return channel >= 0 && fieldType.Fields().size() <= 4 &&
           std::ranges::all_of(fieldType.Fields(), [](const Field& field) { return IsNumber(field.ValueType()); });
}

// Resolves each binding of the clip and groups the curves by target. Bindings that find no node or
// no suitable property are skipped, and the rest of the clip still plays. The versions stored here
// tie the result to the current state of both clip and pose.
Pose::Tracks Pose::Bind(const AnimationClip& clip, Node& root) {
    Tracks tracks;
    tracks.clipVersion = clip.Version();
    tracks.poseVersion = version_;
    const std::vector<AnimationClip::Binding>& bindings = clip.Bindings();
    Node* node = nullptr;
    for (std::size_t i = 0; i < bindings.size(); ++i) {
        const AnimationClip::Binding& binding = bindings[i];
        // Looks up the child only when the path changes, which saves searches where bindings of
        // one node follow each other.
        if (i == 0 || binding.path != bindings[i - 1].path) {
            node = binding.path.empty() ? &root : root.Child(binding.path);
        }
        Target target;
        int32_t channel;
        bool euler;
        // The last condition rejects object keys on a numeric target.
        if (node == nullptr || !Find(binding, *node, target, channel, euler) ||
            binding.objects.empty() == (target.kind == Kind::Reference)) {
            continue;
        }
        // Reusing a target that another clip already bound is what lets Mix add several clips into
        // the same sum.
        const auto known = std::ranges::find_if(targets_, [&](const Target& other) { return other.Same(target); });
        // If nothing was found, this equals the old size, which is the index that push_back fills
        // next.
        const auto index = static_cast<int32_t>(known - targets_.begin());
        if (known == targets_.end()) {
            targets_.push_back(std::move(target));
        }
        // Angle curves and quaternion curves for one rotation stay in separate tracks, because
        // their channels mean different things.
        const auto sameTrack = [&](const Tracks::Track& track) {
            return track.target == index && track.euler == euler;
        };
        auto track = std::ranges::find_if(tracks.all, sameTrack);
        if (track == tracks.all.end()) {
            track = tracks.all.insert(track, Tracks::Track());
            track->target = index;
            track->euler = euler;
            track->kind = targets_[index].kind;
            // Keeping the transform in the track lets WritePlacements work without going through
            // the targets.
            if (targets_[index].IsPlacement()) {
                track->transform = &node->Transform();
            }
        }
        track->curves[channel] = static_cast<int32_t>(i);
    }
    // Moves the transform tracks to the front, where WritePlacements takes the first `placements`
    // entries and WriteProperties starts after them. Tracks in the order field, position, active,
    // scale become position, scale, field, active with `placements` = 2.
    const auto properties = std::stable_partition(
        tracks.all.begin(), tracks.all.end(), [](const Tracks::Track& track) { return track.transform != nullptr; });
    tracks.placements = static_cast<std::size_t>(properties - tracks.all.begin());
    return tracks;
}

void Pose::Clear() {
    // Settling comes before the version changes, and the transforms are released while the targets
    // that list them still exist.
    Settle();
    ReleaseTransforms();
    deferredClip_ = nullptr;
    targets_.clear();
    ++version_;
}

// Writing -------------------------------------------------------------------------------------------------------

inline void Pose::Sample(const AnimationClip& clip, Tracks::Track& track, float time, Numbers& numbers) {
    // Channels without a curve are left untouched, so the caller decides what they hold. The
    // segment cache belongs to the track and speeds up steady playback.
    for (int i = 0; i < 4; ++i) {
        if (track.curves[i] >= 0) {
            numbers[i] = clip.Bindings()[track.curves[i]].curve.At(time, track.segments[i]);
        }
    }
}

void Pose::Write(const AnimationClip& clip, Tracks& tracks, float time) {
    Settle();
    WritePlacements(clip, tracks, time);
    WriteProperties(clip, tracks, time);
}

void Pose::WriteDeferred(AnimationClip& clip, const std::shared_ptr<Tracks>& tracks, float time) {
    // The claim is attempted once per binding and its result kept. A clip without transform
    // tracks, or with one that cannot be claimed, is written at once from then on.
    if (!tracks->claimed) {
        tracks->claimed = ClaimTransforms(*tracks);
    }
    if (!*tracks->claimed) {
        Write(clip, *tracks, time);
        return;
    }
    if (deferredTracks_ != tracks) {
        Settle();  // The earlier clip may have animated channels that this one leaves alone.
        deferredTracks_ = tracks;
        deferredClip_ = &clip;
    }
    // Repeated calls with the same tracks just replace the time, so transform curves are not
    // evaluated here, only when the placements are written.
    deferredTime_ = time;
    SetPending();
    WriteProperties(clip, *tracks, time);
}

void Pose::Apply() {
    if (deferredClip_) {
        WritePlacements(*deferredClip_, *deferredTracks_, deferredTime_);
    }
}

bool Pose::ClaimTransforms(const Tracks& tracks) {
    // A transform that no longer exists does not block the claim, since WritePlacements skips it.
    return tracks.placements > 0 &&
           std::all_of(tracks.all.begin(), tracks.all.begin() + tracks.placements,
                       [this](const Tracks::Track& track) { return !track.transform || Claim(*track.transform); });
}

void Pose::ReleaseTransforms() {
    for (const Target& target : targets_) {
        if (target.IsPlacement() && target.object) {
            Release(static_cast<Transform&>(*target.object));
        }
    }
}

// An equal value is not written, because that would still mark everything below the transform as changed.
void Pose::WritePlacements(const AnimationClip& clip, Tracks& tracks, float time) {
    if (!IsValid(tracks, clip)) {
        return;
    }
    // Evaluating all curves first lets the processor overlap the writes to different transforms.
    const std::span<Tracks::Track> placements = std::span(tracks.all).first(tracks.placements);
    for (Tracks::Track& track : placements) {
        Sample(clip, track, time, track.sampled);
    }
    for (const Tracks::Track& track : placements) {
        Transform* transform = track.transform.Get();
        if (transform == nullptr) {
            continue;
        }
        const float x = track.sampled[0], y = track.sampled[1], z = track.sampled[2], w = track.sampled[3];
        // `sampled` is meaningful only where a curve exists, so other components come from the
        // transform: with a curve for y alone giving 5, (1, 2, 3) becomes (1, 5, 3).
        const auto over = [&](auto before) {
            before.x = track.curves[0] >= 0 ? x : before.x;
            before.y = track.curves[1] >= 0 ? y : before.y;
            before.z = track.curves[2] >= 0 ? z : before.z;
            return before;
        };
        if (track.kind == Kind::Position) {
            const Vec3 before = transform->LocalPosition();
            if (const Vec3 next = over(before); next != before) {
                transform->SetLocalPosition(next);
            }
        } else if (track.kind == Kind::Scale) {
            const Vec3 before = transform->LocalScale();
            if (const Vec3 next = over(before); next != before) {
                transform->SetLocalScale(next);
            }
        } else if (track.euler) {
            const Vec3 before = transform->LocalEuler();
            if (const Vec3 next = over(before); next != before) {
                transform->SetLocalEuler(next);
            }
        } else {
            const Quat before = transform->LocalRotation();
            // Components are sampled separately and may be mixed with current ones, so the result
            // is in general not of unit length and must be normalized before it is compared and
            // set.
            const Vec3 axis = over(Vec3{before.x, before.y, before.z});
            if (const Quat next = UnitRotation(axis, track.curves[3] >= 0 ? w : before.w); next != before) {
                transform->SetLocalRotation(next);
            }
        }
    }
}

void Pose::WriteProperties(const AnimationClip& clip, Tracks& tracks, float time) {
    // Validity is tested on every round because a setter or OnAnimated may have cleared the pose,
    // after which the target indices no longer apply.
    for (std::size_t i = tracks.placements; i < tracks.all.size() && IsValid(tracks, clip); ++i) {
        Tracks::Track& track = tracks.all[i];
        Target& target = targets_[track.target];
        if (!target.object) {
            continue;
        }
        if (target.kind == Kind::Reference) {
            // Reference bindings have no channels, so their curve is at index 0.
            target.Show(clip.Bindings()[track.curves[0]].ObjectAt(time));
            continue;
        }
        // Starting from the current value keeps the channels without a curve, and comparing
        // afterwards avoids calling setters for nothing.
        const Numbers before = target.Read();
        Numbers numbers = before;
        Sample(clip, track, time, numbers);
        if (numbers != before) {
            target.Write(numbers);
        }
    }
}

// Adds one clip to the running blend without writing anything. Within a layer, weighted values
// gather in `sum` and `weight`: values 10 and 20 with weights 0.25 and 0.75 give a sum of 17.5 and
// a weight of 1. EndLayer then folds the layer into `done`.
void Pose::Mix(const AnimationClip& clip, Tracks& tracks, float time, float weight, int32_t layer) {
    Settle();
    for (std::size_t i = 0; i < tracks.all.size() && IsValid(tracks, clip); ++i) {
        Tracks::Track& track = tracks.all[i];
        Target& target = targets_[track.target];
        // The first clip of another layer closes the previous one for this target, so the clips of
        // one layer have to be mixed together.
        if (target.layer != layer) {
            target.EndLayer();
            target.layer = layer;
        }
        // Once higher layers have used up the full weight, lower ones cannot contribute and are
        // not sampled.
        if (!target.object || target.left <= 0) {
            continue;
        }
        if (target.kind == Kind::Reference) {
            // References cannot be averaged, so the object with the largest share wins, and on a
            // tie the one mixed first.
            if (const float share = target.left * weight; share > target.shownShare) {
                target.shown = clip.Bindings()[track.curves[0]].ObjectAt(time);
                target.shownShare = share;
            }
            target.weight += weight;
            continue;
        }
        // Channels of a vector that the clip does not animate keep their current values.
        Numbers numbers;
        if (track.euler) {
            // Reading the angles of a blended rotation is expensive, and most clips replace all three.
            const bool replacesAll = track.curves[0] >= 0 && track.curves[1] >= 0 && track.curves[2] >= 0;
            numbers = replacesAll ? Numbers{} : Spread(static_cast<Transform&>(*target.object).LocalEuler());
            Sample(clip, track, time, numbers);
            numbers = Spread(FromEuler(ToVec3(numbers)));
        } else {
            numbers = target.Read();
            Sample(clip, track, time, numbers);
        }
        float share = weight;
        if (target.kind == Kind::Rotation) {
            const Quat rotation = Normalize(ToQuat(numbers));
            numbers = Spread(rotation);
            // q and -q are the same rotation, so quaternions must be in the same hemisphere before they are blended.
            share = Dot(rotation, ToQuat(target.sum)) < 0 ? -weight : weight;
        }
        for (int n = 0; n < 4; ++n) {
            target.sum[n] += numbers[n] * share;
        }
        // Adds the plain weight even if the quaternion was negated, because the sign only picks
        // the hemisphere.
        target.weight += weight;
    }
}

// Closes the last layer of each target, writes the result and resets the blend for the next round
// of Mix calls. If a setter changes the version, the loop stops, because `targets_` may have been
// emptied.
void Pose::WriteMix() {
    const int32_t poseVersion = version_;
    for (std::size_t i = 0; i < targets_.size() && poseVersion == version_; ++i) {
        Target& target = targets_[i];
        target.EndLayer();
        // The blend state is reset before anything is written, so it is cleared even for targets
        // that are skipped, and nothing has to touch the target after its setter ran.
        const float totalWeight = 1 - std::exchange(target.left, 1.0f);
        Numbers numbers = std::exchange(target.done, Numbers{});
        if (totalWeight <= 0 || !target.object) {
            continue;
        }
        if (target.kind == Kind::Reference) {
            target.shownShare = 0;
            target.Show(std::exchange(target.shown, nullptr).Get());
            continue;
        }
        for (float& number : numbers) {
            // Spreads a partial weight to full strength: a single clip with value 10 and weight
            // 0.5 leaves 5 in `done`, and 5 / 0.5 is 10 again.
            number /= totalWeight;
        }
        if (target.kind == Kind::Rotation) {
            // A weighted sum of unit quaternions is generally shorter than one.
            numbers = Spread(Normalize(ToQuat(numbers)));
        }
        if (numbers != target.Read()) {
            target.Write(numbers);
        }
    }
}

// A property ----------------------------------------------------------------------------------------------------

bool Pose::Target::Same(const Target& other) const {
    // `onAnimated` and `record` are left out, as they follow from the object and the field.
    return kind == other.kind && object == other.object && field == other.field && property == other.property;
}

/// Adds the current layer to the blend, weighted by what the higher layers left over.
void Pose::Target::EndLayer() {
    if (weight > 0) {
        // A layer takes at most what is left, and weights above 1 are scaled down. If value 10 has
        // weight 0.25 in the first layer, `done` is 2.5 and `left` 0.75. Value 20 with weight 2
        // below it then adds 40 * 0.75 / 2 = 15, giving 17.5 with nothing left.
        const float share = left * std::min(weight, 1.0f);
        // Layers need the same hemisphere test as clips, since each layer chose its sign on its
        // own.
        const bool turned = kind == Kind::Rotation && Dot(ToQuat(sum), ToQuat(done)) < 0;
        for (int n = 0; n < 4; ++n) {
            done[n] += sum[n] * ((turned ? -share : share) / weight);
        }
        left -= share;
        sum = {};
        weight = 0;
    }
}

Numbers Pose::Target::Read() const {
    switch (kind) {
        case Kind::Position: return Spread(static_cast<Transform&>(*object).LocalPosition());
        case Kind::Rotation: return Spread(static_cast<Transform&>(*object).LocalRotation());
        case Kind::Scale: return Spread(static_cast<Transform&>(*object).LocalScale());
        case Kind::Active: return {static_cast<Node&>(*object).Active() ? 1.0f : 0.0f};
        case Kind::Field: break;
        // The material kinds end up here. References do not, because the callers handle them
        // before reading.
        default: {
            const Material* material = static_cast<Renderer&>(*object).OwnMaterial();
            if (material == nullptr) {
                return {};
            }
            if (kind == Kind::TextureFrame) {
                const Vec2 scale = material->TextureScale(property), offset = material->TextureOffset(property);
                return {scale.x, scale.y, offset.x, offset.y};
            }
            return kind == Kind::Float ? Numbers{material->Float(property)} : Spread(material->Vector(property));
        }
    }
    const Type& fieldType = field->ValueType();
    if (fieldType.GetKind() != Type::Kind::Record) {
        return {ReadNumber(*field, object.Get())};
    }
    Numbers numbers{};
    const void* address = field->Address(object.Get());
    if (address == nullptr) {
        // Loads the whole value into the buffer, so its fields can be read like those of a record
        // in memory.
        field->Load(object.Get(), record.get());
        address = record.get();
    }
    for (std::size_t i = 0; i < fieldType.Fields().size(); ++i) {
        numbers[i] = ReadNumber(fieldType.Fields()[i], address);
    }
    return numbers;
}

void Pose::Target::Write(const Numbers& numbers) {
    switch (kind) {
        case Kind::Position: static_cast<Transform&>(*object).SetLocalPosition(ToVec3(numbers)); return;
        case Kind::Rotation: static_cast<Transform&>(*object).SetLocalRotation(ToQuat(numbers)); return;
        case Kind::Scale: static_cast<Transform&>(*object).SetLocalScale(ToVec3(numbers)); return;
        // A blended activation switches at the same threshold as a bool field.
        case Kind::Active: static_cast<Node&>(*object).SetActive(numbers[0] >= 0.5f); return;
        case Kind::Field: break;
        default: {
            Material* material = static_cast<Renderer&>(*object).OwnMaterial();
            if (material == nullptr) {
                return;
            }
            if (kind == Kind::TextureFrame) {
                material->Values().SetTextureScale(property, {numbers[0], numbers[1]});
                material->Values().SetTextureOffset(property, {numbers[2], numbers[3]});
            } else if (kind == Kind::Float) {
                material->Values().SetFloat(property, numbers[0]);
            } else {
                material->Values().SetVector(property, {numbers[0], numbers[1], numbers[2], numbers[3]});
            }
            return;
        }
    }
    const Type& fieldType = field->ValueType();
    // A setter may change this pose, and so destroy this target.
    const Ref<Object> held = object;
    const Type::Message* const notify = onAnimated;
    if (fieldType.GetKind() != Type::Kind::Record) {
        WriteNumber(*field, held.Get(), numbers[0]);
    } else {
        void* own = field->Address(held.Get());
        // Without an address the fields are collected in the buffer and stored together, so the
        // setter runs once with the complete value instead of once per field.
        void* address = own != nullptr ? own : record.get();
        for (std::size_t i = 0; i < fieldType.Fields().size(); ++i) {
            WriteNumber(fieldType.Fields()[i], address, numbers[i]);
        }
        if (own == nullptr) {
            field->Store(held.Get(), address);
        }
    }
    // Sent once, after all channels are in place.
    Notify(held, notify);
}

void Pose::Target::Show(Object* next) {
    const Ref<Object> held = object;  // as above
    const Type::Message* const notify = onAnimated;
    // An unchanged reference is not set again, so OnAnimated is sent only when the object really
    // changes.
    if (field->Get(held.Get()).AsObject() != next) {
        field->Set(held.Get(), next);
        Notify(held, notify);
    }
}

}  // namespace runtime
