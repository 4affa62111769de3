/*
 * Lets the base class build the camera node, then marks it as untagged.
 */
#include "objects/photo/PhotoCameraWorld.h"

#include "runtime/scene/Node.h"

namespace LightQz {

bool PhotoCameraWorld::InitCameraNode() {
    if (!CameraWorld::InitCameraNode()) {
        return false;
    }
    m_root->SetTag("Untagged");
    return true;
}

}  // namespace LightQz
