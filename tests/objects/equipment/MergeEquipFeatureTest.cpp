/*
 * Checks that the five parts of a figure are merged into one skinned mesh that looks and moves
 * like the separate parts. Some tests give handmade squares straight to the
 * EquipmentCombineManager, and others dress whole displays and look at the node that their
 * MergeEquipFeature holds. A merge runs over several frames and ends in a callback, so tests run
 * frames until the count of results or the combined node changes. The drawn tests then read
 * pixels, while the worker tests do without a screen and count bones and renderers.
 */
#include "components/effects/PlayerEffectControl.h"
#include "components/option/SceneNodeOption.h"
#include "data/shader/ShaderIds.h"
#include "objects/equipment/EquipmentCombineManager.h"
#include "objects/equipment/MergeEquipFeature.h"
#include "tests/support/DrawnObjectFixture.h"

namespace LightQz {
namespace {

using runtime::Color;
using runtime::Node;
using runtime::SkinnedRenderer;

class MergeEquipFeatureTest : public DrawnObjectFixture {
protected:
    static constexpr int kTorso = 20000010, kLateSuit = 20000011, kTorsoDisplay = 9;

    explicit MergeEquipFeatureTest(bool withScreen = true) : DrawnObjectFixture(withScreen) {
        TemplateSection torso = Figure({1, 1, 1, 1});
        // Without the figure's last node, the torso becomes a body that cannot be merged.
        torso.nodes.pop_back();
        AddTemplate(kTorso, "torso", "model", torso);
        AddTemplate(kLateSuit, "latesuit", "model", Figure({0, 1, 0, 1}));
        AddService<EquipmentCombineManager>().InitSingleton();
        Start();
        AddDisplayRow(kTorsoDisplay, kTorso);
        AddShader(ShaderIds::SHADER_MERGE_PLAYER, "test/merged");
        AddShader(ShaderIds::SHADER_PLAYER_COMBINE_TEXTRUE, "test/atlas");
        mergeable = AddShader(ShaderIds::SHADER_PLAYER_PHONE, CustomMatDataSet::s_strShaderName);
        // Figures drawn with kOpaqueShader now have a shader that can be merged. One test below
        // puts the ordinary shader back to prevent that.
        ShaderManager::Inst->m_mats[kOpaqueShader] = mergeable;
        LookFromTheFront();
    }

