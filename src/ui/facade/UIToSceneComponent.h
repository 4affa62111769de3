#pragma once

#include <cstdint>

#include "runtime/lua/Userdata.h"
#include "runtime/math/Vectors.h"
#include "runtime/scene/Routine.h"
#include "ui/facade/ViewOptions.h"

namespace runtime {
class Node;
}

namespace luaBridge {

/// The record that `UIShowFacade` keeps for a view: how it was opened, where it is placed, and the range of its panel
/// depths. The facade, its mask and `UIPanelTweenExpand` share it. Without a node, its operations do nothing.
class UIToSceneComponent : public runtime::lua::Shared {
public:
    UIToSceneComponent(int32_t findId, int32_t uId, ViewOptions options);
    ~UIToSceneComponent() override;
    const runtime::Type& ExactType() const override;
    UIToSceneComponent(const UIToSceneComponent&) = delete;
    UIToSceneComponent& operator=(const UIToSceneComponent&) = delete;

    /// Takes the instance's root, raises its panels by the layer's base depth and places it, transparent, in the layer.
    /// `parent` is the node that `Place` moves it to.
    void Attach(runtime::Node& node, runtime::Node& layer, runtime::Node& parent, int32_t baseDepth);
    /// Forgets the node.
    void Detach();

    bool HasDirection() const { return options.aniDir != "Default"; }
    void Place();
    void Show();
    void Close();

    int32_t depth() const { return m_minDepth; }
    int32_t maxDepth() const { return m_maxDepth; }
    /// Moves all panels so that the lowest is directly above `base`, or 50 higher while a guide is on.
    void Rebase(int32_t base);
    /// Stacks the panels of another tree above the view's.
    void StackAbove(const runtime::Node& tree);
    /// Shifts the depths of the panels in the tree. Those of a guide go 50 higher.
    void ShiftPanels(const runtime::Node& tree, int32_t value);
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
    /// Whether the view was closed by moving it out of sight.
    bool isFakeClosed = false;

private:
    void MoveToLayoutPosition();
    void EndFakeClose();
    void OnFakeCloseExpired();

    runtime::Ref<runtime::Node> parentTran;
    // The depth and the alpha that the root panel has in the template.
    int32_t m_initDepth = 0;
    float m_initAlpah = 1;
    int32_t m_minDepth = 0;
    int32_t m_maxDepth = 0;
    /// The key of the timer that deactivates a view that is out of sight, or -1.
    int32_t m_fakeInterval = -1;
};

}  // namespace luaBridge
