#pragma once

#include <cstdint>
#include <string_view>

namespace LightQz {

/// Ids of the engine's tables. The application may register further tables under its own ids.
namespace eAllCSV {
enum : int32_t {
    eResinfo = 1,
    eAnimation,
    eDisplay,
    eMap,
    ePhotoStage,
    eObjectAnimationResID,
    eResourceReleaseship,
    eVirtualPoint,
    eShaderIndex,
    ePostEffect,
    eUIInfo,
    eFloatString,
    eFeatureInfo,
    eElementInfo,
    eCutSceneInfo,
    eScene2DInfo,
    eCoreEnd = 100,  // marks a name that is not an engine table
};
}  // namespace eAllCSV

struct AllCSV {
    /// Matches the exact name; any other name gives `eCoreEnd`.
    static int32_t String2Type(std::string_view name);
    static int32_t String2Int(std::string_view name) { return String2Type(name); }
    /// Returns an empty string for an id that is not an engine table.
    static std::string_view Type2String(int32_t id);
    /// Returns the id unchanged. Throws ApplicationError if it is not an engine table.
    static int32_t IntToType(int32_t value);
};

namespace eAllXlsx {
enum : int32_t { eCommXlsx = 1 };
}

struct AllXlsx {
    /// Throws ApplicationError for anything but "xlsx".
    static int32_t String2Type(std::string_view name);
};

}  // namespace LightQz
