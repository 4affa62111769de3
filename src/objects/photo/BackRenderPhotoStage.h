#pragma once

#include "objects/photo/PhotoStageBase.h"

namespace LightQz {

/// A stage whose camera draws straight to the screen, next to the main camera. Its picture can be moved about the
/// screen, and its background covers as many pixels as the table gives the stage.
class BackRenderPhotoStage final : public PhotoStageBase {
public:
    using PhotoStageBase::PhotoStageBase;

    /// Sets the sorting orders of the background and the displays. A higher layer is drawn earlier.
    void SetLayer(int32_t layer) override;
    /// Moves the centre of the picture. The screen runs from -1 to 1.
    void SetStagePosition(float x, float y) override;
    /// Applies the position again, with the current size of the screen.
    void ResetStagePosition();

protected:
    void _Active() override { ResetStagePosition(); }
    void SetProjection(runtime::Camera& camera) const override;
    void OnDisplayPlaced(const Place& place) const override;

private:
    /// The sorting order of the layer at this depth in metres.
    int32_t SortingOrder(float depth) const;

    runtime::Vec2 m_vStageScreenPos;
    int64_t m_uLayer = 0;
};

}  // namespace LightQz
