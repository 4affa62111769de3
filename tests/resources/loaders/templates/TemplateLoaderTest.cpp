/*
 * Writes template files token by token and checks what the loader, the master copy and its
 * instances make of them. Well-formed files go through Instantiate and are judged by the nodes and
 * components of the instance. Damaged ones go through Parse and are judged by the return value,
 * the log or the exception. A small script type and a special constructor, registered before the
 * tests run, stand in for the components that other code would add.
 */
#include <gmock/gmock.h>

#include "components/collision/PolygonCollider2DQuick.h"
#include "components/effects/CustomAnimationController.h"
#include "components/option/SceneNodeOption2D.h"
#include "resources/loaders/templates/OutterScriptHelper.h"
#include "runtime/animation/ClipPlayer.h"
#include "runtime/core/Scope.h"
#include "runtime/graphics/Camera.h"
#include "runtime/graphics/Light.h"
#include "tests/resources/loaders/templates/TemplateFixture.h"

namespace LightQz {
namespace {

using runtime::Node;
using runtime::Vec2;
using runtime::Vec3;
using testing::ElementsAre;

// Has one member for several kinds of stored field, so one record can exercise them together.
// ownData is missing from the description below, so no field record can reach it and just the
// special constructor sets it. The counter is shared by all instances and has to be reset before
// it is used.
struct StoredScript : RuvoBehaviour {
    int16_t small = 0;
    double precise = 0;
    std::string text;
    runtime::Quat turn;
    std::vector<Vec2> points;
    std::vector<bool> flags;
    int32_t ownData = 0;
    static inline int woken = 0;

