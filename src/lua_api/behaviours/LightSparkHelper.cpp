/*
 * Collects the shared materials below its node at the start, then writes the vector from the node
 * to the light into them on each update.
 */
#include "lua_api/behaviours/LightSparkHelper.h"

#include "runtime/graphics/Renderer.h"

namespace luaBridge {

static const runtime::Described<LightSparkHelper> describedLightSparkHelper;

void LightSparkHelper::Describe(runtime::TypeInfo<LightSparkHelper>& type) {
    type.Name("luaBridge.LightSparkHelper")
        .Base<RuvoBehaviour>()
        .Field("LightObj", &LightSparkHelper::LightObj)
        .Field("UseFront", &LightSparkHelper::UseFront);
}

void LightSparkHelper::Start() {
    for (const runtime::Renderer* renderer : GetNode().GetAllBelow<runtime::Renderer>()) {
        if (runtime::Material* material = renderer->SharedMaterial()) {
            _vmat.emplace_back(material);
        }
    }
}

void LightSparkHelper::Update() {
    static const int32_t directionId = runtime::Shader::Id("_LightDir");
    if (!LightObj) {
        return;
    }
    // The vector is not normalised: a light at (3, 4, 0) and a node at the origin give (3, 4, 0),
    // of length 5. The fourth component carries the side, 0 for UseFront and 1 otherwise.
    const runtime::Vec3 direction = LightObj->Transform().Position() - Transform().Position();
    for (const runtime::Ref<runtime::Material>& material : _vmat) {
        if (material) {
            material->Values().SetVector(directionId, {direction.x, direction.y, direction.z, UseFront ? 0.0f : 1.0f});
        }
    }
}

}  // namespace luaBridge
