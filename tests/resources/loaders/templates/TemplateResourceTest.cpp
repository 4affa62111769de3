#include "components/option/SceneNodeOption.h"
#include "resources/loaders/templates/SplitTemplateLoader.h"
#include "runtime/animation/ClipPlayer.h"
#include "runtime/gl/GlDevice.h"
#include "runtime/graphics/Camera.h"
#include "runtime/graphics/Graphics.h"
#include "tests/resources/loaders/templates/TemplateFixture.h"
#include "tests/support/BundleWriter.h"

namespace LightQz {
namespace {

class TemplateResourceTest : public TemplateFixture {
protected:
    static constexpr int kHero = 20000001, kSword = 20000002, kMaterial = 60000001, kClip = 10000001;

    ~TemplateResourceTest() override { runtime::GraphicsDevice::Install(nullptr); }

    void AddTemplate(int id, const Bytes& file, bool combined = true) {
        AddFile({.id = id, .name = "model" + std::to_string(id), .type = "model", .extra = combined}, file.all);
    }
    static runtime::Node& Spawn(Resource& resource) {
        return dynamic_cast<runtime::Node&>(*resource.InstantiateSceneNodeAndCombine(kLayer));
    }
    static std::vector<std::size_t> CountObjects() {
        using namespace runtime;
        return {Loaded<Node>().size(), Loaded<Material>().size(), Loaded<Mesh>().size(), Loaded<Texture>().size(),
                Loaded<AnimationClip>().size()};
    }

