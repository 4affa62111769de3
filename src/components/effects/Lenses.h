#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "runtime/math/Matrix.h"

// The lenses of the render-context API of Stage3DProxy.h. The runtime's cameras do the projection, so these classes
// ignore what they are told and return constants.

namespace LightQz {

/// A lens with a projection matrix and a frustum.
class LensBase {
public:
    explicit LensBase(std::string_view /*name*/ = {}) {}

    runtime::Mat4 matrix() const { return runtime::kIdentity; }
    void Setmatrix(const runtime::Mat4&) {}
    runtime::Mat4 UnprojectionMatrix() const { return runtime::kIdentity; }
    float near() const { return 0; }
    void Setnear(float) {}
    float far() const { return 0; }
    void Setfar(float) {}
    float getAspectRatio() const { return 0; }
    void setAspectRatio(float) {}
    const std::array<runtime::Vec3, 8>* FrustumCorners() const { return nullptr; }
    void SetFrustumCorners(const std::array<runtime::Vec3, 8>*) {}

    runtime::Vec3 Project(runtime::Vec3 /*point*/) const { return {}; }
    runtime::Vec3 Unproject(auto&&...) const { return {}; }
    void InvalidateMatrix() {}
    void UpdateMatrix() {}
    void UpdateScissorRect(float /*x*/, float /*y*/, float /*width*/, float /*height*/) {}
    void UpdateViewport(float /*x*/, float /*y*/, float /*width*/, float /*height*/) {}
    void CloneTo(auto&&...) const {}
};

/// A parallel projection.
class Orthographic {
public:
    Orthographic(float /*projectionAspectRatio*/, float /*projectionHeight*/, std::string_view /*name*/ = {}) {}

    float ProjectionWidth() const { return 0; }
    void SetProjectionWidth(float) {}
    float ProjectionHeight() const { return 0; }
    void SetProjectionHeight(float) {}
    float getAspectRatio() const { return 0; }
    void setAspectRatio(float) {}

    runtime::Vec3 Unproject(auto&&...) const { return {}; }
    void UpdateMatrix() {}
    void CloneTo(auto&&...) const {}
    Orthographic* NewEmpty() const { return nullptr; }
};

/// A perspective projection.
class Perspective {
public:
    Perspective(float /*fieldOfView*/, int32_t /*coordinateSystem*/, std::string_view /*name*/ = {}) {}

    float FieldOfView() const { return 0; }
    void SetFieldOfView(float) {}
    float FocalLength() const { return 0; }
    void SetFocalLength(float) {}
    int32_t CoordinateSystem() const { return 0; }
    void SetCoordinateSystem(int32_t) {}

    runtime::Vec3 Unproject(auto&&...) const { return {}; }
    void UpdateMatrix() {}
    void CloneTo(auto&&...) const {}
    Perspective* NewEmpty() const { return nullptr; }
};

}  // namespace LightQz
