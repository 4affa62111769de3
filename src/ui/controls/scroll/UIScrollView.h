#pragma once

#include <vector>

#include "runtime/math/Shapes.h"
#include "ui/core/UIEnum.h"
#include "ui/input/ListenerList.h"
#include "ui/input/UICameraMouseOrTouch.h"
#include "ui/input/UIDelegates.h"

namespace LightQz {

class UICenterOnChild;
class UIPanel;
class UIProgressBar;

/// Lets the user drag, fling and wheel-scroll the content of the panel on its node. It moves the node one way and the
/// panel's clip offset the other way, so the clip region stays in place on the screen. Input arrives through a
/// `UIDragScrollView` on the items, from the scroll bars, or from Lua. A handler may destroy the view.
class UIScrollView : public StreamDataBehaviour {
public:
    /// Every enabled scroll view.
    static std::vector<UIScrollView*>& list();

    /// The panel on the same node. It is null until the node has been active.
    UIPanel* panel() const;
    bool isDragging() const { return mMotion == Motion::eDragging; }
    /// The box around the content, in the node's space. Items that slide or spring to their places are measured there.
    /// It is cached until `InvalidateBounds`.
    runtime::Bounds bounds();
    void InvalidateBounds() { mCalculatedBounds = false; }
    bool canMoveHorizontally() const;
    bool canMoveVertically() const;
    /// Returns the offset without the axes along which the view cannot move.
    runtime::Vec3 AlongMovableAxes(runtime::Vec3 offset) const;
    /// Returns the position of the node nearest to this one at which the content is not outside the clip region. Any
    /// position will do for a view that is not restricted.
    runtime::Vec3 RestrictedPosition(runtime::Vec3 position);
    // Whether the content is wider or taller than the panel.
    bool shouldMoveHorizontally();
    bool shouldMoveVertically();
    /// False if `disableDragIfFits` is set and all content is inside the clip region.
    bool shouldMove();
    /// The velocity in world space.
    runtime::Vec3 currentMomentum() const { return mMomentum; }
    void SetcurrentMomentum(runtime::Vec3 value);

    // Input.
    /// Whether the view was pressed with another pointer than the current one, which has not been released yet.
    bool IsHeldByOtherPointer() const;
    void Press(bool pressed);
    /// Follows `UICamera::currentTouch`. Throws NullReferenceError if the view is pressed and there is none.
    void Drag();
    void Scroll(float delta);
    void OnPan(runtime::Vec2 delta);
    /// Call this before an item is destroyed or deactivated. A pointer that drags the view above the item goes on with
    /// the view itself.
    static void KeepDragWithout(const runtime::Node& item);
    /// Deactivates an item that a list keeps for reuse.
    static void DeactivateItem(runtime::Node& item);

    // Moving the content.
    virtual void MoveRelative(runtime::Vec3 localOffset);
    void MoveAbsolute(runtime::Vec3 worldOffset);
    /// Brings the content back into the clip region. Returns whether it was outside.
    bool RestrictWithinBounds(bool instant, bool horizontal, bool vertical);
    void DisableSpring();
    /// Ends the movement that a fling or the wheel has left.
    void EndFling();
    /// Lists call this when their content has changed. The view measures it and updates the bars. Content that the
    /// change has moved out of the clip region comes back, and other content stays where the user or a script has
    /// scrolled it to. A hidden view does this when it is shown, and one that a pointer holds when it is released.
    void KeepContentInView();
    /// The same at the end of the frame.
    void KeepContentInViewLater();
    /// Does that for all views. The panels call it before they are filled, because a list that has become shorter would
    /// otherwise be blank for one frame.
    static void KeepChangedContentInView();
    /// False while the content is where the template has it.
    bool HasScrolled();
    /// Scrolls to a position from (0, 0) at the top left to (1, 1) at the bottom right. With `updateScrollbars`, only
    /// the clip offset and the bars change, and the node stays where it is.
    virtual void SetDragAmount(float x, float y, bool updateScrollbars);
    void SetDragAmountOnlyView(float x, float y) { SetDragAmount(x, y, false); }
    void SetDragAmountAndUpdate(float x, float y);
    /// Scrolls to the corner or side that `contentPivot` names.
    void ResetPosition();

