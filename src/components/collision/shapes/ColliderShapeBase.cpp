/*
 * Turns a stored shape record into the matching shape, still in the node's space until
 * `UpdateParmeters` is called.
 */
#include "components/collision/shapes/ColliderShapeBase.h"

#include "components/collision/shapes/ColliderShapes.h"

namespace LightQz {

std::unique_ptr<ColliderShapeBase> ColliderShapeBase::CreateColliderShape(const ColliderShapeParamsBase& params) {
    // `As` checks the stored type as well as the class, so a circle record loaded with the number
    // of a quad matches no branch and gives null.
    if (const auto* circle = params.As<ColliderShapeCircleParams>()) {
        return std::make_unique<ColliderShapeCircle>(circle->Position(), circle->Radius());
    }
    if (const auto* quad = params.As<ColliderShapeQuadParams>()) {
        return std::make_unique<ColliderShapeQuad>(quad->offset(), quad->size(), runtime::kNoRotation);
    }
    if (const auto* triangle = params.As<ColliderShapeTriangleParams>()) {
        return std::make_unique<ColliderShapeTriangle>(triangle->Point0(), triangle->Point1(), triangle->Point2());
    }
    return nullptr;
}

}  // namespace LightQz
