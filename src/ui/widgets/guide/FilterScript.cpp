/*
 * Keeps the centre of an overlay texture over a target widget by recomputing the texture's UV
 * rectangle. `F_RefreshUVArea` does all the work and remembers nothing between calls: it reads the
 * screen, the UI root, the camera and the target afresh. `SetScaleVal` runs it at once, so a new
 * scale needs no further update to show.
 */
#include "ui/widgets/guide/FilterScript.h"

#include "runtime/graphics/Camera.h"
#include "runtime/platform/Device.h"
#include "ui/core/image/UITexture.h"
#include "ui/core/panel/UIRoot.h"
#include "ui/input/UICamera.h"

template const runtime::Type& runtime::TypeOf<LightQz::FilterScript>();

namespace LightQz {

static const runtime::Described<FilterScript> describedFilterScript;

void FilterScript::Describe(runtime::TypeInfo<FilterScript>& type) {
    type.Name("WgtExtend.Guide.FilterScript")
        .Base<runtime::Behaviour>()
        .Field("scaleVal", &FilterScript::scaleVal)
        .Field("m_Texutre", &FilterScript::m_Texutre)
        .Field("m_Filter", &FilterScript::m_Filter)
        .Message("F_RefreshUVArea", &FilterScript::F_RefreshUVArea);
}

void FilterScript::SetScaleVal(float value) {
    scaleVal = value;
    F_RefreshUVArea();
}

void FilterScript::F_RefreshUVArea() {
    const runtime::Camera* camera = UICamera::mainCamera();
    if (UIRoot::list().empty() || camera == nullptr) {
        throw runtime::NullReferenceError("The guide overlay needs a UI root and a UI camera.");
    }
    const auto screenWidth = static_cast<float>(runtime::Screen::Width());
    const auto screenHeight = static_cast<float>(runtime::Screen::Height());
    const float unitsPerPixel = static_cast<float>(UIRoot::list().front()->activeHeight()) / screenHeight;
    m_Texutre->SetAlpha(0.7f);

    const runtime::Vec3 center = camera->WorldToScreen(m_Filter->Transform().Position());
    // The number of texture widths that fit across the screen. With 1280 units across, a target
    // 200 wide and a scale of 1.25, it is 1280 / 250 = 5.12.
    const float width = std::ceil(unitsPerPixel * screenWidth) / (scaleVal * static_cast<float>(m_Filter->width()));
    const float height = std::ceil(unitsPerPixel * screenHeight) / (scaleVal * static_cast<float>(m_Filter->height()));
    // At the target's share of the screen, `center.x / screenWidth`, the UV coordinate must be
    // 0.5; the offset is solved from that.
    m_Texutre->SetuvRect(
        {0.5f - width * center.x / screenWidth, 0.5f - height * center.y / screenHeight, width, height});
}

}  // namespace LightQz
