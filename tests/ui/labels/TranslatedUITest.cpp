/*
 * Checks how a loaded translation changes labels and images of a UI instance, and how label styles
 * are stored and looked up. A test adds its styles, then calls LoadTranslation, which writes
 * texts, image words and styles to a stream and reads them back through the localization. After
 * that it builds an inactive template and passes it to Instantiate, which applies everything.
 * Styles added after the load would not reach the instance. The fixture puts its own language and
 * font services in place for the duration of a test.
 */
#include "data/stream/RuvoStream.h"
#include "kernel/core/EngineErrors.h"
#include "kernel/data/WorldType.h"
#include "resources/core/ResInfo.h"
#include "runtime/core/Scope.h"
#include "runtime/platform/Files.h"
#include "tests/ui/labels/LabelFixture.h"
#include "ui/core/image/UISprite.h"
#include "ui/core/image/UITexture.h"
#include "ui/language/CustomFontManager.h"
#include "ui/language/LanguageSingleton.h"
#include "ui/language/Localization.h"
#include "ui/language/style/UILabelStyleManager.h"
#include "ui/language/style/UILabelStyleSysData.h"
#include "ui/resources/UIResource.h"

namespace {

using namespace LightQz;
using runtime::Node;
using Styles = UILabelStyleManager;

class TranslatedUITest : public LabelFixture {
protected:
    TranslatedUITest() { languages.SetCurLanguage("german"); }
    ~TranslatedUITest() override {
        // These clean-ups touch static state that would leak into other tests. They run in the
        // destructor body, while the language service is still alive.
        languages.SetCurLanguage("");
        Language::Localization::Inst().Clear();
        UILabelStyleGlobalData::Reset();
    }

    // The table is keyed by the hash of the path, which is also stored in the entry. The caller
    // fills in the returned style in place.
    UILabelStylePropData& AddStyle(const std::string& path) {
        const int32_t id = Styles::GetStringHashCode(path);
        UILabelStyleMainData& entry = styles.m_allLabelDatas[id];
        entry.m_hashID = id;
        entry.m_objPath = path;
        entry.m_styleInfo.mFontName = "Main";
        return entry.m_styleInfo;
    }
    static std::vector<uint8_t> BytesOf(RuvoStream& stream) {
        return {stream.GetByteBuffer().begin(), stream.GetByteBuffer().end()};
    }
    /// Loads a translation with one text, two images with words, and `styles`.
    void LoadTranslation() {
        RuvoStream out({}, false);
        // The count is that of entries, not of strings: an entry of a text table is a key with its
        // translation, and an entry of an image is a text with its style.
        const auto write = [&](int32_t count, std::initializer_list<std::string_view> texts) {
            out.WriteInt(count);
            std::ranges::for_each(texts, [&](std::string_view text) { out.WriteString(text); });
        };
        const char* style =
            R"({"fontSize": 30, "localPos": {"x": 10, "y": 5}, "size": {"x": 4, "y": 0}, "bOutLight": true})";
        write(0, {});
        // The stream holds a backslash followed by n, which is shown as a line break. In the next
        // table the n after two backslashes is left as it is.
        write(1, {"go", "los\\n!"});
        write(1, {"Hi\\nyou", "Hallo\\ndu \\\\n"});
        // Two images follow. Each has a key made of atlas and picture name, then its own count of
        // words; the second key, "-banner", has an empty atlas part because it belongs to a
        // texture.
        write(2, {"atlas-start"});
        write(3, {"go", style, "second", "", "third", style});
        out.WriteString("-banner");
        write(1, {"go", style});
        styles.SaveToStreamData(out);
        RuvoStream in(BytesOf(out), true);
        Language::Localization::Inst().Load(in);
    }
    /// Does what the UI object service does with a new instance of a template.
    void Instantiate(Node& instance) {
        UIResource::uiroot() = &root->Transform();
        const auto resource = Resource::Make<UIResource>(std::make_shared<ResInfo>());
        // The instance is still inactive here, so texts and styles are in place before it is
        // switched on.
        resource->ComBinScenenode1(&instance, eCullLayerDefine::eCL_UI);
        instance.SetActive(true);
        Frames();
    }
    Node* NewTemplate() {
        Node* node = Node::Create("Panel");
        node->SetLayer(root->Layer());
        node->SetActive(false);
        return node;
    }

