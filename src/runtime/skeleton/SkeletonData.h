#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/animation/Curve.h"
#include "runtime/math/Vectors.h"

// The source of a 2D skeleton is JSON. Lengths are in the author's units, angles in degrees counter-clockwise and times
// in seconds. Members other than names, and the size of a slot, are optional.
//
//     {
//       "bones": [{"name": "root"},
//                 {"name": "arm", "parent": "root", "x": 20, "y": 50, "rotation": 90, "scaleX": 1, "scaleY": 1}],
//       "slots": [{"bone": "arm", "region": "sleeve", "x": 15, "y": 0, "rotation": 0, "width": 30, "height": 10,
//                  "color": [1, 1, 1, 1]}],
//       "animations": [{"name": "wave", "curves": [{"bone": "arm", "channel": "rotation",
//                                                   "keys": [[0, 90], [0.5, 120], [1, 90]]}]}]
//     }
//
// A bone is placed relative to its parent, which must come before it. A slot is a rectangle around a point of its bone;
// later slots cover earlier ones. A curve replaces one of the five numbers of a bone, and is linear between its keys.
//
// The atlas text has a line for each region: its name, and its left, bottom, right and top edge as texture coordinates.
//
//     sleeve 0 0.5 0.25 1

namespace runtime {

/// The placement of a bone relative to its parent.
struct BonePose {
    float x = 0, y = 0;
    float rotation = 0;
    float scaleX = 1, scaleY = 1;
};

/// What all skeletons of one kind share. It does not change once it is read.
struct SkeletonData {
    struct Bone {
        std::string name;
        int32_t parent = -1;
        BonePose setup;
    };
    struct Slot {
        int32_t bone = 0;
        // In the bone's space, clockwise from the bottom left.
        std::array<Vec2, 4> corners;
        std::array<Vec2, 4> uvs;
        Color color = kWhite;
    };
    struct BoneCurve {
        int32_t bone = 0;
        float BonePose::*channel = nullptr;
        AnimationCurve curve;
    };
    struct Animation {
        std::string name;
        float duration = 0;  // the time of the last key
        std::vector<BoneCurve> curves;
    };

    /// Multiplies all lengths by `scale`. Throws ParseError.
    static SkeletonData Read(std::string_view source, std::string_view atlas, float scale);

    /// The index of the bone, or -1.
    int32_t FindBone(std::string_view name) const;
    /// Null for an unknown name.
    const Animation* FindAnimation(std::string_view name) const;

    std::vector<Bone> bones;
    std::vector<Slot> slots;
    std::vector<Animation> animations;
};

}  // namespace runtime
