/*
 * Loads atlases and fonts along two paths and checks the objects that come out. The bundle tests
 * put files into a catalogue, load it and then fetch resources by id, so dependencies and
 * reference counts take part. The token stream tests write bytes by hand and give them straight to
 * a resource or a loader. Fonts from either path can end up in the shared CustomFontManager, which
 * is why several tests look them up there by name and size.
 */
#include <gmock/gmock.h>

#include "runtime/graphics/Image.h"
#include "tests/support/BundleWriter.h"
#include "tests/support/FontWriter.h"
#include "tests/support/ResourceFixture.h"
#include "ui/core/image/UIAtlas.h"
#include "ui/language/CustomFontManager.h"
#include "ui/resources/CustomFontLoader.h"
#include "ui/resources/FontConfigResource.h"
#include "ui/resources/FontResource.h"
#include "ui/resources/UIAssetManagers.h"
#include "ui/resources/UIAtlasLoader.h"
#include "ui/resources/UIFontLoader.h"
#include "ui/text/font/UIFont.h"

namespace {

using namespace LightQz;
using namespace runtime;

class UIAssetsTest : public ResourceFixture {
protected:
    static constexpr int32_t kAtlasId = 100000001, kUIFontId = 105000001;

    UIAssetsTest() {
        AddService<CustomFontManager>();
        RegisterUIAssetManagers(Service());
    }

    // Builds a bundle of one image and one component tree. The type is appended to the UI
    // namespace, and fields is the inside of a JSON object without its braces, so an empty string
    // gives a component with no fields set.
    static std::vector<uint8_t> TreeBundle(const std::string& name, const std::string& type,
                                           const std::string& fields) {
        const std::string tree = R"({"materials": {"m": {"shader": "Unlit/Transparent Colored", "textures":
            {"_MainTex": {"asset": "sheet.png"}}}}, "components": [{"type": "LightQz.CommonSystem.UICommon.UI.)" +
                                 type + R"(", "fields": {)" + fields + "}}]}";
        return BundleWriter()
            .Add("sheet.png", AssetKind::Image, EncodePng(Image(64, 64)))
            .Add(name, AssetKind::Tree, tree)
            .Bytes();
    }
    void AddAtlas() {
        // The sprite takes a 32 by 32 part of the 64 by 64 sheet, starting at x = 32. The tests
        // below rely on these numbers and on the name "glyphs".
        AddFile({.id = kAtlasId, .name = "common", .type = "uiatlas"},
                TreeBundle("common", "UIAtlas", R"("material": {"material": "m"},
                    "mSprites": [{"name": "glyphs", "x": 32, "width": 32, "height": 32}])"));
    }
    void AddDynamicFont() {
        AddFile({.id = 61, .name = "main", .type = "font"},
                BundleWriter().Add("Main.ttf", AssetKind::Font, "DejaVu Sans").Bytes());
    }
    /// Gives a new resource the file as the downloader would.
    template <class T>
    static std::shared_ptr<T> Parse(const Bytes& file) {
        // The resource info is made up on the spot, so no catalogue is needed. Its id 61 and font
        // type are the same for every T.
        const auto res = Resource::Make<T>(std::make_shared<ResInfo>("web", "res/", 1, eResType::eFont, 0, 61));
        res->SetStream(std::make_shared<RuvoStream>(Compressed(file.all), true));
        res->LoadCustom();
        return res;
    }
    // The reference cast throws when the resource yields something other than a Node, while a node
    // without the component gives a null pointer.
    template <class T>
    static T* ComponentOf(Resource& res) {
        return dynamic_cast<Node&>(*res.InstantiateSceneNodeAndCombine({})).Get<T>();
    }
    // The size is state of the resource and selects the font that the next instantiation returns,
    // so it has to be set first.
    static Font* FontOfSize(Resource& res, int size) {
        dynamic_cast<FontResource&>(res).SetFontSize(size);
        return dynamic_cast<Font*>(res.InstantiateSceneNodeAndCombine({}));
    }
};

