#pragma once

#include <string>

#include "ui/controls/button/UIButtonColor.h"
#include "ui/input/EventDelegate.h"

namespace runtime {
class Sprite;
}

namespace LightQz {

class UI2DSprite;
class UISprite;

/// The button. Besides tinting its target, it shows a sprite for each state and executes `onClick` when it is clicked.
/// It takes input while it and a collider of its node are enabled.
class UIButton : public UIButtonColor {
public:
    bool GetIsEnabled() const override;
    /// Switches the node's collider and the state of all its buttons, or this component if there is no collider.
    void SetIsEnabled(bool value) override;
    void SetState(UIEnum::eState newState, bool immediate) override;

    // The sprite of the normal state is the one that the target showed at first, until it is set.
    const std::string& normalSprite();
    void SetnormalSprite(const std::string& name);
    runtime::Sprite* normalSprite2D();
    void SetnormalSprite2D(runtime::Sprite* sprite);
    // These show a sprite on the target. An empty name or a null sprite changes nothing.
    void SetSpriteStr(const std::string& name);
    void SetSprite(runtime::Sprite* sprite);

    void OnDragOver() override;
    void OnDragOut() override;
    /// It is ignored for the right and middle mouse buttons, and while the callbacks of a button are running.
    virtual void OnClick();

    static void Describe(runtime::TypeInfo<UIButton>& type);

    /// The button whose `onClick` is being executed, or null.
    static inline UIButton* current = nullptr;

    /// Show the pressed state while a drag that began on another node passes over the button.
    bool dragHighlight = false;
    std::string hoverSprite, pressedSprite, disabledSprite;
    runtime::Ref<runtime::Sprite> hoverSprite2D, pressedSprite2D, disabledSprite2D;
    /// Resize the widget to the pixel size of each new sprite.
    bool pixelSnap = false;
    EventDelegateList onClick;

protected:
    void OnInit() override;
    void OnEnable() override;

    runtime::Ref<UISprite> mSprite;
    runtime::Ref<UI2DSprite> mSprite2D;
    std::string mNormalSprite;
    runtime::Ref<runtime::Sprite> mNormalSprite2D;

private:
    bool ReactsToDrag() const;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIButton>();
