#include <gmock/gmock.h>

#include "data/csv/CsvEx.h"
#include "resources/tables/FeatureCsv.h"
#include "tests/support/BundleWriter.h"
#include "tests/support/ResourceFixture.h"
#include "ui/language/CustomFontManager.h"
#include "ui/language/LanaguageLoadProcessSub.h"
#include "ui/language/LanguageSingleton.h"
#include "ui/language/Localization.h"
#include "ui/resources/UIAssetManagers.h"

namespace {

using namespace LightQz;
using namespace runtime;
using testing::ElementsAre;

/// A package with the fonts "thai", "extra" and "unused", a language configuration and a translation.
class LanguageTest : public ResourceFixture {
protected:
    LanguageTest() {
        AddService<CustomFontManager>();
        RegisterUIAssetManagers(Service());
        CsvWrapperManager::Inst->AddCSVCreate<FeatureCsv>(eAllCSV::eFeatureInfo);
        languages.SetCurLanguage("thailand");
    }
    ~LanguageTest() override { texts.Clear(); }

    void WritePackage() {
        int32_t id = 61;
        for (const std::string name : {"thai", "extra", "unused"}) {
            const bool damaged = name == damagedFont;
            AddFile(
                {.id = id++, .name = name, .type = "font"},
                damaged ? std::vector<uint8_t>{0} : BundleWriter().Add(name, AssetKind::Font, "DejaVu Sans").Bytes());
        }
        AddCompressedFile({.id = 261, .name = "languages", .type = "custom"}, Bytes().Text(config).all);
        AddCompressedFile({.id = 262, .name = "words", .type = "custom"}, translation.all);
        catalogue.AddTable("featureinfo", "si", features);
        LoadCatalogue();
    }
    void RunStep() {
        WritePackage();
        step.Start();
        FramesUntil([this] { return step.IsDone(); });
    }
    static bool HasFont(const char* name) { return CustomFontManager::Inst->GetFontByFontName(name, 0) != nullptr; }

    LanguageSingleton& languages = AddService<LanguageSingleton>();
    Language::Localization& texts = Language::Localization::Inst();
    LanaguageLoadProcessSub step{"thailand"};

    std::string config = R"([{"language": "english"}, {"language": "thailand", "orgFontName": ["Main", "Title"],
        "newFontName": ["Thai"], "newFontResName": ["THAI"], "addFontResName": ["extra"], "translationResName": "th"}])";
    Bytes translation = Bytes()
                            .Int(9, 1)
                            .Text("go")
                            .Text("ไป")
                            .Int(2)
                            .Text("yes")
                            .Text("ใช่")
                            .Text("yes")
                            .Text("ignored")
                            .Int(1)
                            .Text("button")
                            .Int(2)
                            .Text("go")
                            .Text(R"({"fontSize": 30, "color": {"g": 255}})")
                            .Text("now")
                            .Text("");
    std::vector<CataloguePack::Cells> features{{"custom_1", "261"}, {"th", "262"}};
    std::string damagedFont;
};

TEST_F(LanguageTest, TheDefaultIsTheDevicesLanguageIfItIsOffered) {
    const std::pair<const char*, const char*> cases[] = {
        {"Korean", "korea"}, {"German", "english"}, {"ChineseSimplified", "english"}};
    for (const auto& [system, expected] : cases) {
        const runtime::ScopedAssign<std::string> device(Device::Current().language, system);
        LanguageSingleton service;
        service.SetShowLangs("english|English;korea|한국어;korea|again;");
        EXPECT_EQ(service.GetShowLangs().At("korea"), "한국어");
        EXPECT_EQ(service.GetDefaultLanguage(), expected);
    }
    EXPECT_TRUE(log.Contains("don't support language german, use englishinstead"));
    EXPECT_TRUE(log.Contains("don't support language ChineseSimplified, use englishinstead"));
    EXPECT_TRUE(log.Contains("语言配置错误！， 重复配置korea"));
}