    /// A square of side 1 at x = 1.5 (index - 2). Its texture has this colour above and black below.
    Node* Part(int index, Color color, std::size_t bones = 1) const {
        auto* texture = runtime::Make<runtime::Texture2D>(1, 2);
        // Smoothing would blend the two pixels, and the colour checks need them pure. The black
        // lower half reveals an image that is flipped or taken from the wrong place in the atlas.
        texture->SetSmooth(false);
        texture->SetPixel(0, 0, runtime::kBlack);
        texture->SetPixel(0, 1, color);
        auto* material = runtime::Make<runtime::Material>(mergeable);
        material->SetMainTexture(texture);
        auto* mesh = runtime::Mesh::NewPrimitive(runtime::Mesh::Kind::Quad);
        // All four vertices follow the last bone with full weight: with 4 bones they use index 3.
        // A merge that shifts bone numbers wrongly would therefore pick a wrong entry.
        mesh->SetBoneWeights(
            std::vector<runtime::BoneWeight>(4, {{static_cast<int32_t>(bones) - 1, 0, 0, 0}, {1, 0, 0, 0}}));
        // The bone is the same for every part, so the bind pose alone sets the place: index 0 is
        // at x = -3 and index 4 at x = 3.
        mesh->SetBindPoses(
            std::vector(bones, runtime::Trs({1.5f * (index - 2), 0, 0}, runtime::kNoRotation, {1, 1, 1})));
        Node* node = Node::Create("part");
        // The source part stays hidden, so what appears on the screen comes from the merged node.
        node->SetActive(false);
        auto* renderer = node->Add<SkinnedRenderer>();
        renderer->SetSharedMesh(mesh);
        renderer->SetSharedMaterial(material);
        renderer->bones.assign(bones, &bone->Transform());
        return node;
    }
    PartNodes Parts() const {
        PartNodes parts;
        for (int index = 0; index < 5; ++index) {
            // Part 0 has 1 bone and part 4 has 5, which makes 15 in all and gives each part a
            // different offset in the merged bone list.
            parts.emplace_back(Part(index, kColors[index], index + 1));
        }
        return parts;
    }
    // Dividing by 4 turns world units into screen units: index 4 is at x = 3 and is read at 0.75.
    // A positive y reads the coloured half and a negative one the black half.
    static Color SeenPart(int index, float y = 0.25f) { return Seen({1.5f * (index - 2) / 4, y / 4}); }
    /// The callback replaces `merged`.
    OnCombineEquipDone Keep() {
        return [this](Node* node) {
            // Only the latest result is kept, so squares from an earlier merge cannot be mistaken
            // for the new ones. The callback uses the fixture, which must outlive the request.
            runtime::Destroy(merged.Get());
            merged = node;
            ++results;
        };
    }
    void RequestMerge(uint32_t handle, int mode = 0, bool wait = false,
                      eEquipmentCombineTaskPriority priority = eEquipmentCombineTaskPriority::eHigh) {
        // Each request builds five new parts. The handle identifies the task when it is later
        // changed, queried or removed.
        Merges().CombineInitSuit(handle, Parts(), {{"bone"}, {&bone->Transform()}}, Keep(), priority, wait, mode);
    }
    void AwaitResults(int count) {
        // The count must be met exactly, so it has to include the results of earlier merges. The
        // extra frame draws the new node before pixels are read.
        FramesUntil([this, count] { return results == count; });
        Frames();
    }
    static EquipmentCombineManager& Merges() { return *EquipmentCombineManager::Inst; }
    static Node* Combined(const DisplayObjectQz& display) {
        // The cast is valid only for a display whose feature was created with merging switched on.
        return static_cast<MergeEquipFeature*>(display.GetEquipFeature())->GetCombinedObj();
    }

