#pragma once

#include <cstdint>

namespace runtime {
class Node;
}

/// The engine's built-in meshes in a row on a floor, drawn with a shader of the shader service and lit by the light
/// service. Both services are running and the primitive meshes are made when it is called.
runtime::Node* MakeMeshRow(int32_t shaderId);
