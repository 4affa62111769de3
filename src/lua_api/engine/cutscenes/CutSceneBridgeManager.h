#pragma once

#include <string>
#include <vector>

#include "script/callbacks/CallbackId.h"

namespace luaBridge {

/// Lets the scripts play one chain of cuts at a time, and preload and release cuts. The start, the end and the finished
/// preloads arrive through `LuaCallBackMgr.CallStringDelegateList`, and new panels through `CallIntArrDic`.
class CutSceneBridgeManager {
public:
    using Names = std::vector<std::string>;

    /// `onStart` receives the name of the first cut and `onEnd` that of the last. `onUICreated` receives the UI id, the
    /// find id and the user id of each panel that has a `TemplateStoryUI`. The cuts are released a frame after the end,
    /// except those for which a preload or the next chain waits. A chain that is refused, or stopped as a whole before
    /// its last cut, sends no end.
    static void ActiveCutScenes(const Names& cutNames, CallbackId onStart, CallbackId onEnd, CallbackId onUICreated);
    /// Ends the current cut and goes on with the next.
    static void Stop() { StopCutScene(false); }
    static void StopCutScene(bool bStopSucceedingCut);
    static void PauseCutScene();
    static void ResumeCutScene();
    static bool IsInCutSceneMode();

    /// Answers once, with an empty name, when all cuts are ready.
    static void LoadCutSceneListResource(const Names& cutNames, CallbackId callbackID);
    static void DestoryCutSceneResource(const std::string& cutName);
    static void DestoryCutSceneListResource(const Names& cutNames);

    /// Stops and releases the scripts' chain. For a restart of the scripts.
    static void Clear();
};

}  // namespace luaBridge
