// The catalogue pack, loaded and then reloaded from the second half of the input. A failed reload must keep the rows,
// and no row may lead out of its folder.

#include <cstdlib>

#include "data/csv/CsvWrapperManager.h"
#include "data/shader/ShaderManager.h"
#include "fuzz/Driver.h"
#include "kernel/config/GlobalConfig.h"
#include "resources/core/AllResinfo_Csv.h"
#include "resources/core/AnimationCsv.h"
#include "resources/core/ResinfoResource.h"
#include "resources/core/ResourceRelationshipCsv.h"
#include "resources/tables/FeatureCsv.h"
#include "resources/tables/UIInfoCsv.h"

using namespace LightQz;

namespace {

// Loads one catalogue object twice and checks it after each load. ReadCataloguePack takes two
// global flags from the first byte and passes the rest to LoadCataloguePack, then passes the later
// half of that rest again. The table and shader managers live on its stack and are reached through
// static pointers, so they must be set up before the first load and unhooked at the end.
void LoadCataloguePack(ResinfoResource& catalogue, std::span<const uint8_t> bytes) {
    catalogue.SetSkipCompressOnSetStream(true);
    catalogue.SetStream(std::make_shared<RuvoStream>(std::vector(bytes.begin(), bytes.end()), true));
    const bool wasLoaded = catalogue.IsLoaded();
    const std::size_t oldRows = wasLoaded ? catalogue.GetCsv()->m_mapResinfo.size() : 0;
    if (!catalogue.LoadCustom()) {
        // On the first load this means that a failure must leave the catalogue unloaded.
        if (catalogue.IsLoaded() != wasLoaded || catalogue.GetCsv()->m_mapResinfo.size() != oldRows) {
            std::abort();
        }
        return;
    }
    for (const auto& [id, row] : catalogue.GetCsv()->m_mapResinfo) {
        for (const std::string& path : {"/" + row->GetFullPath(), "/" + row->GetWritablePath()}) {
            // The slash put in front catches a leading step up too: "../a" becomes "/../a".
            if (path.find("/../") != std::string::npos || path.find('\0') != std::string::npos) {
                std::abort();
            }
        }
    }
    // With a count of 3 this asks for -1, 0, 1, 2 and 3. The answers don't matter.
    for (int32_t id = -1; id <= AnimationCsv::GetAnimationCount(); ++id) {
        AnimationCsv::IsLoop(id);
    }
}

void ReadCataloguePack(std::span<const uint8_t> bytes) {
    // Returns before any global is changed, so there is nothing to restore.
    if (bytes.empty()) {
        return;
    }
    const bool oldDevelop = std::exchange(GlobalConfig::s_UseDevelop, (bytes[0] & 1) != 0);
    const bool oldFastRead = std::exchange(GlobalConfig::s_bOpenFastCsvRead, (bytes[0] & 2) != 0);
    bytes = bytes.subspan(1);

    CsvWrapperManager tables;
    ShaderManager shaders;
    CsvWrapperManager::Inst = &tables;
    ShaderManager::Inst = &shaders;
    ResType::Init();
    tables.AddCSVCreate<AllResinfo_Csv>(eAllCSV::eResinfo);
    tables.AddCSVCreate<AnimationCsv>(eAllCSV::eAnimation);
    tables.AddCSVCreate<ResourceRelationshipCsv>(eAllCSV::eResourceReleaseship);
    tables.AddCSVCreate<FeatureCsv>(eAllCSV::eFeatureInfo);
    tables.AddCSVCreate<UIInfoCsv>(eAllCSV::eUIInfo);
    ShaderindexCsv::RegisterCSV();

    const auto catalogue =
        Resource::Make<ResinfoResource>(std::make_shared<ResInfo>("resinfo", "bytes/", 1, eResType::eResInfo, 0, 1));
    LoadCataloguePack(*catalogue, bytes);
    catalogue->SetForceReload(true);
    // Of 9 bytes, the last 5 are loaded here. A single byte is loaded twice, as 1 / 2 is 0.
    LoadCataloguePack(*catalogue, bytes.subspan(bytes.size() / 2));

    AnimationCsv::Reset();
    // The managers die with this function, so their pointers must not outlive it.
    CsvWrapperManager::Inst = nullptr;
    ShaderManager::Inst = nullptr;
    GlobalConfig::s_UseDevelop = oldDevelop;
    GlobalConfig::s_bOpenFastCsvRead = oldFastRead;
}

const FuzzTarget kCataloguePackTarget("CataloguePack", &ReadCataloguePack);

}  // namespace
