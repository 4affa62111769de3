/*
 * Plays a chain of cut scenes one cut at a time. ActiveCutScenes checks the chain and hands its
 * first cut to InnerPlayCut, which takes a cached timeline or requests the file. SingletonUpdate
 * waits until the check has reached eAllExist, then activates the timeline, advances it and calls
 * Stop when it is over. Stop calls the end callback and goes on with mSucceeding or, without one,
 * clears the state through EndChain. While a cut is being stopped, mbInEndCallback makes the calls
 * that would change the chain refuse.
 */
#include "cutscenes/player/CutScenesSingleton.h"

#include <utility>

#include "cutscenes/CutSceneCameras.h"
#include "cutscenes/CutSceneUI.h"
#include "cutscenes/data/CutSceneLog.h"
#include "cutscenes/player/CutScenes.h"
#include "cutscenes/player/CutScenesResource.h"
#include "cutscenes/preview/CutScenePreview.h"
#include "kernel/core/SingletonDeclare.h"
#include "objects/registry/ObjectSingleton.h"
#include "objects/sound/SoundSingleton.h"
#include "render/camera/RenderSingleton.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Log.h"
#include "runtime/core/Required.h"
#include "runtime/core/Scope.h"
#include "runtime/graphics/Camera.h"

namespace LightQz {
namespace {

using Inspection = eCutSceneResInspectionResult;

/// The last context with an end callback in the chain that starts with `context`, or null.
CutScenesSingleton::Context LastWithEndCallback(CutScenesSingleton::Context context) {
    // The walk goes on to the end, so with callbacks on the first and third of four cuts the third
    // context is returned.
    CutScenesSingleton::Context last;
    for (; context != nullptr; context = context->mSucceedingCutContext) {
        last = context->funOnCutSceneEnd ? context : last;
    }
    return last;
}

}  // namespace

CutScenesSingleton::CutScenesSingleton()
    : Singleton(true, eSingletonInitDeclare::eCutScenesSingleton, eSingletonDeclare::eCutScenesSingleton) {}

CutScenesSingleton::~CutScenesSingleton() = default;

void CutScenesSingleton::InitSingleton() {
    ResourceSingleton::Inst->RegManager(eResType::eCutScene, std::make_unique<CutScenesResourceManager>());
}

void CutScenesSingleton::UnInitSingleton() {
    const runtime::ScopedAssign stopping(mbInEndCallback, true);
    while (!m_mapCS.Empty()) {
        // The copy keeps the timeline alive while DestroyTimeline, which takes a reference,
        // removes the map's own entry.
        DestroyTimeline(std::shared_ptr(m_mapCS.begin()->second));
    }
    // EndChain drops the file loads but spares those marked as preloads, so the marks are taken
    // off first.
    for (auto& [id, load] : m_mapLoadingCutRes) {
        load.isPreload = false;
    }
    mHasGameState = false;  // The render service has shut down already.
    EndChain();
}

void CutScenesSingleton::SingletonUpdate(double fTime, float fDTime) {
    // A local copy, because Stop can clear m_curCutScene while the timeline is still in use here.
    const std::shared_ptr<CutScenes> cut = m_curCutScene;
    if (cut != nullptr && !cut->IsActive() && cut->IsLost()) {
        mCheckResult = Inspection::eSomeLost;
    }
    // This comes before the null test on the cut, because a chain whose file failed has no
    // timeline and must still be reported.
    if (mPlay && mCheckResult == Inspection::eSomeLost && !mbLostReported) {
        ReportLostChain();
        return;
    }
    if (cut == nullptr || mCheckResult != Inspection::eAllExist) {
        return;
    }
    if (!cut->IsActive()) {
        BackupGameState();
        if (!cut->CheckActive(fTime)) {
            return;
        }
    }
    // Under a tool's clock the step is mDelta from UpdateTime, not the frame time. A false result
    // moves the chain on or ends it.
    if (!cut->Update(mEditorPlaying ? mDelta : fDTime)) {
        Stop(false);
    }
}

bool CutScenesSingleton::RefusedInEndCallback(const char* operation) const {
    if (mbInEndCallback) {
        LDebug::Error(std::string("CutScenesSingleton.") + operation, " 不能在剧情的结束回调中调用！");
    }
    return mbInEndCallback;
}

void CutScenesSingleton::ActiveCutScenes(const std::string& cutName, Context context) {
    runtime::Required(context.get());
    if (IsInCutSceneMode()) {
        CutSceneWarning("CutScenesSingleton.ActiveCutScenes 当前有剧情处于激活状态，不允许调用！");
        return;
    }
    if (RefusedInEndCallback("ActiveCutScenes") || !CheckCutSceneData(cutName, context)) {
        return;
    }
    if (const int32_t resID = ResIDOf(cutName); resID != 0) {
        if (HasChain()) {
            Stop(true);
        }
        mbLostReported = false;
        // The group must be set up before InnerPlayCut, because a file request can end before it
        // returns and then reports to that group.
        CheckExistenceOfAllGroupRes(resID, *context);
        InnerPlayCut({cutName, resID, std::move(context)});
    } else {
        LDebug::Error("CutSceneSington.ActiveCutScenes resID = 0 , cutName = " + cutName);
    }
    mbHaveUIRoot = false;
    CutSceneUI::RequestRoot(runtime::Bind<&CutScenesSingleton::OnUIResourceLoaded>(this));
}

// A context holds the name of the cut after it, so the loop moves the name on before the context.
// The listener is the last end callback from the first missing cut onwards, and it is given the
// name of the chain's first cut, not of the missing one.
bool CutScenesSingleton::CheckCutSceneData(const std::string& cutName, const Context& context) const {
    std::string lostCutName;
    Context listener;
    const std::string* name = &cutName;
    for (Context cut = context; cut != nullptr; name = &cut->mSucceedingCut, cut = cut->mSucceedingCutContext) {
        if (!ResourceSingleton::Inst->HasResource(ResIDOf(*name))) {
            lostCutName = *name;
            listener = listener != nullptr ? listener : LastWithEndCallback(cut);
        }
    }
    if (listener != nullptr) {
        runtime::Log::Information(lostCutName + " 剧情缺失，不播放");
        listener->CallEnd(cutName);
    }
    return listener == nullptr;
}

// An uncached head is the group's sole member. With a cached head 10, a cached 11 and an uncached
// 12, the group grows from {10} to {10, 12}, the closing report on the head leaves {12}, and the
// load of 12 completes the check. The head stays in the group during the walk, so that a file that
// ends at once cannot empty it too early.
void CutScenesSingleton::CheckExistenceOfAllGroupRes(int32_t headResID, const CutSceneContext& headContext) {
    mCheckResult = Inspection::eChecking;
    mResInspectionGroup = {headResID};
    const std::shared_ptr<CutScenes> head = FindTimeline(headResID);
    if (head == nullptr) {
        return;  // The succeeding cuts are loaded when the chain reaches them.
    }
    for (const CutSceneContext* context = &headContext;
         context != nullptr && !context->mSucceedingCut.empty() && mCheckResult == Inspection::eChecking;
         context = context->mSucceedingCutContext.get()) {
        const int32_t resID = ResIDOf(context->mSucceedingCut);
        if (resID == 0) {
            break;
        }
        if (const std::shared_ptr<CutScenes> cached = FindTimeline(resID)) {
            mCheckResult = cached->ActivePermition() ? mCheckResult : Inspection::eSomeLost;
        } else {
            mResInspectionGroup.insert(resID);
            RequestCutFile(resID, false);
        }
    }
    OnCutInspected(headResID, head->ActivePermition());
}

// Takes the play by value, because Stop passes mSucceeding, which is overwritten here with the cut
// after it. mPlay must be set before the file is requested, since OnCutFileEnded compares ids with
// it to make the timeline current.
void CutScenesSingleton::InnerPlayCut(Play play) {
    const int32_t resID = play.resID;
    InnerSetSucceedingCut(play.context->mSucceedingCut, play.context->mSucceedingCutContext);
    mPlay = std::move(play);
    m_curCutScene = FindTimeline(resID);
    if (m_curCutScene != nullptr) {
        m_curCutScene->Init(mPlay->context);
    } else {
        RequestCutFile(resID, false);
    }
}

void CutScenesSingleton::InnerSetSucceedingCut(const std::string& cutName, Context context) {
    if (cutName.empty()) {
        mSucceeding = {};
        return;
    }
    // A null context becomes an empty one, since InnerPlayCut dereferences it. An unknown name
    // gets the id 0, which ends the chain, but its context is kept because StopCurrentCut may find
    // an end callback there.
    mSucceeding = {cutName, ResIDOf(cutName), context != nullptr ? context : std::make_shared<CutSceneContext>()};
    if (mSucceeding.resID == 0) {
        LDebug::Error("CutSceneSington.SetSucceedingCut resID = 0 , cutName = " + cutName);
    }
}

void CutScenesSingleton::Stop(bool bStopSucceedingCut) {
    mEditorPlaying = false;
    mEditorTime = mDelta = 0;
    if (mPlay) {
        if (RefusedInEndCallback("Stop")) {
            return;
        }
        StopCurrentCut(bStopSucceedingCut || mbLostReported);
        if (bHaveSucceedingCut()) {
            BackupGameState();  // The next cut takes the camera at once.
            mIsCutting = true;
            // Takes the stopped cut out of the group. Otherwise, if its file were still loading,
            // the next cut would wait for it and a failure would mark the chain as lost.
            OnCutInspected(mPlay->resID, true);
            InnerPlayCut(mSucceeding);
            // Runs after InnerPlayCut, when mPlay names the next cut, so that this cut's load is
            // kept and the stopped one's can go.
            DropFileLoads();
        } else {
            EndChain();
        }
        if (mCutScenePreview != nullptr) {
            mCutScenePreview->CorrectSceneCam();
        }
    }
    isShake = false;
}

void CutScenesSingleton::StopCurrentCut(bool bStopSucceedingCut) {
    const runtime::ScopedAssign stopping(mbInEndCallback, true);
    const std::shared_ptr<CutScenes> cut = m_curCutScene;
    Context listener = mPlay->context;
    if (bStopSucceedingCut) {
        mSucceeding = {};
    } else if (!bHaveSucceedingCut() && !listener->funOnCutSceneEnd) {
        listener = LastWithEndCallback(mSucceeding.context);  // An unknown name ends the chain before its last cut.
    }
    // ReportLostChain has already called the listener of a lost chain, so there is no second call.
    if (listener != nullptr && !mbLostReported) {
        try {
            listener->CallEnd(cut != nullptr ? cut->CutSceneName() : mPlay->name);
        } catch (...) {  // The game must still get its camera and its UI back.
            runtime::Log::Caught("The end callback of a cut scene");
        }
    }
    if (cut == nullptr) {
        return;
    }
    cut->Stop();
    // A lost cut is built anew for its next play, because its resources may have been installed by then.
    if (cut->AutoDelete() || cut->IsLost()) {
        DestroyTimeline(cut);
        // Preloads may still be waiting on the destroyed timeline's resource. They are answered
        // while mbInEndCallback is set.
        cut->CutResource()->AnswerWaiting();
    } else {
        cut->Clear();
    }
}

// The play and the group are cleared before DropFileLoads, which spares the files that IsAwaited
// finds in them.
void CutScenesSingleton::EndChain() {
    mIsCutting = false;
    mPlay.reset();
    m_curCutScene = nullptr;
    mSucceeding = {};
    mResInspectionGroup.clear();
    DropFileLoads();
    ResetGameState();
}

void CutScenesSingleton::BackupGameState() {
    if (!std::exchange(mHasGameState, true)) {
        ObjectSingleton::Inst->SetEnableLookAndPick(false);
        RenderSingleton::Inst->LendMainCamera();
    }
}

void CutScenesSingleton::ResetGameState() {
    if (!std::exchange(mHasGameState, false)) {
        return;
    }
    ObjectSingleton::Inst->SetEnableLookAndPick(true);
    SoundSingleton::Inst->MuteGame(false);
    RenderSingleton::Inst->ReturnMainCamera();
    CutSceneCameras::ShowMainCamera();
    if (mUICamera) {
        mUICamera->cullingMask = eWorldMask::eUI;
    }
}

// The flag is set first, so the callback can call Stop without being called again. The name is
// read before EndChain clears mPlay. Without a current timeline the chain ends before the
// callback, which can then start a new one at once.
void CutScenesSingleton::ReportLostChain() {
    mbLostReported = true;
    const Context later = LastWithEndCallback(mSucceeding.context);
    const Context listener = later != nullptr ? later : mPlay->context;
    const std::string name = IsInCutSceneMode() ? CurrentCutSceneName() : mPlay->name;
    if (!IsInCutSceneMode()) {
        EndChain();
    }
    listener->CallEnd(name);
}

void CutScenesSingleton::SetSucceedingCut(const std::string& cutName, Context context) {
    if (!IsInCutSceneMode()) {
        LDebug::Error("当前没有剧情在播放，请在 ActiveCutScenes 的 Context 中设置后续剧情！");
    } else if (!RefusedInEndCallback("SetSucceedingCut")) {
        InnerSetSucceedingCut(cutName, std::move(context));
    }
}

// The jump is an ordinary stop with a new successor. An empty or unknown name therefore ends the
// chain, as does a jump after the chain has been reported lost.
void CutScenesSingleton::JumpToCut(const std::string& cutName, Context context) {
    if (!IsInCutSceneMode()) {
        LDebug::Error("CutScenesSingleton.JumpToCut 当前没有剧情在播放，不允许调用！");
    } else if (!RefusedInEndCallback("JumpToCut")) {
        InnerSetSucceedingCut(cutName, std::move(context));
        Stop(false);
    }
}

void CutScenesSingleton::Pause() {
    if (IsInCutSceneMode()) {
        m_curCutScene->Pause();
    } else {
        CutSceneWarning("CutScenesSingleton.Pause , 当前没有剧情在播放！");
    }
}

void CutScenesSingleton::Resume() {
    if (IsInCutSceneMode()) {
        m_curCutScene->Resume();
    } else {
        CutSceneWarning("CutScenesSingleton.Resume , 当前没有剧情在播放！");
    }
}

bool CutScenesSingleton::IsPaused() const {
    return IsInCutSceneMode() && m_curCutScene->IsActive() && m_curCutScene->IsPause();
}

std::string CutScenesSingleton::CurrentCutSceneName() const {
    return IsInCutSceneMode() ? m_curCutScene->CutSceneName() : std::string();
}

CameraWorld* CutScenesSingleton::GetCameraWorld() const {
    return IsInCutSceneMode() ? RenderSingleton::Inst->GetCameraWorld(m_curCutScene->Data()->WorldType()).get()
                              : nullptr;
}

runtime::Camera* CutScenesSingleton::UICamera() const {
    return mUICamera.Get();
}

void CutScenesSingleton::OnUIResourceLoaded(runtime::Object* /*root*/, int32_t /*useID*/,
                                            const runtime::Value& /*userData*/) {
    mbHaveUIRoot = true;
    CutSceneUI::FindCamera(mUICamera);
}

void CutScenesSingleton::SetPreviewActive(bool active) {
    if (mCutScenePreview != nullptr) {
        mCutScenePreview->mbActive = active;
    }
}

void CutScenesSingleton::SetPreviewPause(bool paused) {
    if (mCutScenePreview != nullptr) {
        mCutScenePreview->mbPause = paused;
    }
}

void CutScenesSingleton::UpdateTime(float editorTime) {
    // The exchange stores the new time and yields the former one: 1.5 after 1.25 gives 0.25, and a
    // step back gives a negative delta. Stop sets the stored time to 0.
    mDelta = editorTime - std::exchange(mEditorTime, editorTime);
}

}  // namespace LightQz
