#include "tools/content/StaticMeshMerger.h"

#include <gmock/gmock.h>

#include <cstdlib>

#include "render/effects/lights/SceneCombinedObjectColorSet.h"
#include "runtime/animation/Animator.h"
#include "runtime/core/Log.h"
#include "runtime/core/TypeInfo.h"
#include "tests/support/GlFixture.h"
#include "tools/content/MergedObjectData.h"

using namespace LightQz;
using namespace runtime;
using testing::ElementsAre;

namespace {

using Shaders = StaticMeshShaderConfig;

class StaticMeshMergerTest : public GlFixture {
protected:
    static Node* Part(Node* parent, std::string_view shader, Texture* texture, int32_t lightMap = -1,
                      std::string_view name = "part") {
        Node* node = Node::Create(name, parent);
        node->Add<MeshFilter>()->SetSharedMesh(Mesh::Primitive(Mesh::Kind::Quad));
        auto* renderer = node->Add<MeshRenderer>();
        renderer->SetSharedMaterial(Colored(shader, kWhite));
        renderer->SharedMaterial()->SetMainTexture(texture);
        renderer->lightMapIndex = lightMap;
        return node;
    }
    static Material& MaterialOf(Node* node) { return *node->Get<MeshRenderer>()->SharedMaterial(); }
    static const Mesh& MeshOf(Node* node) { return *node->Get<MeshFilter>()->SharedMesh(); }

    /// Creates a camera that shows x and y from -2 to 2 on black.
    static Camera* Look() {
        auto* camera = Node::Create()->Add<Camera>();
        camera->orthographic = true;
        camera->orthographicSize = 2;
        camera->clearFlags = ClearFlags::Color;
        camera->background = kBlack;
        camera->Transform().SetPosition({0, 0, -5});
        return camera;
    }
    void Merge(const StaticMeshMerger::Nodes& roots) { merger.MergeStaticObject(roots, merged, wholeRoots, &leftOut); }
    std::vector<int32_t> GroupSizes() const {
        std::vector<int32_t> sizes;
        for (Node* node : merged) {
            sizes.push_back(MeshOf(node).VertexCount() / 4);
        }
        return sizes;
    }

