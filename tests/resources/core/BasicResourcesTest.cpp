/*
 * Builds small asset bundles and compressed files, lists them as catalogue rows, loads them
 * through the resource service and checks what comes out: textures, shaders, tables, raw bytes,
 * animations and video. Files and rows are added before LoadCatalogue, and only then can an id be
 * loaded. Much of the checking is about lifetime, that is, what survives its bundle, its resource
 * or the stop of the services. Damaged or mismatched files are loaded next to good ones to see how
 * a failure is reported.
 */
#include <gmock/gmock.h>

#include "resources/core/AnimationResource.h"
#include "resources/core/ErrorTextures.h"
#include "runtime/animation/AnimationClip.h"
#include "runtime/graphics/Image.h"
#include "tests/resources/core/ProbeResource.h"
#include "tests/support/BundleWriter.h"

using namespace LightQz;
using runtime::AssetKind;

namespace {

class BasicResources : public ProbeFixture {
protected:
    /// A texture that can be recognised by its width.
    void AddTexture(int32_t id, int32_t width, std::string url = "res/") {
        const std::string name = "texture" + std::to_string(id);
        // The bundle carries a byte asset ahead of the image, so a loader that took the first
        // asset it met would not end up with a texture.
        AddFile({.id = id, .name = name, .type = "tex", .url = std::move(url)},
                BundleWriter()
                    .Add("note", AssetKind::Bytes, "not a texture")
                    .Add(name, AssetKind::Image, runtime::EncodePng(runtime::Image(width, 1)))
                    .Bytes());
    }
    static runtime::Texture* TextureOf(Resource& res) {
        // The cast gives null when the resource yields nothing or an object of another kind.
        return dynamic_cast<runtime::Texture*>(res.InstantiateSceneNodeAndCombine({}));
    }
    static int OpenBundles() {
        return static_cast<int>(std::ranges::count_if(runtime::ObjectTable::All(), [](runtime::Object* object) {
            // A Ref turns false once its object is destroyed, so this test keeps the cast away
            // from entries that are no longer alive.
            const auto* bundle = runtime::Ref(object) ? dynamic_cast<runtime::Bundle*>(object) : nullptr;
            return bundle != nullptr && bundle->IsOpen();
        }));
    }
};
using BasicResourcesThreads = BasicResources;

TEST_F(BasicResources, ATextureOutlivesItsBundleAndGoesWithItsResource) {
    AddTexture(1000, 5);
    AddTexture(1001, 6, "ui/");
    LoadCatalogue();
    const auto res = Load(1000), uiRes = Load(1001);
    // Refs are held instead of plain pointers because the textures are tested again after they
    // have been destroyed.
    const runtime::Ref<runtime::Texture> texture = TextureOf(*res), uiTexture = TextureOf(*uiRes);
    EXPECT_EQ(OpenBundles(), 2);
    Frames(1, 2.5);
    EXPECT_EQ(OpenBundles(), 1) << "Only the bundle of the UI texture stays open.";
    EXPECT_EQ(texture->Width(), 5);
    // Asking again hands out the same texture and not a copy, although the bundle it came from is
    // closed by now.
    EXPECT_EQ(TextureOf(*res), texture.Get());

    Service().UnLoadResource(res);
    Service().UnLoadResource(uiRes);
    ResourceSingleton::UnLoadUnRefResource();
    EXPECT_FALSE(texture);
    EXPECT_FALSE(uiTexture);
    EXPECT_EQ(OpenBundles(), 0);
}

TEST_F(BasicResources, BuiltInTexturesLoadAfterTheEngineStartAndReplaceDamagedOnes) {
    // The id doubles as the width, so the width found under a key tells which file was served:
    // "pink" must be 5 + 4 = 9 pixels wide, the file with id 9.
    for (const int32_t id : {4, 7, 9, 14, 15}) {
        AddTexture(id, id);
    }
    // Three bytes do not form a bundle at all, while the next file is a readable bundle that has
    // no texture in it.
    AddFile({.id = 1000, .name = "torn", .type = "tex"}, {1, 2, 3});
    AddFile({.id = 1001, .name = "wrong", .type = "tex"}, BundleWriter().Add("a", AssetKind::Bytes, "a").Bytes());
    LoadCatalogue();
    const runtime::ScopedAssign delayed(GlobalConfig::s_bDelayLoadErrorTex, true);
    driver->OnEngineInitedAndProLoadResLoaded();
    EXPECT_NE(runtime::Node::Find("ResourceRoot/UIFontsRoot"), nullptr);
    // In delayed mode the start of the engine does not request these textures yet; that takes some
    // frames.
    EXPECT_EQ(Service().GetResource(14), nullptr);
    Frames(5, 1);
    for (const auto& [key, id] : {std::pair{"pink", 9}, {"transparent", 14}, {"block", 7}, {"white", 15}}) {
        FramesUntil([&] { return ErrorTextures::GetErrorTex(key) != nullptr; });
        EXPECT_EQ(ErrorTextures::GetErrorTex(key)->Width(), id);
    }

    const runtime::Ref<runtime::Texture> pink = ErrorTextures::GetErrorTex("pink");
    const auto torn = Load(1000, Recorder());
    EXPECT_EQ(TextureOf(*torn), pink.Get());
    // The callback is told about the resource even though its file was damaged and a borrowed
    // texture stands in.
    EXPECT_THAT(notified, testing::ElementsAre(1000));
    Service().UnLoadResource(torn);
    ResourceSingleton::UnLoadUnRefResource();
    EXPECT_TRUE(pink) << "The error texture does not belong to the resource that borrowed it.";

    EXPECT_TRUE(Load(1001)->HasFailed());
    EXPECT_TRUE(log.Contains("资源文件已损坏，请检查资源wrong tex"));
    // The message looked for next concerns textures left over at exit, so the services have to
    // stop before its absence means anything.
    StopServices();
    EXPECT_FALSE(log.Contains("游戏退出未释放贴图"));
    EXPECT_EQ(runtime::Node::Find("ResourceRoot"), nullptr);
}

TEST_F(BasicResources, TheShaderBundleServesTheShaderService) {
    // The format has one letter for each column, here text, integer, integer, text. The id 100 is
    // what GetShader takes below, and the last cell equals the asset name in the bundle.
    catalogue.AddTable("shaderindex", "siis", {{"Test/Plain", "100", "0", "shaders/plain.shader"}});
    AddFile({.id = 8, .name = "allshaderes", .type = "shader", .url = "bytes/"},
            BundleWriter().Add("shaders/plain.shader", AssetKind::Shader, "Test/Plain").Bytes());
    // Both modes must give the same result. The services restart at the end of a round, so the
    // next one has to load the catalogue again.
    for (const bool delayed : {true, false}) {
        const runtime::ScopedAssign mode(GlobalConfig::s_bDelayLoadShader, delayed);
        LoadCatalogue();
        ShaderManager::Inst->PreLoadShader();
        EXPECT_TRUE(Load(8)->IsLoaded());
        const runtime::Ref<runtime::Shader> shader = ShaderManager::Inst->GetShader(100);
        EXPECT_EQ(shader->Name(), "Test/Plain");
        StopServices();
        // Unlike the textures above, the shader outlives the services.
        EXPECT_TRUE(shader);
        StartServices();
    }
}

TEST_F(BasicResourcesThreads, TheCsvPackGoesToTheTableService) {
    // The table is packed like a catalogue but stored as a resource of its own, so it arrives
    // through LazyLoadCsv and not with LoadCatalogue.
    CataloguePack tables;
    tables.AddTable("animation", "isb", {{"1", "run", "1"}});
    AddCompressedFile({.id = 2, .name = "csv", .type = "csvlist"}, tables.Build());
    // The data breaks off after the last integer, so the parser runs out of input.
    AddCompressedFile({.id = 1000, .name = "torn", .type = "csvlist"}, Bytes().Int(0, 1).Text("a").Int(99).all);
    LoadCatalogue();
    EXPECT_TRUE(Load(1000)->HasFailed());
    EXPECT_TRUE(log.Contains("加载策划表时出现错误"));

    // Declared before the process, the flag is destroyed after it, and the reference in the
    // callback stays valid.
    bool loaded = false;
    LoadProcess process;
    process.LazyLoadCsv([&loaded](bool success) { loaded = success; });
    FramesUntil([&loaded] { return loaded; });
    EXPECT_TRUE(CsvWrapperManager::Inst->LoadCsvByNames());
    EXPECT_EQ(AnimationCsv::GetAnimIndex("run"), 1);
}

TEST_F(BasicResourcesThreads, CustomBytesStayWhileTheResourceLives) {
    AddCompressedFile({.id = 261, .name = "custom_1", .type = "custom"}, Bytes().Text("secret level").all);
    LoadCatalogue();
    std::string text;
    const auto res = Load(261, [&text](Resource& loaded) { text = loaded.GetStream()->ReadString(); });
    EXPECT_EQ(text, "secret level");
    // The callback has already read the stream to its end, yet this read gets the whole text
    // again.
    EXPECT_EQ(res->GetStream()->ReadString(), "secret level");
    Service().UnLoadResource(res);
    Frames();
    EXPECT_TRUE(res->IsDestroyed());
    EXPECT_EQ(res->GetStream(), nullptr);
}

TEST_F(BasicResourcesThreads, AnAnimationWaitsForTheResourceThatItsRequestNames) {
    catalogue.AddTable("animation", "isb", {{"1", "jump", "0"}, {"2", "run", "1"}});
    const Bytes clip = Bytes().Int(2).Text("").Text("run").Float(30).Byte(1).Int(0, 0).Byte(1);
    // The extra value holds the animation index above bit 24 and the length in milliseconds below
    // it. Here index 2 is "run", which loops, and 5000 gives 5 seconds; the next row has index 1,
    // "jump", and 0.25 seconds.
    AddCompressedFile({.id = 1000, .name = "run", .type = "anim", .extra = 2 << 24 | 5000}, clip.all);
    AddCompressedFile({.id = 1001, .name = "torn", .type = "anim", .extra = 1 << 24 | 250}, Bytes().Int(2, 999).all);
    AddProbe(1002, ProbeResource::Sliced);
    AddFile({.id = 1003, .name = "empty", .type = "anim"}, {});
    LoadCatalogue();
    // A looping animation reports this huge life, while its clip life is still the real length.
    EXPECT_EQ(AnimationResource::GetAnimationLife(1000), 10000000);
    EXPECT_FLOAT_EQ(AnimationResource::GetAnimationClipLife(1000), 5);
    EXPECT_FLOAT_EQ(AnimationResource::GetAnimationLife(1001), 0.25f);
    EXPECT_EQ(AnimationResource::GetAnimationLife(999), 0);

    // The last argument names 1002 as a resource that 1000 needs. That probe is parsed in three
    // slices, so it is not ready at once and 1000 has to wait for it.
    Service().LoadResourceByID(1000, {}, 2, 0, 1002);
    const auto res = Load(1000);
    EXPECT_TRUE(res->GetNeedResource(1002)->IsLoaded());
    const runtime::Ref<runtime::Object> loaded = res->InstantiateSceneNodeAndCombine({});
    EXPECT_EQ(loaded->Name(), "run");
    EXPECT_TRUE(Load(1001)->HasFailed());
    EXPECT_FALSE(Load(1003)->IsLoaded());
    EXPECT_TRUE(log.Contains("资源文件已损坏，请检查资源empty anim"));
    StopServices();
    EXPECT_FALSE(loaded);
}

TEST_F(BasicResources, AVideoWithoutItsClipCountsAsMissing) {
    AddFile({.id = 1000, .name = "intro", .type = "video"}, BundleWriter().Add("a", AssetKind::Bytes, "a").Bytes());
    LoadCatalogue();
    // The bundle is readable but has no video in it. That ends as a missing file, after which a
    // new request returns null and no callback is made.
    EXPECT_EQ(Load(1000, Recorder())->GetResState(), eResourceState::eNoFile);
    EXPECT_EQ(Service().LoadResourceByID(1000), nullptr);
    EXPECT_THAT(notified, testing::IsEmpty());
}

TEST_F(BasicResources, BytesArriveInABundleOnTheNativeWebPlatform) {
    LoadCatalogue();
    PlatformDefine::s_RuntimePlatform = eEnginePlatform::eWebGLNative;
    // This resource is made by hand and not by the service, so the test itself supplies the
    // bundle, starts the load and destroys the resource.
    const auto res = Resource::Make<ProbeResource>(std::make_shared<ResInfo>("a", "res/", 1, kProbeType, 0, 1000));
    res->SetAB(runtime::Bundle::FromBytes(BundleWriter().Add("a", AssetKind::Bytes, "content").Bytes()));
    res->TryLoadAB();
    EXPECT_TRUE(res->LoadCustom());
    // The probe takes its text from its stream, so the content of the asset must have got there
    // from the bundle.
    EXPECT_EQ(res->text, "content");
    res->Destroy();
    EXPECT_EQ(OpenBundles(), 0);
}

}  // namespace
