#pragma once

#include "data/files/DataBlock.h"

namespace LightQz {

/// The types of the path-finding blocks in one kind of scene configuration. The ids are slots of the stored files, so
/// the block-type table of that kind must give these names the same ids.
struct PathBlockTypes {
    static PathBlockTypes For3D() {
        return {{10, "Block"}, {18, "RoadPoint"}, {27, "PathPointMap"}, {28, "DynamicBlock"}};
    }
    static PathBlockTypes For2D() {
        return {{1, "Block"}, {8, "RoadPoint"}, {14, "PathPointMap"}, {15, "DynamicBlock"}};
    }

    DBType grid, roadPoint, pathPointMap, dynamicBlock;
};

}  // namespace LightQz
