#include "cutscenes/data/CutSceneData.h"

#include "cutscenes/CutSceneFactory.h"
#include "cutscenes/data/CutSceneItemData.h"
#include "data/stream/ReadCount.h"
#include "kernel/core/EngineErrors.h"
#include "kernel/core/LDebug.h"

namespace LightQz {

bool CutSceneData::Load(RuvoStream& lf) {
    const uint32_t shortReads = lf.ShortReads();
    mSettings.mVersion = lf.ReadShort();
    const auto version = static_cast<eCutSceneVersion>(mSettings.mVersion);
    if (version >= eCutSceneVersion::eCutVerMax) {
        LDebug::Error("CutSceneData.Load 使用老版本的剧情代码（version=10），读取新版本的剧情文件 ver = " +
                      std::to_string(mSettings.mVersion) + "\n出现该错误说明代码版本太老！");
        return false;
    }
    LoadHeader(lf, version);
    const bool complete = LoadItems(lf, version);
    if (complete && version >= eCutSceneVersion::eCutVer3_DynBindMVP) {
        mSettings.mIdxDynBindAsMVP = lf.ReadInt();
        mRoleManager.BindRoleAsMVP(mSettings.mIdxDynBindAsMVP);
    }
    if (lf.ShortReads() != shortReads) {
        throw OutOfRanceError("The cut-scene file ends early: ");
    }
    return complete;
}

void CutSceneData::LoadHeader(RuvoStream& lf, eCutSceneVersion version) {
    mSettings.mbTrueWorld = lf.ReadBool();
    mSettings.mbCutSceneSoundOnly = lf.ReadBool();
    mSettings.mbNeedGameUI = lf.ReadBool();
    if (version >= eCutSceneVersion::eCutVer7_FogConfig) {
        mSettings.mbFog = lf.ReadBool();
    }
    if (version >= eCutSceneVersion::eCutVer8_OnlyCutScene) {
        mSettings.mOnlyCutScene = lf.ReadBool();
    }
    mSettings.mTotalTime = lf.ReadFloat();
    mSettings.mbHaveUIItem = lf.ReadBool();
    if (version >= eCutSceneVersion::eCutVer1_ScreenID) {
        mSettings.mSceneID = lf.ReadInt();
    }
    mSettings.mbUseInnerCtrlData = lf.ReadBool();
    if (lf.ReadBool()) {
        mSettings.mInnerCtrlData = std::make_shared<CutSceneCtrlData>();
        mSettings.mInnerCtrlData->Load(lf);
    }
}

bool CutSceneData::LoadItems(RuvoStream& lf, eCutSceneVersion version) {
    mRoleManager.Clear();
    mCutSceneItemDatas.clear();
    for (int32_t count = ReadShortCountOrZero(lf, RuvoStream::s_ShortSize); count > 0; --count) {
        auto item = CutSceneFactory::CreateItemData(CutSceneItemsType::IntToType(lf.ReadShort()), *this);
        if (item == nullptr) {  // Records store no length, so nothing after this one can be found.
            mRoleManager.Clear();
            mCutSceneItemDatas.clear();
            return false;
        }
        mCutSceneItemDatas.emplace_back(std::move(item))->Load(lf, version);
    }
    return true;
}

void CutSceneData::CloneTo(LeakTracker* other, bool bShallowCopy) const {
    LeakTracker::CloneTo(other, bShallowCopy);
    auto* copy = dynamic_cast<CutSceneData*>(other);
    if (copy == nullptr) {
        return;
    }
    copy->mSettings = mSettings;
    for (const auto& item : mCutSceneItemDatas) {
        item->CloneTo(*copy->mCutSceneItemDatas.emplace_back(CutSceneFactory::CreateItemData(item->ItemType(), *copy)));
    }
    copy->mRoleManager.BindRoleAsMVP(mRoleManager.MVPRoleIdx());
}

void CutSceneData::Modify(const CutSceneCtrlData& ctrlData) {
    for (const auto& item : mCutSceneItemDatas) {
        if (item->ItemType() != eCutSceneItemsType::eCSI_UI) {
            item->Modify(ctrlData);
        }
    }
}

void CutSceneData::GetResList(CutSceneResList& list, CutSceneResCount& count) const {
    count = {};
    for (const auto& item : mCutSceneItemDatas) {
        item->GetResList(list, &count);
    }
}

std::vector<std::string> CutSceneData::GetAllCutSceneSounds() const {
    std::vector<std::string> names;
    for (const auto& item : mCutSceneItemDatas) {
        if (const auto* sound = dynamic_cast<const SoundCutSceneData*>(item.get())) {
            names.push_back(sound->SoundName());
        }
    }
    return names;
}

void CutSceneData::SetIdxDynBindAsMVP(int32_t /*roleID*/) {
    LDebug::Error("CutSceneData.IdxDynBindAsMVP 只有编辑器可以设置。");
}

void CutSceneData::SetCutSceneStartFrame(float frame) {
    if (frame <= CutSceneEndFrame()) {
        mSettings.mbCutSceneBorderStartFrame = frame;
    }
}

void CutSceneData::SetCutSceneEndFrame(float frame) {
    if (frame / kFrameRate <= TotalTime()) {
        mSettings.mbCutSceneBorderEndFrame = frame;
    }
}

}  // namespace LightQz