    Log::Capture log;
    StaticMeshMerger merger;
    StaticMeshMerger::Nodes merged, wholeRoots, leftOut;
};

TEST_F(StaticMeshMergerTest, TheMergedImageEqualsTheUnmergedOne) {
    Camera* camera = Look();
    Texture2D* lightMap = Plain({0.5f, 0.5f, 0.5f, 1}, 2);
    lightMap->SetPixel(1, 1, {0.1f, 0.2f, 0.4f, 1});
    RenderSettings::Current().lightMaps = {lightMap};
    Texture2D* texture = Plain(kWhite, 2);
    texture->SetPixel(0, 1, {0.3f, 0.3f, 0.3f, 1});

    Node* root = Node::Create();
    root->Transform().SetLocalPosition({0.1f, 0, 0});
    const Color colors[] = {{1, 0, 0, 1}, {0, 1, 0, 1}, {0, 0.5f, 1, 1}};
    for (int i = 0; i < 3; ++i) {
        Node* tinted = Part(root, Shaders::strOpaqueTexture, texture);
        MaterialOf(tinted).SetColor(colors[i]);
        tinted->Transform().SetLocalPosition({1.2f * float(i - 1), 1, 0});
        tinted->Transform().SetLocalEuler({0, 0, 25.0f * float(i)});
        tinted->Transform().SetLocalScale({i == 2 ? -1.0f : 1.0f, 1.3f, 1});  // The last one is mirrored.

        Node* baked = Part(root, Shaders::strDiffuseShader, texture, 0);
        Mesh* mesh = baked->Get<MeshFilter>()->OwnMesh();
        mesh->SetUvs(1, mesh->Uvs(0), 2);
        baked->Get<MeshRenderer>()->lightMapScaleOffset = {0.5f, 0.5f, 0.25f * float(i), 0.5f};
        baked->Transform().SetLocalPosition({1.2f * float(i - 1), -1, 0});
    }
    const auto render = [&] {
        camera->Render();
        return GraphicsDevice::Current().Read(nullptr, 0, 0, kSize, kSize).pixels;
    };
    const auto before = render();

    Merge({root});
    root->SetActive(false);
    EXPECT_THAT(GroupSizes(), ElementsAre(3, 3));
    const auto after = render();
    int lit = 0, different = 0;
    for (std::size_t i = 0; i < before.size(); ++i) {
        lit += i % 4 != 3 && before[i] > 20;
        different += std::abs(before[i] - after[i]) > 2;
    }
    EXPECT_GT(lit, 500);
    EXPECT_EQ(different, 0);
}

TEST_F(StaticMeshMergerTest, MergedPlantsKeepTheirOwnLight) {
    struct Plant {
        bool transparent;
        Vec4 light, shadow;
        float shadowIntensity, ambientIntensity;
        Color seen;
    };
    const Plant plants[] = {{false, {1, 0, 0, 1}, {0, 0, 1, 1}, 0, 0, {1, 0, 0, 1}},
                            {false, {1, 0, 0, 1}, {0, 0, 1, 1}, 1, 0, {0, 0, 1, 1}},
                            {true, {0, 1, 0, 1}, {1, 1, 0, 1}, 0.5f, 0, {0.5f, 1, 0, 1}},
                            {true, {0, 1, 0, 1}, {0, 0, 0, 1}, 0, 1, {0.2f, 1, 0.2f, 1}}};
    RenderSettings::Current().ambientLight = {0.2f, 0.2f, 0.2f, 1};
    Texture* texture = Plain(kWhite);
    Node* root = Node::Create();
    for (int i = 0; i < 4; ++i) {
        Node* node = Part(root, "lightqz/scenelight/surface_cutout_spark_dark", texture);
        node->Transform().SetLocalPosition({float(i) - 1.5f, 0, 0});
        PropertyBlock& values = MaterialOf(node).Values();
        values.SetFloat(Shader::Id("_transparent"), plants[i].transparent ? 1 : 0);
        values.SetVector(Shader::Id("_lightingColor"), plants[i].light);
        values.SetVector(Shader::Id("_shadowColor"), plants[i].shadow);
        values.SetVector(Shader::Id("_rotX"), {0, 0, 1, 0});  // The light is behind the plants.
        values.SetFloat(Shader::Id("_shadowColorIntensity"), plants[i].shadowIntensity);
        values.SetFloat(Shader::Id("_ambientColorIntensity"), plants[i].ambientIntensity);
    }
    Merge({root});
    root->SetActive(false);
    EXPECT_THAT(GroupSizes(), ElementsAre(2, 2));
    Look()->Render();
    for (int i = 0; i < 4; ++i) {
        SCOPED_TRACE(i);
        ExpectNear(Seen(kSize * (2 * i + 1) / 8), plants[i].seen);
    }
}

TEST_F(StaticMeshMergerTest, GroupsHoldTenNodesOfOneLightMapAndTexture) {
    Texture *a = Plain(kWhite), *b = Plain(kBlack);
    Node* root = Node::Create();
    for (int i = 0; i < 11; ++i) {
        Part(root, Shaders::strOpaqueTexture, a, 2);
    }
    for (int i = 0; i < 4; ++i) {
        MaterialOf(Part(root, Shaders::strOpaqueTexture, i % 2 == 0 ? a : b, 3)).SetColor({float(i), 0, 0, 1});
    }
    Part(root, Shaders::strOpaqueTexture, a);
    for (int i = 0; i < 15; ++i) {
        Part(root, Shaders::strParticleAddUV, a, i % 2, i < 12 ? "flame" : "smoke");
    }
    Merge({root});

    EXPECT_THAT(GroupSizes(), ElementsAre(2, 10, 1, 1, 2, 10, 2, 3));
    EXPECT_EQ(merged[0]->Get<MeshRenderer>()->lightMapIndex, 3);
    EXPECT_EQ(MaterialOf(merged[4]).MainTexture(), b);
    EXPECT_THAT(merged[4]->Get<SceneCombinedObjectColorSet>()->m_arrColor,
                ElementsAre(Vec4{3, 0, 0, 1}, Vec4{1, 0, 0, 1}));
    EXPECT_EQ(MeshOf(merged[1]).Uvs(2)[8], (Vec4{2, 2, 0, 0}));
    EXPECT_THAT(leftOut, ElementsAre(root));
    EXPECT_TRUE(wholeRoots.empty());
}

TEST_F(StaticMeshMergerTest, WhatCannotBeMergedIsGivenBack) {
    Texture* texture = Plain(kWhite);
    const auto pair = [&] {
        Node* root = Part(nullptr, Shaders::strSurDiffuse, texture);
        Part(root, Shaders::strSurDiffuse, texture);
        return root;
    };
    Node *animated = pair(), *foreign = pair(), *good = pair(), *lone = Part(nullptr, Shaders::strSurCutoff, texture);
    animated->ChildAt(0)->Add<Animator>();
    Node* sprite = Part(foreign, "Sprite", texture);
    Node* empty = Part(good, Shaders::strSurDiffuse, texture, -1, "empty");
    empty->Get<MeshFilter>()->SetSharedMesh(nullptr);
    Merge({lone, foreign, animated, good});

    EXPECT_THAT(GroupSizes(), ElementsAre(2));
    EXPECT_THAT(wholeRoots, ElementsAre(animated, foreign, lone));
    EXPECT_THAT(leftOut, ElementsAre(foreign, foreign->ChildAt(0), sprite, empty));
    EXPECT_TRUE(log.Contains("the mesh is null , sceneNode.name = empty"));
}

TEST_F(StaticMeshMergerTest, AnEffectRecordKeepsThePlacementAndFacesABillboardForwards) {
    Node* node = Part(nullptr, Shaders::strParticleAddUV, Plain(kWhite));
    node->Transform().SetLocalPosition({5, 0, 0});
    node->Transform().SetLocalEuler({0, 90, 0});
    MaterialOf(node).Values().SetTextureOffset(Shader::Id("_MainTex"), {0.5f, 0});

    const MergedEffectObjectData record(*node, 3, 8, true, true);
    EXPECT_EQ(record._vLocalRot, (Vec3{0, 90, 0}));
    EXPECT_EQ(record.vertices[0], (MeshOf(node).Positions()[0] + Vec3{5, 0, 0}));
    EXPECT_EQ(record.triangles[0], MeshOf(node).Triangles()[0] + 8);
    EXPECT_EQ(record.uv3[0], (Vec2{3, 3}));
    EXPECT_EQ(record._vUVTrans, (Vec4{1, 1, 0.5f, 0}));
    EXPECT_TRUE(record._texture);
}

}  // namespace
