#pragma once

#include <cmath>
#include <random>
#include <string>

#include "tests/support/SceneWriter.h"

/// A square of light-mapped models, one about every three units from the origin on. The corner at the origin is the
/// same for every count. The leaves of the quadtree are 16 units wide.
inline SceneFile ScatteredScene(int count, int resID) {
    SceneFile file{.size = 16, .treeDepth = 0};
    const int side = static_cast<int>(std::ceil(std::sqrt(count)));
    while (file.size < 3 * side) {
        file.size *= 2;
        ++file.treeDepth;
    }
    for (int i = 0; i < count; ++i) {
        const int column = i % side, row = i / side;
        std::mt19937 random(column * 1000 + row);
        const auto between = [&random](float min, float max) {
            return std::uniform_real_distribution(min, max)(random);
        };
        file.entities.push_back({.name = "stone" + std::to_string(random() % 40),
                                 .resID = resID,
                                 .position = {3 * static_cast<float>(column) + between(0, 2), 0,
                                              3 * static_cast<float>(row) + between(0, 2)},
                                 .scale = runtime::Vec3{1, 1, 1} * between(0.5f, 1),
                                 .rotation = {0, between(-60, 60), 0},
                                 .lightMap = 0});
    }
    return file;
}
