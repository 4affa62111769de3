#pragma once

#include <functional>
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
    /// Takes the changes back, for a display that outlives the cut. What the game has changed since then stays.
    void Undo();

private:
    void Apply(const CutSceneEquipKeyData& entry, DisplayObjectQz& display);
    void Attach(DisplayObjectQz& display, eBoneName bone, int32_t id, bool isDisplay);
    void Detach(DisplayObjectQz& display, eBoneName bone, int32_t id, bool isDisplay);
    void ChangePart(DisplayObjectQz& display, eBoneName part, int32_t suitID);

    std::vector<std::function<void(DisplayObjectQz&)>> mUndo;  // one step for each change, in their order
};

}  // namespace LightQz
