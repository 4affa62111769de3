/*
 * Holds the single shared set of 2D block types, built on first use.
 */
#include "scene/world2d/blocks/SceneDBType2D.h"

namespace LightQz {

SceneDBType2D& SceneDBType2D::Inst() {
    static SceneDBType2D types;
    return types;
}

}  // namespace LightQz
