/*
 * Builds the shape records. Each factory constructs a record without a name, copies its arguments
 * into the fields unchecked and passes ownership to the caller.
 */
#include "data/render/PRIMITIVEDATADEFINE.h"

#include "runtime/core/Errors.h"

namespace LightQz {

PRIMITIVEDATADEFINE::PRIMITIVEDATADEFINE(std::optional<std::string> strName) {
    // The mere presence of a name throws, even an empty one. The factories pass none and so get
    // through.
    if (strName) {
        throw runtime::ApplicationError("不准自己new");
    }
}

std::unique_ptr<CIRCLEDATA> CIRCLEDATA::GetCircleData(float nInnerR, float nOuterR, int32_t uSection) {
    auto data = std::make_unique<CIRCLEDATA>();
    data->_nInnerR = nInnerR;
    data->_nOuterR = nOuterR;
    data->_uSection = uSection;
    return data;
}

std::unique_ptr<CONEDATA> CONEDATA::GetConeData(float nHeight, float nRadius, int32_t uSection) {
    auto data = std::make_unique<CONEDATA>();
    data->_nHeight = nHeight;
    data->_nRadius = nRadius;
    data->_uSection = uSection;
    return data;
}

// The arguments come in the order z, x, y: (1, 2, 3) gives a box 2 wide along x, 3 high along y
// and 1 long along z. `_uSection` stays 0.
std::unique_ptr<CUBEDATA> CUBEDATA::GetCubeData(float nLength, float nWidth, float nHeight) {
    auto data = std::make_unique<CUBEDATA>();
    data->_nLength = nLength;
    data->_nWidth = nWidth;
    data->_nHeight = nHeight;
    return data;
}

std::unique_ptr<PLANEDATA> PLANEDATA::GetPlaneData(runtime::Vec3 vNormal, float nWidth, float nHeight,
                                                   int32_t uSection) {
    auto data = std::make_unique<PLANEDATA>();
    // The normal is stored as given, without being normalised.
    data->_vNormal = vNormal;
    data->_nWidth = nWidth;
    data->_nHeight = nHeight;
    data->_uSection = uSection;
    return data;
}

}  // namespace LightQz
