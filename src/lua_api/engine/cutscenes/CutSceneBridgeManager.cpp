/*
 * Lets Lua scripts play chains of cutscenes and frees the resources of a chain after it has ended.
 * ActiveCutScenes remembers the names, links one context per cut and hands the chain to the
 * engine; the handlers in those contexts turn events of the cuts and their story panels into
 * script callbacks by id. The end of a chain, or a stop before its last cut, moves the names into
 * a delayed release. The remembered names are shared state that helps decide whether a chain
 * counts as playing, so the order in which they are set and emptied matters.
 */
#include "lua_api/engine/cutscenes/CutSceneBridgeManager.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "cutscenes/player/CutScenesSingleton.h"
#include "host/util/CLog.h"
#include "host/util/Global.h"
#include "kernel/app/IntervalTimer.h"
#include "lua_api/engine/Engine.h"
#include "runtime/core/Log.h"
#include "runtime/core/Required.h"
#include "runtime/core/Scope.h"
#include "runtime/core/Text.h"
#include "runtime/lua/Module.h"
#include "runtime/scene/Node.h"
#include "script/callbacks/CallBackManager.h"
#include "script/calls/CsCallLuaMgr.h"
#include "script/state/LuaSingleton.h"
#include "ui/facade/TemplateBinder.h"
#include "ui/facade/UIResFacade.h"

