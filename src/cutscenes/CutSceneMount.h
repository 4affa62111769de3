#pragma once

#include <string>

#include "kernel/data/WorldType.h"
#include "objects/registry/DisplayRef.h"
#include "runtime/core/Value.h"

namespace runtime {
class Node;
}

namespace LightQz {

class CutSceneAnimKey;

/// The mount ("house") that a role rides: a display object of its own, for which a placeholder stands while it loads.
/// The animation keys of the player and of the preview drive it. Its owner must call `UnRide` before destroying it.
class CutSceneMount {
public:
    /// The placeholder is named by the prefix and the mount's display id.
    explicit CutSceneMount(const char* placeholderPrefix) : mPlaceholderPrefix(placeholderPrefix) {}
    CutSceneMount(const CutSceneMount&) = delete;
    CutSceneMount& operator=(const CutSceneMount&) = delete;

    /// Mounts, dismounts, replaces the mount or changes its animation, as the key asks.
    void CheckHouse(const CutSceneAnimKey& key, eWorldType world);
    /// Deletes the mount, and a replacement that is still loading.
    void UnRide();
    /// Gives the mount the rider's position, rotation and scale.
    void Follow(const runtime::Node& rider);

    bool IsRiding() const { return _curHouseID != 0; }
    /// Null without a mount. It may still be loading.
    DisplayObjectQz* HouseDisplay() const { return _HouseDisplay.Get(); }
    /// The mount's body or its placeholder, or null.
    runtime::Node* HouseSceneNode() const;

private:
    void ChangeHouseDisplay(eWorldType world);
    void ChangeHouseAnim();
    void OnHouseLoaded(DisplayObjectQz& display, int32_t useID, const runtime::Value& userData);
    void DeleteDisplay(DisplayRef& display);

    const char* const mPlaceholderPrefix;
    int32_t _curHouseID = 0;  // a display id
    int32_t _curHouseAnim = 0;
    DisplayRef _HouseDisplay;
    DisplayRef mReplacement;  // The old mount stays until this one has loaded.
    runtime::Ref<runtime::Node> mPlaceholder;
};

}  // namespace LightQz