TEST_F(LanguageTest, TheTableFormKeepsTheFirstRowOfALanguage) {
    CsvEx csv;
    csv.SetTitle(CsvEx::Names(7), CsvEx::Names(7), CsvEx::Types(7, eCsvValueType::eTypeString));
    for (const CsvEx::TextRow& cells :
         {CsvEx::TextRow{"korea", "a;b", "c", "d", "", "", "ko"}, CsvEx::TextRow{"korea"}}) {
        const int32_t row = csv.AddRow();
        for (std::size_t column = 0; column < cells.size(); ++column) {
            csv.SetData(row, int32_t(column), cells[column]);
        }
    }
    const LanguageConfig korea = LanguageConfig::LoadLangCfgFromCsv(csv).At("korea");
    EXPECT_THAT(korea.orgFontName, ElementsAre("a", "b"));
    EXPECT_TRUE(korea.addFontName.empty());
    EXPECT_EQ(korea.translationResName, "ko");
    EXPECT_TRUE(log.Contains("重复的Key：korea"));
    EXPECT_TRUE(log.Contains("原字体与新字体个数不匹配"));
}

TEST_F(LanguageTest, TheStepLoadsTheLanguagesFontsAndTranslation) {
    RunStep();
    EXPECT_FLOAT_EQ(step.GetPercent(), 1);
    EXPECT_TRUE(LanguageSingleton::_isSuppurtMultiLan);
    EXPECT_TRUE(HasFont("extra"));
    EXPECT_FALSE(HasFont("unused"));
    EXPECT_NE(languages.GetNewFontByOrgName("Main"), nullptr);
    EXPECT_EQ(languages.GetFonNameByOrgName("Title"), "Title");
    EXPECT_EQ(texts.Get("yes"), "ใช่");
    EXPECT_EQ(texts.Get("go"), "go");

    const std::vector<ImageText>* lines = nullptr;
    EXPECT_THAT(texts.GetImageText("button", lines), ElementsAre("ไป", "now"));
    EXPECT_EQ(lines->at(0).style->color.ToColor(), (Color{0, 1, 0, 0}));
    EXPECT_FALSE(lines->at(1).style);
    EXPECT_TRUE(texts.GetImageText("other", lines).empty());
    EXPECT_EQ(lines, nullptr);

    // The two files were released, so a restart reads them again.
    texts.Clear();
    ResourceSingleton::UnLoadUnRefResource();
    step.ReStart();
    EXPECT_FALSE(step.IsDone());
    FramesUntil([this] { return step.IsDone(); });
    EXPECT_EQ(texts.Get("yes"), "ใช่");
}

TEST_F(LanguageTest, ALanguageWithoutAConfigurationLoadsEveryFont) {
    languages.SetCurLanguage("korea");
    RunStep();
    EXPECT_TRUE(HasFont("unused"));
    EXPECT_FALSE(LanguageSingleton::_isSuppurtMultiLan);
    EXPECT_EQ(texts.Get("yes"), "yes");
}

TEST_F(LanguageTest, TheStepFinishesWithoutTheFeatureOfTheConfiguration) {
    features = {};
    RunStep();
    EXPECT_TRUE(log.Contains("加载语言配置失败！"));
}

TEST_F(LanguageTest, TheStepFinishesWithADamagedConfiguration) {
    config = "[{";
    RunStep();
    EXPECT_TRUE(log.Contains("加载语言配置失败！languages"));
}

TEST_F(LanguageTest, TheStepFinishesWithoutTheFileOfTheConfiguration) {
    features = {{"custom_1", "263"}};
    catalogue.rows.push_back({.id = 263, .name = "absent", .type = "custom"});
    RunStep();
    EXPECT_TRUE(log.Contains("加载语言配置失败！absent resState:"));
}

TEST_F(LanguageTest, TheStepFinishesWithADamagedFontAndTranslation) {
    damagedFont = "thai";
    translation.all.resize(40);
    RunStep();
    EXPECT_TRUE(HasFont("extra"));
    EXPECT_TRUE(log.Contains("翻译资源加载失败！"));
}

TEST_F(LanguageTest, AStepMayBeDestroyedWhileItWaits) {
    WritePackage();
    std::make_unique<LanaguageLoadProcessSub>("thailand")->Start();
    Load(261);
    EXPECT_EQ(languages.GetCurLanguageCfg(), nullptr);
}

}  // namespace
