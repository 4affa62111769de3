/*
 * Covers the text table from parsing its bytes up to labels changing on screen. Rows and key-value
 * pairs are read first, look-ups then choose a text by language and control scheme, and the last
 * test drives both through a popup list. The table and the stored language are static, so the
 * fixture clears them after each test.
 */
#include "runtime/platform/Settings.h"
#include "tests/ui/labels/LabelFixture.h"
#include "ui/controls/popup/UIPopupList.h"
#include "ui/language/table/LanguageSelection.h"
#include "ui/language/table/Localization.h"
#include "ui/language/table/UILocalize.h"

namespace {

using namespace LightQz;

std::vector<uint8_t> TextBytes(std::string_view text) {
    return {text.begin(), text.end()};
}

class TranslationTableTest : public LabelFixture {
protected:
    // Look-ups depend on the control scheme, so each test starts from the mouse and gets the plain
    // keys.
    TranslationTableTest() { UICamera::SetcurrentScheme(UIEnum::eControlScheme::eMouse); }
    ~TranslationTableTest() override {
        Localization::Reset();
        runtime::Settings::Clear();
    }
};

TEST(ByteReaderTest, RowsAndPairs) {
    // Blank lines before a row are skipped, a quoted field may contain commas, doubled quotes and
    // line breaks, and a trailing comma adds an empty field. An unclosed quote or input without a
    // row gives no result.
    const std::pair<const char*, std::optional<ByteReader::Row>> cases[] = {
        {R"(KEY,"a, ""b""",c)", {{"KEY", "a, \"b\"", "c"}}},
        {"\r\nk,\"one\ntwo\"\nnext", {{"k", "one\ntwo"}}},
        {"k,,a\\nb,", {{"k", "", "a\nb"}}},
        {"k,\"never closed\nat all", std::nullopt},
        {"\n\t", std::nullopt}};
    for (const auto& [text, row] : cases) {
        EXPECT_EQ(ByteReader(TextBytes(text)).ReadCSV(), row) << text;
    }
    // A pair is split at its first "=", so x becomes "2=3", which also replaces the earlier 1.
    // Comments, lines without "=" and pairs with an empty side are dropped.
    EXPECT_EQ(ByteReader(TextBytes("// a=b\ntitle = Hello\\nWorld\r\nx=1\nx=2=3\n=y\nz=\nw")).ReadDictionary(),
              (ByteReader::Dictionary{{"title", "Hello\nWorld"}, {"x", "2=3"}}));
}

TEST_F(TranslationTableTest, LookUpsFallBackAndMergingAddsLanguages) {
    EXPECT_FALSE(Localization::Get("yes"));
    EXPECT_TRUE(log.Contains("No localization data present"));
    EXPECT_FALSE(Localization::LoadCSVByBytes(TextBytes("KEY")));
    // The key yes appears twice and the later row wins. German has no text for "no", which
    // therefore falls back to English, and an unknown key returns itself.
    ASSERT_TRUE(Localization::LoadCSVByBytes(
        TextBytes("KEY,English,German\nyes,old\nyes,Yes,Ja\nno,No\nyes Controller,Press A,Drücke A")));
    EXPECT_TRUE(log.Contains("Localization key yes isalready present"));
    Localization::Setlanguage("German");
    EXPECT_EQ(runtime::Settings::Text("Language"), "German");
    EXPECT_EQ(Localization::Get("yes"), "Ja");
    EXPECT_EQ(Localization::Get("no"), "No");
    EXPECT_EQ(Localization::Get("other"), "other");

    // Merging adds French and fills in German where the row has a value. The row for yes ends
    // before the German column, so "Ja" stays.
    Localization::LoadCSVByBytes(TextBytes("KEY,French,German\nno,Non,Nein\nyes,Oui"), true);
    EXPECT_EQ(Localization::Get("no"), "Nein");
    EXPECT_EQ(Localization::Get("yes"), "Ja");
    Localization::ReplaceKey("no", "Nö");
    EXPECT_EQ(Localization::Get("no"), "Nö");
    UICamera::SetcurrentScheme(UIEnum::eControlScheme::eController);
    EXPECT_EQ(Localization::Get("yes"), "Drücke A");
    Localization::Setlanguage("French");
    // French has no controller text. The English one is still preferred to the plain French "Oui".
    EXPECT_EQ(Localization::Get("yes"), "Press A");

    Localization::Setlanguage("Latin");
    EXPECT_EQ(Localization::Get("other"), "other");
    EXPECT_TRUE(log.Contains("Language not found: Latin"));
    EXPECT_EQ(Localization::language(), "English");
}

TEST_F(TranslationTableTest, TheStoredLanguageIsFetchedOnFirstUse) {
    runtime::Settings::SetText("Language", "German");
    // There is no common table, so the look-up asks for one named after the language, first the
    // stored one and then the one set later.
    Localization::loadFunction = [](const std::string& name) {
        return name == "Localization" ? std::nullopt : std::optional(TextBytes("name = " + name));
    };
    EXPECT_EQ(Localization::Get("name"), "German");
    Localization::Setlanguage("French");
    EXPECT_EQ(Localization::Get("name"), "French");
}

TEST_F(TranslationTableTest, PickingALanguageTranslatesTheScreen) {
    Localization::LoadCSVByBytes(TextBytes("KEY,English,German\nyes,Yes,Ja\nGerman,German,Deutsch"));
    UILabel *label = AddLabel("yes"), *hidden = AddLabel("yes"), *picked = AddLabel("");
    label->GetNode().Add<UILocalize>();
    hidden->GetNode().Add<UILocalize>();
    auto* list = Add<UIPopupList>();
    list->isLocalized = true;
    list->GetNode().Add<LanguageSelection>();
    Frames();
    EXPECT_THAT(list->items, testing::ElementsAre("English", "German"));
    EXPECT_EQ(label->text(), "Yes");

    // An inactive label misses the language change and has to catch up when it is activated again.
    hidden->GetNode().SetActive(false);
    list->onChange.emplace_back().Set(picked, "SetCurrentSelection");
    list->SetValue("German");
    hidden->GetNode().SetActive(true);
    EXPECT_EQ(label->text(), "Ja");
    EXPECT_EQ(hidden->text(), "Ja");
    // The list's value is the language name "German", but the label gets its translation because
    // the list is localized.
    EXPECT_EQ(picked->text(), "Deutsch");
}

}  // namespace
