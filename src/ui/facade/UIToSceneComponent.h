#pragma once

#include <cstdint>

#include "runtime/lua/Userdata.h"
#include "runtime/math/Vectors.h"
#include "runtime/scene/Routine.h"
#include "ui/facade/ViewOptions.h"

namespace LightQz {
class UIPanel;
}

namespace runtime {
class Node;
}

namespace luaBridge {

/// The record that `UIShowFacade` keeps for a view: how it was opened, whether and where it is seen, and the range of
/// its panel depths. The facade, its mask and `UIPanelTweenExpand` share it. Without a node, its operations do nothing.
class UIToSceneComponent : public runtime::lua::Shared {
public:
    static constexpr float kSlideSeconds = 0.2666667f;

    UIToSceneComponent(int32_t findId, int32_t uId, ViewOptions options);
    ~UIToSceneComponent() override;
    const runtime::Type& ExactType() const override;
    UIToSceneComponent(const UIToSceneComponent&) = delete;
    UIToSceneComponent& operator=(const UIToSceneComponent&) = delete;

    /// Takes the instance's root, raises its panels by the layer's base depth and places it, transparent, in the layer.
    /// `parent` is the node that `Place` moves it to.
    void Attach(runtime::Node& node, runtime::Node& layer, runtime::Node& parent, int32_t baseDepth);
    /// Forgets the node. If the view is not shown, the node stays out of sight until it is opened again.
    void Detach();

    /// Puts a view that lies in a band, or that is closed by moving it, where it belongs.
    void Place();
    void Show();
    // The view's own animation slides and fades it. Each time, its tweens need a number of their own. A view that is
    // not seen closes at once instead of sliding out.
    void SlideIn(int32_t number);
    void SlideOut(int32_t number);
    /// Puts the view where its own animation ends, if that was interrupted or has taken it away.
    void EndSlide();
    void Close();
    /// Closes the view by moving it out of sight. It is deactivated later, unless a script moves it back.
    void MoveAway();
    /// Shows a view that is closed in this way, wherever it is. Returns false for any other view.
    bool TakeBack();

    int32_t depth() const { return m_minDepth; }
    int32_t maxDepth() const { return m_maxDepth; }
    /// Moves all panels so that the lowest is directly above `base`, or 50 higher while a guide is on. If the panels
    /// are `stackedElsewhere`, it only reserves the depths.
    void Rebase(int32_t base, bool stackedElsewhere);
    /// Stacks the panels of another tree directly above the view's. If the tree is above the view already, it keeps its
    /// depths.
    void StackAbove(const runtime::Node& tree);
    /// Shifts the depths of the panels in the tree. Those of a guide go 50 higher.
    void ShiftPanels(const runtime::Node& tree, int32_t value);
    /// Leaves the depths of the panels to `GuidePanels` until the node is moved to another parent.
    void BecomeGuide();
    bool IsGuide() const;
    /// Adds depths that may come from a script. The sum wraps around.
    static int32_t AddDepths(int32_t a, int32_t b) { return static_cast<int32_t>(int64_t{a} + b); }

    const int32_t findId;
    /// The id that the scripts chose for the view.
    const int32_t uId;
    ViewOptions options;
    runtime::Ref<runtime::Node> obj;
    runtime::Vec3 layoutPos;
    /// The pending call of `Show`, which closing cancels.
    runtime::Routine delayedShow;
    /// Whether the view keeps the rendering of the world off.
    bool coversWorld = false;
    bool IsHideView = false;
    /// Whether the last close was only a hide.
    bool isHideClose = false;
    bool isExistGuide = false;

private:
    enum class State {
        Opening,  // It will be shown in the next frame.
        Shown,
        Leaving,  // It slides out and will then be closed.
        Closed,
        MovedAway,
    };

    /// Gives the panel the alpha, and the node the activity and the position, that belong to the state.
    void Enter(State state);
    bool HasDirection() const { return options.aniDir != "Default"; }
    void PlaySlide(int32_t number, bool forward);
    bool IsSliding() const;
    bool IsOutOfSight() const;
    void MoveToLayoutPosition();
    void CheckMovedAway();
    /// Moves all panels so that the lowest has the depth `start`.
    void StackPanels(int32_t start);
    /// The highest depth of the view's own panels, without those that `StackAbove` has put above them.
    int64_t HighestOwnDepth(const LightQz::UIPanel& rootPanel) const;

    State m_state = State::Closed;
    runtime::Ref<runtime::Node> parentTran;
    // The depth and the alpha that the root panel has in the template.
    int32_t m_initDepth = 0;
    float m_initAlpah = 1;
    int32_t m_minDepth = 0;
    int32_t m_maxDepth = 0;
    /// Whether the panels have other depths than from `m_minDepth` to `m_maxDepth`.
    bool m_isStackedElsewhere = false;
    /// The instance id of the node's parent while the view is a guide, or 0.
    int32_t m_guideParent = 0;
    /// The key of the timer that runs while the view is moved away, or -1.
    int32_t m_fakeInterval = -1;
    double m_movedAwayAt = 0;
};

}  // namespace luaBridge
