#pragma once

#include <cstdint>
#include <span>

#include "runtime/math/Matrix.h"
#include "runtime/math/Shapes.h"

namespace runtime {

class Material;
class Mesh;
class PropertyBlock;
class Renderer;

/// One mesh that a camera draws in one render. Its renderer fills it in, and the camera sorts it.
struct DrawItem {
    DrawItem() {}  // With a defaulted constructor, `emplace_back` would clear the whole item before it is initialised.

    Renderer* renderer = nullptr;  // Null for `DrawMesh`.
    Mesh* mesh = nullptr;
    Material* material = nullptr;
    const PropertyBlock* overrides = nullptr;
    Color color = kWhite;         // What decides about merging comes first, so that it shares few cache lines.
    std::span<const Mat4> bones;  // See `DrawCall::bones`.
    Mat4 world = kIdentity;
    Vec3 center;        // In world space.
    int32_t layer = 0;  // For `DrawMesh`; a renderer has the layer of its node.
};

}  // namespace runtime