TEST_F(UIAssetsTest, AUIFontFindsItsAtlasInAnotherBundleAndBothGoWhenReleased) {
    AddAtlas();
    AddFile({.id = kUIFontId, .name = "digits", .type = "uifont"},
            TreeBundle("digits", "UIFont", R"("mAtlas": {"asset": "common"},
                "mFont": {"mSize": 18, "mSpriteName": "glyphs", "mSaved": [{"index": 49, "advance": 7}]})"));
    catalogue.AddDependencies(kUIFontId, {kAtlasId});
    LoadCatalogue();
    const auto res = Load(kUIFontId);
    const Ref<UIFont> font = ComponentOf<UIFont>(*res);
    // A second instantiation gives the same component, so callers share one UIFont instead of
    // getting copies.
    EXPECT_EQ(font, ComponentOf<UIFont>(*res));
    EXPECT_EQ(font->bmFont()->GetGlyph('1')->advance, 7);
    // In x the sprite starts at 32 / 64 = 0.5. Sprite rows count from the top and texture
    // coordinates from the bottom, so y is 1 - 32 / 64 = 0.5.
    EXPECT_EQ(font->uvRect(), (Rect{0.5f, 0.5f, 0.5f, 0.5f}));

    const Ref<UIAtlas> atlas = font->atlas();
    const Ref<Texture> texture = atlas->texture();
    Service().UnLoadResource(res);
    // The atlas is a dependency of the font and can only become unreferenced after the font has
    // let go of it, so two passes run before all three are expected to be gone. The Refs are not
    // cleared by the test; they turn false when their objects are destroyed.
    ResourceSingleton::UnLoadUnRefResource();
    ResourceSingleton::UnLoadUnRefResource();
    EXPECT_FALSE(font || atlas || texture);
}

TEST_F(UIAssetsTest, ADamagedBundleFailsAlone) {
    AddAtlas();
    // Each file is damaged in its own way: this atlas holds a UIFont, the next has a replacement
    // that forms a cycle, "noise" is not a bundle at all, and "nofont" is a readable bundle
    // without a font asset.
    AddFile({.id = kAtlasId + 1, .name = "wrong", .type = "uiatlas"}, TreeBundle("wrong", "UIFont", ""));
    AddFile({.id = kAtlasId + 2, .name = "loop", .type = "uiatlas"},
            TreeBundle("loop", "UIAtlas", R"("mReplacement": "")"));
    AddFile({.id = kUIFontId, .name = "noise", .type = "uifont"}, {1, 2, 3});
    AddFile({.id = 61, .name = "nofont", .type = "font"}, BundleWriter().Add("a", AssetKind::Bytes, "a").Bytes());
    AddFile({.id = kUIFontId + 1, .name = "digits", .type = "uifont"},
            TreeBundle("digits", "UIFont", R"("mAtlas": {"asset": "loop"})"));
    catalogue.AddDependencies(kUIFontId + 1, {kAtlasId + 2});
    LoadCatalogue();
    for (const int32_t id : {kAtlasId + 1, kAtlasId + 2, kUIFontId, 61}) {
        EXPECT_TRUE(Load(id)->HasFailed()) << id;
    }
    EXPECT_TRUE(log.Contains("资源文件已损坏，请检查资源wrong uiatlas"));
    EXPECT_TRUE(log.Contains("form a cycle"));
    // A failed dependency does not fail the resource that needs it. The font loads and its atlas
    // is simply null.
    const auto font = Load(kUIFontId + 1);
    ASSERT_TRUE(font->IsLoaded()) << "It needs a damaged atlas.";
    EXPECT_EQ(ComponentOf<UIFont>(*font)->atlas(), nullptr);
    EXPECT_NE(ComponentOf<UIAtlas>(*Load(kAtlasId))->GetSprite("glyphs"), nullptr);
}

TEST_F(UIAssetsTest, ADynamicFontIsRegisteredByItsLowerCaseName) {
    AddDynamicFont();
    LoadCatalogue();
    CustomFontManager& fonts = *CustomFontManager::Inst;
    // This string is the name by which LoadFontByFontName finds the resource. It is in lower case,
    // and the request for "MAIN" still matches it.
    Service().CheckResInfo(61)->m_ExtString = "main";
    EXPECT_FALSE(fonts.LoadFontByFontName("other", {}));
    EXPECT_TRUE(fonts.LoadFontByFontName("MAIN", {}));
    const auto res = Load(61);
    Font* font = FontOfSize(*res, 12);
    EXPECT_TRUE(font->Dynamic());
    EXPECT_EQ(fonts.GetFontByFontName("mAin", 0), font);
    EXPECT_EQ(fonts.GetFontByResName("main", 0), font);
    // A dynamic font is registered under size 0 whatever size was asked for, so a lookup with 12
    // finds nothing even though the font was fetched with FontOfSize(12).
    EXPECT_EQ(fonts.GetFontByFontName("main", 12), nullptr);

    // Unlike the lookups, unloading compares the name exactly: "Main" leaves the reference count
    // at 3, and only "main" brings it down to 2 and removes the registration.
    fonts.UnloadFontByFontName("Main");
    EXPECT_EQ(res->GetRef(), 3);
    fonts.UnloadFontByFontName("main");
    EXPECT_EQ(res->GetRef(), 2);
    EXPECT_EQ(fonts.GetFontByFontName("main", 0), nullptr);
}

TEST_F(UIAssetsTest, PrerenderedFontsAreBuiltOncePerSize) {
    Bytes file;
    file.Int(1300, 1).Add(PrerenderedFont("Small", 12)).Add(TextureSection{.name = "first"}.Write());
    file.Int(7, 1).Add(PrerenderedFont("Large", 24, true)).Add(TextureSection{.name = "last"}.Write()).Int(1399);
    const auto res = Parse<LightQzFontResource>(file);

    Glyph glyph;
    Font* large = FontOfSize(*res, 24);
    ASSERT_TRUE(large->GetGlyph('A', glyph));
    EXPECT_EQ((std::array{glyph.advance, glyph.minX, glyph.maxX, glyph.minY, glyph.maxY}),
              (std::array{24, 1, 8, -3, 6}));
    EXPECT_EQ(glyph.bottomRight, (Vec2{0.25f, 1}));
    EXPECT_EQ(FontOfSize(*res, 24), large);
    EXPECT_EQ(CustomFontManager::Inst->GetFontByFontName("large", 24), large);
    // Size 0 picks the last font in the file without a warning, as its texture name shows.
    EXPECT_EQ(FontOfSize(*res, 0)->Material()->MainTexture()->Name(), "last");
    EXPECT_FALSE(log.Contains("Use defualt font"));
    // No font has size 13, so the one of size 12 is returned and a message is logged. The log
    // keeps its lines, so the check that the message is absent has to come before this call.
    EXPECT_EQ(FontOfSize(*res, 13)->Size(), 12);
    EXPECT_TRUE(log.Contains("Use defualt font"));

    res->Destroy();
    EXPECT_EQ(CustomFontManager::Inst->GetFontByFontName("large", 24), nullptr);
    EXPECT_EQ(CustomFontManager::Inst->GetFontByFontName("small", 0), nullptr);
    EXPECT_FALSE(Parse<LightQzFontResource>(Bytes().Int(1399))->IsLoaded());
    EXPECT_TRUE(log.Contains("font num is 0: "));
    // Where a file without fonts only ends up not loaded, this one breaks off after its second
    // number and throws.
    EXPECT_THROW(Parse<LightQzFontResource>(Bytes().Int(1300, 1000000)), Error);
}

TEST_F(UIAssetsTest, APrerenderedFontAnswersToAllItsNamesAtItsSize) {
    Bytes file;
    RuvoStream stream =
        file.Int(1300, 1).Add(PrerenderedFont("Small", 12)).Add(TextureSection().Write()).Int(1399).Stream();
    CustomFontLoader loader("small", &stream, 61);
    loader.ProceedParsing(0, 0);
    ASSERT_EQ(loader.Fonts().size(), 1u);
    const FontData& font = loader.Fonts().front();
    // The font answers to both names but only at its own size, and it does not answer to "A".
    EXPECT_TRUE(font.CheckFont("Small", 12) && font.CheckFont("Family", 12));
    EXPECT_FALSE(font.CheckFont("Small", 13) || font.CheckFont("A", 12));
}

TEST_F(UIAssetsTest, TheLastRecordOfAFontConfigurationCounts) {
    Bytes file;
    file.Int(1300, 1).Text("old").Int(10, 0).Text("x").Int(1300, 1).Text("main").Int(20, 1).Text("a").Text("你好");
    const auto res = Parse<FontConfigResource>(file.Int(1399));
    const auto entries = res->Entries();
    ASSERT_EQ(entries.size(), 1u);
    // Nothing of the "old" record survives. Within the last record the second text becomes chars,
    // not the "a" before it.
    EXPECT_EQ(entries[0].fontSize, 20);
    EXPECT_EQ(entries[0].chars, "你好");
}

TEST_F(UIAssetsTest, AnAtlasIsReadFromTheTokenStream) {
    // The material below refers to its shader as 5 and to its texture property as 1, so both
    // numbers must be mapped before parsing starts.
    ShaderManager::Inst->m_mats[5] = Shader::Find("Unlit/Transparent Colored");
    ShaderManager::Inst->m_dicProEngineID2NativeID[1] = Shader::Id("_MainTex");
    Bytes sprites;
    sprites.Int(700).Float(8).Int(2).Text("LightQz.CommonSystem.UICommon.Internal.BMGlyph").Int(0);
    sprites.Add(SpriteRecord("icon", 1, 2, 3, 4));
    const Bytes material = MaterialSection{.shaderId = 5, .properties = {MaterialSection::Texture(1, 0)}}.Write();

    RuvoStream stream = Bytes(sprites).Byte(1).Int(1).Add(TextureSection().Write()).Add(material).Int(799).Stream();
    UIAtlasLoader loader("icons", &stream);
    loader.ProceedParsing(0, 0);
    ASSERT_TRUE(loader.IsComplete());
    UIAtlas* atlas = loader.GetResult()->Get<UIAtlas>();
    EXPECT_EQ(atlas->pixelSize(), 8);
    EXPECT_THAT(atlas->GetListOfSprites(), testing::ElementsAre("icon"));
    EXPECT_EQ(atlas->GetSprite("icon")->PixelRect(), (Rect{1, 2, 3, 4}));
    EXPECT_EQ(atlas->texture()->Name(), "texture");
    // Both loaders hold the address of the same stream variable, so the first one is finished with
    // before the stream is overwritten. The sprite bytes are copied for each stream and stay
    // unchanged.
    loader.Destroy();

    stream = Bytes(sprites).Byte(1).Int(1).Add(TextureSection{.width = 9}.Write()).Add(material).Int(799).Stream();
    UIAtlasLoader damaged("icons", &stream);
    damaged.ProceedParsing(0, 0);
    // The texture differs only in its width of 9, and that is enough to make the whole atlas
    // invalid.
    EXPECT_FALSE(damaged.IsVaild());
    EXPECT_TRUE(log.Contains("Load texture fail in uiatlas(icons)"));
}

TEST_F(UIAssetsTest, AUIFontFromTheTokenStreamResolvesItsResources) {
    AddAtlas();
    AddDynamicFont();
    LoadCatalogue();
    const auto atlas = Load(kAtlasId), dynamic = Load(61);
    const auto read = [&](const UIFontRecord& record) {
        RuvoStream stream = Bytes().Int(700).Add(record.Write()).Int(799).Stream();
        UIFontLoader loader("digits", &stream);
        // The record names its atlas and font by id only, so the loaded resources are handed over
        // before parsing resolves those ids.
        loader.SetRelatedResource(atlas);
        loader.SetRelatedResource(dynamic);
        loader.ProceedParsing(0, 0);
        EXPECT_TRUE(loader.IsComplete());
        return loader.GetResult()->Get<UIFont>();
    };
    EXPECT_EQ(read({.atlasId = kAtlasId})->sprite()->x, 32);
    EXPECT_TRUE(read({.fontId = 61})->isDynamic());
    // Neither 5 nor 6 was handed over. The loader still completes, and the font is left without a
    // material.
    EXPECT_EQ(read({.atlasId = 5, .fontId = 6})->material(), nullptr);
    EXPECT_TRUE(log.Contains("fail to load atlas resource 5"));
}

}  // namespace
