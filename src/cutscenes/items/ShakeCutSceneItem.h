#pragma once

#include "cutscenes/data/CutSceneItemData.h"
#include "cutscenes/items/CutSceneItem.h"

namespace LightQz {

class CameraWorld;

/// Shakes the cut's camera during its time window. A shake only offsets the point that the camera looks at, so the
/// item also aims the camera in every update in which the camera's own keys have not done so.
class ShakeCutSceneItem final : public CutSceneItem {
public:
    ShakeCutSceneItem(CutScenes& timeline, CutSceneItemBaseData& data)
        : CutSceneItem(timeline, data), _Data(static_cast<ShakeCutSceneData&>(data)) {}

    bool UpdateItem(float time) override;
    void Destroy() override;

private:
    void Start(float time) override;

    ShakeCutSceneData& _Data;
    std::shared_ptr<CameraWorld> mShakenWorld;
    uint32_t mShakeNumber = 0;  // the world's `ShakeCount` for this shake
};

}  // namespace LightQz
