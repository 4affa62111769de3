#include "resources/tables/FeatureCsv.h"
#include "resources/tables/UIInfoCsv.h"
#include "tests/support/ResourceFixture.h"

using namespace LightQz;

namespace {

using NameTables = ResourceFixture;

TEST_F(NameTables, AFeatureNameGivesTheIdOfItsLastRow) {
    EXPECT_EQ(Service().GetResIDByAttachName("sword"), 0) << "Nobody has registered the table.";
    CsvWrapperManager::Inst->AddCSVCreate<FeatureCsv>(eAllCSV::eFeatureInfo);
    catalogue.AddTable("featureinfo", "si", {{"sword", "1"}, {"sword", "2"}});
    LoadCatalogue();
    EXPECT_EQ(Service().GetResIDByAttachName("sword"), 2);
    EXPECT_EQ(Service().GetResIDByAttachName("axe"), 0);
    EXPECT_TRUE(log.Contains("Feature表中找不到资源axe的信息"));
}

TEST_F(NameTables, LoadedUINamesAreFoundInLowerCaseOnly) {
    CsvWrapperManager::Inst->AddCSVCreate<UIInfoCsv>(eAllCSV::eUIInfo);
    catalogue.AddTable("uiinfo", "si", {{"Login", "7"}});
    LoadCatalogue();
    const auto table = CsvWrapperManager::Inst->GetCsv<UIInfoCsv>(eAllCSV::eUIInfo);
    EXPECT_EQ(table->GetUICSV("login")->iResId, 7);
    EXPECT_EQ(table->GetUICSV("Login"), nullptr);
}

}  // namespace
