#pragma once

#include <array>
#include <memory>
#include <span>
#include <vector>

#include "cutscenes/data/CutSceneKeyBase.h"
#include "runtime/core/OrderedMap.h"
#include "runtime/math/Rotation.h"

namespace LightQz {

class CutSceneData;

/// The resources of a cut by id. True marks those that must have loaded before the cut can start.
using CutSceneResList = runtime::OrderedMap<int32_t, bool>;

struct CutSceneResCount {
    int32_t mNeedResCount = 0;
    int32_t mRelyResCount = 0;  // Those of them that must have loaded before the start.
};

/// Base of the records of a cut's items. It holds the item's time window and its key tracks. The player's items and
/// the previews read it.
class CutSceneItemBaseData {
public:
    using Keys = std::vector<std::unique_ptr<CutSceneKeyBase>>;

    virtual ~CutSceneItemBaseData() = default;
    CutSceneItemBaseData(const CutSceneItemBaseData&) = delete;

    /// Adds the resources that the item needs and the list lacks, and counts them if `count` is given.
    virtual void GetResList(CutSceneResList& /*list*/, CutSceneResCount* /*count*/) const {}
    virtual void Load(RuvoStream& lf, eCutSceneVersion version);
    /// Copies the record into one of the same class, which keeps its owner.
    virtual void CloneTo(CutSceneItemBaseData& other) const = 0;
    /// Moves the item to where the control data places the cut.
    virtual void Modify(const CutSceneCtrlData& ctrlData);

    eCutSceneItemsType ItemType() const { return mItemType; }
    float BeginTime() const { return m_fBegin; }
    float EndTime() const { return m_fEnd; }
    // These are reserved for an authoring tool; in the client they log an error and change nothing.
    void SetBeginTime(float time);
    void SetEndTime(float time);

    // Keys.

    /// The key types in the order of the file, which is the order in which the tracks are played.
    const std::vector<eCutSceneKeyType>& KeyTypeList() const { return mKeyTypeList; }
    /// The key types that this kind of item can play.
    std::span<const eCutSceneKeyType> InvalidKeyType() const { return cInvalidKeyType; }
    bool ContainKey(eCutSceneKeyType type) const { return mMapKeys.Contains(type); }
    /// The keys of one type in time order. It is empty if the item has none.
    const Keys& GetKeys(eCutSceneKeyType type) const;
    // These log an error and return null if the item has no key of the type.
    CutSceneKeyBase* GetHeadKey(eCutSceneKeyType type) const;
    CutSceneKeyBase* GetEndKey(eCutSceneKeyType type) const;
    // The values of the first and the last keys. A missing track is logged and gives zero or no rotation.
    runtime::Vec3 GetInitialPos() const;
    runtime::Quat GetInitialRot() const;
    runtime::Vec3 GetEntPos() const;

    // Requests of an authoring tool to the preview. They can only be set while the service has a preview.

    bool ReSortRequest() const { return mReSortRequest; }
    void SetReSortRequest(bool value);
    bool ReAnalyseAnimRequest() const { return mReAnalyseAnimRequest; }
    void SetReAnalyseAnimRequest(bool value);
    bool ReAnalyseEquipRequest() const { return mReAnalyseEquipRequest; }
    void SetReAnalyseEquipRequest(bool value);
    /// Returns the request for animation or equipment keys, and clears it.
    bool GetAnalyseRequest(eCutSceneKeyType type);
    void SetAnalyseRequestFalse() { mReAnalyseAnimRequest = mReAnalyseEquipRequest = false; }

    /// Marks the tracks that the preview must analyse again, by `eCutScenePreviewKeyType`.
    std::array<bool, 10> keyChange{};

protected:
    /// A kind of item that plays no keys has no key section in the file.
    CutSceneItemBaseData(CutSceneData& owner, eCutSceneItemsType type, std::vector<eCutSceneKeyType> playedKeys = {});
    /// Copies the time window and the keys, but not the owner. Subclasses implement `CloneTo` by assignment.
    CutSceneItemBaseData& operator=(const CutSceneItemBaseData& other);

    static void AddResource(CutSceneResList& list, CutSceneResCount* count, int32_t id, bool reliedOn = false);

    CutSceneData* const mCutSceneData;

private:
    CutSceneKeyBase& AppendKey(eCutSceneKeyType type);

    const eCutSceneItemsType mItemType;
    const std::vector<eCutSceneKeyType> cInvalidKeyType;
    float m_fBegin = 0, m_fEnd = 0;
    runtime::OrderedMap<eCutSceneKeyType, Keys> mMapKeys;
    std::vector<eCutSceneKeyType> mKeyTypeList;
    bool mReSortRequest = false;
    bool mReAnalyseAnimRequest = false, mReAnalyseEquipRequest = false;
};

}  // namespace LightQz
