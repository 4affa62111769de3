/*
 * Derives the view's size, aspect ratio and scales from the screen size, and uses the scales to
 * convert positions. `OnSize` stores its results in shared static fields, which the conversions
 * read as they stand. A change to the camera angle, game mode or pixel scales therefore takes
 * effect at the next `OnSize`.
 */
#include "kernel/config/RenderConfig.h"

#include <cmath>

#include "kernel/config/GlobalConfig.h"
#include "kernel/math/MathEx.h"
#include "runtime/core/Numbers.h"
#include "runtime/graphics/Camera.h"
#include "runtime/math/Rotation.h"
#include "runtime/platform/Device.h"
#include "runtime/scene/Transform.h"

namespace LightQz {

void RenderConfig::OnSize(float w, float h) {
    Width = runtime::ToInt(w);
    Height = runtime::ToInt(h);
    WidthPixel = OrgWidthPixel * VPScale;
    HeightPixel = OrgHeightPixel * VPScale;
    MapWidthPixel = OrgMapWidthPixel * VPMapScale;
    MapHeightPixel = OrgMapHeightPixel * VPMapScale;
    AspectRatio = static_cast<float>(Width) / static_cast<float>(Height);
    // Needs the pixel sizes computed above: 640 pixels at 64 per unit show 10 world units.
    ValildVisibleHeight = static_cast<float>(Height) / HeightPixel;
    ValildVisibleWidth = static_cast<float>(Width) / WidthPixel;
    WidthMorePow2 = MathEx::GetMore2PowNumber(Width);
    HeightMorePow2 = MathEx::GetMore2PowNumber(Height);

    if (GlobalConfig::Is25DGame()) {
        // At 45 degrees with equal map and view pixel sizes, the height scale is tan 45 = 1 and
        // the width scale cos 45, about 0.707.
        ValildVisibleHeightScale =
            std::tan((90 - CameraLookAngle) * runtime::kDegToRad) * (MapHeightPixel / HeightPixel);
        ValildVisibleWidthtScale = std::cos(CameraLookAngle * runtime::kDegToRad) * (MapWidthPixel / WidthPixel);
    } else {
        ValildVisibleHeightScale = ValildVisibleWidthtScale = 1;
    }
}

bool RenderConfig::IsSizeChanged() {
    return runtime::Screen::Width() != Width || runtime::Screen::Height() != Height;
}

void RenderConfig::Pos2TrueWorld(runtime::Vec3& v) {
    v.x *= ValildVisibleWidthtScale;
    (GlobalConfig::Is2DGame() ? v.y : v.z) *= ValildVisibleHeightScale;
}

void RenderConfig::Pos2MapWorld(runtime::Vec3& v) {
    v.x /= ValildVisibleWidthtScale;
    v.z /= ValildVisibleHeightScale;
}

void RenderConfig::SetCameraLookAt(runtime::Camera& camera, runtime::Vec3 vLookAt, float fDistance, float fPitchAngle,
                                   float fYawAngle) {
    // The right-hand factor acts first, so pitch tilts the x offset before yaw swings it around
    // the vertical axis. With both angles 0, the camera sits `fDistance` along +x from the target.
    const runtime::Quat turn = runtime::AngleAxis(fYawAngle, {0, 1, 0}) * runtime::AngleAxis(fPitchAngle, {0, 0, 1});
    runtime::Transform& transform = camera.Transform();
    transform.SetPosition(vLookAt + turn * runtime::Vec3{fDistance, 0, 0});
    transform.LookAt(vLookAt);
}

std::string RenderConfig::StatgeSizeString() {
    return runtime::ToText(Width) + "_" + runtime::ToText(Height);
}

int32_t RenderConfig::TextureID2ID(int32_t nId) {
    return nId >= 0 && nId < static_cast<int32_t>(s_nArrTexId.size()) ? s_nArrTexId[nId] : -1;
}

}  // namespace LightQz
