#pragma once

#include <cstdint>

#include "runtime/graphics/Mesh.h"

// Meshes of the first scene.

/// A ring around the z axis, with a round cross-section.
runtime::Mesh* MakeRing(float radius, float thickness);
/// A cut stone: two pyramids on a common base, with sharp edges.
runtime::Mesh* MakeGem(int32_t sides, float radius, float height);
/// The outline of a mountain range along x, seen from the front, down to y = 0. v of its uv is the height.
runtime::Mesh* MakeRidge(float width, float height, float steepness, float place);
