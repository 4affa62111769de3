#pragma once

#include <cstdint>
#include <string_view>

namespace LightQz {

/// The engine's tables. The application may have further ones under ids of its own.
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
    eCoreEnd = 100,  // no engine table
};
}  // namespace eAllCSV

struct AllCSV {
    /// By the exact name; `eCoreEnd` for any other.
    static int32_t String2Type(std::string_view name);
    static int32_t String2Int(std::string_view name) { return String2Type(name); }
    /// Empty for ids that are no engine table.
    static std::string_view Type2String(int32_t id);
    /// The id itself; throws ApplicationError for one that is no engine table.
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
