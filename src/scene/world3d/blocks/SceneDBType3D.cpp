/*
 * Builds the single table of block types on first use.
 */
#include "scene/world3d/blocks/SceneDBType3D.h"

namespace LightQz {

SceneDBType3D& SceneDBType3D::Inst() {
    static SceneDBType3D types;
    return types;
}

}  // namespace LightQz
