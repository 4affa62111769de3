/*
 * Turns the composite text cells of a stage row into numbers, vectors and rotations. Each reader
 * splits its cell, and where several forms exist, the number of fields picks one. The readers for
 * backgrounds and places replace their lists, while ReadCameraParam changes only the values that
 * its format carries.
 */
#include "objects/photo/PhotoStageData.h"

#include <cmath>
#include <numbers>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/StringProxy.h"
#include "kernel/math/QuaternionProxy.h"

namespace LightQz {
namespace {

/// The fields of one entry of a cell.
class PhotoFields {
public:
    PhotoFields(std::string_view entry, char separator) : m_fields(StringProxy::Split(entry, separator)) {}

    std::size_t Count() const { return m_fields.size(); }
    // The index is not checked here, so a caller has to know that the field exists.
    int32_t Int(std::size_t index) const { return StringProxy::String2Int(m_fields[index]); }
    float Float(std::size_t index) const { return StringProxy::String2Float(m_fields[index]); }
    runtime::Vec3 Vector(std::size_t first) const { return {Float(first), Float(first + 1), Float(first + 2)}; }

private:
    std::vector<std::string> m_fields;
};

/// A list that starts with an empty entry is empty.
std::vector<std::string> SplitBackgrounds(std::string_view cell) {
    // The empty test must come first, because front() needs at least one character.
    return cell.empty() || cell.front() == '\\' ? std::vector<std::string>() : StringProxy::Split(cell, '\\');
}

}  // namespace

void PhotoStageData::ReadBackgroundName(std::string_view cell) {
    backgroundNames = SplitBackgrounds(cell);
}

void PhotoStageData::ReadBackgroundId(std::string_view cell) {
    backgrounds.clear();
    for (const std::string& entry : SplitBackgrounds(cell)) {
        const PhotoFields fields(entry, ';');
        Background& background = backgrounds.emplace_back();
        background.resID = fields.Int(0);
        // With fewer than five fields the default rectangle stays, which fills the picture. The
        // entry "7;-1;-1;1;2" gives image 7 half the picture's width and its full height.
        if (fields.Count() >= 5) {
            background.rectangle = {fields.Float(1), fields.Float(2), fields.Float(3), fields.Float(4)};
        }
    }
}

void PhotoStageData::ReadPhotoPositions(std::string_view cell) {
    places.clear();
    for (const std::string& entry : StringProxy::Split(cell, '|')) {
        const PhotoFields fields(entry, '_');
        if (fields.Count() < 7) {
            // A skipped entry takes no index, so the places after it move down by one.
            continue;
        }
        Place& place = places.emplace_back();
        place.position = fields.Vector(0);
        const runtime::Vec3 turn = fields.Vector(3);
        if (fields.Count() == 7) {
            // The angles count as radians here, including the half turn. Stored stages were adjusted to that.
            QuaternionProxy::FromEulerAngles(place.rotation, turn.x, turn.y + c_fDefaultYRotation, turn.z);
            place.animationTree = fields.Int(6);
        } else {
            // The quaternion is used as stored, without the half turn that the shorter form adds.
            place.rotation = {turn.x, turn.y, turn.z, fields.Float(6)};
            place.animationTree = fields.Int(7);
        }
    }
}

void PhotoStageData::ReadCameraParam(std::string_view cell) {
    const PhotoFields fields(cell, '_');
    if (fields.Count() >= 8) {
        cameraPosition = fields.Vector(0);
        cameraRotation = fields.Vector(3);
        pixelsPerMetre = fields.Float(6);
        fieldOfView = fields.Float(7);
    } else if (fields.Count() == 4 && GlobalConfig::UseDevelop()) {
        constexpr float kRadians = std::numbers::pi_v<float> / 180;
        const float yaw = fields.Float(0) * kRadians, pitch = fields.Float(1) * kRadians;
        const runtime::Vec3 towardsOrigin{std::cos(pitch) * std::sin(yaw), -std::sin(pitch),
                                          std::cos(pitch) * std::cos(yaw)};
        // Steps back from the origin along the view direction. Yaw 0, pitch 30 and distance 10
        // give the direction (0, -0.5, 0.87) and the camera position (0, 5, -8.7). The field of
        // view keeps its value.
        cameraPosition = towardsOrigin * -fields.Float(2);
        cameraRotation = runtime::ToEuler(runtime::LookRotation(cameraPosition * -1.0f));
        pixelsPerMetre = fields.Float(3);
    } else if (fields.Count() == 4) {
        // Outside development mode the form with four fields is refused, and the camera keeps its
        // values.
        LDebug::Error("拍照系统数据结构已修改，请重新编辑保存拍照数据");
    }
}

}  // namespace LightQz
