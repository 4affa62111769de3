#pragma once

#include <map>
#include <utility>
#include <vector>

#include "cutscenes/CutSceneMount.h"
#include "cutscenes/data/CutSceneKeys.h"
#include "cutscenes/keys/IKeyCallBack.h"

// The callbacks that act on the display object of an object item.

namespace LightQz {

/// Plays the role's animations and lets it ride a mount, which follows the role.
class AnimKeyCallBack final : public IKeyCallBack {
public:
    using IKeyCallBack::IKeyCallBack;

    void KeyEnter(const CutSceneKeyBase& key) override;
    void Interpolate(float time, float coe) override;
    void Destroy() override { mMount.UnRide(); }

    /// Starts the animation of the current key, if there is one, on the display object that has just loaded. Only the
    /// keys that are entered from now on change the mount.
    void OnItemResLoaded(const CutSceneKeyBase* currentKey);

private:
    const CutSceneAnimKey* _CurAnimKey = nullptr;
    int32_t mLastAnim = 0;
    bool bCheckHouse = false;
    CutSceneMount mMount{"_FakeHouse "};
};

/// Attaches and detaches resources and displays, and changes suit parts.
class EquipKeyCallBack final : public IKeyCallBack {
public:
    using IKeyCallBack::IKeyCallBack;

    void KeyEnter(const CutSceneKeyBase& key) override;
    /// Takes the changes back, for a display that outlives the cut. What the game has requested since then stays.
    void Undo();

private:
    /// A suit part, or a bone slot's place for a display. It holds one of them at a time.
    struct Place {
        bool isSuit = false;
        eBoneName slot = eBoneName::eMax_Bone;

        auto operator<=>(const Place&) const = default;
        /// 0 for none.
        int32_t WornID(const DisplayObjectQz& display) const;
        uint32_t LastRequest(const DisplayObjectQz& display) const;
        /// The id 0 empties it. A display does not replace another one.
        void Fill(DisplayObjectQz& display, int32_t id, eWorldType world) const;
    };
    struct PlaceChange {
        int32_t previousID = 0;
        uint32_t request = 0;  // A later one is the game's.
    };
    using Attachments = std::vector<std::pair<eBoneName, int32_t>>;  // with their resource ids

    void Apply(const CutSceneEquipKeyData& entry, DisplayObjectQz& display);
    void Attach(DisplayObjectQz& display, eBoneName bone, int32_t resID);
    /// A detached resource is only hidden, so that the game can still take it off.
    void LayAside(DisplayObjectQz& display, eBoneName bone, int32_t resID);
    void Change(DisplayObjectQz& display, Place place, int32_t id);

    Attachments mAttached, mLaidAside;
    std::map<Place, PlaceChange> mChanges;
};

}  // namespace LightQz