    static constexpr Color kColors[] = {{1, 0, 0, 1}, {0, 1, 0, 1}, {0, 0, 1, 1}, {1, 1, 0, 1}, {0, 1, 1, 1}};
    // Members are set before the constructor's body runs, so merging is already on when Start is
    // called. The earlier value returns when the fixture is destroyed.
    const runtime::ScopedAssign<bool> merging_{GlobalConfig::s_UseCombineEquipment, true};
    runtime::Shader* mergeable = nullptr;
    Node* const bone = Node::Create("bone");
    runtime::Ref<Node> merged;
    int results = 0;
};

TEST_F(MergeEquipFeatureTest, EachPartKeepsItsImageItsBonesAndItsFlashInBothLayouts) {
    for (const int mode : {0, 1}) {
        RequestMerge(1, mode);
        // The count goes on across both layouts: mode 0 gives result 1 and mode 1 gives result 2.
        AwaitResults(mode + 1);
        for (int index = 0; index < 5; ++index) {
            EXPECT_TRUE(IsNear(SeenPart(index), kColors[index])) << index;
            EXPECT_TRUE(IsNear(SeenPart(index, -0.25f), runtime::kBlack)) << index;
        }
    }
    auto& renderer = *merged->Get<SkinnedRenderer>();
    EXPECT_EQ(renderer.bones.size(), 15u);
    // Each square has 4 vertices, so vertex 8 is the first of part 2. Parts 0 and 1 bring 1 + 2 =
    // 3 bones, so its bone 2 becomes 5 and its unused entries change from 0 to 3.
    EXPECT_EQ(renderer.SharedMesh()->BoneWeights()[8].bones, (std::array{5, 3, 3, 3}));
    // The array has one value for each part. Setting the value at index 2 must turn that part
    // white and leave its neighbour alone.
    renderer.OwnMaterial()->Values().SetFloats(runtime::Shader::Id("_FlashCol"),
                                               std::array{0.0f, 0.0f, 1.0f, 0.0f, 0.0f});
    Frames();
    EXPECT_TRUE(IsNear(SeenPart(2), runtime::kWhite));
    EXPECT_TRUE(IsNear(SeenPart(3), kColors[3]));
}

TEST_F(MergeEquipFeatureTest, APartialMergeKeepsTheColourAndCyclesThePartsColours) {
    RequestMerge(1);
    AwaitResults(1);
    // Halving the red of the merged material shows whether the next merge keeps it: part 0 must
    // then be seen at 0.5 red instead of 1.
    merged->Get<SkinnedRenderer>()->OwnMaterial()->SetColor({0.5f, 1, 1, 1});
    Node* legs = Part(3, runtime::kWhite);
    auto* cycle = legs->Add<PlayerEffectControl>();
    cycle->SetControllerColor(3, kColors[0], kColors[1], kColors[2]);
    // Only part 3 is given. The other four have to be taken over from the merge already made for
    // handle 1.
    Merges().CombineChangeSuit(1, {{3, legs}}, Keep());
    AwaitResults(2);
    EXPECT_TRUE(IsNear(SeenPart(0), {0.5f, 0, 0, 1}));

    const auto colors = [this](const char* name) {
        return *merged->Get<SkinnedRenderer>()->OwnMaterial()->Values().Find<std::vector<runtime::Vec4>>(
            runtime::Shader::Id(name));
    };
    const runtime::Vec4 first = colors("_Color1")[3], second = colors("_Color2")[3];
    Frames(25);
    // The pair of colours moves on by one step: if it was (a, b), it is now (b, c). After the next
    // step it is (c, a), so _Color2 holds the first colour again.
    EXPECT_EQ(colors("_Color1")[3], second);
    Frames(25);
    EXPECT_EQ(colors("_Color2")[3], first);
    // Part 0 has no control of its own, so its entry must stay white while that of part 3 changes.
    EXPECT_EQ(colors("_Color1")[0], (runtime::Vec4{1, 1, 1, 1}));
}

TEST_F(MergeEquipFeatureTest, TasksWaitTheirTimeAndAChangeGoesIntoTheWaitingMerge) {
    // With parallel merging off, the order in which tasks finish shows their priority.
    const runtime::ScopedAssign serial(DisplayEquipmentMerge::s_bUseParallel, false);
    RequestMerge(1, 0, true);
    RequestMerge(2, 0, false, eEquipmentCombineTaskPriority::eLow);
    RequestMerge(3, 0, false, eEquipmentCombineTaskPriority::eMiddle);
    Frames(23);
    EXPECT_EQ(results, 0);
    FramesUntil([this] { return results > 0; });
    // The low task is still in its list, so the first result came from the middle one, although it
    // was requested later.
    EXPECT_EQ(Merges().GetTaskList(eEquipmentCombineTaskPriority::eLow).size(), 1u);
    Frames(100);
    // Tasks 2 and 3 are done. Task 1 was told to wait, and even its high priority does not start
    // it in this time.
    EXPECT_EQ(results, 2);

    // The new part goes into the waiting request, which then runs at once and answers through its
    // own callback. The callback given here must not be called.
    Merges().CombineChangeSuit(1, {{0, Part(0, runtime::kWhite)}}, [](Node*) { FAIL(); });
    Frames();
    EXPECT_EQ(results, 3);
    EXPECT_TRUE(IsNear(SeenPart(0), runtime::kWhite));
    // Nothing was ever requested for handle 4, so there is no merge to change and the request is
    // only logged.
    Merges().CombineChangeSuit(4, {}, Keep());
    EXPECT_TRUE(log.Contains("请求合并套装失败"));
}

/// The thread sanitizer cannot follow the threads of the graphics driver, so these tests have no screen.
class MergeWorkerTest : public MergeEquipFeatureTest {
protected:
    MergeWorkerTest() : MergeEquipFeatureTest(false) {}
};

TEST_F(MergeWorkerTest, RequestsAndRemovalsAreSafeWhileThreadsMerge) {
    RequestMerge(1);
    FramesUntil([] { return Merges().IsMerging(1); });
    // The change arrives while the first merge is running on its threads. Both requests must
    // answer, which makes two results.
    Merges().CombineChangeSuit(1, {{4, Part(4, runtime::kWhite)}}, Keep());
    AwaitResults(2);
    // Parts 0 to 3 have 1 + 2 + 3 + 4 = 10 bones, and the replaced part 4 has only 1.
    EXPECT_EQ(merged->Get<SkinnedRenderer>()->bones.size(), 11u);

    RequestMerge(2);
    FramesUntil([] { return Merges().IsMerging(2); });
    // A task removed in mid-merge must not call back. The third result is then that of handle 3,
    // and no renderer is left over.
    Merges().RemoveTaskByHandle(2);
    RequestMerge(3);
    AwaitResults(3);
    EXPECT_EQ(runtime::All<SkinnedRenderer>().size(), 1u);
}

TEST_F(MergeEquipFeatureTest, ADisplayShowsOneMergedNodeAndGivesItsBodyBackUnchanged) {
    Load(kSuit);
    DisplayObjectQz& hero = *Registry().GetDisplayObject(CreateDisplay());
    hero.ChangeEquipment_Engine(kSuit, eBoneName::ePart_body, false);
    FramesUntil([&hero] { return hero.IsShowing(); });
    const runtime::Ref<Node> body = hero.GetNode(), first = Combined(hero);
    // The merged renderer must be the only one below the body. The body's own parts, if still
    // there, would be drawn as well.
    EXPECT_EQ(body->GetAllBelow<SkinnedRenderer>(), std::vector({first->Get<SkinnedRenderer>()}));
    EXPECT_TRUE(first->Get<SkinnedRenderer>()->ActiveAndEnabled());
    Frames();
    EXPECT_TRUE(IsNear(Seen({0, 0}), runtime::kWhite));

    // The layer is changed between two merges, so the node of the next merge has to take it from
    // the body.
    hero.SetLayer(eCullLayerDefine::eCL_Transparent);
    hero.ChangeEquipment_Engine(kSpark, eBoneName::ePart_body, false);  // It is no suit, and holds up no other.
    std::vector<int> changed;
    for (const eBoneName part : {eBoneName::ePart_hand, eBoneName::ePart_shoes}) {
        hero.GetEquipFeature()->ChangeEquipment_Engine(kSuit, part, [&](Node* node, int32_t index) {
            // The callback receives the merged node, because the part no longer has one of its
            // own, and the part's index from 0 to 4 instead of its slot number.
            EXPECT_EQ(node, Combined(hero));
            changed.push_back(index);
        });
    }
    // A Ref turns false when its node is destroyed, so this waits until the first merged node has
    // been replaced.
    FramesUntil([&first] { return !first; });
    EXPECT_EQ(changed, std::vector({2, 4}));
    EXPECT_EQ(Combined(hero)->Layer(), body->Layer());
    // The merged mesh is independent of the suit, so no count may remain for it. A missing entry
    // is taken as 0.
    EXPECT_EQ(Resource::GetMapGame2Resource().contains(kSuit) ? Resource::GetMapGame2Resource().at(kSuit) : 0, 0);

    Registry().DeleteDisplayObject(hero.GetDisplayHandle());
    FramesUntil([] { return Registry().WaitingDisplayNums() == 0; });
    // The new display must receive the very body that the deleted one gave back, with its five
    // parts restored and the merged child gone.
    ASSERT_EQ(ReadyDisplay().GetNode(), body.Get());
    EXPECT_EQ(body->GetAllBelow<SkinnedRenderer>().size(), 5u);
    EXPECT_EQ(body->Get<SceneNodeOption>()->GetChildByName(MergeEquipFeature::MERGE_CHILD_NAME), nullptr);
    ASSERT_EQ(log.Lines().size(), 1u);
    EXPECT_TRUE(log.Contains("换装时加载了非模型资源作为部件: spark"));
}

TEST_F(MergeEquipFeatureTest, ACallbackWaitsForItsOwnPartWhileAnEarlierOneIsMerged) {
    Load(kSuit);
    DisplayObjectQz& hero = *Registry().GetDisplayObject(CreateDisplay());
    hero.ChangeEquipment_Engine(kSuit, eBoneName::ePart_body, false);
    FramesUntil([&hero] { return hero.IsShowing(); });
    EquipFeature& feature = *hero.GetEquipFeature();
    std::string changes;
    feature.ChangeEquipment_Engine(kSuit, eBoneName::ePart_leg, [&changes](Node*, int32_t) { changes += "a"; });
    // Tasks are registered under the handle of the inner object, not under that of the display.
    FramesUntil([&hero] { return Merges().IsMerging(hero._GetInnerObject()->GetObjectHandle()); });
    // This asks for the same slot during the merge for "a". Its callback has to wait for a merge
    // that includes it, so "b" must come second.
    feature.ChangeEquipment_Engine(kSuit, eBoneName::ePart_leg, [&changes](Node*, int32_t) { changes += "b"; });
    FramesUntil([&changes] { return changes.size() >= 2; });
    EXPECT_EQ(changes, "ab");
}

TEST_F(MergeEquipFeatureTest, AnOutlineOutlivesAChangeOfTheSuitAndCanBeTakenOff) {
    const auto table = CsvWrapperManager::Inst->GetCsv<ShaderindexCsv>(eAllCSV::eShaderIndex);
    table->AddShaderCSV(std::make_shared<SHADERIND>(SHADERIND{"test/merged", ShaderIds::SHADER_MERGE_PLAYER, 0, ""}));
    ShaderManager::Inst->PreLoadShader();
    runtime::Shader* plain = ShaderManager::Inst->GetShader(ShaderIds::SHADER_MERGE_PLAYER);
    runtime::Shader* outlined = AddShader(ShaderIds::SHADER_OUTLINE_MERGE_PLAYER, "test/outlined");
    Load(kSuit);
    DisplayObjectQz& hero = *Registry().GetDisplayObject(CreateDisplay());
    // The node is looked up at each call, since a change of suit replaces it.
    const auto shader = [&hero] { return Combined(hero)->Get<SkinnedRenderer>()->SharedMaterial()->Shader(); };
    hero.ChangeEquipment_Engine(kSuit, eBoneName::ePart_body, false);
    // The display is initialised before it shows. The outline is requested in that gap and must be
    // applied to the merged node when it arrives.
    FramesUntil([&hero] { return hero.IsInited(); });
    hero.SetCastOutline(true, runtime::kWhite, runtime::kWhite, 1);  // The suit is not merged yet.
    FramesUntil([&hero] { return hero.IsShowing(); });
    Frames(2);
    EXPECT_EQ(shader(), outlined);

    const runtime::Ref<Node> first = Combined(hero);
    hero.ChangeEquipment_Engine(kSuit, eBoneName::ePart_leg, false);
    FramesUntil([&first] { return !first; });
    // The replacement node starts with a new material, so the outline has to be put on it again.
    Frames(2);
    EXPECT_EQ(shader(), outlined);
    hero.SetCastOutline(false, {}, {}, 0);
    Frames(2);
    EXPECT_EQ(shader(), plain);
}

TEST_F(MergeEquipFeatureTest, ABodyThatCannotBeMergedIsDressedPlainly) {
    DisplayObjectQz& torso = *Registry().GetDisplayObject(CreateDisplay(kTorsoDisplay));
    std::vector<int> changed;
    torso.ChangeEquipment_Engine(kSuit, eBoneName::ePart_body, false);
    torso.GetEquipFeature()->ChangeEquipment_Engine(kSuit, eBoneName::ePart_body,
                                                    [&changed](Node*, int32_t index) { changed.push_back(index); });
    FramesUntil([&] { return torso.IsShowing() && !changed.empty(); });
    // A body that is dressed without merging reports -1 instead of a part index.
    EXPECT_EQ(changed, std::vector({-1}));
    EXPECT_EQ(Combined(torso), nullptr);
    EXPECT_TRUE(torso.GetNode()->Child("mod_chest")->ActiveInTree());

    // With the ordinary shader back in place, even a figure with all five parts cannot be merged.
    ShaderManager::Inst->m_mats[kOpaqueShader] = runtime::Shader::Find("lightqz/3d/normal/opaque/texture");
    DisplayObjectQz& hero = *Registry().GetDisplayObject(CreateDisplay());
    hero.ChangeEquipment_Engine(kSuit, eBoneName::ePart_shoes, false);
    FramesUntil([&hero] { return hero.IsShowing(); });
    EXPECT_TRUE(log.Contains("形象有5个部位"));
}

TEST_F(MergeEquipFeatureTest, MergedAndPlainlyDressedBodiesReceiveTheSuitThatTheExtraPackBrings) {
    MoveToExtraPack({kSuit});
    DisplayObjectQz& torso = *Registry().GetDisplayObject(CreateDisplay(kTorsoDisplay));
    torso.ChangeEquipment_Engine(kSuit, eBoneName::ePart_body, false);
    DisplayObjectQz& hero = *Registry().GetDisplayObject(CreateDisplay());
    hero.ChangeEquipment_Engine(kSuit, eBoneName::ePart_body, false);
    // Both bodies must show without the suit, which is not installed yet, and the hero must
    // already be merged from what it has.
    FramesUntil([&] { return torso.IsShowing() && hero.IsShowing() && Combined(hero) != nullptr; });
    Frames(60);
    const runtime::Ref<Node> first = Combined(hero);
    const auto chest = [&torso] { return torso.GetNode()->Child("mod_chest")->Get<SkinnedRenderer>()->SharedMesh(); };
    const runtime::Mesh* own = chest();

    InstallExtraPack();
    // These waits are the real checks: the torso has to change its chest mesh, and the hero has to
    // replace its merged node, without a new request.
    FramesUntil([&] { return chest() != own; });
    FramesUntil([&] { return Combined(hero) != nullptr && !first; });
}

TEST_F(MergeEquipFeatureTest, ASuitThatWaitsForTheExtraPackOutlivesAFailedMerge) {
    MoveToExtraPack({kLateSuit});
    Load(kSuit);
    DisplayObjectQz& torso = *Registry().GetDisplayObject(CreateDisplay(kTorsoDisplay));
    torso.ChangeEquipment_Engine(kSuit, eBoneName::ePart_body, false);
    torso.ChangeEquipment_Engine(kSuit, eBoneName::ePart_leg, false);
    FramesUntil([&torso] { return torso.GetEquipFeature()->GetPartResIDs().size() == 1; });
    // The late suit replaces the body request while the torso is still loading. The failed merge
    // that follows must not forget it.
    torso.ChangeEquipment_Engine(kLateSuit, eBoneName::ePart_body, false);
    FramesUntil([&torso] { return torso.IsShowing(); });
    const auto shown = [&torso] { return torso.GetNode()->Child("mod_chest")->Get<SkinnedRenderer>()->SharedMesh(); };
    const runtime::Mesh* early = shown();
    // The slot already names the late suit, although the mesh on show cannot be from it yet.
    EXPECT_EQ(torso.GetEquipFeature()->GetSuitID(eBoneName::ePart_body), kLateSuit);

    InstallExtraPack();
    FramesUntil([&] { return shown() != early; });
}

}  // namespace
}  // namespace LightQz
