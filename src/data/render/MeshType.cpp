/*
 * Converts mesh types to and from names and the runtime's kind numbers.
 */
#include "data/render/MeshType.h"

#include <algorithm>
#include <iterator>

namespace LightQz {
namespace {

// The position is the enum value, so the order must follow `eMeshType`: "Quad" at 6 is
// `ePrimitiveQuad`.
constexpr std::string_view kNames[] = {"", "Cube", "Sphere", "Capsule", "Cylinder", "Plane", "Quad"};

}  // namespace

std::string_view MeshType::TypeToName(eMeshType type) {
    // As unsigned, a negative value becomes a large one, so one comparison covers both ends.
    // `eUndefine`, which is 7, also fails it.
    const auto index = static_cast<uint32_t>(type);
    return index < std::size(kNames) ? kNames[index] : "";
}

eMeshType MeshType::NameToType(std::string_view name) {
    const auto* found = std::ranges::find(kNames, name);
    return found != std::end(kNames) ? static_cast<eMeshType>(found - kNames) : eMeshType::eNormalMesh;
}

eMeshType MeshType::NativeTypeToType(int32_t type) {
    // The runtime numbers its shapes differently, so a plain cast would be wrong: 0 is the sphere
    // here but `eNormalMesh` in the enum.
    switch (type) {
        case 0: return eMeshType::ePrimitiveSphere;
        case 1: return eMeshType::ePrimitiveCapsule;
        case 2: return eMeshType::ePrimitiveCylinder;
        case 3: return eMeshType::ePrimitiveCube;
        case 4: return eMeshType::ePrimitivePlane;
        case 5: return eMeshType::ePrimitiveQuad;
        default: return eMeshType::eNormalMesh;
    }
}

}  // namespace LightQz
