#pragma once

#include <vector>

#include "ui/controls/play/UIPlayTrigger.h"

namespace LightQz {

class UITweener;

/// Plays one group of a node's tweens when a UI event happens on its own node, or when its owner calls `Play`, and
/// announces when all of them have finished.
class UIPlayTween : public UIPlayTrigger {
public:
    UIPlayTween() : UIPlayTrigger(UIEnum::eTrigger::eOnClick) {}

    void Play(bool forward);
    /// Whether a tween of the last play is still running.
    bool IsPlaying() const;

    // The messages of the event camera.
    void OnHover(bool isOver) override;
    void OnPress(bool isPressed);
    void OnSelect(bool isSelected);
    void OnClick();
    void OnDoubleClick();
    void OnDragOver();
    void OnDragOut();

    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<UIPlayTween>& type);

    /// The trigger whose finish is being announced, or null.
    static inline UIPlayTween* current = nullptr;

    /// The node with the tweens. The default is the own node.
    runtime::Ref<runtime::Node> tweenTarget;
    int32_t tweenGroup = 0;
    bool includeChildren = false;
    /// Start from the beginning if the tween is not running.
    bool resetIfDisabled = false;

protected:
    void PlayForToggle(bool isOn) override { Play(isOn); }

private:
    void PlayOne(UITweener& tween, bool forward);
    /// Ends the hover once the pointer has also left the children.
    void CustomHoverListener(runtime::Node* node, bool isOver, int32_t useID);
    void OnFinished(int32_t useID);

    /// The tweens of the last play, of all groups.
    std::vector<runtime::Ref<UITweener>> mTweens;
    /// The number of tweens that have not finished yet.
    int32_t mActive = 0;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIPlayTween>();
