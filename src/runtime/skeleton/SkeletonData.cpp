/*
 * Turns the JSON source and the atlas text into a SkeletonData with names resolved to indexes and
 * lengths scaled. The atlas is parsed first into a map of regions, then one SkeletonSourceReader
 * reads bones, slots and animations in that order, because the later parts look up bones by name.
 * Malformed input ends in a ParseError, and no partial result is returned. The two Find methods
 * search the finished vectors.
 */
#include "runtime/skeleton/SkeletonData.h"

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>
#include <numbers>
#include <unordered_map>

#include "runtime/core/JsonReader.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"

namespace runtime {
namespace {

using nlohmann::json;
using AtlasRegions = std::unordered_map<std::string, std::array<Vec2, 4>>;

// Setup poses and curves share this table, so a name added here becomes both a bone member and a
// curve channel.
constexpr std::pair<const char*, float BonePose::*> kBoneChannels[] = {{"x", &BonePose::x},
                                                                       {"y", &BonePose::y},
                                                                       {"rotation", &BonePose::rotation},
                                                                       {"scaleX", &BonePose::scaleX},
                                                                       {"scaleY", &BonePose::scaleY}};

// Blank lines are skipped, and a region name cannot contain spaces because a line must have
// exactly five words. If a name occurs twice, the later line wins.
AtlasRegions ReadAtlasRegions(std::string_view atlas) {
    AtlasRegions regions;
    for (const std::string& line : text::Split(atlas, "\r\n")) {
        std::vector<std::string> words = text::Split(line, " \t");
        std::erase(words, "");
        if (words.empty()) {
            continue;
        }
        std::array<float, 4> edges{};
        for (std::size_t i = 0; i < edges.size(); ++i) {
            // The word count is tested before the index is used, so a short line fails at the
            // first edge instead of reading past the end.
            const std::optional<float> edge = words.size() == 5 ? ParseFloat(words[i + 1]) : std::nullopt;
            if (!edge) {
                throw ParseError("The atlas line \"" + line + "\" is not a name and four numbers");
            }
            edges[i] = *edge;
        }
        const auto [left, bottom, right, top] = edges;
        // The corners run bottom left, top left, top right, bottom right, the same order as the
        // corners in ReadSlot, because the two arrays are paired by index. "sleeve 0 0.5 0.25 1"
        // gives (0, 0.5), (0, 1), (0.25, 1), (0.25, 0.5).
        regions[words[0]] = {{{left, bottom}, {left, top}, {right, top}, {right, bottom}}};
    }
    return regions;
}

// Reads one source. The name map fills up as bones are read and is not cleared, so a second source
// needs a new reader.
class SkeletonSourceReader {
public:
    SkeletonSourceReader(AtlasRegions regions, float scale) : regions_(std::move(regions)), scale_(scale) {}

    SkeletonData Read(const json& source) {
        SkeletonData data;
        for (const json& bone : ArrayAt(source, "bones", true)) {
            data.bones.push_back(ReadBone(bone));
            // The map's size before the insertion equals the position of the bone just added. As
            // the name is entered only after ReadBone returns, a bone cannot be its own parent,
            // and each parent index is smaller than its child's.
            if (!boneIndexes_.emplace(data.bones.back().name, static_cast<int32_t>(boneIndexes_.size())).second) {
                throw ParseError("Two bones are named " + data.bones.back().name);
            }
        }
        for (const json& slot : ArrayAt(source, "slots")) {
            data.slots.push_back(ReadSlot(slot));
        }
        for (const json& animation : ArrayAt(source, "animations")) {
            data.animations.push_back(ReadAnimation(animation));
        }
        return data;
    }

private:
    static const json::array_t& ArrayAt(const json& object, const char* name, bool required = false) {
        static const json::array_t kEmpty;
        // A missing required array makes `at` throw, and so does a member of another type in
        // `get_ref`; Read converts both errors. The fallback is static because a reference to it
        // is returned.
        return required || object.contains(name) ? object.at(name).get_ref<const json::array_t&>() : kEmpty;
    }

    static float Number(const json& value) {
        // The limit lies far inside the range of float, so the narrowing below cannot overflow.
        constexpr double kLargest = 1e9;
        const auto number = value.get<double>();
        if (std::abs(number) > kLargest) {
            throw ParseError("The number " + ToText(number) + " is too large");
        }
        return static_cast<float>(number);
    }
    static float NumberAt(const json& object, const char* name, float fallback) {
        return object.contains(name) ? Number(object.at(name)) : fallback;
    }

    float UnitOf(float BonePose::*channel) const {
        // Only x and y are lengths. At a scale of 0.01, an x of 20 becomes 0.2, while a rotation
        // of 90 stays 90.
        return channel == &BonePose::x || channel == &BonePose::y ? scale_ : 1;
    }

    int32_t BoneAt(const json& object, const char* member) const {
        const auto name = object.at(member).get<std::string>();
        const auto found = boneIndexes_.find(name);
        if (found == boneIndexes_.end()) {
            throw ParseError("The bone " + name + " is used before it is defined");
        }
        return found->second;
    }

