/*
 * Tests the pool of point and directional lights below one root node, the ring of scene lights
 * that materials receive, and the stored form of a LightmapInfo. The pool is registered in the
 * static Inst, through which CloseAllPoints reaches it. The scene lights are static fields with
 * pointers to the caller's data, so their fixture resets them before and after each test, and a
 * light must stay alive while it is registered. What a material receives is read back from its
 * shader values.
 */
#include "data/light/LightSingleton.h"

#include "data/light/LightmapInfo.h"
#include "data/light/SCENE_LIGHT_GLOBAL_DATA.h"
#include "data/stream/RuvoStream.h"
#include "runtime/graphics/Light.h"
#include "runtime/graphics/Material.h"
#include "tests/support/SceneFixture.h"

namespace LightQz {
namespace {

using runtime::Light;
using runtime::Node;
using runtime::Vec3;
using runtime::Vec4;

class LightSingletonTest : public SceneFixture {
protected:
    LightSingletonTest() {
        LightSingleton::Inst = &lights;
        lights.InitSingleton();
    }
    // Inst points to a member of the fixture and must not outlive it.
    ~LightSingletonTest() override { LightSingleton::Inst = nullptr; }

    LightSingleton lights;
};

TEST_F(LightSingletonTest, AllLightsAreMadeOnceAndSwitchedOff) {
    const Node* root = Node::Find("lightroot");
    ASSERT_NE(root, nullptr);
    const Node* points = root->Child("plightroot");
    ASSERT_EQ(points->ChildCount(), 128);
    for (const Node* node : points->Children()) {
        EXPECT_FALSE(node->Active());
        // Lights that are not in use are parked far off at x = -1000, besides being inactive.
        EXPECT_EQ(node->Transform().LocalPosition(), (Vec3{-1000, 0, 0}));
        EXPECT_EQ(node->Get<Light>()->cullingMask, 0u);
        EXPECT_EQ(node->Get<Light>()->kind, Light::Kind::Point);
    }
    // A mask of 0 makes no demand on a particular layer: for the first two lights just the check
    // for a nonzero mask counts.
    const struct {
        const char* name;
        uint32_t mask;
    } worlds[] = {
        {"modellight", 0},
        {"scenelight", 0},
        {"smallworldlight", 1 << 9},
        {"normalworldlight", 1 << 10},
        {"bigworldlight", 1 << 11},
        {"tipsworldlight", 1 << 12},
        {"customworldlight", 1 << 13},
        {"cutsceneworldlight", 1 << 17},
    };
    const Node* directional = root->Child("dlightroot");
    ASSERT_EQ(directional->ChildCount(), 8);
    for (int i = 0; i < 8; ++i) {
        const Node* node = directional->ChildAt(i);
        EXPECT_EQ(node->Name(), worlds[i].name);
        EXPECT_FALSE(node->Active());
        const uint32_t mask = node->Get<Light>()->cullingMask;
        EXPECT_EQ(mask & worlds[i].mask, worlds[i].mask) << node->Name();
        EXPECT_NE(mask, 0u);
    }
    EXPECT_EQ(lights.GetModelDLight()->GetNode().Name(), "modellight");
    EXPECT_EQ(lights.GetSceneDLight()->GetNode().Name(), "scenelight");
    // Index 6 is customworldlight. 8 is one past the last light and has to be ignored.
    lights.SetUseCustomWorldDLight(6, {}, {}, 1, 0);
    lights.SetUseCustomWorldDLight(8, {}, {}, 1, 0);
    EXPECT_TRUE(directional->ChildAt(6)->Active());
}

TEST_F(LightSingletonTest, PointLightsAreSetOnceTheyAreOn) {
    // The getter clamps its index to 0 to 127, whereas SetPointLightInfo below refuses 128 and -1.
    EXPECT_EQ(lights.GetPointLight(-3)->GetNode().Name(), "plight0");
    EXPECT_EQ(lights.GetPointLight(500)->GetNode().Name(), "plight127");
    const Light* light = lights.GetPointLight(5);
    // The light is still off, so the call changes nothing and the range stays at 10.
    EXPECT_FALSE(lights.SetPointLightInfo(5, {1, 2, 3}, 4, 5, runtime::kBlack));
    EXPECT_EQ(light->range, 10);
    EXPECT_TRUE(lights.ActivePointLight(5, true));
    EXPECT_TRUE(lights.SetPointLightInfo(5, {1, 2, 3}, 4, 5, runtime::kBlack));
    EXPECT_EQ(light->GetNode().Transform().LocalPosition(), (Vec3{1, 2, 3}));
    EXPECT_EQ(light->range, 4);
    EXPECT_EQ(light->intensity, 5);
    EXPECT_EQ(light->color, runtime::kBlack);
    EXPECT_FALSE(lights.SetPointLightInfo(128, {}, 1, 1, {}));
    EXPECT_FALSE(lights.SetPointLightInfo(-1, {}, 1, 1, {}));
    LightSingleton::CloseAllPoints();
    EXPECT_FALSE(light->GetNode().Active());
}

TEST_F(LightSingletonTest, TheEndTakesAllNodes) {
    // A node may be gone before the pool ends, and UnInitSingleton has to cope with that.
    runtime::Destroy(&lights.GetPointLight(3)->GetNode());  // already destroyed
    lights.UnInitSingleton();
    EXPECT_EQ(Node::Find("lightroot"), nullptr);
    EXPECT_TRUE(runtime::Loaded<Light>().empty());
    // Called once with an emptied pool and once without any; neither may fail.
    LightSingleton::CloseAllPoints();
    LightSingleton::Inst = nullptr;
    LightSingleton::CloseAllPoints();
}

class SceneLightTest : public SceneFixture {
protected:
    using Lights = SCENE_LIGHT_GLOBAL_DATA;

