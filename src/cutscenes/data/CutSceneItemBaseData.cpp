#include "cutscenes/data/CutSceneItemBaseData.h"

#include <algorithm>
#include <utility>

#include "cutscenes/CutSceneFactory.h"
#include "cutscenes/data/CutSceneKeys.h"
#include "cutscenes/data/CutSceneLog.h"
#include "cutscenes/player/CutScenesSingleton.h"
#include "data/stream/ReadCount.h"

namespace LightQz {
namespace {

bool IsPreviewAttached() {
    return CutScenesSingleton::Inst != nullptr && CutScenesSingleton::Inst->IsInPreviewMode();
}

runtime::Vec3 FirstPointOf(const CutSceneKeyBase* key) {
    const auto* position = static_cast<const CutScenePositionKey*>(key);
    return position != nullptr && !position->mData.empty() ? position->mData.front() : runtime::Vec3{};
}

}  // namespace

CutSceneItemBaseData::CutSceneItemBaseData(CutSceneData& owner, eCutSceneItemsType type,
                                           std::vector<eCutSceneKeyType> playedKeys)
    : mCutSceneData(&owner), mItemType(type), cInvalidKeyType(std::move(playedKeys)) {}

CutSceneItemBaseData& CutSceneItemBaseData::operator=(const CutSceneItemBaseData& other) {
    m_fBegin = other.m_fBegin;
    m_fEnd = other.m_fEnd;
    mMapKeys.Clear();
    mKeyTypeList.clear();
    for (const auto& [type, keys] : other.mMapKeys) {
        mKeyTypeList.push_back(type);
        for (const auto& key : keys) {
            key->CloneTo(AppendKey(type));  // Appending the next key corrects this one's link.
        }
    }
    return *this;
}

void CutSceneItemBaseData::Load(RuvoStream& lf, eCutSceneVersion version) {
    m_fBegin = lf.ReadFloat();
    m_fEnd = lf.ReadFloat();
    if (cInvalidKeyType.empty()) {
        return;
    }
    constexpr uint32_t kSmallestKey = 10;
    for (int32_t tracks = ReadShortCountOrZero(lf, kSmallestKey); tracks > 0; --tracks) {
        const eCutSceneKeyType type = CutSceneKeyType::ToType(lf.ReadShort());
        mKeyTypeList.push_back(type);
        mMapKeys[type].clear();
        // The first key is stored even if the count is 0.
        for (int32_t keys = std::max(ReadShortCountOrZero(lf, kSmallestKey), 1); keys > 0; --keys) {
            AppendKey(type).Load(lf, version);
        }
    }
}

CutSceneKeyBase& CutSceneItemBaseData::AppendKey(eCutSceneKeyType type) {
    Keys& keys = mMapKeys[type];
    std::unique_ptr<CutSceneKeyBase> key = CutSceneFactory::CreateKeyData(type, this);
    if (!keys.empty()) {
        keys.back()->SetNext(key.get());
    }
    return *keys.emplace_back(std::move(key));
}

void CutSceneItemBaseData::Modify(const CutSceneCtrlData& ctrlData) {
    for (const auto& [type, keys] : mMapKeys) {
        for (const auto& key : keys) {
            key->Modify(ctrlData);
        }
    }
}

void CutSceneItemBaseData::SetBeginTime(float /*time*/) {
    LDebug::Error("CutSceneItemBaseData.BeginTime.set 编辑器模式下才能调用！");
}

void CutSceneItemBaseData::SetEndTime(float /*time*/) {
    LDebug::Error("CutSceneItemBaseData.EndTime.set 编辑器模式下才能调用！");
}

const CutSceneItemBaseData::Keys& CutSceneItemBaseData::GetKeys(eCutSceneKeyType type) const {
    static const Keys none;
    const Keys* keys = mMapKeys.Find(type);
    return keys != nullptr ? *keys : none;
}

CutSceneKeyBase* CutSceneItemBaseData::GetHeadKey(eCutSceneKeyType type) const {
    if (!ContainKey(type)) {
        LDebug::Error("CutSceneItemBaseData.GetHeadKey invalie type = " + CutSceneKeyType::TypeToString(type));
        return nullptr;
    }
    return GetKeys(type).front().get();
}

CutSceneKeyBase* CutSceneItemBaseData::GetEndKey(eCutSceneKeyType type) const {
    if (!ContainKey(type)) {
        LDebug::Error("CutSceneItemBaseData.GetEndKey invalie type = " + CutSceneKeyType::TypeToString(type));
        return nullptr;
    }
    return GetKeys(type).back().get();
}

runtime::Vec3 CutSceneItemBaseData::GetInitialPos() const {
    if (!ContainKey(eCutSceneKeyType::ePosition)) {
        CutSceneWarning("CutSceneItemBaseData.GetInitialPos， 没有添加位置关键帧！");
        return {};
    }
    return FirstPointOf(GetHeadKey(eCutSceneKeyType::ePosition));
}

runtime::Quat CutSceneItemBaseData::GetInitialRot() const {
    if (!ContainKey(eCutSceneKeyType::eRotation)) {
        CutSceneWarning("CutSceneItemBaseData.GetInitialPos， 没有添加旋转关键帧！");
        return runtime::kNoRotation;
    }
    return runtime::FromEuler(static_cast<const CutSceneRotateKey*>(GetHeadKey(eCutSceneKeyType::eRotation))->mEuler);
}

runtime::Vec3 CutSceneItemBaseData::GetEntPos() const {
    return FirstPointOf(GetEndKey(eCutSceneKeyType::ePosition));
}

void CutSceneItemBaseData::SetReSortRequest(bool value) {
    mReSortRequest = value && IsPreviewAttached();
}

void CutSceneItemBaseData::SetReAnalyseAnimRequest(bool value) {
    mReAnalyseAnimRequest = value && IsPreviewAttached();
}

void CutSceneItemBaseData::SetReAnalyseEquipRequest(bool value) {
    mReAnalyseEquipRequest = value && IsPreviewAttached();
}

bool CutSceneItemBaseData::GetAnalyseRequest(eCutSceneKeyType type) {
    if (type == eCutSceneKeyType::eAnim) {
        return std::exchange(mReAnalyseAnimRequest, false);
    }
    return type == eCutSceneKeyType::eEquip && std::exchange(mReAnalyseEquipRequest, false);
}

void CutSceneItemBaseData::AddResource(CutSceneResList& list, CutSceneResCount* count, int32_t id, bool reliedOn) {
    if (list.Contains(id)) {
        return;
    }
    list.Set(id, reliedOn);
    if (count != nullptr) {
        ++count->mNeedResCount;
        count->mRelyResCount += reliedOn ? 1 : 0;
    }
}

}  // namespace LightQz
