#pragma once

#include "resources/core/Resource.h"
#include "resources/core/ResourceUse.h"

namespace runtime {
class Camera;
class Node;
}  // namespace runtime

namespace LightQz {

class CutSceneData;
class UICutSceneData;

/// The operations on the UI root that the player and the preview share.
struct CutSceneUI {
    /// Calls `ready` at once if there is a UI root, and otherwise once its template has loaded. It may be called twice.
    static void RequestRoot(const OnUIResourceLoaded& ready);
    /// Finds the camera of the first UI root. If the root has no child named "Camera", `camera` is left unchanged.
    /// Returns false, with an error, if there is no root.
    static bool FindCamera(runtime::Ref<runtime::Camera>& camera);
    /// The mask with which the UI camera shows either the game's UI or only the cut's.
    static uint32_t CullingMask(const CutSceneData& cut);
    /// Creates or activates the panel under which a cut that hides the game's UI puts its own.
    static runtime::Node& ActivateLayer(runtime::Ref<runtime::Node>& layer);
};

/// The panel of a UI item or of its preview: a placeholder at first, and the template's instance once that has loaded.
/// Its owner must call `Destroy` before destroying it.
class CutScenePanel {
public:
    /// Creates the placeholder and requests the template. `loaded` may be called before this returns. A template that
    /// cannot be loaded is logged, and the placeholder stays.
    void Load(const UICutSceneData& data, runtime::Delegate<void()> loaded);
    /// Replaces the placeholder with an active instance in the same pose. `layerNode` is passed to `ActivateLayer`.
    void Instantiate(const CutSceneData& cut, runtime::Ref<runtime::Node>& layerNode);
    /// Destroys the node and releases the template. A load that is still running no longer calls back.
    void Destroy();

    /// The placeholder or the instance, or null.
    runtime::Node* Node() const;

private:
    ResourceUse mTemplate;
    runtime::Ref<runtime::Node> mNode;
};

}  // namespace LightQz
