#include "render/effects/animation/CurveRangeAni.h"
#include "render/effects/animation/MeshEffect.h"
#include "tests/support/EffectFixture.h"

namespace LightQz {
namespace {

using namespace runtime;
using Floats = std::vector<float>;

class CurveAniTest : public EffectFixture {
protected:
    /// A mesh effect whose curve rises from 1 to 2 in the 0.1 s after time 5.
    Node& InstantiateRamp(const std::string& fields, const std::string& curveFields) {
        return Instantiate(R"({"components": [
            {"type": "Talo.Effect.MeshEffect", "fields": {"v_CurveRangeAniList": [null, ""]}},
            {"type": "NativeEngine.MeshRenderer", "fields": {"sharedMaterial": {"material": "m"}}},
            {"type": "Talo.EffectMake.CurveRangeAni", "fields": {)" +
                           fields + R"("v_CurveRange": {"v_Enable": true, "v_ValueLen": 0, )" + curveFields + R"(,
                "v_Curve": {"keys": [[5, 1, 10, 10], [5.1, 2, 10, 10]]}}}}],
            "materials": {"m": {"shader": "ColorMaskAdd", "floats": {"_Range": 9}, "vectors": {"_V": [5, 6, 7, 8]}}}})");
    }
    /// The value of "_Range" after each of the next fixed steps, in hundredths.
    static std::vector<long> RangeSteps(Node& node, int count) {
        std::vector<long> values;
        for (int i = 0; i < count; ++i) {
            Frames();
            values.push_back(std::lround(node.Get<Renderer>()->SharedMaterial()->Float(Shader::Id("_Range")) * 100));
        }
        return values;
    }
};

TEST_F(CurveAniTest, ResizingAndReversingChangeOnlyTheValues) {
    struct Case {
        Floats values;
        float length;
        Floats resized, reversed;
    };
    for (const Case& test : {Case{{1, 3, 5}, 2, {1, 2, 3}, {5, 3, 1}}, Case{{4, 4, 4}, 2, {6, 6, 6}, {4, 4, 4}},
                             Case{{0, 3, 1}, 0, {0, 3, 1}, {3, 0, 2}}, Case{{}, 2, {}, {}}}) {
        const auto keysOf = [](const Floats& values) {
            std::vector<CurveKey> keys;
            for (const float value : values) {
                keys.push_back({static_cast<float>(keys.size()), value, 7, 8});
            }
            return keys;
        };
        CurveAni curve;
        curve.v_ValueLen = test.length;
        curve.F_SetKeyFrame(keysOf(test.values));
        curve.F_ReSize();
        EXPECT_EQ(curve.v_Curve.Keys(), keysOf(test.resized));
        curve.F_SetKeyFrame(keysOf(test.values));
        curve.F_Reversion();
        EXPECT_EQ(curve.v_Curve.Keys(), keysOf(test.reversed));
    }
}

TEST_F(CurveAniTest, WaitsForStartPlaysOnceAndResets) {
    Node& node = InstantiateRamp("", R"("v_Loop": false, "v_Speed": 1.5)");
    const Ref<Material> shared = node.Get<Renderer>()->SharedMaterial();
    EXPECT_EQ(RangeSteps(node, 2), (std::vector<long>{900, 900}));
    auto* effect = node.Get<MeshEffect>();
    effect->F_Start();
    EXPECT_EQ(RangeSteps(node, 6), (std::vector<long>{130, 160, 190, 200, 0, 0}));
    effect->F_Start();
    EXPECT_EQ(RangeSteps(node, 1), std::vector<long>{130});
    effect->F_Stop(true);
    EXPECT_EQ(RangeSteps(node, 2), (std::vector<long>{130, 130}));
    effect->F_Stop(false);
    EXPECT_EQ(RangeSteps(node, 1), std::vector<long>{160});
    EXPECT_EQ(shared->Float(Shader::Id("_Range")), 9);
}

TEST_F(CurveAniTest, LoopHoldsTheLastValueForOneStepAtTheSpeedOfTheEffect) {
    Node& node = InstantiateRamp("", R"("v_Loop": false)");
    Frames();
    node.Get<CurveRangeAni>()->F_SetSpeedZoom(2);
    node.Get<MeshEffect>()->F_Loop(true);
    node.Get<MeshEffect>()->F_Start();
    EXPECT_EQ(RangeSteps(node, 6), (std::vector<long>{140, 180, 200, 200, 140, 180}));
}

TEST_F(CurveAniTest, OtherComponentsOfAVectorSurvivePlayingAndResetting) {
    Node& node = InstantiateRamp(R"("v_RangeName": "_V", "v_RangeIndex": 3,)", R"("v_Loop": false, "v_Speed": 10)");
    Frames();
    node.Get<MeshEffect>()->F_Start();
    Frames();
    const Material& material = *node.Get<Renderer>()->SharedMaterial();
    EXPECT_EQ(material.Vector(Shader::Id("_V")), (Vec4{5, 6, 2, 8}));
    Frames();
    EXPECT_EQ(material.Vector(Shader::Id("_V")), (Vec4{5, 6, 0, 8}));
}

TEST_F(CurveAniTest, DefaultFlashPicksThePropertyOfTheShader) {
    Node* node = Node::Create();
    auto* flash = node->Add<CurveRangeAni>();
    flash->F_AddDefault();
    EXPECT_TRUE(flash->v_CurveRange.v_Curve.Keys().empty());
    flash->F_Enable(true);
    flash->F_AddDefault();
    flash->F_SetKeyFrame(nullptr);
    EXPECT_EQ(flash->v_CurveRange.v_Curve.Keys().size(), 3u);
    EXPECT_EQ(flash->RangeName(), "_Range");

    node->Add<MeshRenderer>()->SetSharedMaterial(Make<Material>(Shader::Find("Mobile/Diffuse")));
    flash->F_AddDefault();
    EXPECT_EQ(std::pair(flash->RangeName(), flash->v_RangeIndex), std::pair(std::string("_RimValue"), 0));
    node->Add<SkinnedRenderer>()->SetSharedMaterial(
        Make<Material>(Shader::Find("Custom/ModelBase/NormalViewFlashAlphaTest_Specular")));
    flash->F_AddDefault();
    EXPECT_EQ(std::pair(flash->RangeName(), flash->v_RangeIndex), std::pair(std::string("_Parameter"), 3));
}

}  // namespace
}  // namespace LightQz
