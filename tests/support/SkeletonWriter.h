#pragma once

#include <string>
#include <string_view>

#include "tests/support/Bytes.h"

/// A square body of 2 by 2 units at a scale of 0.01, and an arm that starts at its right edge. "stand" holds the arm at
/// 0 degrees for a second, "run" raises it to 90 in a second, and "attack" moves the root 2 units up in half a second.
inline constexpr std::string_view kSkeletonSource = R"({
    "bones": [{"name": "root"}, {"name": "arm", "parent": "root", "x": 100}],
    "slots": [{"bone": "root", "region": "left", "width": 200, "height": 200},
              {"bone": "arm", "region": "right", "x": 100, "width": 200, "height": 50, "color": [1, 0, 0, 1]}],
    "animations": [
        {"name": "stand", "curves": [{"bone": "arm", "channel": "rotation", "keys": [[0, 0], [1, 0]]}]},
        {"name": "run", "curves": [{"bone": "arm", "channel": "rotation", "keys": [[0, 0], [1, 90]]}]},
        {"name": "attack", "curves": [{"bone": "root", "channel": "y", "keys": [[0, 0], [0.5, 200]]}]}]})";
inline constexpr std::string_view kSkeletonAtlas = "left 0 0 0.5 1\r\nright 0.5 0 1 1\n";

/// The data of a skeleton record, written from the file layout.
struct SkeletonRecord {
    std::string source{kSkeletonSource};
    bool asBytes = false;  // Otherwise the source is stored as two strings.
    int material = -1;
    int zSpacing = 0, order = 0;
    bool flipX = false;

    Bytes Write() const {
        Bytes out;
        if (asBytes) {
            out.Byte(1).Int(source.size());
            out.all.insert(out.all.end(), source.begin(), source.end());
        } else {
            out.Byte(0).Int(2).Text(source.substr(0, source.size() / 2)).Text(source.substr(source.size() / 2));
        }
        out.Int(1).Text("unused atlas").Byte(1).Float(1).Text("skin").Byte(flipX).Byte(0).Int(1).Text("separator");
        out.Int(zSpacing);
        for (int flag = 0; flag < 11; ++flag) {
            out.Byte(flag == 6);  // Only the normals.
        }
        return out.Int(order).Float(0.01f, 0).Text(kSkeletonAtlas).Int(material);
    }
};
