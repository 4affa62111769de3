/*
 * Checks the static helpers that sort a model's part nodes into numbered slots, move a suit's
 * parts onto a model and measure an effect, as well as the conversions between bone names, numbers
 * and types. FindAllSuitPart fills an array indexed by slot number, and ChangeSuit takes two such
 * arrays, the suit's and the model's, with one slot to exchange.
 */
#include "objects/engine/SceneNodeHelper.h"

#include "components/effects/PlayerEffectControl.h"
#include "components/option/SceneNodeOption.h"
#include "runtime/graphics/Material.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/particles/ParticleSystem.h"
#include "tests/support/ObjectFixture.h"

namespace LightQz {
namespace {

using runtime::Node;

class SceneNodeHelperTest : public ObjectFixture {};

TEST_F(SceneNodeHelperTest, TheFirstChildWithAPartsNameFillsItsSlot) {
    Node* model = Node::Create("model");
    Node* both = Node::Create("mod_chest_and_mod_leg", model);
    // This name also contains mod_leg, but slot 20 is already filled, so the node is only reported
    // as a duplicate.
    Node::Create("mod_leg2", model);
    // A grandchild of the model is not searched, so slot 21 stays empty.
    Node::Create("mod_shoes", both);
    SlotNodes parts;
    EXPECT_TRUE(SceneNodeHelper::FindAllSuitPart(*model, parts));
    EXPECT_EQ(parts[17], both);
    EXPECT_EQ(parts[20], both);
    EXPECT_FALSE(parts[21]);
    ASSERT_EQ(log.Lines().size(), 1u);
    EXPECT_TRUE(log.Contains("model套装含有相同的部位mod_leg: mod_chest_and_mod_leg，mod_leg2"));
}

TEST_F(SceneNodeHelperTest, ASuitPartBindsToTheModelsBonesAndKeepsItsColour) {
    Start();
    DynamicObject& model = ReadyObject(kFigure);
    SlotNodes modelParts, suitParts;
    SceneNodeHelper::FindAllSuitPart(*model.GetObject(), modelParts);
    SceneNodeHelper::FindAllSuitPart(*ReadyObject(kSuit).GetObject(), suitParts);
    const int gloss = runtime::Shader::Id("_Gloss");
    for (const int slot : {17, 20}) {
        auto& suit = *suitParts[slot]->Get<runtime::SkinnedRenderer>();
        // This value is set on the suit's material alone, so finding it on the worn material shows
        // where that came from.
        suit.OwnMaterial()->Values().SetFloat(gloss, 7);
        // ChangeSuit has to remove this control from the model's part at once, since no frame runs
        // before the check.
        modelParts[slot]->Add<PlayerEffectControl>();
        ASSERT_TRUE(SceneNodeHelper::ChangeSuit(suitParts, modelParts, slot, *model.GetObject(),
                                                model.m_voz->m_lisBoneName, model.m_voz->m_lisBone, true));

        const auto& worn = *modelParts[slot]->Get<runtime::SkinnedRenderer>();
        EXPECT_EQ(worn.SharedMesh(), suit.SharedMesh());
        EXPECT_EQ(worn.SharedMaterial()->Float(gloss), 7);
        EXPECT_EQ(worn.SharedMaterial()->Color(), (runtime::Color{1, 0, 0, 1}));
        ASSERT_EQ(worn.bones.size(), 2u);
        EXPECT_EQ(worn.bones[1], &model.GetBone(eBoneName::eHead)->Transform());
        EXPECT_EQ(modelParts[slot]->Get<PlayerEffectControl>(), nullptr);
    }
    // The streamed text is evaluated only on failure, so front() is not called on an empty list.
    EXPECT_TRUE(log.Lines().empty()) << log.Lines().front().text;
}

TEST_F(SceneNodeHelperTest, AnEffectLastsUntilItsLastParticleDies) {
    Node* effect = Node::Create("effect");
    runtime::MainModule& main = runtime::ParticleSystem::AddTo(*Node::Create("child", effect)).EditSettings().main;
    main.duration = 2;
    main.startDelay = 0.5f;
    main.startLifetime = 1;
    main.simulationSpeed = 2;
    // (2 duration + 0.5 delay + 1 lifetime) / 2 speed = 1.75.
    EXPECT_FLOAT_EQ(SceneNodeHelper::GetEffectTimeLen(*effect), 1.75f);
}

TEST(BoneNameTest, ConvertersMapUnknownValuesToTheirDefaults) {
    EXPECT_EQ(BoneName::StringToType("v_head_buff"), eBoneName::eEffect3);
    for (const char* name : {"mod_chest", "Body", ""}) {
        EXPECT_EQ(BoneName::StringToType(name), eBoneName::eMax_Bone);
    }
    EXPECT_EQ(BoneName::GetBoneName(eBoneName::ePart_hand), "mod_glove");
    EXPECT_EQ(BoneName::GetBoneName(static_cast<eBoneName>(-1)), "none");
    EXPECT_EQ(BoneName::IntToType(16), eBoneName::eBody);
    EXPECT_EQ(BoneName::IntToType(23), eBoneName::eBoneCount);
    // Numbers 16 to 23 are valid here, and 24 falls back to eBody.
    EXPECT_EQ(BoneName::IntToType(24), eBoneName::eBody);
}

}  // namespace
}  // namespace LightQz
