/*
 * Loads meshes, joints, materials and textures as resources of a catalogue and checks their
 * content, errors and lifetime. A test adds files and dependencies first, then calls
 * LoadCatalogue, then Load; ContentOf takes the object out of the resource, and Release unloads
 * it. Materials of combined templates skip the catalogue: ReadCombined drives their loader by
 * hand. The fixture registers the shaders, property ids and pink error texture that the loaders
 * look up in global state.
 */
#include <gmock/gmock.h>

#include "resources/core/ErrorTextures.h"
#include "resources/loaders/CombineMaterialLoader.h"
#include "resources/loaders/JointResource.h"
#include "runtime/graphics/Mesh.h"
#include "tests/support/BundleWriter.h"
#include "tests/support/ResourceFixture.h"
#include "tests/support/TokenWriter.h"

using namespace LightQz;
using runtime::Ref;
using runtime::Shader;

namespace {

class TypedResources : public ResourceFixture {
protected:
    static constexpr int kPlainShader = 1, kShaderWithShadow = 2;
    static constexpr int kMainTex = 10, kDetailTex = 11, kTint = 12, kGloss = 13;

    TypedResources() {
        ShaderManager& shaders = *ShaderManager::Inst;
        // These maps decide which ids in a stored section are known: shader 77 and property 99 are
        // absent, and the damaged materials rely on that.
        shaders.m_mats[kPlainShader] = Shader::Register("typed/unlit/texture");
        shaders.m_mats[kShaderWithShadow] = Shader::Register("typed/player");
        shaders.m_dicProEngineID2NativeID = {{kMainTex, Shader::Id("_MainTex")},
                                             {kDetailTex, Shader::Id("_DetailTex")},
                                             {kTint, Shader::Id("_Color")},
                                             {kGloss, Shader::Id("_TypedGloss")}};
        ErrorTextures::SetErrorTex("pink", pink.Get());
    }
    // Resets the global textures before pink, a member, is destroyed.
    ~TypedResources() override { ErrorTextures::Reset(); }

    template <class T>
    static T* ContentOf(const std::shared_ptr<Resource>& res) {
        return dynamic_cast<T*>(res->InstantiateSceneNodeAndCombine({}));
    }
    static void Release(const std::shared_ptr<Resource>& res) {
        Service().UnLoadResource(res);
        ResourceSingleton::UnLoadUnRefResource();
    }
    /// Reads a material as a combined template does, one step in each call, and returns the number of calls.
    int ReadCombined(const Bytes& section) {
        RuvoStream stream = section.Stream();
        // The loader is given a pointer to the local stream, so after this method a test may ask
        // for the result or destroy the loader, but not parse further.
        combined = std::make_unique<CombineMaterialLoader>("house", &stream, false, textures);
        int calls = 1;
        while (!combined->ProceedParsing(0, 0)) {
            ++calls;
        }
        return calls;
    }
    static MaterialSection MaterialWith(std::vector<Bytes> properties, int version = 3) {
        return {.version = version, .shaderId = kPlainShader, .properties = std::move(properties)};
    }

