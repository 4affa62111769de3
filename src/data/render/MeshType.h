#pragma once

#include <cstdint>
#include <string_view>

namespace LightQz {

/// The source of a mesh: a resource or a built-in primitive.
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
    /// Any other name gives `eNormalMesh`.
    static eMeshType NameToType(std::string_view name);
    /// Converts the value of a `runtime::Mesh::Kind`; any other value gives `eNormalMesh`.
    static eMeshType NativeTypeToType(int32_t type);
};

}  // namespace LightQz