    void Wake() override { ++woken; }
    // The names given here are the ones that records must use. A record that names an unknown
    // field makes the template invalid.
    static void Describe(runtime::TypeInfo<StoredScript>& type) {
        type.Name("Test.StoredScript")
            .Base<RuvoBehaviour>()
            .Field("small", &StoredScript::small)
            .Field("precise", &StoredScript::precise)
            .Field("text", &StoredScript::text)
            .Field("turn", &StoredScript::turn)
            .Field("points", &StoredScript::points)
            .Field("flags", &StoredScript::flags);
    }
};
// Being a constant at namespace scope, it makes the type known before the first test runs.
const runtime::Described<StoredScript> describedStoredScript;

/// What a higher folder writes to add an effect component.
struct StoredScriptConstructor : ISpecialScriptConstructor {
    // Reads from the blob that follows the script record, once while the template is being parsed.
    // The value then waits in this object until an instance is made.
    bool LoadData(RuvoStream& stream) override {
        ownData = stream.ReadInt();
        return true;
    }
    void SetDataToInstantiate(const InstantiatedObjects& instance) override {
        // The lookup goes through the instance passed in, so the value lands in that copy's script
        // and not in another one. nObjectId is the id that the record gave to the component.
        instance.Find<StoredScript>(nObjectId)->ownData = ownData;
    }
    int32_t ownData = 0;
};
// Records must write this number after the token 543 to reach the constructor registered below.
constexpr int kStoredScriptKind = 9001;
const OutterScriptHelper::Entry<StoredScriptConstructor> kStoredScriptEntry(kStoredScriptKind);

/// A script record in the layout of version 5 and later, without an object id.
Bytes ScriptRecord(const std::vector<Bytes>& fields = {}, std::string_view type = "Test.StoredScript") {
    // The byte 0 is the enabled flag, so scripts made from this record start disabled. A caller
    // that needs an object id writes it in front.
    return Bytes().Text(type).Text("script").Byte(0).Add(Counted(fields));
}

TemplateSection OneNode(const Bytes& components, int version = 6) {
    return {.version = version, .nodes = {{.id = 1, .name = "root", .components = components}}};
}

using TemplateLoaderTest = TemplateFixture;

TEST_F(TemplateLoaderTest, NodesArePlacedAndParentedInStreamOrder) {
    for (const int version : {3, 4}) {  // Version 4 adds the layer.
        // The order is deliberately awkward: hand comes before its parent arm, and arm before
        // root. Parents can therefore be linked only after the nodes have been read. The node
        // stray names a parent that does not exist.
        Node& root = Instantiate({.version = version,
                                  .nodes = {{.id = 3, .name = "hand", .parent = 2, .active = false},
                                            {.id = 2,
                                             .name = "arm",
                                             .parent = 1,
                                             .position = {1, 2, 3},
                                             .scale = {4, 5, 6},
                                             .rotation = {7, 8, 9}},
                                            {.id = 1, .name = "root"},
                                            {.id = 4, .name = "leg", .parent = 1},
                                            {.id = 5, .name = "stray", .parent = 77}}});
        EXPECT_EQ(root.Name(), "root");
        // The record leaves the root active, yet the instance starts inactive, so a caller can
        // finish setting it up before activating it.
        EXPECT_FALSE(root.Active());
        EXPECT_EQ(root.Parent(), nullptr);
        // Counts arm and leg. They keep the order in which the file lists them, so arm is child 0.
        ASSERT_EQ(root.ChildCount(), 2);
        const Node& arm = *root.ChildAt(0);
        EXPECT_EQ(arm.Transform().LocalPosition(), (Vec3{1, 2, 3}));
        EXPECT_EQ(arm.Transform().LocalScale(), (Vec3{4, 5, 6}));
        EXPECT_EQ(arm.Transform().LocalEuler(), (Vec3{7, 8, 9}));
        EXPECT_FALSE(arm.Child("hand")->Active());
        // The layer given to Instantiate reaches nested nodes too, in the version without a stored
        // layer as well as in the one with it.
        EXPECT_EQ(arm.Child("hand")->Layer(), static_cast<int>(kLayer));
        // A node with an unknown parent must not be left behind in the scene as a second root.
        EXPECT_EQ(Node::Find("stray"), nullptr);
    }
}

TEST_F(TemplateLoaderTest, LongListsPauseAtTheirCheckPoints) {
    ASSERT_TRUE(Parse(OneNode({}).Write()));
    // Serves as the baseline for a file with one node, so the checks below count just the extra
    // pauses and do not depend on the fixed number of steps.
    const int fewest = steps;

    TemplateSection section = OneNode({});
    for (int id = 2; id <= 12; ++id) {
        section.nodes.push_back({.id = id, .parent = 1});
    }
    ASSERT_TRUE(Parse(section.Write()));
    EXPECT_EQ(steps, fewest + 2);

    // The master copy stops after 10 nodes. The rest is fewer than 30 items.
    master.emplace("hero", loader->GetResult());
    // Starts at 1 to include the call that finishes. With 12 nodes the first call stops after 10
    // and the second completes the rest, which makes 2.
    int calls = 1;
    for (; !master->_TimeOutInstantiateTemplate(0, -1); ++calls) {
        // An unfinished master is not handed out, so callers see either nothing or a complete
        // tree.
        EXPECT_EQ(master->Root(), nullptr);
    }
    EXPECT_EQ(calls, 2);

    const Bytes script = Bytes().Int(7).Add(ScriptRecord());
    const Bytes clip = ClipRecord("wave", "", "m_LocalPosition.x", 1);
    Bytes components = Bytes().Int(520).Add(Counted(std::vector(10, script)));
    // Ten scripts and four clips together must cost three pauses more than the baseline.
    // Instantiate parses through the same function, so steps still holds the count for this file.
    components.Int(512, 8).Byte(1).Int(0).Add(Counted(std::vector(4, clip)));
    EXPECT_EQ(Instantiate(OneNode(components)).GetAll<StoredScript>().size(), 10u);
    EXPECT_EQ(steps, fewest + 3);
}

TEST_F(TemplateLoaderTest, ScriptsGetTheirFieldsInBothLayoutsAndTheMasterNeverWakes) {
    // Gives the name, the kind and the stored bytes of a field. The double is written as two
    // integers with the low half first: 0 and 0x3FF80000 form 1.5. The quaternion with w = 2 shows
    // that values are not normalised, and the flag byte 2 must read as true.
    const std::vector<std::tuple<std::string, int, Bytes>> fields{{"small", 521, Bytes().Short(-2)},
                                                                  {"precise", 524, Bytes().Int(0, 0x3FF80000)},
                                                                  {"text", 525, Bytes().Text("你好")},
                                                                  {"turn", 530, Bytes().Float(0, 0, 0, 2)},
                                                                  {"points", 601, Bytes().Int(2).Float(1, 2, 3, 4)},
                                                                  {"flags", 538, Bytes().Int(2).Byte(0).Byte(2)}};
    Bytes oldRecord = Bytes().Text("Test.StoredScript");
    std::vector<Bytes> newFields;
    for (const auto& [name, kind, value] : fields) {
        // The old layout puts the kind before the name and the new one the name before the kind.
        // The value bytes are the same in both.
        oldRecord.Int(kind).Text(name).Add(value);
        newFields.push_back(Bytes().Text(name).Int(kind).Add(value));
    }
    // The old layout has no field count, so this token marks the end of the list.
    oldRecord.Int(540);

    for (const int version : {4, 5}) {
        // The counter survives from the previous round, so it has to start again at zero.
        StoredScript::woken = 0;
        Node& root = Instantiate(
            OneNode(Bytes().Int(520, 1, 7).Add(version == 4 ? oldRecord : ScriptRecord(newFields)), version));
        const StoredScript& script = *root.Get<StoredScript>();
        EXPECT_EQ(script.small, -2);
        EXPECT_EQ(script.precise, 1.5);
        EXPECT_EQ(script.text, "你好");
        EXPECT_EQ(script.turn.w, 2);
        EXPECT_THAT(script.points, ElementsAre(Vec2{1, 2}, Vec2{3, 4}));
        EXPECT_THAT(script.flags, ElementsAre(false, true));
        // The old layout stores neither a name nor an enabled flag. The script then shows the name
        // of its node and is enabled, whereas the new record supplies "script" and the flag 0.
        EXPECT_EQ(script.Name(), version == 4 ? "root" : "script");
        EXPECT_EQ(script.Enabled(), version == 4);
        // Both the master and the inactive instance exist by now, and neither may have woken its
        // script. Activating the instance wakes it exactly once, even in version 5, where the
        // script itself is disabled.
        EXPECT_EQ(StoredScript::woken, 0);
        root.SetActive(true);
        EXPECT_EQ(StoredScript::woken, 1);
    }
}

TEST_F(TemplateLoaderTest, AScriptRecordMayNameAnyComponentThatCanBeSwitched) {
    const Bytes intensity = Bytes().Text("intensity").Int(523).Float(2.5f);
    // The count is 2, with the object ids 7 and 8. Light is a component that can be enabled, so it
    // is created and gets its field. Mesh is a known type but no such component, so it is logged
    // and left out while the template stays valid.
    const Node& root = Instantiate(OneNode(Bytes()
                                               .Int(520, 2, 7)
                                               .Add(ScriptRecord({intensity}, "NativeEngine.Light"))
                                               .Int(8)
                                               .Add(ScriptRecord({}, "NativeEngine.Mesh"))));
    EXPECT_EQ(root.Get<runtime::Light>()->intensity, 2.5f);
    EXPECT_TRUE(log.Contains("Mesh script missing"));
}

TEST_F(TemplateLoaderTest, SpecialScriptsComeFromTheTableInEveryVersion) {
    // The layouts differ in their beginning and end: version 4 has an extra integer and the end
    // token, version 5 the extra integer with the newer record, and version 6 the newer record
    // alone.
    const std::pair<int, Bytes> records[] = {{4, Bytes().Int(99).Text("Test.StoredScript").Int(540)},
                                             {5, Bytes().Int(99).Add(ScriptRecord())},
                                             {6, ScriptRecord()}};
    for (const auto& [version, record] : records) {
        // The blob with 42 lies behind the script record, so LoadData gets the right number only
        // if the record was read to its exact end.
        const Bytes component = Bytes().Int(543, kStoredScriptKind, 7).Add(record).Add(Blob(Bytes().Int(42)));
        EXPECT_EQ(Instantiate(OneNode(component, version)).Get<StoredScript>()->ownData, 42) << version;
    }
}

TEST_F(TemplateLoaderTest, SkinnedRenderersBindToTheBonesOfTheirOwnInstance) {
    // After 505 come the root bone 1, the count 3 and the bone indices 2, 1 and 9. The six floats
    // after 506 must not become the bounds; those after 508 do.
    const Bytes items =
        Bytes().Int(201, 202, 0, 505, 1, 3, 2, 1, 9, 506).Float(9, 9, 9, 9, 9, 9).Int(508).Float(1, 2, 3, 4, 5, 6);
    Node& root =
        Instantiate({.nodes = {{.id = 1, .name = "root"},
                               {.id = 2, .name = "bip001", .parent = 1},
                               {.id = 3, .name = "body", .parent = 1, .components = RendererRecord(7, 1, items)}},
                     .bones = {{"ignored"}, {"hand", 2, {0, 1, 0}}, {"arm", 0}},
                     .meshes = {MeshSection::Quad().Write()}});
    const auto& renderer = *root.Child("body")->Get<runtime::SkinnedRenderer>();
    // Bone 0 is represented by the existing node bip001, so its stored name is not used. Bone 2,
    // arm, hangs below it, and bone 1, hand, below arm, although hand is listed first.
    runtime::Transform* hand = &root.Child("bip001/arm/hand")->Transform();
    // The indices 2, 1, 9 become arm, hand and null. There is no bone 9, but its place is kept,
    // because the mesh refers to bones by position in this list. The gap is logged.
    EXPECT_THAT(renderer.bones, ElementsAre(&root.Child("bip001/arm")->Transform(), hand, nullptr));
    EXPECT_EQ(renderer.rootBone, hand);
    EXPECT_EQ(hand->LocalPosition(), (Vec3{0, 1, 0}));
    EXPECT_EQ(renderer.localBounds, (runtime::Bounds{{1, 2, 3}, {4, 5, 6}}));
    EXPECT_FALSE(renderer.castsShadows);
    EXPECT_TRUE(log.Contains("Fail in bone searching ->(body)"));

    const SceneNodeOption& option = *root.Get<SceneNodeOption>();
    // The option component lists bones from parent to child, unlike the file, which has hand
    // before arm.
    EXPECT_THAT(option.m_lisBoneName, ElementsAre("bip001", "arm", "hand"));
    EXPECT_EQ(option.m_lisBone.back(), hand);
    EXPECT_EQ(option.GetRenderer(std::nullopt), &renderer);
    EXPECT_EQ(option._MeshNums, 1);
    EXPECT_FALSE(option._bHasAnyAnimation);
}

TEST_F(TemplateLoaderTest, InstancesOf2DGamesAreSortedAsOneGroup) {
    // The items choose a built-in mesh with 203 and material 0 of the template with 504.
    TemplateSection section = OneNode(RendererRecord(7, 0, Bytes().Int(201, 203, 504, 0)));
    section.materials = {PlainMaterial()};
    EXPECT_EQ(Instantiate(section).Get<SceneNodeOption2D>(), nullptr);

    // The game type changes after the master has been built, and the same master is used again.
    // The sorting group is therefore decided when an instance is made, not when the template is
    // parsed.
    const runtime::ScopedAssign gameType(GlobalConfig::s_GameType, 0);
    const runtime::Node& root = *master->Instantiate(kLayer);
    EXPECT_NE(root.Get<SceneNodeOption2D>(), nullptr);
    EXPECT_NE(root.Get<runtime::SortingGroup>(), nullptr);
}

TEST_F(TemplateLoaderTest, OnlyParticleMaterialsOfCombinedEffectsAreSharedBetweenInstances) {
    TemplateSection section = OneNode(RendererRecord(7, 0, Bytes().Int(201, 203, 504, 0)));
    // Gives the child a material with the particle shader, while the root uses the plain one, so
    // both kinds are compared within the same pair of instances.
    section.nodes.push_back({2, "spark", 1, RendererRecord(8, 0, Bytes().Int(201, 205, 504, 1))});
    section.materials = {PlainMaterial(), PlainMaterial(kParticleShader)};
    for (const bool combined : {false, true}) {
        section.records = Bytes().Int(549).Byte(combined);
        const SceneNodeOption& first = *Instantiate(section).Get<SceneNodeOption>();
        const SceneNodeOption& second = *master->Instantiate(kLayer)->Get<SceneNodeOption>();
        // The plain material is separate for each instance, whatever the combined flag says, so
        // changing the colour of one does not affect the other.
        EXPECT_NE(first._op->_mtrl, second._op->_mtrl);
        EXPECT_EQ(first._op->_mtrl, first._op->_render->SharedMaterial());
        EXPECT_EQ(first._op->_sharemesh, PrimitiveFactory::s_mCube);
        EXPECT_EQ(first._rootName, std::nullopt);
        const SCENENODEOPTIONS& spark = *first.GetChildByName("spark");
        EXPECT_EQ(spark._sharemesh, PrimitiveFactory::s_mCapsule);
        EXPECT_EQ(spark._bSharedMat, combined);
        // Sharing needs both conditions, the particle shader and the combined flag, so the
        // pointers are equal in the second round only.
        EXPECT_EQ(spark._mtrl == second.GetChildByName("spark")->_mtrl, combined);
    }
}

TEST_F(TemplateLoaderTest, OldRenderersStoreABoolKindAndTheirOwnMaterial) {
    // Here the material is written in full inside the renderer, where newer files store an index
    // into a shared list. Its texture is still an index, so "skin" must come from the template's
    // texture list.
    const Bytes material = MaterialSection{.shaderId = kPlainShader,
                                           .properties = {MaterialSection::Vector(kColor, {1, 0, 0, 1}),
                                                          MaterialSection::Texture(kMainTex, 0)}}
                               .Write();
    // The material pauses after each property, and the second mesh item has no type.
    TemplateSection section =
        OneNode(Bytes().Int(501, 0, 7, 0).Byte(1).Int(201, 208, 504).Add(material).Int(201, 0, 510), 1);
    section.meshes = {MeshSection::Quad().Write()};
    section.textures = {TextureSection{.name = "skin"}.Write()};
    // A nested template of version 0 lies next to the nodes and must be read without disturbing
    // the renderer under test.
    section.templates = {OneNode(Bytes().Int(564, 7).Float(1, 2, 3, 4), 0).Write()};
    const auto& renderer = *Instantiate(section).Get<runtime::SkinnedRenderer>();
    EXPECT_EQ(renderer.SharedMesh()->Name(), "mesh");
    EXPECT_EQ(renderer.SharedMaterial()->Color(), (runtime::Color{1, 0, 0, 1}));
    EXPECT_EQ(renderer.SharedMaterial()->MainTexture()->Name(), "skin");
}

TEST_F(TemplateLoaderTest, SpritesTakeOnlyTheShaderOfTheirMaterial) {
    // The renderer kind 2 makes a sprite renderer, which takes a material but no mesh item.
    TemplateSection section = OneNode(RendererRecord(7, 2, Bytes().Int(504, 0)));
    section.materials = {
        MaterialSection{.shaderId = kParticleShader, .properties = {MaterialSection::Float(kColor, 1)}}.Write()};
    runtime::Node& instance = Instantiate(section);
    // Ref notices when its object is destroyed, which a plain pointer could not show. The check
    // after Destroy depends on that.
    const runtime::Ref material = instance.Get<runtime::SpriteRenderer>()->SharedMaterial();
    EXPECT_EQ(material->Shader()->Name(), kParticleShaderName);
    // The stored material sets one property. The sprite's copy must not have it, since only the
    // shader is taken over.
    EXPECT_TRUE(material->Values().Empty());
    runtime::Destroy(&instance);  // Each instance has its own copy.
    EXPECT_FALSE(material);
}

TEST_F(TemplateLoaderTest, CollidersCamerasAnimatorsAndMergedEffectsReachTheInstance) {
    // The box stores offset and size. The polygon stores the offset 5, 6 and then ten floats
    // without a count, which make five points, so the last one is 8, 9.
    Bytes components = Bytes().Int(564, 7).Float(1, 2, 3, 4).Int(563, 8).Float(5, 6, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9);
    // The far plane 20 is stored before the near plane -10. The camera's first byte is its enabled
    // flag, here 0.
    Bytes camera = Bytes().Byte(0).Int(1).Float(1.5, 20, -10).Byte(1).Byte(0).Int(2).Float(0, 0, 1, 1);
    camera.Float(3).Byte(1).Float(7).Float(0, 0, 10, 10).Float(0, 0, 0.5, 1).Int(32);
    const Bytes clips =
        Counted({ClipRecord("idle", "", "m_LocalPosition.x", 1), ClipRecord("run", "", "m_LocalPosition.y", 1)});
    // Camera and animation data are wrapped in blobs, while the colliders above are stored
    // directly.
    components.Int(562, 9).Add(Blob(camera)).Int(513, 10).Add(Blob(Bytes().Int(0).Byte(0).Float(2).Int(2).Add(clips)));
    TemplateSection section = OneNode(components.Int(514, 11));
    // Component 514 depends on this merged record. The same component without it is one of the
    // damaged files in a later test.
    section.innerRecords.Int(412).Add(Blob(Bytes().Int(0).Byte(0).Int(0, 0, 0, 0)));
    const Node& root = Instantiate(section);

    EXPECT_EQ(root.Get<BoxCollider2DQuick>()->offset, (Vec2{1, 2}));
    EXPECT_EQ(root.Get<BoxCollider2DQuick>()->size, (Vec2{3, 4}));
    EXPECT_EQ(root.Get<PolygonCollider2DQuick>()->m_offset, (Vec2{5, 6}));
    EXPECT_EQ(root.Get<PolygonCollider2DQuick>()->m_points.at(4), (Vec2{8, 9}));

    const auto& made = *root.Get<runtime::Camera>();
    EXPECT_FALSE(made.Enabled());
    EXPECT_EQ(std::tuple(made.farClip, made.nearClip, made.hdr, made.depth, made.orthographicSize, made.cullingMask),
              std::tuple(20, -10, true, 3, 7, 32u));
    EXPECT_EQ(made.background, (runtime::Color{0, 0, 1, 1}));
    EXPECT_EQ(made.Viewport(), (runtime::Rect{0, 0, 0.5, 1}));

    const auto& player = *root.Get<runtime::ClipPlayer>();
    EXPECT_EQ(player.Clips().size(), 2U);
    // The record holds two clips, and the first of them becomes the default.
    EXPECT_EQ(player.clip->Name(), "idle");
    EXPECT_TRUE(player.clip->legacy);
    EXPECT_EQ(player.cullingType, runtime::ClipPlayer::CullingType::BasedOnRenderers);

    const SceneNodeOption& option = *root.Get<SceneNodeOption>();
    EXPECT_TRUE(option._bHasAnyAnimation);
    // The option component must hold the player and the controller of this very instance, so
    // addresses are compared.
    EXPECT_EQ(option._op->_ani, &player);
    EXPECT_EQ(option._ctrl, root.Get<CustomAnimationController>());
}

TEST_F(TemplateLoaderTest, DamagedRecordsMakeTheLoaderInvalidWithTheirMessage) {
    // These helpers wrap the damaged bytes in an otherwise complete file, so the failure comes
    // from the damage and not from its surroundings.
    const auto component = [](const Bytes& record) { return OneNode(record).Write(); };
    const auto item = [&](const Bytes& items) { return component(RendererRecord(7, 0, items)); };
    const auto script = [&](const Bytes& record) { return component(Bytes().Int(520, 1, 7).Add(record)); };
    const auto inner = [](int token, const Bytes& section) {
        return Bytes().Int(407, token, 1).Add(section).Int(410, 499);
    };
    // Goes from the outside inwards: tokens of the file, inner sections, node structure,
    // components, renderer items and script records. The texts are fragments, as the log is
    // searched for them. In the last entry the field turn exists but is stored with kind 613
    // instead of 530, so a matching name is not enough.
    const std::pair<Bytes, std::string> cases[] = {
        {Bytes().Int(400, 499), "未知Token 400 资源hero"},
        {Bytes().Int(407, 16, 499), "未知Token 16 资源hero"},
        {Bytes().Int(403, 0, 499), "出于效率考虑不再支持合并资源的节点信息缓存，请重新打包hero"},
        {Bytes().Int(401).Byte(1).Int(5, 499), "未知Token5资源hero"},
        {inner(408, Bytes().Int(5)), "Load Mesh fail in template(hero)"},
        {inner(409, PlainMaterial(77)), "Load Material fail in template(hero)"},
        {inner(411, Bytes().Int(5)), "Load Template fail in template(hero)"},
        {inner(413, TextureSection{.width = 64}.Write()), "Load texture fail in template(hero)"},
        {TemplateSection{.nodes = {{.id = 1}, {.id = 1}}}.Write(), "has two nodes with id 1"},
        {TemplateSection{.nodes = {{1, "", -1, Bytes().Int(599, 1)}, {.id = 2}}}.Write(), "two component blocks"},
        {component(Bytes().Int(541)), "未知Token 541 资源hero"},
        {component(Bytes().Int(514, 7)), "合并数据丢失"},
        {component(Bytes().Int(543, 549, 7)), "Unkonw Token549"},
        {component(Bytes().Int(562, 7).Add(Blob(Bytes().Int(1, 2, 3)))), "读取自定义数据失败"},
        {item(Bytes().Int(509)), "未知的RendererToken 509"},
        {item(Bytes().Int(201, 209)), "unknow mesh type token 209 in resource (hero)"},
        {item(Bytes().Int(201, 202, 0)), "Load Mesh fail in template(hero)"},
        {item(Bytes().Int(504, 0)), "Load Material fail in template(hero)"},
        {item(Bytes().Int(505, 0, 0)), "Load Renderer Bones Data fail in template(hero)"},
        {script(ScriptRecord({}, "Test.Unknown")), "读取反射脚本错误"},
        {script(ScriptRecord({Bytes().Text("unknown").Int(522, 1)})), "读取反射脚本错误"},
        {script(ScriptRecord({Bytes().Text("turn").Int(613).Float(1, 2, 3, 4)})), "读取反射脚本错误"},
    };
    for (const auto& [file, message] : cases) {
        // Several cases expect the same text, so a line left from an earlier case could hide a
        // missing message.
        log.Clear();
        EXPECT_FALSE(Parse(file)) << message;
        EXPECT_TRUE(log.Contains(message)) << message;
    }
}

TEST_F(TemplateLoaderTest, CountsAndDepthsAreBounded) {
    // Claims 2147483647 entries although just one more integer follows. This must end in an
    // exception, not in an attempt to make room for that many.
    EXPECT_THROW(Parse(Bytes().Int(404, 0x7FFFFFFF, 499)), OutOfRanceError);

    Bytes nested = Bytes().Int(499);
    // Wraps the previous file as an inner template in each round. The loop includes 64, so there
    // are 65 levels, and the loader must refuse them before deep recursion can exhaust the stack.
    for (int depth = 0; depth <= 64; ++depth) {
        nested = Bytes().Int(407, 411, 1).Add(nested).Int(410, 499);
    }
    EXPECT_THROW(Parse(nested), runtime::ParseError);

    TemplateSection chain = OneNode({});
    // Makes each node the child of the one before it, so the chain is exactly as deep as the limit
    // and must still count as a tree.
    for (int id = 2; id <= TemplateDataBundle::kMaxDepth; ++id) {
        chain.nodes.push_back({.id = id, .parent = id - 1});
    }
    EXPECT_TRUE(Parse(chain.Write()) && loader->GetResult().IsTree());
    // One more level goes past the limit. Parsing still succeeds and IsTree reports the problem,
    // so a caller has to check both.
    chain.nodes.push_back({.id = 999, .parent = TemplateDataBundle::kMaxDepth});
    EXPECT_TRUE(Parse(chain.Write()) && !loader->GetResult().IsTree());
}

}  // namespace
}  // namespace LightQz
