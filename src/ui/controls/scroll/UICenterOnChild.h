#pragma once

#include <vector>

#include "ui/controls/scroll/SpringPanel.h"

namespace LightQz {

class UIScrollView;

using OnCenterCallback = runtime::Delegate<void(runtime::Node* centered)>;

/// Makes the scroll view above it come to rest with one child of this node at its centre. The view calls it after a
/// drag and while it coasts; `UICenterOnClick` and Lua call it too.
class UICenterOnChild : public StreamDataBehaviour {
public:
    runtime::Node* centeredObject() const { return mCenteredObject.Get(); }
    /// Centres the child that the view is heading for, or the neighbouring one after a swipe.
    void Recenter();
    /// Centres the child that a running spring is heading for, or the nearest one. The view calls it when its content
    /// or its clip region has changed.
    void FollowPage();
    /// A null target clears `centeredObject`.
    void CenterOnTranform(runtime::Transform* target);
    void OnDragFinished(int32_t userID);

    void Start() override { Recenter(); }
    /// Leaves a page that was hidden or destroyed, since the view would show nothing that can be dragged.
    void LateUpdate() override;
    static void Describe(runtime::TypeInfo<UICenterOnChild>& type);

    float springStrength = 8;
    /// A swipe of more pixels than this turns the page. With 0, there is no paging.
    float nextPageThreshold = 0;
    /// Called when the spring has arrived.
    OnFinished onFinished;
    /// Called when a child has been chosen, with null if there is none.
    OnCenterCallback onCenter;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    bool AttachToScrollView();
    runtime::Vec3 PanelCenter() const;
    /// Returns the way of the page to the centre of the view, along the axes on which the view can move.
    runtime::Vec3 OffsetFromCenter(const runtime::Transform& page) const;
    bool IsInView(const runtime::Transform& page) const;
    /// Looks for the scroll view if necessary.
    bool CanCenter();
    void CenterNearest(runtime::Vec3 movement);
    void CollectCandidates();
    bool Wraps() const;
    /// Returns the candidate that will be nearest to the centre after a movement of the content in world space.
    runtime::Transform* ChooseCandidate(runtime::Vec3 movement) const;
    /// Returns -1 or 1 if the current touch is a swipe to the previous or the next page, and otherwise 0.
    int PageStep() const;

    runtime::Ref<UIScrollView> mScrollView;
    runtime::Ref<runtime::Node> mCenteredObject;
    /// The view has been centred on a page. A list that is filled after its start waits for a drag with that.
    bool mHasCentered = false;
    /// It is valid only while a page is chosen, and is kept for its capacity.
    std::vector<runtime::Transform*> mCandidates;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UICenterOnChild>();
