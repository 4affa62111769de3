#include "cutscenes/player/CutScenes.h"

#include <algorithm>
#include <utility>

#include "cutscenes/CutSceneFactory.h"
#include "cutscenes/CutSceneUI.h"
#include "cutscenes/data/CutSceneLog.h"
#include "cutscenes/items/CutSceneItem.h"
#include "cutscenes/player/CutScenesResource.h"
#include "cutscenes/player/CutScenesSingleton.h"
#include "kernel/config/GlobalConfig.h"
#include "objects/sound/SoundSingleton.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Numbers.h"
#include "runtime/graphics/Camera.h"
#include "runtime/graphics/Light.h"

namespace LightQz {
namespace {

constexpr float kHiddenFogStart = 200000;

}  // namespace

CutScenes::CutScenes(std::shared_ptr<CutScenesResource> resource, ResourceUse use)
    : m_res(std::move(resource)),
      mUse(std::move(use)),
      mResID(m_res->ResID()),
      mName(m_res->GetOrgName()),
      mData(m_res->Data()) {}

CutScenes::~CutScenes() = default;

bool CutScenes::IsCurrent() const {
    return CutScenesSingleton::Inst->CurrentCutScene() == this;
}

bool CutScenes::IsPlaying(eCutSceneItemsType type) const {
    return std::ranges::any_of(m_listCSItem,
                               [type](const auto& item) { return item->ItemType() == type && item->IsPlaying(); });
}

void CutScenes::CheckExistenceOfAllRes() {
    mData->GetResList(mNeedResList, mResCount);
    mActivePermition = std::all_of(mNeedResList.begin(), mNeedResList.end(),
                                   [](const auto& need) { return ResourceSingleton::Inst->HasResource(need.first); });
}

void CutScenes::LoadAllResource() {
    const auto alive = shared_from_this();
    if (!mActivePermition) {
        m_res->AnswerWaiting();
        return;
    }
    if (mNeedResList.Empty()) {
        m_res->OnNeededResourcesEnded();
    }
    for (const auto& [id, reliedOn] : mNeedResList) {
        if (mbDestroyed) {
            return;
        }
        const auto onEnded = [this, id = id, reliedOn = reliedOn](bool loaded) {
            if (!loaded) {
                LDebug::Error("CutScenes.LoadAllNeedResource invalid resID = " + std::to_string(id));
            }
            OnResourceEnded(reliedOn, loaded);
        };
        mAllRes.emplace_back().Request(id, onEnded);
    }
}

void CutScenes::OnResourceEnded(bool reliedOn, bool loaded) {
    const auto alive = shared_from_this();
    ++mEndedResCount;
    if (loaded) {
        ++mLoadedResCount;
        mLoadedRelyResCount += reliedOn ? 1 : 0;
        if (const auto context = mContext; context->funOnResLoaded) {
            context->funOnResLoaded(context->mCallBackCutID, context->mCallBackResLoadedID, mLoadedResCount,
                                    mResCount.mNeedResCount);
        }
    } else {
        mbRelyResFailed = mbRelyResFailed || reliedOn;
    }
    if (HasLoadEnded() && !mbDestroyed) {
        m_res->OnNeededResourcesEnded();
    }
}

void CutScenes::Init(std::shared_ptr<CutSceneContext> context) {
    Clear();
    mContext = std::move(context);
    mData = m_res->Data();

    CutSceneCtrlData requested;
    requested.mCutScenePivot = mContext->mCutScenePivot;
    requested.mOffset = mContext->mOffset;
    requested.SetYRotAngle(mContext->mYRotAngle);
    if (const CutSceneCtrlData* ctrlData = mContext->mbUseCtrlData ? &requested : mData->InnerCtrlData()) {
        auto copy = std::make_shared<CutSceneData>();
        mData->CloneTo(copy.get(), false);
        copy->Modify(*ctrlData);
        mData = std::move(copy);
    }
    CreateItemListByData();
    mResWaitTimeStart = GlobalConfig::Time();
}

void CutScenes::CreateItemListByData() {
    for (const auto& data : mData->ItemDatas()) {
        Items& list = data->ItemType() == eCutSceneItemsType::eCSI_Element ? m_elementList : m_listCSItem;
        list.push_back(CutSceneFactory::CreateItem(*this, *data));
    }
}

bool CutScenes::CheckActive(double time) {
    if ((mData->IsNeedUIRoot() && !CutScenesSingleton::Inst->bHaveUIRoot()) || !IsAllRelyResLoaded()) {
        return false;
    }
    const double waited = time - mResWaitTimeStart;
    if (IsAllResLoaded() || (mContext->mResWaitTime >= 0 && waited >= mContext->mResWaitTime)) {
        Start();
    } else if (mContext->mResWaitTime < 0 && waited > cForceActiveTime) {
        CutSceneWarning(
            "CutScenes 设置了资源预加载，但是超过指定的最大时限后依然没有加载完，直接强制播放。"
            "需要检查资源是否存在问题！  cForceActiveTime = " +
            runtime::ToText(cForceActiveTime));
        Start();
    }
    return mbActive;
}

void CutScenes::Start() {
    m_CurrentTime = mbInLoop ? CutSceneStartBorder() : 0;
    mbActive = true;
    mbPause = false;

    SoundSingleton::Inst->MuteGame(mData->bCutSceneSoundOnly());
    if (runtime::Camera* camera = CutScenesSingleton::Inst->UICamera()) {
        camera->cullingMask = CutSceneUI::CullingMask(*mData);
    }
    HideFog();
    if (const auto context = mContext; context->funOnCutSceneStart) {
        context->funOnCutSceneStart(mName, context->mCallBackCutID, context->mCallBackIDStart);
    }
}

void CutScenes::HideFog() {
    runtime::RenderSettings& settings = runtime::RenderSettings::Current();
    if (!mData->IsFog() && settings.fog && settings.fogStart != kHiddenFogStart) {
        mOriginFog = FogDistances{settings.fogStart, settings.fogEnd};
        settings.fogStart = kHiddenFogStart;
        settings.fogEnd = 20000000;
    }
}

void CutScenes::ResetFog() {
    runtime::RenderSettings& settings = runtime::RenderSettings::Current();
    if (mOriginFog && settings.fogStart == kHiddenFogStart) {
        settings.fogStart = mOriginFog->start;
        settings.fogEnd = mOriginFog->end;
    }
    mOriginFog.reset();
}

bool CutScenes::Update(float deltaTime) {
    if (mbPause) {
        return true;
    }
    HideFog();
    constexpr float kEndTolerance = 0.01f;
    m_CurrentTime += deltaTime;
    if (TotalTime() - m_CurrentTime < kEndTolerance) {
        return false;
    }
    if (!UpdateItems(m_listCSItem) || !UpdateItems(m_elementList)) {
        return true;  // The service has stopped this play already, and must not stop the next one.
    }
    return !m_listCSItem.empty() || !m_elementList.empty();
}

bool CutScenes::UpdateItems(Items& items) {
    for (std::size_t i = items.size(); i-- > 0;) {
        const std::shared_ptr<CutSceneItem> item = items[i];
        if (!item->UpdateItem(m_CurrentTime)) {
            items.erase(items.begin() + static_cast<std::ptrdiff_t>(i));
            item->Destroy();
        }
        if (!mbActive) {
            return false;
        }
    }
    return true;
}

void CutScenes::SetPaused(bool paused) {
    if (!mbActive) {
        CutSceneWarning(paused ? "CutScenes.Pause, 剧情不在激活状态，不能暂停！"
                               : "CutScenes.Pause, 剧情不在激活状态，不能Resume！");
        return;
    }
    mbPause = paused;
    CutScenesSingleton::Inst->SetPreviewPause(paused);
    // A camera clip runs on the runtime's clock. All other keys stand still because they are not updated.
    for (const auto& item : m_listCSItem) {
        if (item->ItemType() == eCutSceneItemsType::eCSI_Camera) {
            paused ? item->PauseItem() : item->ResumeItem();
        }
    }
}

void CutScenes::Stop() {
    mbActive = false;
    mbPause = false;
    ResetFog();
}

void CutScenes::Clear() {
    for (Items* list : {&m_listCSItem, &m_elementList}) {
        mEndingItems.insert(mEndingItems.end(), list->begin(), list->end());
        list->clear();
    }
    // An item's callback may release the cut. That call ends the other items while their panels still exist.
    while (!mEndingItems.empty()) {
        const std::shared_ptr<CutSceneItem> item = mEndingItems.front();
        mEndingItems.erase(mEndingItems.begin());
        item->Destroy();
    }
}

void CutScenes::Destroy() {
    if (std::exchange(mbDestroyed, true)) {
        return;
    }
    Stop();
    Clear();
    mAllRes.clear();
    mUse.Release();
    runtime::Destroy(mCutSceneUILayer.Get());
}

}  // namespace LightQz
