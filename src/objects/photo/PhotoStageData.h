#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/math/Rotation.h"

namespace LightQz {

/// One row of the photo-stage table. The four readers parse its composite cells, and throw ParseError for a field that
/// is not a number.
struct PhotoStageData {
    /// Where a display stands.
    struct Place {
        runtime::Vec3 position;
        runtime::Quat rotation = runtime::kNoRotation;
        int32_t animationTree = 0;
    };
    struct Background {
        int32_t resID = 0;
        /// The corner and the size of the image in the picture, which runs from -1 to 1.
        runtime::Vec4 rectangle{-1, -1, 2, 2};
    };

    /// Names separated by backslashes.
    void ReadBackgroundName(std::string_view cell);
    /// Entries separated by backslashes, each "id" or "id;x;y;width;height".
    void ReadBackgroundId(std::string_view cell);
    /// Places separated by "|", each "x_y_z_ax_ay_az_tree" or "x_y_z_qx_qy_qz_qw_tree". Shorter ones are skipped.
    void ReadPhotoPositions(std::string_view cell);
    /// "px_py_pz_rx_ry_rz_pixelsPerMetre_fov", or in development mode "yaw_pitch_distance_pixelsPerMetre". Any other
    /// number of fields leaves the camera as it is.
    void ReadCameraParam(std::string_view cell);

    int32_t id = 0;
    std::string name;
    int32_t height = 512, width = 512;  // of the picture, in pixels
    bool useOrtho = true;
    std::vector<std::string> backgroundNames;  // for messages
    std::vector<Background> backgrounds;
    std::vector<Place> places;
    runtime::Vec3 cameraPosition;
    runtime::Vec3 cameraRotation;  // Euler angles in degrees
    float pixelsPerMetre = 256;
    float fieldOfView = 60;
};

/// Added to the yaw of a place, so that a display with the angle 0 faces the camera.
inline constexpr float c_fDefaultYRotation = 180;

}  // namespace LightQz