namespace luaBridge {
namespace {

using LightQz::CutSceneContext;
using LightQz::CutScenesSingleton;
using Names = CutSceneBridgeManager::Names;

/// The cuts of the chain that the scripts started last, until its end notification.
Names& CurrCutNames() {
    static Names names;
    return names;
}

/// A chain that was refused or stopped before its last cut sends no end, so the service is asked too.
bool IsPlaying() {
    return !CurrCutNames().empty() && CutScenesSingleton::Inst != nullptr && CutScenesSingleton::Inst->HasChain();
}

/// Releases the cuts of an ended chain, except those that the scripts have played or preloaded again since.
void ReleaseEndedChain(const Names& names) {
    // This runs from a timer, when the engine may already be gone.
    if (ZUroz::Global::m_Engine == nullptr) {
        return;
    }
    for (const std::string& name : names) {
        // Names that differ only in case count as the same cut, such as Intro and intro.
        const auto isSame = [&name](const std::string& other) {
            return runtime::text::ToLower(other) == runtime::text::ToLower(name);
        };
        const bool plays = IsPlaying() && std::ranges::any_of(CurrCutNames(), isSame);
        if (!plays && !CutScenesSingleton::Inst->IsPreloading(name)) {
            Engine().DestoryCutSceneResource(name);
        }
    }
}

/// The service may still be ending the cut, so the release has to wait.
void ReleaseChainLater() {
    // The exchange empties the list right away, so IsPlaying is false from here on and the scripts
    // can start a new chain before the old one is released.
    ZUroz::IntervalTimer::Inst()->SetFrameLoop(
        [names = std::exchange(CurrCutNames(), {})] { ReleaseEndedChain(names); }, 1, 1);
}

void OnCutSceneStartHandler(const std::string& cutName, int32_t /*cutID*/, CallbackId startID) {
    CallBackManager::CallStringDelegate(startID, cutName);
}

void OnCutSceneEndHandler(const std::string& cutName, int32_t /*cutID*/, CallbackId endID) {
    // The release must take the names before the callback runs. The script may start the next
    // chain from that callback, and the new names would otherwise be the ones taken.
    ReleaseChainLater();
    CallBackManager::CallStringDelegate(endID, cutName);
}

void OnUICreatedCallBack(CallbackId callbackID, int32_t logicID, runtime::Node& panel) {
    ZUroz::CLog::Info("OnUICreatedCallBack logicID = " + std::to_string(logicID) + " Scenenode = " + panel.Name());
    if (auto* story = panel.Get<ZUroz::TemplateStoryUI>()) {
        // The id is kept in the component because OnUIDestoryCallBack needs it to name the same
        // story object.
        story->findID = UIResFacade::inst()->CreateCellBySceneNode(panel);
        CallBackManager::CallIntArrComplete(callbackID, {.value0 = {story->UI_ID, story->findID, logicID}});
    }
}

void OnUIDestoryCallBack(int32_t /*cutID*/, int32_t logicID, runtime::Node& panel) {
    ZUroz::CLog::Info("OnUIDestoryCallBack logicID = " + std::to_string(logicID) + " Scenenode = " + panel.Name());
    if (const auto* story = panel.Get<ZUroz::TemplateStoryUI>()) {
        const int32_t findID = story->findID;
        // The scripts must not receive a panel that has been destroyed before its creation was delivered.
        CallBackManager::DropIntArrComplete({.value0 = {story->UI_ID, findID, logicID}});
        // The guard runs after the scripts have been told, even if that call throws. It holds a
        // copy of the id and so does not touch the panel.
        const runtime::ScopeExit unregister([findID] { UIResFacade::DestoryStoryObject(findID); });
        if (LightQz::LuaSingleton::CurrentState() != nullptr) {  // The engine may be shutting down.
            ZUroz::CsCallLuaMgr::StoryUIDestory(findID);
        }
    }
}

std::shared_ptr<CutSceneContext> LinkContexts(const Names& cutNames, CallbackId onStart, CallbackId onEnd,
                                              CallbackId onUICreated) {
    std::shared_ptr<CutSceneContext> head;
    // Built from the last cut to the first, since each context needs the finished one of its
    // successor. For A, B, C: C gets the end callback, B is linked to C, A to B, and the head A
    // gets the start callback. A single cut gets both. The list must not be empty, or head would
    // stay null.
    for (std::size_t i = cutNames.size(); i-- > 0;) {
        auto context = std::make_shared<CutSceneContext>();
        context->mbAutoDelete = false;
        context->funUICreated = [onUICreated](int32_t /*cutID*/, int32_t logicID, runtime::Node& panel) {
            OnUICreatedCallBack(onUICreated, logicID, panel);
        };
        context->funUIDestroyed = &OnUIDestoryCallBack;
        if (head == nullptr) {
            context->mCallBackIDEnd = onEnd;
            context->funOnCutSceneEnd = &OnCutSceneEndHandler;
        } else {
            context->mSucceedingCut = cutNames[i + 1];
            context->mSucceedingCutContext = head;
        }
        head = std::move(context);
    }
    head->mCallBackIDStart = onStart;
    head->funOnCutSceneStart = &OnCutSceneStartHandler;
    return head;
}

// CutSceneBridgeManager.h explains the arguments and the answers.
const runtime::lua::Module kCutSceneBridgeManager =
    runtime::lua::Module("luaBridge.manager.CutSceneBridgeManager")
        .Function("ActiveCutScenes", &CutSceneBridgeManager::ActiveCutScenes)
        .Function("LoadCutSceneListResource", &CutSceneBridgeManager::LoadCutSceneListResource)
        .Function("Stop", &CutSceneBridgeManager::Stop)
        .Function("StopCutScene", &CutSceneBridgeManager::StopCutScene)
        .Function("PauseCutScene", &CutSceneBridgeManager::PauseCutScene)
        .Function("ResumeCutScene", &CutSceneBridgeManager::ResumeCutScene)
        .Function("DestoryCutSceneResource", &CutSceneBridgeManager::DestoryCutSceneResource)
        .Function("DestoryCutSceneListResource", &CutSceneBridgeManager::DestoryCutSceneListResource)
        .Function("IsInCutSceneMode", &CutSceneBridgeManager::IsInCutSceneMode);

}  // namespace

void CutSceneBridgeManager::ActiveCutScenes(const Names& cutNames, CallbackId onStart, CallbackId onEnd,
                                            CallbackId onUICreated) {
    if (cutNames.empty()) {
        throw runtime::IndexError();
    }
    runtime::Log::Information("ActiveCutScenes name[0] = " + cutNames[0]);
    if (IsPlaying()) {
        runtime::Log::Error("正在播放剧情" + CurrCutNames()[0] + "中，无法播放新剧情" + cutNames[0]);
        // The refused chain gets no callback, neither start nor end.
        return;
    }
    // The scripts may answer the end of a lost chain before its release has stopped it.
    if (runtime::Required(CutScenesSingleton::Inst).IsChainLost()) {
        Engine().StopCutScene(true);
    }
    // The service refuses the chain while another caller's cut is current.
    CurrCutNames() = Engine().IsInCutSceneMode() ? Names() : cutNames;
    // The names are stored before this call so that a start or end sent during it already finds
    // them. If they were left empty, the chain neither counts as playing nor releases anything
    // later.
    Engine().ActiveCutScenes(cutNames[0], LinkContexts(cutNames, onStart, onEnd, onUICreated));
}

void CutSceneBridgeManager::StopCutScene(bool bStopSucceedingCut) {
    // Read before the stop, which may end the chain and empty the names.
    const bool played = IsPlaying();
    Engine().StopCutScene(bStopSucceedingCut);
    // If only the current cut stops and its successor takes over, IsPlaying stays true and nothing
    // is released yet. If the end handler ran during the stop, the names are already empty and a
    // second release is avoided.
    if (played && !CurrCutNames().empty() && !IsPlaying()) {  // It was stopped before its last cut, and sent no end.
        ReleaseChainLater();
    }
}

void CutSceneBridgeManager::PauseCutScene() {
    Engine().PauseCutScene();
}

void CutSceneBridgeManager::ResumeCutScene() {
    Engine().ResumeCutScene();
}

bool CutSceneBridgeManager::IsInCutSceneMode() {
    return Engine().IsInCutSceneMode();
}

void CutSceneBridgeManager::LoadCutSceneListResource(const Names& cutNames, CallbackId callbackID) {
    const auto answer = [](const std::string& name, CallbackId id) { CallBackManager::CallStringDelegate(id, name); };
    Engine().LoadCutSceneListResource(cutNames, callbackID, answer);
}

void CutSceneBridgeManager::DestoryCutSceneResource(const std::string& cutName) {
    Engine().DestoryCutSceneResource(cutName);
}

void CutSceneBridgeManager::DestoryCutSceneListResource(const Names& cutNames) {
    Engine().DestoryCutSceneListResource(cutNames);
}

void CutSceneBridgeManager::Clear() {
    // This has to come first, because IsPlaying is false once the list is empty. The list is then
    // emptied before the stop, so an end handler that runs during it has no names left to release,
    // and the resources are freed here without the delay.
    const bool playing = IsPlaying();
    const Names names = std::exchange(CurrCutNames(), {});
    if (playing) {
        Engine().StopCutScene(true);
        Engine().DestoryCutSceneListResource(names);
    }
}

}  // namespace luaBridge
