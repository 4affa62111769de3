#pragma once

#include <string>

#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

class UISprite;

/// A simple button that only swaps the sprite of its target. It is enabled while its node's 3D collider is.
class UIImageButton : public StreamDataBehaviour {
public:
    bool isEnabled() const;
    void SetisEnabled(bool value);
    // The messages of the event camera.
    void OnHover(bool isOver);
    void OnPress(bool isPressed);

    static void Describe(runtime::TypeInfo<UIImageButton>& type);

    /// The default is the first sprite on or below the node.
    runtime::Ref<UISprite> target;
    std::string normalSprite, hoverSprite, pressedSprite, disabledSprite;
    bool pixelSnap = true;

protected:
    void OnEnable() override;

private:
    void UpdateImage();
    /// A name that the target's atlas lacks changes nothing.
    void ShowSprite(const std::string& name);
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIImageButton>();