    SceneLightTest() {
        // Comes before Init, as the static fields may still hold pointers from elsewhere.
        Reset();
        Lights::Init();
    }
    ~SceneLightTest() override { Reset(); }
    static void Reset() {
        Lights::s_curIdx = Lights::s_lastIdx = 0;
        Lights::s_bUse = false;
        // A free place points to the shared Empty object and not to null.
        Lights::s_lights.fill(&SCENE_LIGHT_DATA::Empty);
        Lights::s_vLights.clear();
    }
    static SCENE_LIGHT_DATA At(Vec3 position, float range, float red = 1) {
        // The last vector repeats the position and carries the range in w.
        return {0, position, {red, 0, 0, 1}, {position.x, position.y, position.z, range}};
    }
    /// Returns the red component of the light that a material at this position receives.
    float RedAt(Vec3 position, float radius = 0) {
        // With false the material gets one light in _maskColor, and red is 0 if none reaches it.
        // With true it gets the four of the ring, in _maskColor0 to _maskColor3.
        Lights::SetToMaterial(*material, false, position, radius);
        return material->Vector(runtime::Shader::Id("_maskColor")).x;
    }

    runtime::Ref<runtime::Material> material = runtime::Make<runtime::Material>();
};

TEST_F(SceneLightTest, TheNewestFourStandInTheRing) {
    SCENE_LIGHT_DATA lights[5];
    for (int i = 0; i < 5; ++i) {
        lights[i] = At({}, 1, static_cast<float>(i + 1));
        // The places go 0, 1, 2, 3 and 0 again: the fifth light takes the place of the first,
        // which stays in s_vLights.
        EXPECT_EQ(Lights::SetData(lights[i]), i % 4);
    }
    EXPECT_EQ(Lights::s_lights[0], &lights[4]);
    EXPECT_EQ(Lights::s_vLights.size(), 5u);

    Lights::SetToMaterial(*material, true, {}, 0);
    EXPECT_EQ(material->Vector(runtime::Shader::Id("_maskColor0")).x, 5);
    EXPECT_EQ(material->Vector(runtime::Shader::Id("_maskColor3")).x, 4);
    EXPECT_EQ(material->Vector(runtime::Shader::Id("_centerPos3")).w, 1);

    Lights::RemoveData(lights[4]);
    // The first light, which had this place before, does not come back to it.
    EXPECT_EQ(Lights::s_lights[0], &SCENE_LIGHT_DATA::Empty);
    EXPECT_EQ(RedAt({}), 4);  // the older ones are still searched
    // Removes the lights 0 to 3 and, on each round, lights[4] again, which is gone already and
    // must change nothing. The loop stops after lights[3], the last one registered, because s_bUse
    // is false from then on.
    for (SCENE_LIGHT_DATA& light : lights) {
        EXPECT_TRUE(Lights::s_bUse);
        Lights::RemoveData(light);
        Lights::RemoveData(lights[4]);
        if (&light == &lights[3]) {
            break;
        }
    }
    EXPECT_FALSE(Lights::s_bUse);
    // Removing does not move the ring: after five lights the next place is 1 and the last one used
    // is 0.
    EXPECT_EQ(Lights::s_curIdx, 1);
    EXPECT_EQ(Lights::s_lastIdx, 0);
    Lights::SetToMaterial(*material, true, {}, 0);
    EXPECT_EQ(material->Vector(runtime::Shader::Id("_maskColor3")), Vec4());

    // The places are 0 to 3, so neither 4 nor -1 stores anything.
    Lights::SetDataByIndex(lights[0], 4);
    Lights::SetDataByIndex(lights[0], -1);
    EXPECT_FALSE(Lights::s_bUse);
    // Fills the place directly: the ring is in use, but the light does not enter s_vLights.
    Lights::SetDataByIndex(lights[0], 2);
    EXPECT_TRUE(Lights::s_bUse && Lights::s_vLights.empty());
    EXPECT_EQ(Lights::s_lights[2], &lights[0]);
}

TEST_F(SceneLightTest, ALightReachesAsFarAsItsCircle) {
    // The height of 50 is far beyond the range of 5, yet the materials at height 0 are lit: y does
    // not count for the distance.
    SCENE_LIGHT_DATA light = At({10, 50, 0}, 5);
    Lights::SetData(light);
    // The light is at x = 10. 15 is exactly 5 away and still lit, 15.5 is not, and a radius of 0.5
    // extends the reach to 5.5.
    const struct {
        float x, radius;
        bool lit;
    } cases[] = {{13, 0, true}, {15, 0, true}, {15.5f, 0, false}, {15.5f, 0.5f, true}};
    for (const auto& one : cases) {
        EXPECT_EQ(RedAt({one.x, 0, 0}, one.radius), one.lit ? 1 : 0) << one.x;
    }
    SCENE_LIGHT_DATA newer = At({10, 0, 0}, 1, 2);
    Lights::SetData(newer);
    // Both lights reach x = 10 and the newer one wins; at x = 12 its range of 1 is too short, so
    // the older one is used.
    EXPECT_EQ(RedAt({10, 0, 0}), 2);
    EXPECT_EQ(RedAt({12, 0, 0}), 1);
    // The list holds a pointer, so the change takes effect without another SetData. A range of
    // 0.001 counts as switched off even at the light's own position, 0.002 does not.
    newer._pos.w = 0.001f;
    EXPECT_EQ(RedAt({10, 0, 0}), 1);
    newer._pos.w = 0.002f;
    EXPECT_EQ(RedAt({10, 0, 0}), 2);
}

TEST(LightmapInfoTest, TwentyBytes) {
    LightmapInfo info;
    EXPECT_EQ(info.name(), "lightmapinfo");
    RuvoStream saved(std::vector<uint8_t>(), false);
    info.Save(saved);
    std::vector<uint8_t> bytes(20);
    // A new info has the index -1, stored as four bytes FF, and sixteen zero bytes for the vector.
    std::fill_n(bytes.begin(), 4, 0xFF);
    EXPECT_EQ(std::vector<uint8_t>(saved.GetByteBuffer().begin(), saved.GetByteBuffer().end()), bytes);
    EXPECT_EQ(saved.Length(), static_cast<uint32_t>(LightmapInfo::Length()));

    // An int and four floats, lowest byte first: 7, then 0x3F800000 for 1, 0x40000000 for 2,
    // 0x3F000000 for 0.5 and 0xBF800000 for -1.
    bytes = {7, 0, 0, 0, 0, 0, 0x80, 0x3F, 0, 0, 0, 0x40, 0, 0, 0, 0x3F, 0, 0, 0x80, 0xBF};
    RuvoStream stored(std::move(bytes), true);
    info.Read(stored);
    EXPECT_EQ(info.m_idx, 7);
    EXPECT_EQ(info.m_scaleoffset, (Vec4{1, 2, 0.5f, -1}));
}

}  // namespace
}  // namespace LightQz