    LanguageSingleton languages;
    CustomFontManager fonts;
    // Declared after the two services, so the former pointers are restored before the services are
    // destroyed.
    runtime::ScopedAssign<LanguageSingleton*> languageService{LanguageSingleton::Inst, &languages};
    runtime::ScopedAssign<CustomFontManager*> fontService{CustomFontManager::Inst, &fonts};
    UILabelStyleSysData styles;
};

TEST_F(TranslatedUITest, ALabelIsTranslatedAndRestyledByItsAuthoredPathAndText) {
    // Each step multiplies by 31 and adds the character: (97 * 31 + 98) * 31 + 99 = 96354. Stored
    // ids depend on this exact result.
    EXPECT_EQ(Styles::GetStringHashCode("abc"), 96354);
    // A style's path is the node names from the root down, the root in lower case, and may end in
    // "_" and the authored text. The lookup uses the text before translation, so "Hi" and not
    // "Hallo".
    UILabelStylePropData& style = AddStyle("panel.Bg.title_Hi\nyou");
    style.mPos = {3, 4, 0};
    style.fontSize = 10;
    style.overflowMethod = UIEnum::eOverflow::eResizeHeight;
    style.width = 222;
    style.height = 333;
    // This style is only partly taken over: the label moves to x 7 but keeps its font size of 20.
    UILabelStylePropData& refused = AddStyle("panel.Bg.effect");
    refused.eType = eUILabelStylePropType::eLabelEx;
    refused.mPos = {7, 0, 0};
    refused.mTrueFont = false;
    LoadTranslation();

    Node* instance = NewTemplate();
    Node* background = Node::Create("Bg", instance);
    UILabel *title = AddLabel("Hi\nyou", background), *other = AddLabel("Bye\nnow", background);
    auto* effect = AddLabel<UILabelExt>("Hi", background);
    title->GetNode().SetName("title");
    effect->GetNode().SetName("effect");
    Instantiate(*instance);

    EXPECT_EQ(title->text(), "Hallo\ndu \\\\n");
    // The 50 is half of the old width of 100, not of 222, so position and pivot are applied before
    // the new width.
    EXPECT_EQ(title->Transform().LocalPosition().x, 3 + 50);  // The new pivot moves the node.
    EXPECT_EQ(title->width(), 222);
    // The label resizes its height to the text, so the 333 of the style gives way to two lines of
    // 10 pixels.
    EXPECT_EQ(title->height(), 20);
    EXPECT_TRUE(log.Contains("atKivo！！Main"));
    EXPECT_EQ(other->text(), "Bye\nnow");
    EXPECT_EQ(other->fontSize(), 20);
    EXPECT_EQ(effect->Transform().LocalPosition().x, 7);
    EXPECT_EQ(effect->fontSize(), 20);
}

TEST_F(TranslatedUITest, WhatAScriptSetsOnAHiddenLabelStays) {
    AddStyle("panel.page.title_Hi").fontSize = 10;
    LoadTranslation();
    Node* instance = NewTemplate();
    Node* page = Node::Create("page", instance);
    page->SetActive(false);
    UILabel* title = AddLabel("Hi", page);
    title->GetNode().SetName("title");
    Instantiate(*instance);
    // Labels on an inactive page are styled along with the instance. Activating the page later
    // does not apply the style again, or the 33 set in between would be lost.
    EXPECT_EQ(title->fontSize(), 10);
    title->SetfontSize(33);
    page->SetActive(true);
    Frames();
    EXPECT_EQ(title->fontSize(), 33);

    title->Settext("5 / 9");
    // The copy must keep what the script has set, text and size alike, and not fall back to the
    // authored text or the style.
    runtime::Node* copy = runtime::Clone(page);  // As while a player drags it.
    copy->SetParent(instance, runtime::Keep::Local);
    Frames();
    EXPECT_EQ(copy->GetBelow<UILabel>()->text(), "5 / 9");
    EXPECT_EQ(copy->GetBelow<UILabel>()->fontSize(), 33);
}

TEST_F(TranslatedUITest, ImagesShowTheWordsOfTheirCurrentPicture) {
    LoadTranslation();
    Node* instance = NewTemplate();
    auto* sprite = Add<UISprite>(instance);
    // Only "start" has words in the translation; "blank" is there to show that they disappear with
    // the picture.
    sprite->Setatlas(MakeAtlas({MakeSpriteData("start", {0, 0, 8, 8}), MakeSpriteData("blank", {8, 0, 8, 8})}));
    sprite->SetrawPivot(UIEnum::ePivot::eLeft);
    sprite->Setdepth(6);
    auto* texture = Add<UITexture>(instance);
    Instantiate(*instance);
    sprite->SetspriteName("start");

    const std::vector<UILabelExt*> words = sprite->GetNode().GetAllBelow<UILabelExt>();
    ASSERT_EQ(words.size(), 3u);
    EXPECT_EQ(words[0]->text(), "los\n!");
    // Words lie one above their image, here 6 + 1, and follow when its depth changes.
    EXPECT_EQ(words[0]->depth(), 7);
    EXPECT_EQ(words[0]->width(), 100);
    // Style positions count from the centre of the image. The pivot of this sprite is at its left
    // edge, 50 pixels from the centre, so x becomes 10 + 50.
    EXPECT_EQ(words[0]->Transform().LocalPosition(), (runtime::Vec3{60, 5, 0}));
    EXPECT_TRUE(words[0]->EffectOutLight());
    EXPECT_EQ(words[1]->text(), "second");
    EXPECT_EQ(words[2]->text(), "");
    // The labels are switched off rather than destroyed, and the same ones return with the
    // picture. That is why the sprite still has three children at the end.
    sprite->SetspriteName("blank");
    EXPECT_FALSE(words[0]->Enabled());
    sprite->SetspriteName("start");
    EXPECT_TRUE(words[0]->ActiveAndEnabled());
    sprite->Setdepth(20);
    EXPECT_EQ(words[0]->depth(), 21);
    sprite->SetEnabled(false);
    EXPECT_FALSE(words[0]->Enabled());
    sprite->SetEnabled(true);
    EXPECT_TRUE(words[0]->ActiveAndEnabled());
    EXPECT_EQ(sprite->GetNode().ChildCount(), 3);
    // The clone brings its word labels along and must adopt them; creating new ones would give six
    // children.
    Node* copy = runtime::Clone(&sprite->GetNode());
    copy->SetParent(instance, runtime::Keep::Local);
    Frames();
    EXPECT_EQ(copy->ChildCount(), 3);
    EXPECT_TRUE(copy->GetBelow<UILabelExt>()->ActiveAndEnabled());
    EXPECT_EQ(copy->GetBelow<UILabelExt>()->text(), "los\n!");

    auto* banner = runtime::Make<runtime::Texture2D>(4, 4);
    // The suffix "_rgb" is ignored in the lookup, so this texture matches the key "-banner".
    banner->SetName("banner_rgb");
    texture->SetMainTexture(banner);
    ASSERT_NE(texture->GetNode().GetBelow<UILabelExt>(), nullptr);
    texture->SetMainTexture(nullptr);
    EXPECT_EQ(texture->GetNode().GetBelow<UILabelExt>(), nullptr);
}

TEST_F(TranslatedUITest, StylesSurviveBothFormsAndDamageIsReported) {
    auto* label = AddLabel<UILabelExt>("Hi");
    label->SetEffectCenter(true);
    label->SetEffectGradientColorDown({0.25f, 0, 1, 1});
    label->Setdepth(0x01020304);
    UILabelStylePropData& style = AddStyle("a");
    style.Collect(label->GetNode());
    const auto differencesTo = [&](const UILabelStyleSysData& table) {
        // The hash of a path with a single character is the code of that character, so 'a' serves
        // as the id.
        std::vector<UILabelStyleCompareItemData> items;
        style.IsEqual(table.m_allLabelDatas.At('a').m_styleInfo, items);
        return items;
    };

    RuvoStream out({}, false);
    styles.SaveToStreamData(out);
    std::vector<uint8_t> bytes = BytesOf(out);
    // Only the font name varies in length here. It is stored before the depth, so its size is part
    // of the offset below as well.
    ASSERT_EQ(bytes.size(), 4 + 8 + 295 + style.mFontName.size());
    // The lowest byte of 0x01020304 comes first, so the stream is little-endian.
    EXPECT_EQ(bytes[4 + 8 + 159 + style.mFontName.size()], 0x04);  // This is the depth.
    RuvoStream in(bytes, true);
    // The binary form does not carry EffectCenter, so a read style differs in that one property.
    // The JSON form below keeps it.
    EXPECT_THAT(differencesTo(Styles::ReadDataFromeStream(in)),
                testing::ElementsAre(testing::Field(&UILabelStyleCompareItemData::m_propertyName, "EffectCenter")));
    // One missing byte at the end has to raise an error instead of giving a half-filled style.
    bytes.pop_back();
    RuvoStream cut(bytes, true);
    EXPECT_THROW(Styles::ReadDataFromeStream(cut), OutOfRanceError);

    const std::string path = runtime::Files::PersistentFolder() + "/styles/labelstyle.json";
    Styles::SaveDataToJson(styles, path, true);
    EXPECT_TRUE(differencesTo(Styles::ReadDataFromJsonPath(path)).empty());
    runtime::Files::WriteText(path, "{");
    EXPECT_TRUE(Styles::ReadDataFromJsonPath(path).m_allLabelDatas.Empty());
    EXPECT_TRUE(log.Contains("读取UILabel样式文件失败!"));
    runtime::Files::Delete(path);
    Styles::ReadDataFromJson("../german");
    EXPECT_FALSE(log.Contains("../german"));
}

TEST_F(TranslatedUITest, AnIdOfAnotherPathIsRefused) {
    UILabelStyleMainData entry;
    entry.m_objPath = "Aa";
    entry.m_hashID = Styles::GetStringHashCode("Aa");
    // New entries go to the table for "korea" even though the current language is german.
    UILabelStyleSysData& korean = UILabelStyleGlobalData::m_allLanConfigDatas()["korea"];
    EXPECT_TRUE(Styles::AddStyleDataToSysData(entry));
    EXPECT_EQ(korean.m_allLabelDatas.Size(), 1u);
    // Both paths give 2112: 65 * 31 + 97 and 66 * 31 + 66. The id is taken until the first entry
    // is removed, since accepting the second would overwrite a style of another label.
    entry.m_objPath = "BB";  // This has the same hash.
    EXPECT_FALSE(Styles::EnabelSaveToStyleData(entry));
    EXPECT_FALSE(Styles::AddStyleDataToSysData(entry));
    Styles::RemoveStyleDataToSysData(entry.m_hashID);
    EXPECT_TRUE(Styles::AddStyleDataToSysData(entry));
}

}  // namespace
