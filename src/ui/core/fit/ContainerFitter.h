#pragma once

#include <optional>

#include "runtime/math/Shapes.h"
#include "ui/core/StreamDataBehaviour.h"

namespace runtime {
class Camera;
class ClipPlayer;
}  // namespace runtime

namespace LightQz {

class UIRoot;
class UIWidget;

/// Base of `UIAnchor` and `UIStretch`, which fit their node to a container or to the screen, independently of the
/// anchors of `UIRect`. They do so when they start, and then in every frame while they are enabled.
class ContainerFitter : public StreamDataBehaviour {
public:
    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<ContainerFitter>& type);

    /// Its pixel rectangle is used if there is no container. By default it is the camera that draws the node's layer.
    runtime::Ref<runtime::Camera> uiCamera;
    /// Its widget gives the rectangle, or else its panel, or else the widgets below it.
    runtime::Ref<runtime::Node> container;
    /// Whether the component disables itself after it has been applied.
    bool runOnlyOnce = true;

protected:
    /// Returns whether there was anything to fit to.
    virtual bool Fit() = 0;
    /// Fits a component with `runOnlyOnce` again. The subclass registers it with `UICamera`.
    void ScreenSizeChanged();
    /// The bounds of widgets are given relative to the node `space`, which may be null.
    std::optional<runtime::Rect> ContainerRect(const runtime::Node* space) const;

    runtime::Ref<runtime::ClipPlayer> mAnim;
    runtime::Ref<UIRoot> mRoot;

private:
    /// Older data names the container by its widget.
    runtime::Ref<UIWidget> widgetContainer;
    bool mStarted = false;
};

}  // namespace LightQz
