/*
 * Checks what renderers hand over for drawing and when they copy shared assets. Reading
 * OwnMaterial or OwnMesh puts a private copy in the place of the shared asset, while the shared
 * getters return whatever is installed. Skinned renderers bend a mesh by their bones, and sprite
 * renderers build a quad from a sprite's rectangle, pivot and scale.
 */
#include "runtime/graphics/Renderer.h"

#include "tests/support/SceneFixture.h"

using namespace runtime;

namespace {

class RendererTest : public SceneFixture {};

}  // namespace

TEST_F(RendererTest, TheFirstReadOfTheOwnMaterialInstallsACopy) {
    Material* shared = Make<Material>(Shader::Find("runtime/diffuse"));
    auto* renderer = Node::Create()->Add<MeshRenderer>();
    EXPECT_EQ(renderer->OwnMaterial(), nullptr);
    renderer->SetSharedMaterial(shared);
    EXPECT_EQ(renderer->SharedMaterial(), shared);
    Material* own = renderer->OwnMaterial();
    EXPECT_NE(own, shared);
    EXPECT_EQ(renderer->OwnMaterial(), own);
    EXPECT_EQ(renderer->SharedMaterial(), own);

    renderer->SetSharedMaterial(shared);
    Material* second = renderer->OwnMaterial();
    EXPECT_NE(second, own);
    renderer->SetSharedMaterial(own);  // put back
    // The renderer recognises a copy it made earlier and makes no further one.
    EXPECT_EQ(renderer->OwnMaterial(), own);

    // To anybody else it is a shared one.
    auto* other = Node::Create()->Add<MeshRenderer>();
    other->SetSharedMaterial(own);
    EXPECT_NE(other->OwnMaterial(), own);
    auto* clone = Clone(&renderer->GetNode())->Get<MeshRenderer>();
    EXPECT_EQ(clone->SharedMaterial(), own);
    // A clone starts with the same material but does not inherit its ownership, so its first read
    // copies again. Otherwise a change to the clone would show on the original.
    EXPECT_NE(clone->OwnMaterial(), own);
}

TEST_F(RendererTest, AFiltersOwnMeshIsACopy) {
    auto* filter = Node::Create()->Add<MeshFilter>();
    filter->SetSharedMesh(Mesh::Primitive(Mesh::Kind::Cube));
    Mesh* own = filter->OwnMesh();
    EXPECT_NE(own, Mesh::Primitive(Mesh::Kind::Cube));
    EXPECT_EQ(filter->OwnMesh(), own);
    EXPECT_EQ(filter->SharedMesh(), own);
    // The built-in cube is one object for all users, so edits must go to a copy with equal
    // contents.
    EXPECT_EQ(own->Triangles(), Mesh::Primitive(Mesh::Kind::Cube)->Triangles());
}

