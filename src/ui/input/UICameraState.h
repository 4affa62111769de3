#pragma once

#include <array>
#include <bitset>
#include <vector>

#include "ui/input/UICamera.h"

namespace LightQz {

class Collider2DQuick;
class UIWidget;

/// One candidate of a hit test.
struct UIDepthEntry {
    int32_t depth = 0;
    runtime::Ref<runtime::Node> go;
    runtime::Ref<UIWidget> uiWidget;
    // These are copied from the collider, which a hover handler may destroy before the hit is chosen.
    float colliderRadius = 0;
    bool isPriortyCollider = false;
    bool isThrough = false;
};

/// The private state that all event cameras share, and the steps that several source files of `UICamera` need. Only
/// those files include it.
struct UICameraState {
    static UICameraState& Get();

    /// Clears the over-UI flags of the fingers that were released in the last frame.
    void ForgetReleasedFingers();
    /// Notifies the selected node that it loses the selection, and makes `node` the selected one.
    void ReplaceSelection(runtime::Node* node);
    void AnnounceSelection();
    bool IsInForcedHitLog(const runtime::Node* node) const;
    /// Returns the argument of a drag or pan message. It allocates only if a receiver has kept the previous one.
    runtime::Value PackDelta(runtime::Vec2 delta) { return lastDelta.Repack(delta); }

    // The pointers. The touch records and their finger ids pair up by index.
    std::array<PointerRecord, 3> mMouse{NewRecord(), NewRecord(), NewRecord()};
    PointerRecord controller = NewRecord();
    std::vector<PointerRecord> activeTouches;
    std::vector<int32_t> mTouchIDs;
    runtime::Vec2 mLastPos, mLastClickPos;
    /// The last pass had touches. The mouse is processed only from the second pass without any.
    bool mUsingTouchEvents = true;

    // Which pointers pressed a UI node. A flag is cleared in the frame after the release.
    bool mIsOverUI = false;
    std::bitset<UICamera::MaxSupportFingerNum> mIsOverFingerUI, mReleaceFingerID;

    int32_t mCurrentKey = '0';
    UIEnum::eControlScheme mLastScheme = UIEnum::eControlScheme::eMouse;
    bool mDisableController = false;
    /// The earliest time of the next navigation step.
    double mNextEvent = 0;

    runtime::Ref<runtime::Node> mHover, mSelected, mTooltip, mGenericHandler;
    /// The time from which the tooltip may show, or 0 if none is pending.
    double mTooltipTime = 0;
    bool mInputFocus = false;
    int32_t mNotifying = 0;
    int32_t mProcessedFrame = 0;
    int32_t mWidth = 0, mHeight = 0;

    // The hit test.
    struct ForcedHit {
        runtime::Ref<UIWidget> widget;
        bool isOver;
    };
    runtime::Ref<runtime::Node> mRayHitObject;
    // These are kept for their capacity.
    std::vector<Collider2DQuick*> mOverlapExt;
    std::vector<UIDepthEntry> mHits;
    /// The widgets with `isForceRayHit` that this hit test or the previous one found.
    std::vector<ForcedHit> s_logHitWidges;
    std::vector<runtime::Ref<runtime::Node>> s_throughCtrl;

    runtime::Value lastDelta;

private:
    static PointerRecord NewRecord() { return std::make_shared<UICameraMouseOrTouch>(); }
};

/// Calls a hook of `UICamera`, if it is installed, with the arguments and the callback id of `keyNode`.
template <class Hook, class... Arguments>
void CallCameraHook(const Hook& hook, const StreamDataBehaviour::CallbackIds& ids,
                    const runtime::Ref<runtime::Node>& keyNode, Arguments... arguments) {
    if (hook) {
        hook(arguments..., SelectCallbackId(ids, keyNode.Get()));
    }
}

}  // namespace LightQz