    /// A flag of four colours whose upper edge hangs on the bone "top". The clip "wave" moves that bone to the right.
    static TemplateSection Flag() {
        MeshSection mesh = MeshSection::Quad();
        mesh.weights = {{.bone0 = 0}, {.bone0 = 1}, {.bone0 = 1}, {.bone0 = 0}};
        mesh.bindPoses = {{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1},
                          {1, 0, 0, 0, 0, 1, 0, -1, 0, 0, 1, 0, 0, 0, 0, 1}};
        const TextureSection texture{.width = 2,
                                     .height = 2,
                                     .filterMode = 0,
                                     .pixels = {255, 0, 0, 255, 0, 255, 0, 255, 0, 0, 255, 255, 255, 255, 0, 255}};
        const MaterialSection material{
            .shaderId = kPlainShader,
            .properties = {MaterialSection::Texture(kMainTex, 0), MaterialSection::Vector(kColor, {1, 1, 1, 1})}};
        const Bytes clips = Counted({ClipRecord("wave", "bip001/top", "m_LocalPosition.x", 1)});
        return {.nodes = {{1, "flag", -1, Bytes().Int(512, 7).Byte(0).Int(0).Add(clips)},
                          {2, "bip001", 1},
                          {3, "cloth", 1, RendererRecord(8, 1, Bytes().Int(201, 202, 0, 504, 0, 505, 0, 2, 0, 1))}},
                .bones = {{"bip001"}, {"top", 0, {0, 1, 0}}},
                .meshes = {mesh.Write()},
                .textures = {texture.Write()},
                .materials = {material.Write()}};
    }
};

TEST_F(TemplateResourceTest, ASkinnedTemplateLoadsInSlicesAndDrawsItsClip) {
    runtime::GraphicsDevice::Install(runtime::MakeGlDevice({64, 64, "", false}));
    AddTemplate(kHero, Flag().Write());
    LoadCatalogue();

    const runtime::ScopedAssign noTime(GlobalConfig::s_TimeOutLevel, -1);  // Every frame does one step.
    const auto flag = Service().LoadResourceByID(kHero, {});
    FramesUntil([&] { return flag->GetStream() != nullptr; });
    const int firstFrame = runtime::Time::FrameNumber();
    FramesUntil([&] { return flag->GetResState() == eResourceState::eLoaded || flag->HasFailed(); });
    ASSERT_TRUE(flag->IsLoaded());
    EXPECT_GT(runtime::Time::FrameNumber() - firstFrame, 10);

    auto& camera = *runtime::Node::Create("camera")->Add<runtime::Camera>();
    camera.Transform().SetPosition({0, 0, -5});
    camera.orthographic = true;
    camera.orthographicSize = 2;  // A unit is 16 pixels.
    camera.clearFlags = runtime::ClearFlags::Color;
    camera.background = runtime::kBlack;
    const auto seenAt = [&camera](float x, float y) {
        camera.Render();
        const runtime::Image pixel =
            runtime::GraphicsDevice::Current().Read(nullptr, 32 + int(x * 16), 32 + int(y * 16), 1, 1);
        return pixel.At(0, 0)[0] << 16 | pixel.At(0, 0)[1] << 8 | pixel.At(0, 0)[2];
    };
    EXPECT_EQ(seenAt(-0.5, -0.5), 0);  // The master copy is not drawn.

    runtime::Node& instance = Spawn(*flag);
    EXPECT_EQ(seenAt(-0.5, -0.5), 0xFF0000);
    EXPECT_EQ(seenAt(0.5, -0.5), 0x00FF00);
    EXPECT_EQ(seenAt(-0.5, 0.8), 0x0000FF);
    EXPECT_EQ(seenAt(0.5, 0.8), 0xFFFF00);

    ASSERT_TRUE(instance.Get<runtime::ClipPlayer>()->Play("wave"));
    Frames(60);
    EXPECT_EQ(seenAt(-0.5, 0.8), 0);
    EXPECT_EQ(seenAt(0.5, 0.8), 0x0000FF);
    EXPECT_EQ(seenAt(1.5, 0.8), 0xFFFF00);
    EXPECT_EQ(seenAt(-0.5, -0.9), 0xFF0000);
    EXPECT_TRUE(log.Lines().empty()) << log.Lines().front().text;
}

TEST_F(TemplateResourceTest, OnTheWebTheBytesComeFromABundle) {
    LoadCatalogue();
    const runtime::ScopedAssign web(PlatformDefine::s_RuntimePlatform, eEnginePlatform::eWebGLNative);
    const auto flag = Resource::Make<IEngineSceneNodeResource>(
        std::make_shared<ResInfo>("flag", "res/", 1, eResType::eModel, 0, kHero));
    flag->GetResInfo()->m_ResExr = 1;
    ASSERT_TRUE(flag->IsLoadAssetBundle());
    flag->SetAB(
        runtime::Bundle::FromBytes(BundleWriter().Add("flag", runtime::AssetKind::Bytes, Flag().Write().all).Bytes()));
    flag->TryLoadAB();
    ASSERT_TRUE(flag->LoadCustomByTimeOut(0, 1000));
    flag->OnLoaded(0);
    flag->OnIOEnd();
    EXPECT_NE(Spawn(*flag).Child("bip001/top"), nullptr);
    flag->Destroy();
}

TEST_F(TemplateResourceTest, ASplitTemplateTakesMaterialsClipsAndSubTemplatesFromItsDependencies) {
    TemplateSection hero{.nodes = {{1, "hero", -1, RendererRecord(7, 0, Bytes().Int(201, 203, 504, kMaterial, 507))},
                                   {2, "bip001", 1},
                                   {3, "belt", 1, Bytes().Int(512, 8).Byte(1).Int(0, 1, kClip)}},
                         .bones = {{"bip001"}, {"arm", 0}, {"hand", 1}}};
    hero.records.Int(403, 2, 3, 20, kSword, 99, 21, kSword)
        .Int(406, 2, 2)
        .Text("arm")
        .Text("hand")
        .Int(kSword, 0, kSword);
    AddTemplate(kHero, hero.Write(), false);
    AddTemplate(kSword, TemplateSection{.nodes = {{1, "sword", -1, RendererRecord(7, 0, {}), {0, 2, 0}}}}.Write());
    AddFile({.id = kMaterial, .name = "steel", .type = "material"}, PlainMaterial(kParticleShader).all);
    AddCompressedFile({.id = kClip, .name = "wave", .type = "anim"}, ClipRecord("wave", "", "m_LocalScale.x", 1).all);
    catalogue.AddDependencies(kHero, {kSword, kMaterial, kClip});
    LoadCatalogue();

    const auto resource = Load(kHero);
    ASSERT_TRUE(resource->IsLoaded());
    EXPECT_EQ(GlobalConfig::s_RenderObjectNums, 0) << "Shared content is not an object of its own.";
    runtime::Node& root = Spawn(*resource);
    EXPECT_EQ(root.Get<runtime::MeshRenderer>()->SharedMaterial()->Shader()->Name(), kParticleShaderName);
    EXPECT_NE(root.Child("belt")->Get<runtime::ClipPlayer>()->Find("wave"), nullptr);
    EXPECT_TRUE(log.Contains("找不到引用template挂接点 99"));

    root.Get<SceneNodeOption>()->Setvisible(false);
    for (const char* path : {"belt/sword", "bip001/arm/hand/sword", "bip001/sword"}) {
        const runtime::Node* sword = root.Child(path);
        ASSERT_NE(sword, nullptr) << path;
        EXPECT_TRUE(sword->ActiveInTree());
        EXPECT_EQ(sword->Layer(), static_cast<int>(kLayer));
        EXPECT_EQ(sword->Transform().LocalPosition().y, 2);
        EXPECT_FALSE(sword->Get<SceneNodeOption>()->IsRoot());
        EXPECT_FALSE(sword->Get<runtime::MeshRenderer>()->Enabled());
    }
}

TEST_F(TemplateResourceTest, ATemplateThatOnlyGroupsOthersHidesThem) {
    TemplateSection group{.nodes = {{1, "group"}}};
    group.records.Int(403, 1, 1, 20, kSword);
    AddTemplate(kHero, group.Write(), false);
    AddTemplate(kSword, TemplateSection{.nodes = {{1, "sword", -1, RendererRecord(7, 0, {})}}}.Write());
    catalogue.AddDependencies(kHero, {kSword});
    LoadCatalogue();
    runtime::Node& root = Spawn(*Load(kHero));
    for (const bool visible : {false, true}) {
        root.Get<SceneNodeOption>()->Setvisible(visible);
        EXPECT_EQ(root.Child("sword")->Get<runtime::MeshRenderer>()->Enabled(), visible);
    }
}

TEST_F(TemplateResourceTest, AUITemplateGetsItsMaterialsAfterParsing) {
    AddFile({.id = kMaterial, .name = "steel", .type = "material"}, PlainMaterial().all);
    LoadCatalogue();
    const Bytes file =
        TemplateSection{.nodes = {{1, "ui", -1, RendererRecord(7, 0, Bytes().Int(201, 208, 504, kMaterial))}}}.Write();

    stream.emplace(file.Stream());
    SplitTemplateLoader model("model", &*stream, true, false);
    model.ProceedParsing(0, 0);
    EXPECT_FALSE(model.IsVaild());
    EXPECT_TRUE(log.Contains(
        "template has 60000001 resource but missing in resourcerelationship csv chest resource ->(model)"));

    stream.emplace(file.Stream());
    loader = std::make_unique<SplitTemplateLoader>("ui", &*stream, true, true);
    ASSERT_TRUE(loader->ProceedParsing(0, 0) && loader->IsVaild());
    master.emplace("ui", loader->GetResult());
    ASSERT_TRUE(master->_TimeOutInstantiateTemplate(0, 1000));
    RelatedResources related;
    EXPECT_FALSE(loader->GetResult().LoadRelativeResource(related));
    related.Add(Load(kMaterial));
    ASSERT_TRUE(loader->GetResult().LoadRelativeResource(related));

    EXPECT_EQ(master->Root()->Get<runtime::MeshFilter>()->SharedMesh(), nullptr);
    const runtime::Node& instance = *master->Instantiate(kLayer);
    EXPECT_EQ(PrimitiveFactory::s_mQuad, instance.Get<runtime::MeshFilter>()->SharedMesh());
    EXPECT_NE(instance.Get<runtime::MeshRenderer>()->SharedMaterial(), nullptr);
}

TEST_F(TemplateResourceTest, DamagedTemplatesFailAloneAndFreeTheirSlotsAndObjects) {
    Bytes truncated = Flag().Write();
    truncated.all.resize(truncated.all.size() - 4);
    TemplateSection unknownToken = Flag(), noRoot = Flag(), cycle = Flag();
    unknownToken.records.Int(400);
    noRoot.nodes[0].parent = 77;
    cycle.nodes[1].parent = 3;
    cycle.nodes[2].parent = 2;
    // This one fails while its master copy is built, because the value does not fit the field.
    TemplateSection wrongValue = Flag();
    wrongValue.nodes[2].components.Int(520, 1, 9).Text("LightQz.CommonSystem.Proxy.UPhysics.BoxCollider2DQuick");
    wrongValue.nodes[2].components.Text("").Byte(1).Int(1).Text("size").Int(525).Text("large");
    const std::pair<Bytes, std::string> cases[] = {{truncated, "Unexpected end of file"},
                                                   {unknownToken.Write(), "template加载失败 model20000003"},
                                                   {noRoot.Write(), "template加载失败 model20000004"},
                                                   {cycle.Write(), "template加载失败 model20000005"},
                                                   {wrongValue.Write(), "Cannot convert String"}};
    int id = kHero;
    for (const auto& [file, message] : cases) {
        AddTemplate(++id, file);
    }
    AddTemplate(kHero, Flag().Write());
    LoadCatalogue();
    const auto before = CountObjects();

    id = kHero;
    for (const auto& [file, message] : cases) {  // There are more of them than parse slots.
        const auto damaged = Load(++id);
        Frames();
        EXPECT_EQ(damaged->GetResState(), eResourceState::eNoFile) << message;
        EXPECT_TRUE(log.Contains(message)) << message;
        EXPECT_THROW(damaged->InstantiateSceneNode(kLayer), runtime::NullReferenceError);
        EXPECT_EQ(CountObjects(), before) << message;
    }
    EXPECT_TRUE(Load(kHero)->IsLoaded());
}

TEST_F(TemplateResourceTest, ReleasingATemplateLeavesNothingBehind) {
    AddTemplate(kHero, Flag().Write());
    LoadCatalogue();
    const auto before = CountObjects();

    const auto flag = Load(kHero);
    runtime::Node& instance = Spawn(*flag);
    EXPECT_EQ(Resource::GetMapGame2Resource().at(kHero), 1);
    flag->DestroySceneNode(&instance);
    EXPECT_EQ(Resource::GetMapGame2Resource().at(kHero), 0);
    flag->SetNeedUnloadTrue(false);
    Service().UnLoadResource(flag, {});
    FramesUntil([&] { return flag->IsDestroyed(); });
    EXPECT_EQ(CountObjects(), before);
}

}  // namespace
}  // namespace LightQz
