/*
 * Places UI rectangles by anchoring their four sides to other objects and keeps the tree that
 * links each rectangle to those inside it. Start or a later OnEnable finds the parent and joins
 * its child list; OnDisable undoes this. Update looks up cameras and target rectangles when they
 * are not cached, then lets UpdateAnchorsInternal bring the targets up to date before OnAnchor
 * places this one. The setters end in ResetAndUpdateAnchors, so a new target takes effect at once.
 */
#include "ui/core/UIRect.h"

#include <algorithm>

#include "runtime/core/Clock.h"
#include "runtime/core/Numbers.h"
#include "runtime/graphics/Camera.h"
#include "ui/core/UISpace.h"
#include "ui/core/WgtMath.h"
#include "ui/core/WgtTools.h"
#include "ui/core/panel/UIRoot.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIRect>();

namespace LightQz {

static const runtime::Described<AnchorType> describedAnchorType;
static const runtime::Described<UIRect> describedUIRect;

void Describe(runtime::TypeInfo<AnchorType>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Internal.AnchorType")
        .Value("None", AnchorType::None)
        .Value("Unified", AnchorType::Unified)
        .Value("Advanced", AnchorType::Advanced);
}

void UIRect::Describe(runtime::TypeInfo<UIRect>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Internal.UIRect")
        .Base<StreamDataBehaviour>()
        .Field("mAnchorType", &UIRect::mAnchorType)
        .Field("mIsAnchored", &UIRect::mIsAnchored)
        .Field("leftAnchor", &UIRect::leftAnchor)
        .Field("rightAnchor", &UIRect::rightAnchor)
        .Field("bottomAnchor", &UIRect::bottomAnchor)
        .Field("topAnchor", &UIRect::topAnchor)
        .Field("updateAnchors", &UIRect::updateAnchors)
        .Field("finalAlpha", &UIRect::finalAlpha)
        .Computed("alpha", &UIRect::GetAlpha, &UIRect::SetAlpha)
        .Message("ParentHasChanged", &UIRect::ParentHasChanged)
        .Message("ResetAnchors", &UIRect::ResetAnchors)
        .Message("UpdateAnchors", &UIRect::UpdateAnchors)
        .Message("ResetAndUpdateAnchors", &UIRect::ResetAndUpdateAnchors)
        .Message("SetAnchorGo", &UIRect::SetAnchorGo);
}

UIRect::UIRect() {
    // SetAnchorTargets reads this flag of the left anchor to recognise a rectangle whose anchors
    // were never set up.
    for (AnchorPoint* anchor : Anchors()) {
        anchor->created = false;
    }
}

// The life cycle.

void UIRect::OnEnable() {
    // No frame has this number, so the next Update runs even if the anchors were already evaluated
    // in this frame.
    mUpdateFrame = -1;
    if (updateAnchors == UIEnum::eAnchorUpdate::eOnEnable) {
        mUpdateAnchors = true;
        mAnchorsCached = false;
    }
    // Before Start there is nothing to restore, and Start calls OnInit itself. On later enabling,
    // this call finds the parent again that OnDisable forgot.
    if (mStarted) {
        OnInit();
    }
}

void UIRect::Start() {
    mStarted = true;
    OnInit();
    OnStart();
}

void UIRect::OnInit() {
    mRootSet = false;
    mChanged = true;
    FindParentRect();
    if (mParent) {
        JoinChildList(*mParent);
    }
}

void UIRect::Update() {
    // ResetAnchors also requests an evaluation, so fresh targets are applied below in the same
    // call.
    if (!mAnchorsCached) {
        ResetAnchors();
    }
    const int frame = runtime::Time::FrameNumber();
    // A rectangle that was already placed in this frame, perhaps by one anchored to it, skips the
    // whole block, OnUpdate included.
    if (mUpdateFrame != frame) {
        if (mUpdateAnchors || updateAnchors == UIEnum::eAnchorUpdate::eOnUpdate) {
            UpdateAnchorsInternal(frame);
        }
        OnUpdate();
    }
}

void UIRect::OnDisable() {
    LeaveChildList();
    // If the node stays active, so do the children, which would not join the list again with this rectangle.
    if (!GetNode().ActiveInTree()) {
        for (const runtime::Ref<UIRect>& child : mChildren) {
            if (child) {
                // The children must forget this list before it is cleared, or their own
                // LeaveChildList would pass an index that no longer exists. They join again
                // through OnInit.
                child->mListedIn = nullptr;
            }
        }
        mChildren.clear();
        mChildGaps = 0;
    }
    mRoot = nullptr;
    mParent = nullptr;
    mRootSet = false;
    mParentFound = false;
}

// The tree of rectangles.

void UIRect::FindParentRect() {
    const runtime::Node* above = GetNode().Parent();
    mParent = above != nullptr ? above->GetAbove<UIRect>(true) : nullptr;
    // Set even when nothing was found, so a missing parent also counts as a known result.
    mParentFound = true;
}

void UIRect::JoinChildList(UIRect& owner) {
    if (mListedIn == &owner) {
        return;
    }
    LeaveChildList();
    // A former child that is now above this rectangle may still be listed here, which would close a cycle.
    for (UIRect* above = &owner; above != nullptr; above = above->mListedIn.Get()) {
        if (above->mListedIn == this) {
            above->LeaveChildList();
        }
    }
    // Read before the append, so it is the slot the new entry gets: with three slots, gaps
    // included, the index is 3. mChildren[mIndexInList] must stay this rectangle while it is
    // listed.
    mIndexInList = owner.mChildren.size();
    owner.mChildren.emplace_back(this);
    mListedIn = &owner;
}

void UIRect::LeaveChildList() {
    if (mListedIn) {
        mListedIn->RemoveChildAt(mIndexInList);
    }
    mListedIn = nullptr;
}

// Leaves a null gap, so the indices of the siblings stay valid, and compacts only when more than
// half of the slots are gaps. With five slots the first two removals leave gaps; the third exceeds
// 5 / 2 = 2, so the two remaining children move together and get the indices 0 and 1.
void UIRect::RemoveChildAt(std::size_t index) {
    mChildren[index] = nullptr;
    if (++mChildGaps <= mChildren.size() / 2) {
        return;
    }
    std::erase(mChildren, nullptr);
    mChildGaps = 0;
    for (std::size_t i = 0; i < mChildren.size(); ++i) {
        mChildren[i]->mIndexInList = i;
    }
}

void UIRect::ParentHasChanged() {
    FindParentRect();
    if (mParent) {
        JoinChildList(*mParent);
    }
    mRootSet = false;
}

// Climbs to the topmost rectangle and keeps the result there, so a whole tree shares one lookup. A
// failed search is remembered too, until mRootSet is cleared.
UIRoot* UIRect::root() {
    UIRect* top = this;
    while (UIRect* above = top->parent()) {
        top = above;
    }
    if (!top->mRootSet) {
        top->mRootSet = true;
        top->mRoot = top->GetNode().GetAbove<UIRoot>(true);
    }
    return top->mRoot.Get();
}

void UIRect::Invalidate(bool includeChildren) {
    mChanged = true;
    if (includeChildren) {
        InvalidateChildren();
    }
}

void UIRect::InvalidateChildren() {
    for (std::size_t i = 0; i < mChildren.size(); ++i) {
        // A slot can be a gap left by RemoveChildAt.
        if (UIRect* child = mChildren[i].Get()) {
            child->Invalidate(true);
        }
    }
}

// The camera.

runtime::Camera* UIRect::anchorCamera() {
    // Filling the cache also requests an evaluation of the anchors, so this getter can change
    // state.
    if (!mAnchorsCached) {
        ResetAnchors();
    }
    return mCam.Get();
}

// For a perspective camera, the distance along its view direction to the plane of this rectangle.
// An orthographic camera, or a ray that misses the plane, gives the middle of the clip range:
// planes at 1 and 9 give 5. Without a camera the result is 0.
float UIRect::GetCameraRayDistance() {
    const runtime::Camera* camera = anchorCamera();
    if (camera == nullptr) {
        return 0;
    }
    if (!camera->orthographic) {
        const runtime::Ray ray{camera->Transform().Position(), camera->Transform().Forward()};
        float distance = 0;
        if (Hit(ray, runtime::Plane::Through(-Transform().Forward(), Transform().Position()), distance)) {
            return distance;
        }
    }
    return (camera->nearClip + camera->farClip) / 2;
}

Quad UIRect::GetSides(runtime::Transform* relativeTo) {
    if (const runtime::Camera* camera = anchorCamera()) {
        return WgtTools::GetSidesDepthRelative(*camera, GetCameraRayDistance(), relativeTo);
    }
    // Without a camera the rectangle shrinks to its own position, so the four sides coincide.
    const runtime::Vec3 point = UISpace::Convert(runtime::Vec3{}, &Transform(), relativeTo);
    return {point, point, point, point};
}

runtime::Vec3 UIRect::GetLocalPos(const AnchorPoint& anchor, runtime::Transform* relativeTo) {
    // This comes before the test of targetCam, because it may run ResetAnchors, which assigns the
    // target cameras anew.
    const runtime::Camera* camera = anchorCamera();
    if (camera == nullptr || !anchor.targetCam) {
        return Transform().LocalPosition();
    }
    const runtime::Rect viewport = anchor.targetCam->Viewport();
    // Goes from the view of the target's camera to that of this rectangle's camera. A target seen
    // at x 0.5 in a viewport that starts at 0.5 and is 0.5 wide lands at 0.5 * 0.5 + 0.5 = 0.75.
    const runtime::Vec3 seen = anchor.targetCam->WorldToViewport(UISpace::PositionOf(*anchor.target));
    const runtime::Vec3 world =
        camera->ViewportToWorld({seen.x * viewport.width + viewport.x, seen.y * viewport.height + viewport.y, seen.z});
    const runtime::Vec3 point = UISpace::Convert(world, nullptr, relativeTo);
    // Rounds x and y to whole units, halves upwards: 2.5 gives 3 and -2.5 gives -2. The depth
    // stays exact.
    return {std::floor(point.x + 0.5f), std::floor(point.y + 0.5f), point.z};
}

// Evaluating the anchors.

bool UIRect::GetIsAnchoredHorizontally() const {
    return mIsAnchored && (leftAnchor.target || rightAnchor.target);
}

bool UIRect::GetIsAnchoredVertically() const {
    return mIsAnchored && (bottomAnchor.target || topAnchor.target);
}

void UIRect::ResetAnchors() {
    // Looked up even without anchors, since anchorCamera and GetSides depend on it.
    mCam = WgtTools::FindCameraForLayer(GetNode().Layer());
    mUpdateAnchors = true;
    mAnchorsCached = true;
    if (!mIsAnchored) {
        return;
    }
    for (AnchorPoint* anchor : Anchors()) {
        anchor->rect = anchor->target ? anchor->target->GetNode().Get<UIRect>() : nullptr;
        FindCameraFor(*anchor);
    }
}

// Only a target without a rectangle needs a camera, as GetLocalPos projects its position; for the
// others the field is cleared.
void UIRect::FindCameraFor(AnchorPoint& anchor) {
    const bool followsPosition = anchor.CheckTarget() && !anchor._HasRect;
    anchor.targetCam = followsPosition ? WgtTools::FindCameraForLayer(anchor.target->GetNode().Layer()) : nullptr;
}

void UIRect::UpdateAnchors() {
    if (isAnchored()) {
        UpdateAnchorsInternal(runtime::Time::FrameNumber());
    }
}

void UIRect::ResetAndUpdateAnchors() {
    ResetAnchors();
    UpdateAnchors();
}

void UIRect::UpdateAnchorsInternal(int frame) {
    mUpdateAnchors = false;
    // Set before the targets are visited. If A and B are anchored to each other, B finds the
    // current frame number in A and does not call back.
    mUpdateFrame = frame;
    if (!mIsAnchored) {
        return;
    }
    bool hasTarget = false;
    for (AnchorPoint* anchor : Anchors()) {
        if (anchor->CheckTarget()) {
            hasTarget = true;
            // The target is placed first. Its frame number ends the recursion if anchors form a cycle.
            if (anchor->_HasRect && anchor->rect->mUpdateFrame != frame) {
                anchor->rect->Update();
            }
        }
    }
    if (hasTarget) {
        OnAnchor();
    }
}

// Takes and returns left, bottom, right and top as x, y, z and w, in the parent's space. A side
// without a target keeps its current value. Otherwise `relative` picks a point between the
// target's opposite sides and `absolute` is added: sides at 100 and 300 with 0.5 and 10 give 210.
runtime::Vec4 UIRect::GetAnchoredSides(runtime::Vec4 current) {
    runtime::Transform* space = WgtTools::ParentOf(Transform());
    // Neighbouring anchors mostly share their target, whose sides are then computed only once.
    const runtime::Transform* lastTarget = nullptr;
    std::optional<Quad> sides;
    const auto coordinate = [&](const AnchorPoint& anchor, bool vertical, float withoutTarget) {
        if (!anchor.target) {
            return withoutTarget;
        }
        if (anchor.target != lastTarget) {
            lastTarget = anchor.target.Get();
            sides = anchor.GetSides(space);
        }
        const auto offset = static_cast<float>(anchor.absolute);
        // A target without sides counts as a point, so `relative` has no effect.
        if (!sides) {
            const runtime::Vec3 position = GetLocalPos(anchor, space);
            return (vertical ? position.y : position.x) + offset;
        }
        const Quad& at = *sides;
        return (vertical ? WgtMath::Lerp(at[3].y, at[1].y, anchor.relative)
                         : WgtMath::Lerp(at[0].x, at[2].x, anchor.relative)) +
               offset;
    };
    return {coordinate(leftAnchor, false, current.x), coordinate(bottomAnchor, true, current.y),
            coordinate(rightAnchor, false, current.z), coordinate(topAnchor, true, current.w)};
}

// Setting the anchors.

void UIRect::MoveAnchorsTo(float x, float y, float width, float height) {
    if (!isAnchored()) {
        return;
    }
    runtime::Transform* space = WgtTools::ParentOf(Transform());
    if (leftAnchor.target) {
        leftAnchor.SetHorizontal(space, x);
    }
    if (rightAnchor.target) {
        rightAnchor.SetHorizontal(space, x + width);
    }
    if (bottomAnchor.target) {
        bottomAnchor.SetVertical(space, y);
    }
    if (topAnchor.target) {
        topAnchor.SetVertical(space, y + height);
    }
}

void UIRect::UpdateAnchorPoint(AnchorType type) {
    if (type == mAnchorType) {
        return;
    }
    mAnchorType = type;
    mIsAnchored = type != AnchorType::None;
    leftAnchor.created = true;
    if (!mIsAnchored) {
        // Fresh anchors drop the former targets and offsets. A change between Unified and Advanced
        // keeps them.
        leftAnchor = bottomAnchor = AnchorPoint(0);
        rightAnchor = topAnchor = AnchorPoint(1);
    }
}

void UIRect::SetAnchorTargets(runtime::Node* target) {
    if (!leftAnchor.created && !mIsAnchored && mAnchorType == AnchorType::None) {
        throw runtime::NullReferenceError("The rectangle " + Name() + " has no anchors!");
    }
    for (AnchorPoint* anchor : Anchors()) {
        anchor->SetTarget(target != nullptr ? &target->Transform() : nullptr);
    }
}

void UIRect::SetAnchorTransform(runtime::Transform* target) {
    // Has to come first: it makes the type Unified, without which SetAnchorTargets may throw.
    UpdateAnchorPoint(AnchorType::Unified);
    SetAnchorGo(target != nullptr ? &target->GetNode() : nullptr);
}

void UIRect::SetAnchorGo(runtime::Node* target) {
    SetAnchorTargets(target);
    ResetAndUpdateAnchors();
}

void UIRect::SetAnchorGoAbs(runtime::Node* target, int left, int bottom, int right, int top) {
    // The offsets count from the target's matching sides, so 10 on the left and -10 on the right
    // leave a margin of 10 on both.
    SetAnchorGoAbsRel(target, 0, left, 0, bottom, 1, right, 1, top);
}

void UIRect::SetAnchorGoRel(runtime::Node* target, float left, float bottom, float right, float top) {
    SetAnchorGoAbsRel(target, left, 0, bottom, 0, right, 0, top, 0);
}

void UIRect::SetAnchorGoAbsRel(runtime::Node* target, float left, int leftOffset, float bottom, int bottomOffset,
                               float right, int rightOffset, float top, int topOffset) {
    // Comes first, so that if it throws, no relative or absolute value has changed.
    SetAnchorTargets(target);
    leftAnchor.relative = left;
    leftAnchor.absolute = leftOffset;
    bottomAnchor.relative = bottom;
    bottomAnchor.absolute = bottomOffset;
    rightAnchor.relative = right;
    rightAnchor.absolute = rightOffset;
    topAnchor.relative = top;
    topAnchor.absolute = topOffset;
    ResetAndUpdateAnchors();
}

void UIRect::SetAnchorAbsRel(float left, int leftOffset, float bottom, int bottomOffset, float right, int rightOffset,
                             float top, int topOffset) {
    // A node without a parent passes null, which clears the four targets.
    SetAnchorGoAbsRel(GetNode().Parent(), left, leftOffset, bottom, bottomOffset, right, rightOffset, top, topOffset);
}

void UIRect::SetScreenRect(int left, int top, int width, int height) {
    // The sums saturate, since scripts may pass any integers.
    const double down = -static_cast<double>(top);
    // Measures from the parent's top left corner, with `top` counted downwards. Left 10, top 20,
    // width 100 and height 50 give the offsets 10 and 110 from the left side, and -20 and -70 from
    // the top side.
    SetAnchorAbsRel(0, left, 1, runtime::ToInt(down - height), 0, runtime::ToInt(static_cast<double>(left) + width), 1,
                    runtime::ToInt(down));
}

}  // namespace LightQz
