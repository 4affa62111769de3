/*
 * Sets up a small fixed scene for looking at one shader: five primitives on a floor plane, each
 * with a material of its own, under a directional and a point light. The row belongs to a new
 * node, but the lights are those of the light service, so another call sets the same lights again.
 */
#include "client/MeshRow.h"

#include "data/light/LightSingleton.h"
#include "data/primitive/PrimitiveFactory.h"
#include "data/shader/ShaderManager.h"
#include "runtime/graphics/Light.h"
#include "runtime/graphics/Material.h"
#include "runtime/graphics/Renderer.h"

using namespace LightQz;
using namespace runtime;

Node* MakeMeshRow(int32_t shaderId) {
    Node* row = Node::Create("Mesh row");
    // The heights stand the things on the floor at y = 0. The quad, for example, is scaled to a
    // height of 1.5 and so has its middle at 0.75.
    const struct {
        eMeshType mesh;
        Vec3 place, turn, scale;
        Color color;
    } things[] = {
        {eMeshType::ePrimitivePlane, {0, 0, 0}, {}, {1, 1, 1}, {0.55f, 0.57f, 0.60f, 1}},
        {eMeshType::ePrimitiveCube, {-3, 0.5f, 0}, {0, 35, 0}, {1, 1, 1}, {0.86f, 0.36f, 0.28f, 1}},
        {eMeshType::ePrimitiveSphere, {-1.5f, 0.5f, 0}, {}, {1, 1, 1}, {0.92f, 0.70f, 0.30f, 1}},
        {eMeshType::ePrimitiveCapsule, {0, 1, 0}, {}, {1, 1, 1}, {0.42f, 0.70f, 0.45f, 1}},
        {eMeshType::ePrimitiveCylinder, {1.5f, 1, 0}, {}, {1, 1, 1}, {0.32f, 0.58f, 0.80f, 1}},
        {eMeshType::ePrimitiveQuad, {3, 0.75f, 0}, {0, 15, 0}, {1.1f, 1.5f, 1}, {0.68f, 0.48f, 0.80f, 1}},
    };
    for (const auto& thing : things) {
        Mesh* mesh = PrimitiveFactory::GetPrimitive(thing.mesh);
        Node* node = Node::Create(mesh->Name(), row);
        node->Transform().SetLocalPosition(thing.place);
        node->Transform().SetLocalEuler(thing.turn);
        node->Transform().SetLocalScale(thing.scale);
        node->Add<MeshFilter>()->SetSharedMesh(mesh);
        // One material for each thing, since a shared one would give them all the last colour.
        Material* material = Make<Material>(ShaderManager::Inst->GetShader(shaderId));
        material->SetColor(thing.color);
        node->Add<MeshRenderer>()->SetSharedMaterial(material);
    }

    LightSingleton& lights = *LightSingleton::Inst;
    Light* sun = lights.GetModelDLight();
    sun->kind = Light::Kind::Directional;
    sun->color = {1, 0.95f, 0.86f, 1};
    sun->intensity = 0.8f;
    sun->GetNode().Transform().SetLocalEuler({42, 35, 0});
    sun->GetNode().SetActive(true);

    lights.ActivePointLight(0, true);
    lights.SetPointLightInfo(0, {0.8f, 1.6f, -2.2f}, 6, 0.7f, {1, 0.6f, 0.35f, 1});
    // Lets the point light reach the same layers as the sun.
    lights.GetPointLight(0)->cullingMask = sun->cullingMask;
    return row;
}
