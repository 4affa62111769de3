#pragma once

#include "runtime/math/Shapes.h"

namespace LightQz {

class InteractiveData;
class InteractiveItem;
struct PickResultCollection;

/// Offers the interactive items of the current 3D map to the object registry's picks in the true world.
class InteractiveManager {
public:
    /// Replaces the items. The block must live until `Disable`.
    static void Enable(InteractiveData& data);
    static void Disable();

    /// The first item that the ray hits, or null.
    static InteractiveItem* Pick(const runtime::Ray& ray);
    /// The same for the main camera's ray through the screen's origin.
    static InteractiveItem* GetPickedItem();

private:
    static void AddPickResults(PickResultCollection& results);

    static inline InteractiveData* s_data = nullptr;
};

}  // namespace LightQz
