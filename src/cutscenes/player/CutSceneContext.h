#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "runtime/core/Delegate.h"
#include "runtime/math/Vectors.h"
#include "script/callbacks/CallbackId.h"

namespace runtime {
class Node;
}

namespace LightQz {

// Both receive the cut's name, the context's `mCallBackCutID`, and its start or end callback id.
using OnCutSceneBegin = runtime::Delegate<void(const std::string&, int32_t, luaBridge::CallbackId)>;
using OnCutSceneEnd = runtime::Delegate<void(const std::string&, int32_t, luaBridge::CallbackId)>;
// Both receive the context's `mCallBackCutID`, the UI item's user id, and the panel.
using OnUICreated = runtime::Delegate<void(int32_t, int32_t, runtime::Node&)>;
using OnUIDestroyed = runtime::Delegate<void(int32_t, int32_t, runtime::Node&)>;
/// Receives the name of a preloaded cut, or an empty name for a whole list, and the caller's callback id.
using OnCutSceneResLoaded = runtime::Delegate<void(const std::string&, luaBridge::CallbackId)>;

/// The settings and callbacks of one play of a cut. Contexts link into a chain of cuts that play one after the other
/// without returning to the game.
struct CutSceneContext {
    /// Receives `mCallBackCutID`, `mCallBackResLoadedID`, and the numbers of loaded and of needed resources.
    using OnResLoaded = runtime::Delegate<void(int32_t, int32_t, int32_t, int32_t)>;

    void CallEnd(const std::string& cutName) const {
        if (funOnCutSceneEnd) {
            funOnCutSceneEnd(cutName, mCallBackCutID, mCallBackIDEnd);
        }
    }

    int32_t mCallBackCutID = 0;
    luaBridge::CallbackId mCallBackIDStart;
    OnCutSceneBegin funOnCutSceneStart;
    luaBridge::CallbackId mCallBackIDEnd;
    /// Called when the cut stops, even if it never started. For a chain that cannot be played, only the last end
    /// callback of the chain is called.
    OnCutSceneEnd funOnCutSceneEnd;
    OnUICreated funUICreated;
    /// Called before the panel is destroyed, and only for user ids above 0.
    OnUIDestroyed funUIDestroyed;
    int32_t mCallBackResLoadedID = 0;
    OnResLoaded funOnResLoaded;

    /// The longest wait for the cut's resources, in seconds; a negative value means 6 seconds and a warning. The cut
    /// always waits for its camera clips and sound banks.
    float mResWaitTime = -1;
    /// Whether the timeline is destroyed when it stops, rather than kept for another play.
    bool mbAutoDelete = true;

    /// Whether the cut is turned by `mYRotAngle` degrees about its pivot, and the pivot moved to the offset.
    bool mbUseCtrlData = false;
    runtime::Vec3 mCutScenePivot, mOffset;
    float mYRotAngle = 0;

    /// An empty name ends the chain.
    std::string mSucceedingCut;
    std::shared_ptr<CutSceneContext> mSucceedingCutContext;
};

/// Counts the cuts of one list preload, and calls back when all are ready.
struct CutListLoadResInfo {
    void CountOne() {
        if (++mCurCount == mMaxCount && mCutListResLoadCallBack) {
            mCutListResLoadCallBack({}, mCallBackID);
        }
    }

    OnCutSceneResLoaded mCutListResLoadCallBack;
    luaBridge::CallbackId mCallBackID;
    int32_t mMaxCount = 0;
    int32_t mCurCount = 0;
};

}  // namespace LightQz