    SkeletonData::Bone ReadBone(const json& source) const {
        SkeletonData::Bone bone;
        bone.name = source.at("name").get<std::string>();
        bone.parent = source.contains("parent") ? BoneAt(source, "parent") : -1;
        for (const auto& [name, channel] : kBoneChannels) {
            // An absent member keeps the default of BonePose. Scaling that default is harmless,
            // since x and y default to 0 and the other channels have a unit of 1.
            bone.setup.*channel = NumberAt(source, name, bone.setup.*channel) * UnitOf(channel);
        }
        return bone;
    }

    SkeletonData::Slot ReadSlot(const json& source) const {
        SkeletonData::Slot slot;
        slot.bone = BoneAt(source, "bone");
        const auto name = source.at("region").get<std::string>();
        const auto region = regions_.find(name);
        if (region == regions_.end()) {
            throw ParseError("The atlas has no region " + name);
        }
        slot.uvs = region->second;
        if (source.contains("color")) {
            const json& color = source.at("color");
            slot.color = {Number(color.at(0)), Number(color.at(1)), Number(color.at(2)), Number(color.at(3))};
        }

        // Half the width and half the height become vectors turned by the slot's own rotation, and
        // the corners are sums of these around the centre. With x 15, width 30, height 10 and a
        // scale of 0.01, the centre is (0.15, 0), right is (0.15, 0) and up is (0, 0.05), so the
        // corners span (0, -0.05) to (0.3, 0.05).
        const float angle = NumberAt(source, "rotation", 0) * (std::numbers::pi_v<float> / 180);
        const Vec2 center = Vec2{NumberAt(source, "x", 0), NumberAt(source, "y", 0)} * scale_;
        const Vec2 right = Vec2{std::cos(angle), std::sin(angle)} * (Number(source.at("width")) * scale_ / 2);
        const Vec2 up = Vec2{-std::sin(angle), std::cos(angle)} * (Number(source.at("height")) * scale_ / 2);
        slot.corners = {center - right - up, center - right + up, center + right + up, center + right - up};
        return slot;
    }

    SkeletonData::Animation ReadAnimation(const json& source) const {
        SkeletonData::Animation animation;
        animation.name = source.at("name").get<std::string>();
        for (const json& curve : ArrayAt(source, "curves")) {
            animation.curves.push_back(ReadCurve(curve));
            // The longest curve sets the duration; an animation without curves keeps 0.
            animation.duration = std::max(animation.duration, animation.curves.back().curve.Length());
        }
        return animation;
    }

    SkeletonData::BoneCurve ReadCurve(const json& source) const {
        const auto name = source.at("channel").get<std::string>();
        const auto* channel = std::find_if(std::begin(kBoneChannels), std::end(kBoneChannels),
                                           [&name](const auto& known) { return name == known.first; });
        if (channel == std::end(kBoneChannels)) {
            throw ParseError("A bone has no channel " + name);
        }
        std::vector<CurveKey> keys;
        for (const json& stored : ArrayAt(source, "keys", true)) {
            CurveKey key{.time = Number(stored.at(0)), .value = Number(stored.at(1)) * UnitOf(channel->second)};
            if (!keys.empty()) {
                CurveKey& previous = keys.back();
                // Times must rise strictly, since equal times would divide by zero in the slope
                // below.
                if (key.time <= previous.time) {
                    throw ParseError("The keys of a curve are not in the order of time");
                }
                // The slope of a segment goes to the key at each end, which makes the segment
                // straight. Keys [0, 90], [0.5, 120], [1, 90] give slopes of 60 and -60, so the
                // middle key arrives with 60 and leaves with -60.
                key.inTangent = previous.outTangent = (key.value - previous.value) / (key.time - previous.time);
            }
            keys.push_back(key);
        }
        if (keys.empty()) {
            throw ParseError("A curve has no keys");
        }
        return {BoneAt(source, "bone"), channel->second, AnimationCurve(std::move(keys))};
    }

    AtlasRegions regions_;
    float scale_;
    std::unordered_map<std::string, int32_t> boneIndexes_;
};

}  // namespace

SkeletonData SkeletonData::Read(std::string_view source, std::string_view atlas, float scale) {
    const json parsed = ParseJson(source);
    // Missing members and wrong types surface as exceptions of the JSON library. They are rethrown
    // as ParseError so that callers handle one kind of error.
    try {
        return SkeletonSourceReader(ReadAtlasRegions(atlas), scale).Read(parsed);
    } catch (const json::exception& error) {
        throw ParseError(error.what());
    }
}

int32_t SkeletonData::FindBone(std::string_view name) const {
    const auto found = std::ranges::find(bones, name, &Bone::name);
    return found != bones.end() ? static_cast<int32_t>(found - bones.begin()) : -1;
}

const SkeletonData::Animation* SkeletonData::FindAnimation(std::string_view name) const {
    // Animation names are not checked for duplicates, so the first match wins. The pointer refers
    // into the vector and lasts only as long as this data.
    const auto found = std::ranges::find(animations, name, &Animation::name);
    return found != animations.end() ? &*found : nullptr;
}

}  // namespace runtime
