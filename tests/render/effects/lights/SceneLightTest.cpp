/*
 * Checks how scene lights reach materials. A SceneLightChecker swaps the materials of the
 * renderers below it for copies that can be lit, SceneLightInfo components supply position, range,
 * intensity and colour, and the values arrive as shader properties that the tests read back. A
 * last test counts what SceneCombinedObjectColorSet writes. Nothing is drawn, so the material
 * values stand for the picture.
 */
#include "render/effects/lights/SceneCombinedObjectColorSet.h"
#include "render/effects/lights/SceneLightChecker.h"
#include "render/effects/lights/SceneLightInfo.h"
#include "runtime/graphics/Renderer.h"
#include "tests/support/Allocations.h"
#include "tests/support/SceneFixture.h"

namespace {

using namespace LightQz;
using namespace runtime;

class SceneLightTest : public SceneFixture {
protected:
    // The cube gets a material of its own, so values written for one renderer cannot show up on
    // another.
    static Renderer& Cube(std::string_view shader, Vec3 position = {}, Node* parent = nullptr) {
        Node* node = Node::Create("cube", parent);
        node->Transform().SetPosition(position);
        node->Add<MeshFilter>()->SetSharedMesh(Mesh::Primitive(Mesh::Kind::Cube));
        Renderer* renderer = node->Add<MeshRenderer>();
        renderer->SetSharedMaterial(Make<Material>(Shader::Find(shader)));
        return *renderer;
    }
    // The default argument is evaluated anew for each call, so lamps without a given node get
    // separate ones.
    static SceneLightInfo& Lamp(Vec3 position, float range, Node* node = Node::Create("lamp")) {
        node->Transform().SetPosition(position);
        auto* lamp = node->Add<SceneLightInfo>();
        lamp->LightRange = range;
        return *lamp;
    }
    static Vec4 Read(const Renderer& renderer, std::string_view property) {
        return renderer.SharedMaterial()->Vector(Shader::Id(property));
    }
};

TEST_F(SceneLightTest, TheCheckerLendsCopiesWithLightShadersAndPutsTheOriginalsBack) {
    Node* house = Node::Create("house");
    Renderer& wall = Cube("Mobile/Diffuse", {10, 0, 0}, house);
    Renderer& roof = Cube("Hidden/merge/scene_light/sl_lightmap_cutout", {15, 5, 7}, house);
    Renderer& sign = Cube("Sprite", {12, 0, 0}, house);
    wall.SharedMaterial()->SetColor({1, 0, 0, 1});
    const std::vector<Ref<Material>> originals{wall.SharedMaterial(), roof.OwnMaterial(), sign.SharedMaterial()};
    auto* checker = house->Add<SceneLightChecker>();
    Frames();
    EXPECT_EQ(wall.SharedMaterial()->Shader()->Name(), "Hidden/scene_light/sl_diffuse");
    EXPECT_EQ(wall.SharedMaterial()->Color(), (Color{1, 0, 0, 1}));
    // The roof has a light shader already, yet it is lent a copy too, so that its own material
    // stays unwritten.
    EXPECT_NE(roof.SharedMaterial(), originals[1].Get());
    EXPECT_EQ(sign.SharedMaterial(), originals[2].Get());
    // The wall and the roof together reach from 9.5 to 15.5 in x and from -0.5 to 7.5 in z. The
    // half sizes 3 and 4 give a half diagonal of 5, and the height plays no part.
    EXPECT_FLOAT_EQ(checker->Radius(), 5);

    const Ref<Material> lit = wall.SharedMaterial();
    Destroy(checker);
    // No frame runs in between, so destroying the checker has to destroy the lent copy and restore
    // the originals at once.
    EXPECT_FALSE(lit);
    EXPECT_EQ(wall.SharedMaterial()->Shader()->Name(), "Mobile/Diffuse");
    ASSERT_TRUE(originals[1]);
    EXPECT_EQ(roof.SharedMaterial(), originals[1].Get());
}

TEST_F(SceneLightTest, AGroundGetsAllLightsAndAnObjectTheOneThatReachesIt) {
    Renderer& ground = Cube("lightqz/terrain/ground_surface");
    Renderer& rock = Cube("lightqz/surface/diffuse", {20, 0, 0});
    ground.GetNode().Add<SceneLightChecker>();
    rock.GetNode().Add<SceneLightChecker>();
    // This lamp hangs 9 above the rock but just 1 beside it, so a range of 2 reaches it because
    // the height is not counted.
    SceneLightInfo& near = Lamp({21, 9, 0}, 2);
    SceneLightInfo& far = Lamp({}, 3);
    near.LightIntensity = 4;
    // It sits right on the rock, but its range is too small to count as a light, both here and
    // after the other two are gone.
    Lamp({20, 0, 0}, 0.009f);
    Frames(2);
    EXPECT_EQ(Read(rock, "_centerPos"), (Vec4{21, 9, 0, 2}));
    EXPECT_EQ(Read(rock, "_maskColor").w, 4);
    float ranges = 0;
    for (const std::string_view name : SCENE_LIGHT_GLOBAL_DATA::s_posNames) {
        ranges += Read(ground, name).w;
    }
    // The order of the lights in the slots is left open, so the ranges are added up: 2 + 3, with 0
    // from unused slots.
    EXPECT_EQ(ranges, 5);
    const Allocations allocations;
    Frames();
    EXPECT_EQ(allocations.Count(), 0);

    // Without lights, the materials are cleared once and then left alone.
    near.SetEnabled(false);
    Destroy(&far.GetNode());
    Frames();
    EXPECT_EQ(Read(rock, "_centerPos"), Vec4{});
    // Emptying the values by hand makes a repeated write visible: they would be filled again by
    // the next frame.
    rock.SharedMaterial()->Values().Clear();
    Frames();
    EXPECT_TRUE(rock.SharedMaterial()->Values().Empty());
    near.SetEnabled(true);
    Frames();
    EXPECT_EQ(Read(rock, "_centerPos").w, 2);
}

TEST_F(SceneLightTest, ALightTakesTheColourOfItsMaterialIfThatHasOne) {
    Renderer& bulb = Cube("Sprite");
    bulb.SharedMaterial()->SetColor({0, 1, 0, 1});
    const SceneLightInfo& green = Lamp({}, 1, &bulb.GetNode());
    SceneLightInfo& red = Lamp({}, 1, &Cube("lightqz/particle/particle_add_color").GetNode());
    red.LightColor = {1, 0, 0, 1};
    Frames();
    EXPECT_EQ(green.LightColor.g, 1);
    EXPECT_EQ(red.LightColor.r, 1);
}

TEST_F(SceneLightTest, WithoutTheEngineALightGivesMarkedNodesOneChecker) {
    const Node* marked = Node::Create("rock_sm_1");
    const Node* plain = Node::Create("rock");
    Lamp({}, 1);
    Lamp({}, 1);
    Frames();
    // Two lamps ran, and the second must not add another checker to a node that has one.
    EXPECT_EQ(marked->GetAll<SceneLightChecker>().size(), 1u);
    EXPECT_EQ(plain->Get<SceneLightChecker>(), nullptr);
}

TEST_F(SceneLightTest, TheColourSetWritesOnlyWhatItsShaderSlotUses) {
    // The material is new for each row, so its entries are exactly what the component wrote. Slot
    // 2 writes one value although shadow colours are there, while slot 5 writes nothing when they
    // are missing.
    for (const auto& [slot, hasShadows, written] :
         {std::tuple{-1, true, 0u}, {2, true, 1u}, {3, false, 1u}, {4, true, 2u}, {5, false, 0u}, {6, true, 5u}}) {
        Renderer& merged = Cube("Hidden/merge/static/diffuse");
        auto* set = merged.GetNode().Add<SceneCombinedObjectColorSet>();
        set->m_nShaderType = slot;
        set->m_arrColor.resize(2);
        set->m_arrShadowColor.resize(hasShadows ? 2 : 0);
        Frames();
        EXPECT_EQ(merged.SharedMaterial()->Values().Entries().size(), written) << slot;
    }
}

}  // namespace