    // Scroll bars.
    /// Subscribes to the bars and shows or hides them.
    void CheckScrollbars();
    /// Sets the values and sizes of the bars from the position of the content.
    virtual void UpdateScrollbars(bool recalculateBounds);
    /// Measures the content and updates the bars with the panel, once for all items that have moved in this frame.
    void UpdateScrollbarsLater();
    /// Sets one bar. `contentMin` and `contentMax` are the lengths of content that lie before and after the view.
    virtual void UpdateScrollbarsInfo(UIProgressBar* bar, float contentMin, float contentMax, float contentSize,
                                      float viewSize, bool inverted);
    /// Measures the content again and scrolls to the position that the bars show.
    void UpdatePosition();
    /// Called by the panel after a change of its base clip region. Without bars, the content is brought back into the
    /// region at the end of the frame.
    void OnClipRegionChanged();
    void OnScrollBar(int32_t userID);

    // Notifications. Removing an empty handler removes all handlers.
    void RegistonDragStarted(const OnDragNotification& handler) { m_onDragStarted.Regist(handler); }
    void RemoveonDragStarted(const OnDragNotification& handler) { m_onDragStarted.Remove(handler); }
    void CallonDragStarted();
    void RegistonDragFinished(const OnDragNotification& handler) { m_onDragFinished.Regist(handler); }
    void RemoveonDragFinished(const OnDragNotification& handler) { m_onDragFinished.Remove(handler); }
    void CallonDragFinished();
    void RegistonMomentumMove(const OnDragNotification& handler) { m_onMomentumMove.Regist(handler); }
    void RemoveonMomentumMove(const OnDragNotification& handler) { m_onMomentumMove.Remove(handler); }
    void CallonMomentumMove() { m_onMomentumMove.Call(luaBridge::CallbackId()); }
    void RegistonStoppedMoving(const OnDragNotification& handler) { m_onStoppedMoving.Regist(handler); }
    void RemoveonStoppedMoving(const OnDragNotification& handler) { m_onStoppedMoving.Remove(handler); }
    void CallonStoppedMoving() { m_onStoppedMoving.Call(luaBridge::CallbackId()); }
    void RegistonDragingMoving(const OnDragingNotification& handler) { m_onDragingMoving.Regist(handler); }
    void RemoveonDragingMoving(const OnDragingNotification& handler) { m_onDragingMoving.Remove(handler); }
    void CallonDragingMoving(runtime::Vec2 delta, runtime::Vec2 curVal);

    void Start() override;
    void LateUpdate() override;
    static void Describe(runtime::TypeInfo<UIScrollView>& type);

    UIEnum::eMovement movement = UIEnum::eMovement::eHorizontal;
    /// The factors for each axis if `movement` is eCustom.
    runtime::Vec2 customMovement{1, 0};
    UIEnum::eDragEffect dragEffect = UIEnum::eDragEffect::eMomentumAndSpring;
    bool restrictWithinPanel = true;
    /// Restricts the content during a drag too, unless it springs back.
    bool constrainOnDrag = false;
    bool disableDragIfFits = false;
    /// The content does not jump by the distance that the pointer travelled before the drag was recognised.
    bool smoothDragStart = true;
    /// Content that is dragged past the edge follows the pointer at half speed.
    bool iOSDragEmulation = true;
    float scrollWheelFactor = 0.8f;
    float momentumAmount = 35;
    float dampenStrength = 9;
    runtime::Ref<UIProgressBar> horizontalScrollBar, verticalScrollBar;
    UIEnum::eShowCondition showScrollBars = UIEnum::eShowCondition::eOnlyIfNeeded;
    UIEnum::ePivot contentPivot = UIEnum::ePivot::eTopLeft;
    // Older forms of `movement` and `contentPivot`. Unless they are zero, they replace those when the view wakes.
    runtime::Vec3 scale{1, 0, 0};
    runtime::Vec2 relativePositionOnReset;
    /// An enabled centring behaviour sets it, and then decides where the content comes to rest.
    runtime::Ref<UICenterOnChild> centerOnChild;

protected:
    void Wake() override;
    void OnEnable() override;
    void OnDisable() override;