    const Ref<runtime::Texture2D> pink = runtime::Make<runtime::Texture2D>();
    const CombineMaterialLoader::Textures textures{runtime::Make<runtime::Texture2D>(),
                                                   runtime::Make<runtime::Texture2D>()};
    std::unique_ptr<CombineMaterialLoader> combined;
};
using TypedResourcesThreads = TypedResources;

TEST_F(TypedResourcesThreads, MeshesAndJointsLoadOnAWorkerOrInASlot) {
    AddCompressedFile({.id = 1000, .name = "rock", .type = "mesh"}, MeshSection::Quad().Write().all);
    JointSection skeleton;
    skeleton.bones.resize(25);
    AddCompressedFile({.id = 1001, .name = "hero", .type = "bone"}, skeleton.Write().all);
    LoadCatalogue();
    for (const bool withoutWorkers : {false, true}) {
        const runtime::ScopedAssign flash(GlobalConfig::s_PlatformFlash, withoutWorkers);
        const auto rock = Load(1000), hero = Load(1001);
        // These references do not keep their objects alive, which is how the end of the loop can
        // see that Release destroyed them.
        const Ref<runtime::Mesh> mesh = ContentOf<runtime::Mesh>(rock);
        const Ref<JointAsset> joints = ContentOf<JointAsset>(hero);
        ASSERT_TRUE(mesh && joints);
        EXPECT_EQ(mesh->VertexCount(), 4);
        EXPECT_EQ(ContentOf<runtime::Mesh>(rock), mesh.Get());
        EXPECT_EQ(dynamic_cast<JointResource&>(*hero).GetBoneNum(), 25);
        Release(rock);
        Release(hero);
        EXPECT_FALSE(mesh || joints);
    }
}

TEST_F(TypedResourcesThreads, DamagedFilesFailAloneAndFreeTheirSlots) {
    MeshSection badIndex = MeshSection::Quad();
    badIndex.indexes[0] = 9;
    // An empty error means that only the failure itself is checked, not a log line. The refused
    // kTint property is logged with the shader's id for _Color, so ids are translated before the
    // property is rejected, while the unmapped 99 is reported as stored.
    const struct {
        std::string type;
        Bytes file;
        std::string error;
    } cases[] = {
        {"mesh", {}, ""},
        {"mesh", Bytes().Int(221), "Unexpected end of file"},
        {"mesh", Bytes().Int(250, 1 << 30, 399), "读取字节超出流限制"},
        {"mesh", Bytes().Int(7, 399), "未知Token7 资源damaged"},
        {"mesh", badIndex.Write(), "uses vertex 9"},
        {"bone", {}, ""},
        {"bone", Bytes().Int(1000, 0), "Unexpected end of file"},
        {"bone", JointSection{.bones = {{"hips", 5}}}.Write(), "parent does not exist"},
        {"material", {}, "资源不存在 资源damaged"},
        {"material", Bytes().Int(1100), "Unexpected end of file"},
        {"material", Bytes().Int(1200, 1199), "未知Token1200 资源damaged"},
        {"material", MaterialSection{.shaderId = 77}.Write(), "错误的shaderid 77 资源damaged"},
        {"material", MaterialWith({Bytes().Int(kTint, 11, 0)}).Write(),
         "无法识别的材质属性" + std::to_string(Shader::Id("_Color")) + " 资源damaged"},
        {"material", MaterialWith({MaterialSection::Float(99, 1)}).Write(), "has the property 99"},
        {"merge", Bytes().Int(1), "逻辑错误已经被删除的资源"},
    };
    int32_t id = 1000;
    // Each round gets files of its own, so the ids run on: 15 cases take 1000 to 1014, the intact
    // mesh 1015, and the second round starts at 1016.
    for (const bool withoutWorkers : {false, true}) {
        for (const auto& [type, file, error] : cases) {
            AddFile({.id = id, .name = "damaged" + std::to_string(id), .type = type},
                    type == "material" ? file.all : Compressed(file.all));
            ++id;
        }
        AddCompressedFile({.id = id++, .name = "rock" + std::to_string(withoutWorkers), .type = "mesh"},
                          MeshSection::Quad().Write().all);
    }
    LoadCatalogue();

    // The ids have to be walked in the order in which the files were added, since they alone match
    // a case to its file.
    id = 1000;
    for (const bool withoutWorkers : {false, true}) {
        const runtime::ScopedAssign flash(GlobalConfig::s_PlatformFlash, withoutWorkers);
        for (const auto& [type, file, error] : cases) {
            SCOPED_TRACE(type + ": " + error);
            log.Clear();
            const auto res = Load(id++);
            EXPECT_TRUE(res->HasFailed());
            EXPECT_FALSE(res->IsLoaded());
            EXPECT_TRUE(error.empty() || log.Contains(error));
        }
        // An intact mesh must still load after all the failures, which it could not if they kept
        // their slots.
        EXPECT_TRUE(Load(id++)->IsLoaded());
    }
}

TEST_F(TypedResources, AMaterialTakesItsTexturesFromItsDependencies) {
    AddFile({.id = 1001, .name = "bark", .type = "tex"},
            BundleWriter().Add("bark", runtime::AssetKind::Image, runtime::EncodePng(runtime::Image(5, 1))).Bytes());
    AddCompressedFile({.id = 1002, .name = "rock", .type = "mesh"}, MeshSection::Quad().Write().all);
    // The id -1 stands for no texture: it gives the pink one and no complaint about a missing
    // dependency.
    MaterialSection stored = MaterialWith(
        {MaterialSection::Texture(kMainTex, 1001, {2, 3}, {4, 5}), MaterialSection::Texture(kDetailTex, -1),
         MaterialSection::Vector(kTint, {1, 2, 3, 4}), MaterialSection::Float(kGloss, 0.5f)});
    stored.queue = 2450;
    AddFile({.id = 1000, .name = "tree", .type = "material"}, stored.Write().all);
    AddFile({.id = 1003, .name = "odd", .type = "material"},
            MaterialWith({MaterialSection::Texture(kMainTex, 1001), MaterialSection::Texture(kDetailTex, 1002)})
                .Write()
                .all);
    catalogue.AddDependencies(1000, {1001});
    // The material odd uses 1001 but declares only 1002, which is a mesh, so neither of its
    // textures can be resolved.
    catalogue.AddDependencies(1003, {1002});
    const runtime::ScopedAssign fastRead(GlobalConfig::s_bOpenFastCsvRead, true);
    LoadCatalogue();

    const auto tree = Load(1000);
    const Ref<runtime::Material> material = ContentOf<runtime::Material>(tree);
    ASSERT_TRUE(material);
    EXPECT_FALSE(log.Contains("resource ->("));
    EXPECT_EQ(ContentOf<runtime::Material>(tree), material.Get());
    EXPECT_EQ(material->Name(), "material");
    EXPECT_EQ(material->Queue(), 2450);
    EXPECT_EQ(material->MainTexture()->Width(), 5);
    // Scale and offset of the main texture share one vector: scale in x and y, offset in z and w.
    EXPECT_EQ(material->Vector(Shader::Id("_MainTex_ST")), (runtime::Vec4{2, 3, 4, 5}));
    EXPECT_EQ(material->GetTexture(Shader::Id("_DetailTex")), pink.Get());
    EXPECT_EQ(material->Color(), (runtime::Color{1, 2, 3, 4}));
    EXPECT_EQ(material->Float(Shader::Id("_TypedGloss")), 0.5f);
    EXPECT_TRUE(material->Has(Shader::Id("_TypedGloss")));

    // One id is not a dependency, and the other is not a texture.
    const runtime::Material* odd = ContentOf<runtime::Material>(Load(1003));
    EXPECT_EQ(odd->MainTexture(), pink.Get());
    EXPECT_EQ(odd->GetTexture(Shader::Id("_DetailTex")), pink.Get());
    EXPECT_TRUE(log.Contains("material has 1001 resource but missing in resourcerelationship  resource ->(odd)"));

    Release(tree);
    EXPECT_FALSE(material);
}

TEST_F(TypedResources, OldMaterialsDisableTheVertexPassIfTheirShaderHasAShadow) {
    // Versions 0 and 1 take the setting from the shader, while in version 2 the stored flag
    // decides, even against the shader. So the plain shader keeps its pass in version 1 but loses
    // it in version 2 with a stored true.
    const struct {
        int version, shader;
        bool stored, disabled;
    } cases[] = {{0, kShaderWithShadow, false, true},
                 {1, kShaderWithShadow, false, true},
                 {1, kPlainShader, false, false},
                 {2, kShaderWithShadow, false, false},
                 {2, kPlainShader, true, true}};
    for (const auto& [version, shader, stored, disabled] : cases) {
        ReadCombined(MaterialSection{.version = version, .shaderId = shader, .disableVertexPass = stored}.Write());
        ASSERT_TRUE(combined->IsComplete());
        EXPECT_EQ(combined->GetResult()->PassEnabled("Vertex"), !disabled) << version << " " << shader;
    }
}

TEST_F(TypedResources, ACombinedMaterialIndexesTheTextureList) {
    const int callsForOneProperty = ReadCombined(MaterialWith({MaterialSection::Texture(kMainTex, -1)}).Write());
    EXPECT_EQ(callsForOneProperty, 3) << "The version, the record and the end token take one call each.";
    EXPECT_EQ(combined->GetResult()->MainTexture(), pink.Get());
    EXPECT_FALSE(log.Contains("找不到"));

    // Of the two textures in the list, 1 is the last and 2 is past the end, which is logged and
    // replaced by pink without failing the material. Two indexed textures take two calls more than
    // one texture with -1, five in all.
    EXPECT_EQ(
        ReadCombined(
            MaterialWith({MaterialSection::Texture(kMainTex, 1), MaterialSection::Texture(kDetailTex, 2)}).Write()),
        callsForOneProperty + 2);
    EXPECT_TRUE(combined->IsComplete());
    EXPECT_EQ(combined->GetResult()->MainTexture(), textures[1].Get());
    EXPECT_EQ(combined->GetResult()->GetTexture(Shader::Id("_DetailTex")), pink.Get());
    EXPECT_TRUE(log.Contains("资源加载出现逻辑错误，合并资源house的纹理2找不到"));
    combined->Destroy();
    // The loader borrows the textures of the list, so Destroy() leaves them alone.
    EXPECT_TRUE(textures[1]);
}

TEST_F(TypedResources, AnOldCombinedMaterialOwnsItsEmbeddedTextures) {
    const auto embed = MaterialSection::EmbeddedTexture;
    // Version 2 keeps each texture's section inside the material; the empty one for _DetailTex
    // falls back to pink.
    ReadCombined(MaterialWith({embed(kMainTex, TextureSection().Write()), embed(kDetailTex, {})}, 2).Write());
    const Ref<runtime::Material> material = combined->GetResult();
    const Ref<runtime::Texture> texture = material->MainTexture();
    EXPECT_EQ(texture->Name(), "texture");
    EXPECT_EQ(material->GetTexture(Shader::Id("_DetailTex")), pink.Get());
    combined->Destroy();
    // Embedded textures belong to the loader and die with the material, but pink is shared and has
    // to survive.
    EXPECT_FALSE(material || texture);
    EXPECT_TRUE(pink);

    // A damaged texture fails the whole material, unlike an empty one.
    ReadCombined(MaterialWith({embed(kMainTex, TextureSection{.width = 2}.Write())}, 2).Write());
    EXPECT_FALSE(combined->IsVaild());
}

TEST_F(TypedResourcesThreads, TexturesArriveAsBytesOnTheWeb) {
    const TextureSection grass{.name = "blades", .wrapMode = 0, .filterMode = 0, .anisotropy = 4};
    // A bare end token, a width of 0 and a side of 4096 share one message, while the three cases
    // before them have their own.
    const std::pair<Bytes, std::string> damaged[] = {
        {{}, "纹理资源数据空，请检查资源damaged"},
        {Bytes().Int(1202, 1299), "未知Token1202 资源damaged"},
        {Bytes().Int(1200, 500, 1299), "资源文件已损坏，请检查资源damaged"},
        {Bytes().Int(1299), "an error occur in loading texture :"},
        {TextureSection{.width = 0}.Write(), "an error occur in loading texture :"},
        {TextureSection{.width = 4096, .height = 4096}.Write(), "an error occur in loading texture :"},
    };
    AddFile({.id = 1000, .name = "grass", .type = "tex"}, grass.Write().all);
    int32_t id = 1001;
    for (const auto& [file, error] : damaged) {
        AddFile({.id = id, .name = "damaged" + std::to_string(id), .type = "tex"}, file.all);
        ++id;
    }
    LoadCatalogue();
    const runtime::ScopedAssign web(PlatformDefine::s_RuntimePlatform, eEnginePlatform::eWebGLAndroid);

    id = 1001;
    for (const auto& [file, error] : damaged) {
        log.Clear();
        EXPECT_TRUE(Load(id++)->HasFailed()) << error;
        EXPECT_TRUE(log.Contains(error)) << error;
    }
    const auto res = Load(1000);
    const Ref<runtime::Texture2D> texture = ContentOf<runtime::Texture2D>(res);
    ASSERT_TRUE(texture);
    // The name comes from the section, not from the catalogue, and a 0 for the wrap and filter
    // modes means repeating and not smoothed.
    EXPECT_EQ(texture->Name(), "blades");
    EXPECT_EQ(texture->Pixel(0, 0), (runtime::Color{1, 0, 0, 1}));
    EXPECT_TRUE(texture->Repeat());
    EXPECT_FALSE(texture->Smooth());
    EXPECT_EQ(texture->Anisotropy(), 4);
    Release(res);
    EXPECT_FALSE(texture);
}

}  // namespace
