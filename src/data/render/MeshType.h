#pragma once

#include <cstdint>
#include <string_view>

namespace LightQz {

/// Where a mesh comes from: a resource, or one of the built-in ones.
enum class eMeshType : int32_t {
    eNormalMesh,
    ePrimitiveCube,
    ePrimitiveSphere,
    ePrimitiveCapsule,
    ePrimitiveCylinder,
    ePrimitivePlane,
    ePrimitiveQuad,
    eUndefine,  // not decided yet
};

struct MeshType {
    /// The name of a built-in mesh; empty for the other types.
    static std::string_view TypeToName(eMeshType type);
    /// Any other text is an ordinary mesh.
    static eMeshType NameToType(std::string_view name);
    /// From the number of a `runtime::Mesh::Kind`; any other is an ordinary mesh.
    static eMeshType NativeTypeToType(int32_t type);
};

}  // namespace LightQz
