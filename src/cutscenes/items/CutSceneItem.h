#pragma once

#include <memory>
#include <vector>

#include "cutscenes/data/CutSceneItemBaseData.h"
#include "kernel/data/WorldType.h"
#include "runtime/core/Object.h"

namespace runtime {
class Node;
}

namespace LightQz {

class CutSceneRoleManager;
class CutScenes;
class DisplayObjectQz;
class IKeyCallBack;

/// Base of the items that a timeline plays, one for each item record. It starts the item when the cut's clock enters
/// the record's time window, and walks the key tracks, each of which drives a key callback. An item serves one play.
class CutSceneItem {
public:
    CutSceneItem(CutScenes& timeline, CutSceneItemBaseData& data);
    virtual ~CutSceneItem();
    CutSceneItem(const CutSceneItem&) = delete;
    CutSceneItem& operator=(const CutSceneItem&) = delete;

    /// The second phase of construction, which the factory runs. It creates the key callbacks.
    virtual void Init();
    /// `time` is the cut's clock. Returns false when the item has ended; the timeline then destroys it.
    virtual bool UpdateItem(float time);
    /// Undoes what the item has done. It is also called for an item that never started. Overrides call the base first.
    virtual void Destroy();
    void PauseItem();
    void ResumeItem();
    /// Whether the item has started and has not ended.
    bool IsPlaying() const { return m_nCurState != eCutSceneState::eStop; }

    CutScenes& Timeline() const { return mCutScenes; }
    const CutSceneItemBaseData& ItemData() const { return mData; }
    eCutSceneItemsType ItemType() const { return mData.ItemType(); }
    float BeginTime() const { return mData.BeginTime(); }
    float EndTime() const { return mData.EndTime(); }
    eWorldType WorldType() const;
    CutSceneRoleManager& RoleManager() const;

    /// The node that the keys move. No key is played while there is none.
    virtual runtime::Node* ItemSceneNode() const { return nullptr; }
    virtual DisplayObjectQz* displayObj() const { return nullptr; }
    /// Null before the first key of the type.
    const CutSceneKeyBase* GetCurKeyByType(eCutSceneKeyType type) const;
    /// The direction type of the current rotation key.
    eCutSceneDirectionType curDirType() const { return mCurDirType; }
    void SetcurDirType(eCutSceneDirectionType type) { mCurDirType = type; }
    /// Whether the position track also turns the node along its path.
    bool UseTangent() const {
        return mCurDirType == eCutSceneDirectionType::eTangent || mCurDirType == eCutSceneDirectionType::eLevelTangent;
    }

protected:
    /// Overrides call the base first.
    virtual void Start(float time);
    /// Null if the record has no keys of the type.
    IKeyCallBack* GetKeyCallBack(eCutSceneKeyType type) const;

    /// The cut that the record belongs to. A callback may end the play while the item is still running.
    const std::shared_ptr<CutSceneData> mCut;
    bool mbNeedInterpolateAfterLastKey = false;

private:
    struct Track {
        eCutSceneKeyType type;
        std::unique_ptr<IKeyCallBack> callBack;
        const CutSceneKeyBase* head;
        const CutSceneKeyBase* current = nullptr;
    };

    const Track* FindTrack(eCutSceneKeyType type) const;
    void Playing(float time);
    /// Returns true if another key has become current.
    static bool UpdateKeys(Track& track, float time);

    CutScenes& mCutScenes;
    CutSceneItemBaseData& mData;
    std::vector<Track> mTracks;
    eCutSceneState m_nCurState = eCutSceneState::eStop;
    eCutSceneDirectionType mCurDirType = eCutSceneDirectionType::eEulerKey;
};

/// The environment item only takes up time: a cut changes no weather.
class EnvCutSceneItem final : public CutSceneItem {
public:
    using CutSceneItem::CutSceneItem;
};

}  // namespace LightQz
