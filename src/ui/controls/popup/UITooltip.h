#pragma once

#include <string_view>
#include <vector>

#include "runtime/scene/Node.h"
#include "ui/core/StreamDataBehaviour.h"

namespace runtime {
class Camera;
}

namespace LightQz {

class UILabel;
class UISprite;
class UIWidget;

/// The tooltip window of a UI. A receiver of "OnTooltip" calls `Show`; the window then fades in at the pointer, and
/// fades out when the event camera's tooltip node changes. The static functions use the tooltip that was created last.
class UITooltip : public StreamDataBehaviour {
public:
    /// True from `Show` on, without waiting for the fade.
    static bool isVisible() { return mInstance && mInstance->mTarget == 1; }
    /// An empty text hides the tooltip.
    static void Show(std::string_view tooltipText);
    static void ShowText(std::string_view tooltipText) { Show(tooltipText); }
    static void Hide() { Show({}); }

    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<UITooltip>& type);

    /// By default it is the camera that draws the node's layer.
    runtime::Ref<runtime::Camera> uiCamera;
    runtime::Ref<UILabel> text;
    /// The anchors below this node, or else below the label, are updated after each move.
    runtime::Ref<runtime::Node> tooltipRoot;
    runtime::Ref<UISprite> background;
    float appearSpeed = 10;
    /// The window also shrinks and slides into place while it fades in.
    bool scalingTransitions = true;

protected:
    void Wake() override { mInstance = this; }
    virtual void SetAlpha(float alpha);
    virtual void SetText(std::string_view tooltipText);

private:
    void FitToText();
    /// Returns the local position next to the pointer at which the whole window is on the screen.
    runtime::Vec3 FindPosition() const;

    static inline runtime::Ref<UITooltip> mInstance;

    /// The node that the text is about.
    runtime::Ref<runtime::Node> mTooltip;
    /// The visibility, from 0 to 1.
    float mTarget = 0, mCurrent = 0;
    /// The local position at full visibility.
    runtime::Vec3 mPos;
    runtime::Vec2 mSize;
    std::vector<runtime::Ref<UIWidget>> mWidgets;
};

}  // namespace LightQz
