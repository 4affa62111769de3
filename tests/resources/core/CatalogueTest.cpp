/*
 * Exercises the resource catalogue from its packed bytes up to the rows, tables and file paths
 * that come out of it. Most tests build a pack in memory, load it and query the services; others
 * work directly on single rows or on a text table. Reloads go through the catalogue resource that
 * already exists, so a first load has to come before them. Paths and extensions also depend on
 * global switches and on the platform, which the tests set before they ask.
 */
#include <gmock/gmock.h>

#include "components/option/ComponentConfig.h"
#include "resources/core/AllResinfo_Csv.h"
#include "resources/core/InnerResourceDefine.h"
#include "resources/core/ResInfoResourceManager.h"
#include "resources/core/ResourceRelationshipCsv.h"
#include "tests/resources/core/ProbeResource.h"

using namespace LightQz;

namespace {

class Catalogue : public ProbeFixture {
protected:
    /// Reloads the catalogue as the version service does.
    static bool Reload(const std::vector<uint8_t>& pack) {
        const auto res = Service().GetResInfoManager()->GetBaseResource();
        // The resource is already loaded, so a second load has to be forced. Both flags are set
        // before the stream, since the pack is handed over uncompressed and SetStream must not try
        // to unpack it.
        res->SetForceReload(true);
        res->SetSkipCompressOnSetStream(true);
        res->SetStream(std::make_shared<RuvoStream>(pack, true));
        return res->LoadCustom();
    }
    static std::shared_ptr<ResInfo> MakeRow(std::string name, int32_t id, std::string url = "res/") {
        // The 4 is the version, which shows up in paths as "_v4" or "?4".
        return std::make_shared<ResInfo>(std::move(name), std::move(url), 4, eResType::eModel, 10, id);
    }
};

TEST_F(Catalogue, ReadsItsRowsAndTheOtherTablesOfThePack) {
    // Both maps are global, so they are replaced just for this test. "Known" becomes type 7, which
    // is how its order of -5 is found below; "Other" has no type.
    const runtime::ScopedAssign types(ComponentConfig::m_dicName2Type, {{"Known", 7}});
    const runtime::ScopedAssign orders(ComponentConfig::m_dicTypeOrder, {});
    // The raw layout is a count followed by that many pairs of name and number.
    catalogue.AddRawTable("executionorder", Bytes().Int(2).Text("Other").Int(1).Text("Known").Int(-5));
    catalogue.AddRawTable("shaderpropertyinfo", Bytes().Int(1).Text("_Color").Int(12));
    catalogue.AddTable("animation", "isb", {{"1", "run", "1"}, {"2", "stand", "0"}});
    catalogue.rows.push_back({.id = 1000, .name = "Grass", .type = "tex", .url = "Map/", .extra = 9, .size = 30});
    // A texture under "ui/" becomes a UI texture. The model in the next row has the same folder
    // and keeps its type.
    catalogue.rows.push_back({.id = 1001, .name = "icon", .type = "tex", .url = "ui/"});
    catalogue.rows.push_back({.id = 1002, .name = "hero", .type = "model", .url = "ui/"});
    // A row whose type is not known is dropped: its id then answers like one that does not exist.
    catalogue.rows.push_back({.id = 1003, .name = "odd", .type = "nonsense"});
    LoadCatalogue();

    EXPECT_EQ(ComponentConfig::GetOrderByType(7), -5);
    EXPECT_EQ(ShaderManager::Inst->m_dicProName2EngineID.at("_Color"), 12);
    EXPECT_EQ(AnimationCsv::GetStandAnimIndex(), 2);
    EXPECT_EQ(Service().CheckResInfo(1000)->GetFullPath(), shipped + "/Map/Grass.assetbundle");
    EXPECT_EQ(Service().GetResourceSize(1000), 30);
    EXPECT_EQ(Service().GetResourceExr(1000), 9);
    EXPECT_EQ(Service().GetResourceType(1001), eResType::eUITex);
    EXPECT_EQ(Service().GetResourceType(1002), eResType::eModel);
    EXPECT_EQ(Service().GetResourceName(1003), "nullres");
    EXPECT_EQ(Service().GetResourceExrString(1003), std::nullopt);
}

TEST_F(Catalogue, SkipsTablesThatAreUnknownOrDamaged) {
    catalogue.AddRawTable("stranger", Bytes().Int(1, 2, 3));
    catalogue.AddRawTable("shaderindex", Bytes().Text("").Text(",a").Text(",a").Text(",int").Text("").Int(1 << 30));
    // The count promises 1 << 30 entries and none follow, so the reader cannot rely on it for
    // allocating or looping.
    catalogue.AddRawTable("executionorder", Bytes().Int(1 << 30));
    catalogue.AddTable("animation", "isb", {{"1", "run", "1"}});
    // When a table occurs twice, the first one counts, so index 1 stays "run".
    catalogue.AddTable("animation", "isb", {{"1", "again", "1"}});
    AddProbe(1000);
    LoadCatalogue();
    EXPECT_EQ(Service().GetResourceName(1000), "probe1000");
    EXPECT_EQ(AnimationCsv::GetAnimNameByIndex(1), "run");
    // The pool of strings has to be empty after the load, even when tables break off midway.
    EXPECT_EQ(CsvEx::StringPool().Count(), 0);
}

TEST_F(Catalogue, AReloadReplacesTheRowsUnlessThePackIsCutShort) {
    AddProbe(1000);
    LoadCatalogue();
    const auto res = Load(1000);
    // The new version and the additional row make the second pack distinguishable from the first,
    // so a partly applied reload would be noticed.
    catalogue.rows.back().version = 2;
    catalogue.rows.push_back(ProbeRow(1001));
    const std::vector<uint8_t> pack = catalogue.Build();

    // Tries every cut, from an empty pack to one that lacks just its last byte. An assertion ends
    // the test at the first bad cut and prints its length.
    for (auto end = pack.begin(); end != pack.end(); ++end) {
        ASSERT_FALSE(Reload({pack.begin(), end})) << end - pack.begin();
        // This compares row objects and not their content, so even replacing the row by an equal
        // one would fail.
        ASSERT_EQ(Service().CheckResInfo(1000), res->GetResInfo());
        ASSERT_EQ(Service().CheckResInfo(1001), nullptr);
    }
    ASSERT_TRUE(Reload(pack));
    EXPECT_EQ(Service().CheckResInfo(1000)->m_Version, 2);
    EXPECT_EQ(res->GetResInfo()->m_Version, 1) << "A loaded resource keeps its row.";
    EXPECT_EQ(Service().GetResource(1000), res);
}

using CatalogueThreads = Catalogue;

TEST_F(CatalogueThreads, TheClientCanQuitWhileAWorkerReadsTheRows) {
    // The 20000 rows keep the worker busy long enough for the client to quit in the middle of its
    // reading.
    for (int id = 1000; id < 21000; ++id) {
        catalogue.rows.push_back(ProbeRow(id));
    }
    runtime::Files::Write(shipped + "/bytes/resinfo.bytes", Compressed(catalogue.Build()));
    LoadProcess start;
    start.QuestResFileDown("LoadResInfo");
    const auto res = [] { return Service().GetResInfoManager()->GetBaseResource(); };
    // Stops as soon as the stream has arrived, which is before the rows have been taken over.
    while (res() == nullptr || res()->GetStream() == nullptr) {
        runtime::Time::Advance(0.02);
        runtime::FrameLoop::Frame();
    }
    EXPECT_FALSE(res()->IsLoaded());
    // Id 55 is dynamic and has a row without the catalogue.
    EXPECT_NE(Service().CheckResInfo(55), nullptr);
    start.Clear();
    StopServices();
}

TEST_F(Catalogue, DynamicIdsHaveARowEvenBeforeItIsLoaded) {
    EXPECT_EQ(Service().GetResourceType(55), eResType::eDynamic);
    // Before the catalogue is loaded a new row is made for each request, so two requests give
    // different objects. After loading, the row is shared.
    EXPECT_NE(Service().CheckResInfo(55), Service().CheckResInfo(55));
    // 49 and 61 lie just outside the dynamic ids, of which 60 is the last.
    for (const int32_t id : {0, 49, 61}) {
        EXPECT_EQ(Service().CheckResInfo(id), nullptr);
    }
    LoadCatalogue();
    EXPECT_EQ(Service().CheckResInfo(60), Service().CheckResInfo(60));
    EXPECT_EQ(Service().GetResourceName(60), "dynamic60");
}

TEST_F(Catalogue, NoRowLeadsOutOfItsFolder) {
    using namespace std::string_literals;
    // The cases climb by folder, climb after descending, use a backslash, use a single dot and
    // hide a zero byte. The suffix on the last literal keeps the text from ending at that zero.
    const std::pair<std::string, std::string> unsafe[] = {
        {"../", "secret"}, {"res/../../", "secret"}, {"", "..\\secret"}, {".", "./secret"}, {"res/", "a\0b"s}};
    for (const auto& [url, name] : unsafe) {
        const auto row = MakeRow(name, 1000, url);
        // Every form of path has to come out empty, since a caller may use any of them to open a
        // file.
        for (const std::string& path :
             {row->GetShortPath(), row->GetShortPathWithoutExt(), row->GetChangedShortPath(), row->ReCreateFullPath(),
              row->GetWritablePath(), row->GetWritablePathWithMaxVersion(9)}) {
            EXPECT_EQ(path, "") << url << name;
        }
    }
    // Two dots inside a name are harmless, and a leading slash in the folder still leads to a
    // place below the writable folder.
    EXPECT_EQ(MakeRow("a..b", 1000, "/etc/")->GetWritablePath(), writable + "//etc/a..b_v4.Qz");

    CatalogueRow escaping = ProbeRow(1000);
    escaping.url = "../";
    AddCompressedFile(escaping, {'o', 'k'});
    // Readable data waits in the root folder under the name a writable copy would have, so the
    // load fails because of the folder in the row and not for want of a file.
    runtime::Files::Write(root + "/probe1000_v1.Qz", Compressed({'o', 'k'}));
    LoadCatalogue();
    EXPECT_TRUE(Load(1000)->HasFailed());
}

TEST_F(Catalogue, PathsOfARow) {
    const runtime::ScopedAssign<std::string> server(Resource::s_FilePath, "http://origin:80");
    const auto remote = MakeRow("hero", 1000);
    // A row that is not part of the first resources is addressed on the server, here without a
    // version.
    remote->m_bIsFirstRes = false;
    EXPECT_EQ(remote->ReCreateFullPath(), "http://origin:80/StreamingAssets/res/hero.Qz");
    {
        // A mini client fetches the first resources from the server too, and adds the version as a
        // query.
        const runtime::ScopedAssign mini(GlobalConfig::s_IsMiniClient, true);
        EXPECT_EQ(MakeRow("hero", 1000)->ReCreateFullPath(), "http://origin:80/StreamingAssets/res/hero.Qz?4");
    }

    ZUroz::BuildConfig::splite_packreskey = "key";
    ZUroz::BuildConfig::splitePackKey = "edition";
    // With both keys set, the folder and the file name each gain a part after an underscore. Only
    // this shape is checked. Rows outside the first resources keep their plain path.
    EXPECT_THAT(MakeRow("hero", 1000)->GetRealShortPath(), testing::MatchesRegex("[^/]+_[^/]+/[^/]+_[^/]+\\.Qz"));
    EXPECT_EQ(remote->GetRealShortPath(), "res/hero.Qz");
    ZUroz::BuildConfig::splitePackKey = "rkzfo";
    EXPECT_EQ(MakeRow("hero", 1000)->GetRealShortPath(), "res/hero.Qz");

    const auto row = MakeRow("hero", 1000);
    // The higher version wins: the row has 4 and the argument is 3.
    EXPECT_EQ(row->GetWritablePathWithMaxVersion(3), writable + "/res/hero_v4.Qz");
    // An entry in this map overrides the version of the row, so 6 replaces 4.
    GlobalConfig::s_mapResID2Version.emplace().Set(1000, 6);
    EXPECT_EQ(row->GetWritablePath(), writable + "/res/hero_v6.Qz");
    GlobalConfig::s_mapResID2Version.reset();
    EXPECT_EQ(row->GetWritablePath(), writable + "/res/hero_v6.Qz") << "The last path stays cached.";
    // Asking for a specific version passes by the cached path.
    EXPECT_EQ(row->GetWritablePathOfVersion(2), writable + "/res/hero_v2.Qz");
}

TEST_F(Catalogue, BinaryFormOfARow) {
    const Bytes stored = Bytes().Int(7).Text("Hero").Int(10, 4).Text("res/").Text("model").Int(9).Text("AB").Text("x");
    RuvoStream input = stored.Stream();
    ResInfo row;
    row.LoadFromStream(input);
    EXPECT_EQ(row.GetShortPath(), "res/Hero.Qz");
    RuvoStream output(MemoryBuffer(), false);
    row.WriteToStream(output);
    // Writing the row must restore the exact bytes, which also covers the fields that are not
    // checked singly.
    EXPECT_EQ(output.PopBuffer().Take(), stored.all);
}

TEST_F(Catalogue, FileExtensionsDependOnThePlatform) {
    using enum eEnginePlatform;
    const std::pair<eEnginePlatform, std::string_view> cases[] = {{eAndroid, ".assetbundle"},
                                                                  {eWindows, ".assetbundle"},
                                                                  {eFlash, ".Qz"},
                                                                  {eWebGLIOS, ".Qz"},
                                                                  {eWebGLNative, ".native3d"}};
    for (const auto& [platform, extension] : cases) {
        PlatformDefine::s_RuntimePlatform = platform;
        EXPECT_EQ(ResType::Type2ExtString(eResType::eTex, false), extension);
        EXPECT_EQ(ResType::Type2ExtString(eResType::eTex, true), ".png");
    }
    EXPECT_EQ(ResType::Type2ExtString(eResType::eOriginScene, true), ".assetbundle");
    EXPECT_THROW(ResType::Type2ExtString(eResType::eMaxResTypeNum, false), OutOfRanceError);
    // Numbers without a type fall back to the undefined type, whereas asking for the extension of
    // an invalid type throws.
    for (const int32_t unregistered : {-1, 16, 36, 39}) {
        EXPECT_EQ(ResType::IntToResType(unregistered), eResType::eUnDefine);
    }
}

TEST_F(Catalogue, ATextTableInDevelopmentModeDropsDuplicates) {
    GlobalConfig::SetUseDevelop(true);
    AllResinfo_Csv titles, table;
    titles.ReCreateCSVTitle();
    // Each line starts with the control column, hence the leading commas. Three title lines and a
    // blank one come before the data.
    const std::string text = "控制列," + titles.GetChineseName() + "\n," + titles.GetEnglishName() + "\n," +
                             titles.GetTypeName() + "\n,\n" +
                             ",1000,Hero,1,1,Res/,model,0,0,x\n"
                             ",1001,Hero,1,1,res/,model,0,0,x\n"
                             ",1000,other,1,1,res/,model,0,0,x\n";
    // The second row repeats the name "Hero" and the third repeats the id 1000. Both are dropped
    // with a log message, and the load still counts as a success.
    ASSERT_EQ(table.LoadByString(text), eCsvErrorInfo::eNone);
    ASSERT_EQ(table.m_mapResinfo.size(), 1u);
    // Development mode puts the path in lower case: "Res/" and "Hero" become "res/hero.template".
    EXPECT_EQ(table.GetResInfoByName("Hero")->GetShortPath(), "res/hero.template");
    EXPECT_TRUE(log.Contains("读取到一个重名资源(Hero) 新id(1001), 抛弃新id"));
    EXPECT_TRUE(log.Contains("读取到一个重复资源Id(1000) 原资源名(Hero) 新资源名(other),"));
}

TEST_F(Catalogue, ToolsAddRowsAndGenerateIds) {
    AllResinfo_Csv table;
    for (const auto& row : InnerResourceDefine::GetAllInnerResourceInfo(true)) {
        table.AddRes(row);
    }
    EXPECT_EQ(table.m_mapResinfo.size(), 120u);
    // The custom rows start with custom_1 at id 261, so custom_100 is 261 + 99 = 360.
    EXPECT_EQ(table.GetNameById(360), "custom_100");

    table.AddRes(MakeRow("a", 20000001));
    table.AddRes(MakeRow("b", 20000002));
    EXPECT_EQ(table.GenResID(eResType::eModel), 20000003);
    table.AddExrIfNoPng(MakeRow("a", 20000003));
    table.AddRes(MakeRow("a", 20000002));  // This replaces both rows.
    // Id 20000002 is taken, yet the answer is not the next one up, 20000003: the lowest free id is
    // handed out.
    EXPECT_EQ(table.GenResID(eResType::eModel), 20000001);
    EXPECT_EQ(table.GetIdByName("b"), 0);
    EXPECT_EQ(table.GetResInfo(20000003), nullptr);

    EXPECT_EQ(table.EditorGenResID(eResType::eTex), 40000001);
    // Both texture types draw from the same range, and the editor does not offer an id twice even
    // though no row was added for the first.
    EXPECT_EQ(table.EditorGenResID(eResType::eUITex), 40000002);
    // Zero means that no id can be generated for this type.
    EXPECT_EQ(table.GenResID(eResType::eCustom), 0);
    EXPECT_TRUE(table.CheckIdInCorrectRange(eResType::eCutScene, INT32_MAX));
    EXPECT_TRUE(table.CheckIdInCorrectRange(eResType::eVideo, 999));
    EXPECT_FALSE(table.CheckIdInCorrectRange(eResType::eVideo, 10000000));
    // The upper end of a range is exclusive: model ids stop below 30000000.
    EXPECT_FALSE(table.CheckIdInCorrectRange(eResType::eModel, 30000000));
}

TEST_F(Catalogue, TheAnimationTableToleratesGapsAndKeepsItsArraysThroughAReload) {
    catalogue.AddTable("animation", "isb", {{"1", "run", "1"}, {"9", "", "0"}, {"2", "jump", "0"}, {"4", "fly", "1"}});
    LoadCatalogue();
    EXPECT_EQ(AnimationCsv::GetAnimationCount(), 4);
    EXPECT_EQ(AnimationCsv::GetAnimIndex("fly"), 4);
    // The name leads to index 4, but index 4 does not lead back to it: with a count of 4, the
    // lookup answers with the stand name.
    EXPECT_EQ(AnimationCsv::GetAnimNameByIndex(4), "stand");
    EXPECT_TRUE(AnimationCsv::IsLoop(1));
    EXPECT_FALSE(AnimationCsv::IsLoop(-1));

    CataloguePack longer;
    longer.AddTable("animation", "isb",
                    {{"1", "a", "0"}, {"2", "b", "1"}, {"3", "c", "1"}, {"4", "d", "1"}, {"6", "e", "1"}});
    ASSERT_TRUE(Reload(longer.Build()));
    EXPECT_TRUE(log.Contains("animation CSV , ID不连续，ID:6"));
    // After the reload the two directions differ. Names are looked up in the new table, which has
    // no "run", while the arrays by index still hold the first one.
    EXPECT_EQ(AnimationCsv::GetAnimIndex("run"), 0);
    EXPECT_EQ(AnimationCsv::GetAnimNameByIndex(1), "run");
    EXPECT_FALSE(AnimationCsv::IsLoop(5));
}

TEST_F(Catalogue, TheRelationTableListsDependenciesByKind) {
    // A cell can list several ids joined by underscores, so "1_2" means 1 and 2. The 5 precedes
    // the 4 here but follows it in the result, because the result is ordered by kind and not by
    // column.
    CataloguePack::Cells full = {"1000", "1_2", "3", "5", "4", "m", "b", "mat", "t",
                                 "6",    "s",   "7", "c", "8", "a", "9", "x"};
    CataloguePack::Cells empty(17);
    // A row with nothing but its id loads, and is reported as superfluous.
    empty[0] = "1001";
    catalogue.AddTable("resourcereleaseship", "i" + std::string(16, 's'), {full, empty});
    LoadCatalogue();
    const auto table = CsvWrapperManager::Inst->GetCsv<ResourceRelationshipCsv>(eAllCSV::eResourceReleaseship);
    EXPECT_THAT(table->GetNeedResource(1000), testing::ElementsAre(1, 2, 3, 4, 5, 6, 7, 8, 9));
    EXPECT_THAT(table->GetNeedResource(1001), testing::IsEmpty());
    EXPECT_TRUE(log.Contains("1001资源没有引用其他资源但刷表了，需要将其删除"));

    RESOURCERELATIONSHIP& record = *table->GetRelationship(1001);
    record.SetIdColData(RESOURCERELATIONSHIP::CheckID("ShaderRes"), "12_7_12");
    record.SetNameColData("TexResName", "a;b;a");
    // Removing duplicates keeps the first occurrence and the order. Ids are separated by
    // underscores, names by semicolons.
    record.Dedup();
    EXPECT_EQ(record.GetIdColData(RESOURCERELATIONSHIP::Shader), "12_7");
    EXPECT_EQ(record.GetNameColData("TexResName"), "a;b");
}

}  // namespace