TEST_F(RendererTest, SkinnedMeshesFollowTheirBones) {
    Node* node = Node::Create("body");
    node->Transform().SetPosition({10, 0, 0});
    node->Transform().SetLocalScale({2, 2, 2});
    Node* still = Node::Create("still", node);
    Node* turned = Node::Create("turned", node);

    Mesh* mesh = Make<Mesh>();
    mesh->SetPositions({{0, 1, 0}, {0, 1, 0}, {0, 1, 0}, {0, 1, 0}});
    mesh->SetNormals({{0, 1, 0}, {0, 1, 0}, {0, 1, 0}, {0, 1, 0}});
    mesh->SetBindPoses({kIdentity, kIdentity});
    // Each vertex lists bone indices, then weights: one per bone, one split evenly, and one naming
    // bones outside the list.
    mesh->SetBoneWeights({{{0}, {1}}, {{1}, {1}}, {{0, 1}, {0.5f, 0.5f}}, {{-3, 90}, {0.5f, 0.5f}}});
    auto* renderer = node->Add<SkinnedRenderer>();
    renderer->SetSharedMesh(mesh);
    renderer->bones = {&still->Transform(), &turned->Transform()};
    turned->Transform().SetLocalEuler({0, 0, -90});

    const auto near = [](Vec3 a, Vec3 b) { return Length(a - b) < 0.0001f; };
    Mesh* baked = Make<Mesh>();
    renderer->Bake(*baked);
    ASSERT_EQ(baked->Positions().size(), 4u);
    // Baked positions leave out the node's place but keep its scale: y = 1 becomes 2, without the
    // 10 in x.
    EXPECT_TRUE(near(baked->Positions()[0], {0, 2, 0}));
    // Turning by -90 degrees about z takes (0,1,0) to (1,0,0), and the scale doubles it. The even
    // split below lands halfway between this and the unturned vertex, at (1,1,0).
    EXPECT_TRUE(near(baked->Positions()[1], {2, 0, 0}));
    EXPECT_TRUE(near(baked->Positions()[2], {1, 1, 0}));
    EXPECT_TRUE(near(baked->Positions()[3], {0, 2, 0}));  // held by no bone that exists
    // Normals turn with the bone but keep length 1 despite the scale.
    EXPECT_TRUE(near(baked->Normals()[1], {1, 0, 0}));

    EXPECT_EQ(renderer->MeshToDraw(), mesh);
    // World bounds enclose the bent vertices, including the node's place: x from 10 + 0 to 10 + 2.
    EXPECT_TRUE(near(renderer->WorldBounds().Min(), {10, 0, 0}));
    EXPECT_TRUE(near(renderer->WorldBounds().Max(), {12, 2, 0}));
    Destroy(turned);
    renderer->Bake(*baked);
    // A vertex whose bone was destroyed falls back to the node, like one with indices outside the
    // list.
    EXPECT_TRUE(near(baked->Positions()[1], {0, 2, 0}));
}

TEST_F(RendererTest, SpritesBecomeQuads) {
    Texture2D* texture = Make<Texture2D>(100, 50);
    auto* renderer = Node::Create()->Add<SpriteRenderer>();
    EXPECT_EQ(renderer->MeshToDraw(), nullptr);
    // The rectangle covers 50 by 25 pixels, which at 25 pixels per unit is 2 by 1 units. The pivot
    // {0, 1} is the upper left corner, so the quad reaches from (0,-1) to (2,0). In the 100 by 50
    // texture that is u from 0.5 to 1 and v from 0 to 0.5.
    renderer->SetSprite(Make<Sprite>(texture, Rect{50, 0, 50, 25}, Vec2{0, 1}, 25.0f));
    const Mesh* mesh = renderer->MeshToDraw();
    EXPECT_EQ(mesh->Positions()[0], (Vec3{0, -1, 0}));
    EXPECT_EQ(mesh->Positions()[2], (Vec3{2, 0, 0}));
    EXPECT_EQ(mesh->Uvs()[0], (Vec4{0.5f, 0, 0, 0}));
    EXPECT_EQ(mesh->Uvs()[2], (Vec4{1, 0.5f, 0, 0}));

    renderer->Sprite()->pixelsPerUnit = 50;
    // The field is changed on the sprite behind the renderer's back, so MeshToDraw must notice it
    // by itself.
    EXPECT_EQ(renderer->MeshToDraw()->Positions()[2], (Vec3{1, 0, 0}));
    renderer->Sprite()->pixelsPerUnit = 25;

    renderer->flipX = true;
    mesh = renderer->MeshToDraw();
    // Flipping mirrors about the pivot: x from 0 to 2 becomes -2 to 0. Vertex 0 remains the lower
    // left corner and takes the texture's right edge instead.
    EXPECT_EQ(mesh->Positions()[0], (Vec3{-2, -1, 0}));
    EXPECT_EQ(mesh->Uvs()[0], (Vec4{1, 0, 0, 0}));
}
