#pragma once

#include "runtime/math/Vectors.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

class UIScrollView;

/// Passes the press, drag, wheel and pan events of its node on to a scroll view. It is the common base of
/// `UIDragScrollView` and `MyUIDragScrollView`, which differ in when they look for the view.
class ScrollViewForwarder : public StreamDataBehaviour {
public:
    void OnPress(bool pressed);
    void OnDrag();
    void OnScroll(float delta);
    void OnPan(runtime::Vec2 delta);
    /// Goes on with the press that another node forwards, which no longer takes part in it.
    void TakePress(ScrollViewForwarder& other);

    void Start() override;
    static void Describe(runtime::TypeInfo<ScrollViewForwarder>& type);

    /// If it is null, the nearest scroll view at or above the node is used.
    runtime::Ref<UIScrollView> scrollView;
    /// The older name of `scrollView` in UI data.
    runtime::Ref<UIScrollView> draggablePanel;
    /// The view was found above the node, and is looked up again after each release.
    bool mAutoFind = false;
    bool mStarted = false;

protected:
    /// Releases the view if it is pressed through this node.
    void OnDisable() override;
    void UpgradeSettings();
    void FindScrollView();

    /// The view that is in use.
    runtime::Ref<UIScrollView> mScroll;
    bool mPressed = false;

private:
    bool CanForward() const;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::ScrollViewForwarder>();
