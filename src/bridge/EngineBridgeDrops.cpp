/*
 * Hands out the drop item background that DropItemHandler holds, without creating one.
 */
#include "bridge/EngineBridge.h"
#include "objects/overlays/drops/DropItemHandler.h"

namespace LightQz {

DPBackground* EngineBridge::GetDropItemManager() const {
    return DropItemHandler::background();
}

}  // namespace LightQz
