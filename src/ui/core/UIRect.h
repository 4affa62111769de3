#pragma once

#include <vector>

#include "ui/core/AnchorPoint.h"
#include "ui/core/StreamDataBehaviour.h"
#include "ui/core/UIEnum.h"

namespace LightQz {

class UIRoot;

enum class AnchorType : int32_t { None, Unified, Advanced };

/// Base of widgets and panels: a rectangle with four anchors and links to the rectangles above and below it. It decides
/// when anchors are evaluated; the subclasses do the geometry in OnAnchor.
class UIRect : public StreamDataBehaviour {
public:
    runtime::Node& cachedSceneNode() const { return GetNode(); }
    runtime::Transform& cachedTransform() const { return Transform(); }
    /// The nearest rectangle on a node above this one, or null.
    UIRect* parent();
    bool HasParent();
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
    void ResetAnchors();
    void UpdateAnchors();
    void ResetAndUpdateAnchors();
    void UpdateAnchorPoint(AnchorType type);
    /// Switches anchoring on and anchors all sides to the transform. The other setters leave the switch as it is.
    void SetAnchorTransform(runtime::Transform* target);
    void SetAnchorGo(runtime::Node* target);
    void SetAnchorGoAbs(runtime::Node* target, int left, int bottom, int right, int top);
    void SetAnchorGoRel(runtime::Node* target, float left, float bottom, float right, float top);
    void SetAnchorGoAbsRel(runtime::Node* target, float left, int leftOffset, float bottom, int bottomOffset,
                           float right, int rightOffset, float top, int topOffset);
    void SetAnchorAbsRel(float left, int leftOffset, float bottom, int bottomOffset, float right, int rightOffset,
                         float top, int topOffset);
    void SetScreenRect(int left, int top, int width, int height);

    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<UIRect>& type);

    AnchorPoint leftAnchor{0}, rightAnchor{1}, bottomAnchor{0}, topAnchor{1};
    UIEnum::eAnchorUpdate updateAnchors = UIEnum::eAnchorUpdate::eOnEnable;
    /// The alpha after multiplying with the parents.
    float finalAlpha = 1;

protected:
    void Wake() override;
    void OnEnable() override;
    void OnDisable() override;
    /// Runs at the start and whenever the rectangle is enabled again after it.
    virtual void OnInit();
    virtual void OnStart() {}
    virtual void OnUpdate() {}
    /// Places the rectangle from its anchors. It is called only if one of them has a target.
    virtual void OnAnchor() {}
    runtime::Vec3 GetLocalPos(const AnchorPoint& anchor, runtime::Transform* relativeTo);

    std::vector<runtime::Ref<UIRect>> mChildren;
    runtime::Ref<runtime::Camera> mCam;
    bool mChanged = true;
    bool mStarted = false;
    bool mParentFound = false;

private:
    void UpdateAnchorsInternal(int frame);
    void FindCameraFor(AnchorPoint& anchor);

    runtime::Ref<UIRoot> mRoot;
    runtime::Ref<UIRect> mParent;
    AnchorType mAnchorType = AnchorType::None;
    int mUpdateFrame = -1;
    bool mIsAnchored = false;
    bool mUpdateAnchors = true;
    bool mAnchorsCached = false;
    bool mRootSet = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIRect>();
