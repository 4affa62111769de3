/*
 * Moves a stage's picture about the screen by shifting the camera's projection, and places the
 * background rectangle around the same centre. The sorting orders of background and displays all
 * come from `SortingOrder`, so a change of layer applies them again to both.
 */
#include "objects/photo/BackRenderPhotoStage.h"

#include <cmath>

#include "kernel/config/RenderConfig.h"
#include "objects/display/DisplayObjectQz.h"
#include "runtime/core/Numbers.h"
#include "runtime/graphics/Camera.h"

namespace LightQz {
namespace {

constexpr int64_t kStageLayers = 8;
constexpr float kOrdersPerLayer = 100;

}  // namespace

void BackRenderPhotoStage::SetLayer(int32_t layer) {
    // Layer 3 becomes 5 and starts from order 500.
    m_uLayer = kStageLayers - layer;
    // A depth of 100 puts the background at 400 in that example, behind displays with a depth
    // below 100.
    m_background.SetSortingOrder(SortingOrder(kOrdersPerLayer));
    for (const Place& place : m_places) {
        OnDisplayPlaced(place);
    }
}

void BackRenderPhotoStage::OnDisplayPlaced(const Place& place) const {
    // A place whose display no longer exists is skipped.
    if (DisplayObjectQz* display = place.display.Get()) {
        display->SetSortingOrder(SortingOrder(place.data.position.z));
    }
}

int32_t BackRenderPhotoStage::SortingOrder(float depth) const {
    // The depth loses its fraction, so in layer 3 the depths 2.1 and 2.7 both give 498.
    return runtime::ToInt(static_cast<double>(m_uLayer) * kOrdersPerLayer - std::trunc(depth));
}

void BackRenderPhotoStage::SetStagePosition(float x, float y) {
    m_vStageScreenPos = {x, y};
    ResetStagePosition();
}

void BackRenderPhotoStage::ResetStagePosition() {
    // The factor 2 is the width of the range from -1 to 1. A stage of 480 pixels on a screen of
    // 1920 is 0.5 wide, and its left edge lies 0.25 left of the centre.
    const float width = 2 * static_cast<float>(m_data.width) / static_cast<float>(RenderConfig::Width);
    const float height = 2 * static_cast<float>(m_data.height) / static_cast<float>(RenderConfig::Height);
    m_background.SetScreenRectangle({m_vStageScreenPos.x - width / 2, m_vStageScreenPos.y - height / 2, width, height});
    m_background.SetSortingOrder(SortingOrder(kOrdersPerLayer));
    _SetCameraData();
}

void BackRenderPhotoStage::SetProjection(runtime::Camera& camera) const {
    // Size and aspect come first, because the shift is multiplied onto the projection that is read
    // after them.
    camera.orthographicSize = static_cast<float>(RenderConfig::Height) / m_data.pixelsPerMetre;
    camera.SetAspect(RenderConfig::AspectRatio);
    // The shift is applied after the projection, so it moves the picture without changing its perspective.
    camera.SetProjection(runtime::Trs({m_vStageScreenPos.x, m_vStageScreenPos.y, 0}, runtime::kNoRotation, {1, 1, 1}) *
                         camera.Projection());
}

}  // namespace LightQz
