#pragma once

#include "cutscenes/items/CutSceneItem.h"

namespace LightQz {

/// Plays one sound during its time window. A 2D sound that does not loop plays on to its own end. The record has no
/// position for a 3D sound, so that follows the cut's camera.
class SoundItem final : public CutSceneItem {
public:
    using CutSceneItem::CutSceneItem;

    bool UpdateItem(float time) override;
    void Destroy() override;

private:
    void Start(float time) override;
    void FollowCamera() const;

    int32_t _mHandle = 0;
};

}  // namespace LightQz
