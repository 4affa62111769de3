/*
 * Converts integers to animation, billboard, bounds and pool enumerations, and names the animation
 * key frame types. Unknown input is handled in two ways: the billboard conversion throws, while
 * the others return a fallback member that callers have to check for.
 */
#include "kernel/data/ObjectTypes.h"

#include <string>

#include "kernel/data/EnumTools.h"
#include "runtime/core/Errors.h"

namespace LightQz {

eAnimKeyFrameType AnimKeyFrameType::IntToType(int32_t val) {
    // The range test accepts every number between the two members, so new members placed between
    // them are accepted without a change here.
    return EnumInRange(val, eAnimKeyFrameType::ePos, eAnimKeyFrameType::eSprite, eAnimKeyFrameType::eUnKnow);
}

std::string_view AnimKeyFrameType::TypeToString(eAnimKeyFrameType type) {
    switch (type) {
        case eAnimKeyFrameType::ePos: return "position";
        case eAnimKeyFrameType::eScale: return "scale";
        case eAnimKeyFrameType::eRotate: return "rotation";
        case eAnimKeyFrameType::eTransform: return "transform";
        case eAnimKeyFrameType::eColor: return "color";
        case eAnimKeyFrameType::eUV: return "UV1";
        case eAnimKeyFrameType::eUV2: return "UV2";
        case eAnimKeyFrameType::eVisible: return "visible";
        case eAnimKeyFrameType::eColorScale: return "colorScale";
        case eAnimKeyFrameType::eUVSpeed: return "UVSpeed";
        // Any type without a case above ends here, including eSprite, although IntToType accepts
        // it.
        default: return "UnKnow";
    }
}

eBillBoardAxisType BillBoardAxisType::IntToType(int32_t val) {
    if (val < 1 || val > 4) {
        throw runtime::ApplicationError("未知的公告板类型---" + std::to_string(val));
    }
    return static_cast<eBillBoardAxisType>(val);
}

eBoundType BoundType::IntToType(int32_t val) {
    return EnumInRange(val, eBoundType::eBoundAABB, eBoundType::eBound2D, eBoundType::eBoundBase);
}

ePoolObjectType PoolObjectType::Uint2Type(int32_t u) {
    const auto type = static_cast<ePoolObjectType>(u);
    // The accepted numbers are the run from 0 to eLong plus three single members. A pool type
    // added after eLong has to be listed here, or it converts to eMaxPoolObject.
    if ((u >= 0 && type <= ePoolObjectType::eLong) || type == ePoolObjectType::eElementLocation ||
        type == ePoolObjectType::eObjectCacheNode || type == ePoolObjectType::eOutPoolObject) {
        return type;
    }
    return ePoolObjectType::eMaxPoolObject;
}

}  // namespace LightQz
