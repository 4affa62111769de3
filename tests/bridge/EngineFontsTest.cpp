/*
 * Checks which fonts the engine loads at start-up, with and without a chosen language.
 */
#include "runtime/text/Font.h"
#include "tests/support/BundleWriter.h"
#include "tests/support/EngineFixture.h"
#include "ui/language/CustomFontManager.h"
#include "ui/language/LanguageSingleton.h"

using namespace LightQz;

namespace {

class EngineFontsTest : public EngineFixture {
protected:
    EngineFontsTest() {
        for (const auto& [id, name] : {std::pair{61, "main"}, {62, "korean"}}) {
            AddFile({.id = id, .name = name, .type = "font"},
                    BundleWriter().Add(name, runtime::AssetKind::Font, "DejaVu Sans").Bytes());
        }
        // The custom_1 row of the feature table points to this resource, whose JSON gives korea
        // one added font, "korean".
        AddCompressedFile({.id = 261, .name = "languages", .type = "custom"},
                          Bytes().Text(R"([{"language": "korea", "addFontResName": ["korean"]}])").all);
        catalogue.AddTable("featureinfo", "si", {{"custom_1", "261"}});
    }
    static bool HasFont(const char* name) { return CustomFontManager::Inst->GetFontByFontName(name, 0) != nullptr; }
};

TEST_F(EngineFontsTest, WithoutALanguageEveryFontIsPreloaded) {
    StartEngine();
    EXPECT_TRUE(HasFont("main"));
    EXPECT_TRUE(HasFont("korean"));
}

TEST_F(EngineFontsTest, WithALanguageTheStartWaitsForItsFonts) {
    CreateEngine();
    // The language is set after creation, which provides the language service, and before the
    // start, which selects the fonts by it. With korea chosen, "main" is no longer preloaded and
    // one preload process remains.
    LanguageSingleton::Inst->SetCurLanguage("korea");
    StartEngine();
    EXPECT_FALSE(HasFont("main"));
    EXPECT_TRUE(HasFont("korean"));
    EXPECT_EQ(VersionManager::Inst->PreLoadProcesses().size(), 1u);
}

}  // namespace
