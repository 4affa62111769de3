#pragma once

#include <cstdint>
#include <memory>

#include "kernel/core/LeakTracker.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

/// Dimensions of a simple shape, used to display an object's bounds. Create the records through their static factories;
/// constructing one with a name throws ApplicationError.
class PRIMITIVEDATADEFINE : public LeakTracker {
public:
    explicit PRIMITIVEDATADEFINE(std::optional<std::string> strName = {});

    int32_t _uSection = 0;
};

class CIRCLEDATA : public PRIMITIVEDATADEFINE {
public:
    using PRIMITIVEDATADEFINE::PRIMITIVEDATADEFINE;
    static std::unique_ptr<CIRCLEDATA> GetCircleData(float nInnerR, float nOuterR, int32_t uSection);

    float _nInnerR = 0, _nOuterR = 0;
};

class CONEDATA : public PRIMITIVEDATADEFINE {
public:
    using PRIMITIVEDATADEFINE::PRIMITIVEDATADEFINE;
    static std::unique_ptr<CONEDATA> GetConeData(float nHeight, float nRadius, int32_t uSection);

    float _nHeight = 0, _nRadius = 0;
};

class CUBEDATA : public PRIMITIVEDATADEFINE {
public:
    using PRIMITIVEDATADEFINE::PRIMITIVEDATADEFINE;
    static std::unique_ptr<CUBEDATA> GetCubeData(float nLength, float nWidth, float nHeight);

    float _nHeight = 0, _nWidth = 0, _nLength = 0;  // along y, x and z
};

class PLANEDATA : public PRIMITIVEDATADEFINE {
public:
    using PRIMITIVEDATADEFINE::PRIMITIVEDATADEFINE;
    static std::unique_ptr<PLANEDATA> GetPlaneData(runtime::Vec3 vNormal, float nWidth, float nHeight,
                                                   int32_t uSection);

    runtime::Vec3 _vNormal;
    float _nWidth = 0, _nHeight = 0;
};

}  // namespace LightQz
