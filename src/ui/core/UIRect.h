#pragma once

#include <vector>

#include "ui/core/AnchorPoint.h"
#include "ui/core/StreamDataBehaviour.h"
#include "ui/core/UIEnum.h"

namespace LightQz {

class UIRoot;

enum class AnchorType : int32_t { None, Unified, Advanced };
void Describe(runtime::TypeInfo<AnchorType>& type);

/// Base of widgets and panels: a rectangle with four anchors and links to the rectangles above and below it. It decides
/// when anchors are evaluated; the subclasses do the geometry in OnAnchor.
class UIRect : public StreamDataBehaviour {
public:
    UIRect();

    runtime::Node& cachedSceneNode() const { return GetNode(); }
    runtime::Transform& cachedTransform() const { return Transform(); }
    /// The nearest rectangle on a node above this one, or null.
    UIRect* parent() {
        if (!mParentFound) [[unlikely]] {
            FindParentRect();
        }
        return mParent.Get();
    }
    bool HasParent() { return parent() != nullptr; }
    /// The UI root at or above the topmost rectangle, or null.
    UIRoot* root();
    /// The camera that draws this node's layer, or null.
    runtime::Camera* anchorCamera();
    float GetCameraRayDistance();

    virtual float GetAlpha() const { return 1; }
    virtual void SetAlpha(float /*alpha*/) {}
    virtual float CalculateFinalAlpha(int /*frame*/) { return 0; }
    virtual Quad GetLocalCorners() { return {}; }
    virtual Quad GetWorldCorners() { return {}; }
    /// Returns the side midpoints in the space of `relativeTo`, or in world space for null.
    virtual Quad GetSides(runtime::Transform* relativeTo);
    virtual void SetRect(float /*x*/, float /*y*/, float /*width*/, float /*height*/) {}
    virtual void Invalidate(bool includeChildren);
    /// Must be called after the node was given another parent.
    virtual void ParentHasChanged();

    bool isFullyAnchored() const { return mIsAnchored; }
    bool isAnchored() const { return mIsAnchored && GetCanBeAnchored(); }
    virtual bool GetIsAnchoredHorizontally() const;
    virtual bool GetIsAnchoredVertically() const;
    virtual bool GetCanBeAnchored() const { return true; }
    /// Looks up the camera and the targets' rectangles again. The anchors are then evaluated in the next update.
    void ResetAnchors();
    /// Evaluates the anchors at once.
    void UpdateAnchors();
    void ResetAndUpdateAnchors();
    /// Creates the anchors and switches anchoring on, or resets them and switches it off.
    void UpdateAnchorPoint(AnchorType type);
    /// Switches anchoring on and anchors all sides to the transform. The other setters leave the switch as it is,
    /// and throw NullReferenceError if the rectangle has no anchors yet.
    void SetAnchorTransform(runtime::Transform* target);
    void SetAnchorGo(runtime::Node* target);
    void SetAnchorGoAbs(runtime::Node* target, int left, int bottom, int right, int top);
    void SetAnchorGoRel(runtime::Node* target, float left, float bottom, float right, float top);
    void SetAnchorGoAbsRel(runtime::Node* target, float left, int leftOffset, float bottom, int bottomOffset,
                           float right, int rightOffset, float top, int topOffset);
    void SetAnchorAbsRel(float left, int leftOffset, float bottom, int bottomOffset, float right, int rightOffset,
                         float top, int topOffset);
    /// Anchors the rectangle in pixels from the top left corner of its parent node.
    void SetScreenRect(int left, int top, int width, int height);
    /// Recomputes the offsets of the anchors that have targets, so that they give this rectangle in the parent's space.
    /// In a hidden layer, they change by its distance from the current one, so this must come before the move.
    void MoveAnchorsTo(float x, float y, float width, float height);

    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<UIRect>& type);

    AnchorPoint leftAnchor{0}, rightAnchor{1}, bottomAnchor{0}, topAnchor{1};

protected:
    void OnEnable() override;
    void OnDisable() override;
    /// Runs at the start and whenever the rectangle is enabled again after it.
    virtual void OnInit();
    virtual void OnStart() {}
    virtual void OnUpdate() {}
    /// Places the rectangle from its anchors. It is called only if one of them has a target.
    virtual void OnAnchor() {}
    /// Returns the position of the anchor's target as this rectangle's camera sees it.
    runtime::Vec3 GetLocalPos(const AnchorPoint& anchor, runtime::Transform* relativeTo);
    /// Returns the coordinates of the left, bottom, right and top side that the anchors give, in the space of the
    /// parent node. A side without a target keeps its coordinate from `current`.
    runtime::Vec4 GetAnchoredSides(runtime::Vec4 current);

    /// Calls Invalidate on the rectangles below this one.
    void InvalidateChildren();

    runtime::Ref<runtime::Camera> mCam;

private:
    /// In the order left, bottom, right, top.
    std::array<AnchorPoint*, 4> Anchors() { return {&leftAnchor, &bottomAnchor, &rightAnchor, &topAnchor}; }
    void FindParentRect();
    void JoinChildList(UIRect& owner);
    void LeaveChildList();
    /// Leaves a gap, and closes all gaps once they outnumber the children.
    void RemoveChildAt(std::size_t index);
    void SetAnchorTargets(runtime::Node* target);
    void UpdateAnchorsInternal(int frame);
    static void FindCameraFor(AnchorPoint& anchor);

    runtime::Ref<UIRoot> mRoot;
    /// It has null where a child has left.
    std::vector<runtime::Ref<UIRect>> mChildren;
    std::size_t mChildGaps = 0;
    /// The rectangle whose mChildren holds this one. It can differ from mParent after the node was moved.
    runtime::Ref<UIRect> mListedIn;
    std::size_t mIndexInList = 0;
    AnchorType mAnchorType = AnchorType::None;
    bool mIsAnchored = false;
    bool mRootSet = false;

    // What every frame reads of each widget comes last here and first in UIWidget, so that it shares few cache lines.
    runtime::Ref<UIRect> mParent;
    int mUpdateFrame = -1;
    bool mUpdateAnchors = true;
    bool mAnchorsCached = false;

protected:
    bool mParentFound = false;
    bool mStarted = false;
    bool mChanged = true;

public:
    UIEnum::eAnchorUpdate updateAnchors = UIEnum::eAnchorUpdate::eOnEnable;
    /// The alpha after multiplying with the parents.
    float finalAlpha = 1;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIRect>();