    virtual runtime::Bounds MeasureContent();
    /// Returns the panel, and looks for it if it is not cached.
    UIPanel* FindPanel();
    /// The soft border of the panel if it clips softly, and otherwise zero.
    runtime::Vec2 SoftBorder() const;
    /// Returns the offset that scrolls `content` to a drag amount. It needs the panel.
    runtime::Vec3 OffsetToDragAmount(const runtime::Bounds& content, runtime::Vec2 amount) const;
    /// The drag amount that `contentPivot` names.
    runtime::Vec2 PivotAmount() const;
    /// Adds to the pending wheel amount, which LateUpdate turns into momentum.
    void AddWheelDelta(float delta);
    /// Returns the value of a bar from the fractions of the content that lie before and after the view.
    static float BarValue(float before, float after, bool inverted);

    runtime::Ref<UIPanel> mPanel;
    /// Set while the view writes to its bars, so that it does not react to their change notifications.
    bool mIgnoreCallbacks = false;

private:
    /// What moves the content. Besides, a script may let a spring carry a resting view to one of its items.
    enum class Motion {
        eResting,
        /// A pointer holds the content, but has not dragged it yet.
        ePressed,
        eDragging,
        /// A fling or the wheel moves the content, and after that a spring if the content has left the clip region.
        eCoasting,
    };

    void UpgradeSettings();
    /// Replaces cached bounds, because a text or a row may have changed. The old ones stay if nothing is shown now or a
    /// list has become smaller: a script may scroll before it adds the new rows or its grid has placed them.
    void MeasureAgain();
    /// The factors by which a drag or the wheel moves the content along each axis.
    runtime::Vec3 MovementFactors() const;
    bool HasPages() const;
    bool IsRestricted() const;
    /// Returns the offset that would bring the content back into the clip region.
    runtime::Vec3 ConstrainOffset(const runtime::Bounds& content) const;
    /// Whether a part of the content lies in the clip region.
    bool IsInView(const runtime::Bounds& content) const;
    /// Whether there is content, and it is not longer than the clip region.
    bool FitsInView();
    /// Whether it has become so short since the view was last scrolled or last followed a change.
    bool HasShrunkToFit();
    /// Brings the content back, or corrects the target of a running spring, if a change has moved it out of the region.
    void FollowContent(runtime::Bounds old);
    /// The same at the end of the frame, and also for content that a script has moved there.
    void BringBackLater();
    static runtime::Vec3 OnWholeUnits(runtime::Vec3 position);
    /// Moves the content by an offset into the region, at once or with a spring. Returns false if the offset is tiny.
    bool MoveIntoView(runtime::Vec3 offset, bool instant);
    bool IsHeld() const { return mMotion == Motion::ePressed || mMotion == Motion::eDragging; }
    /// Lets LateUpdate move the content until it comes to rest, unless a pointer holds it.
    void StartCoasting();
    void Rest();
    /// Sends the content to where it comes to rest. A centring behaviour chooses the place itself, and an endless list,
    /// which is not restricted, stays where it is.
    void Settle();
    void BeginPress();
    void EndPress();
    void DragBy(runtime::Vec3 worldOffset);
    void Coast(float deltaTime);
    void ComeToRest();
    bool HasScrollbars() const;
    void FadeScrollbars(float deltaTime);

    ListenerList<OnDragNotification> m_onDragStarted, m_onDragFinished, m_onMomentumMove, m_onStoppedMoving;
    ListenerList<OnDragingNotification> m_onDragingMoving;
    // The plane in which the pointer is followed, and the pointer's last position on it.
    runtime::Plane mPlane;
    runtime::Vec3 mLastPos;
    // The screen position of the press, and the pointer's movement until the drag was recognised.
    runtime::Vec2 mStartPos, mDragStartOffset;
    runtime::Vec3 mMomentum;
    /// The pending wheel amount.
    float mScroll = 0;
    /// The pointer that pressed the view.
    std::weak_ptr<UICameraMouseOrTouch> mPointer;
    Motion mMotion = Motion::eResting;
    bool mStarted = false;
    /// `KeepContentInView` has yet to look at a change of the content or of the clip region.
    bool mContentChanged = false;
    runtime::Bounds mBounds;
    bool mCalculatedBounds = false;
    /// The bounds when the view was last scrolled, or when it last followed a change.
    runtime::Bounds mKnownContent;
    /// The panel's clip offset at the end of the last frame.
    runtime::Vec2 mKnownOffset;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIScrollView>();
