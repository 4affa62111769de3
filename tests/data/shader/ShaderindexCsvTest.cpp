/*
 * Tests the shader table: reading it from text, looking rows up by id and by name, the lists made
 * for menus, and the fixed mappings from a shader id to the id of a variant. Rows are kept both by
 * id and by name, and the tests check where these two views agree and where they part. The
 * mappings are static functions that need no table, but some of them depend on a global render
 * setting.
 */
#include "data/shader/ShaderindexCsv.h"

#include <gtest/gtest.h>

#include "kernel/config/RenderConfig.h"
#include "runtime/core/Log.h"

namespace LightQz {
namespace {

// The defaults describe a shader without a transparent variant and without a file.
ShaderindexCsv::Row MakeRow(const std::string& name, int32_t id, int32_t twin = 0, const std::string& path = "") {
    return std::make_shared<SHADERIND>(SHADERIND{name, id, twin, path});
}

TEST(ShaderindexCsvTest, ReadsItsTextForm) {
    ShaderindexCsv table;
    // A title line comes first here, while the second text below starts directly with the column
    // names. The first cells of the header lines differ between the two texts as well, and both
    // are accepted.
    ASSERT_EQ(table.LoadByString("shaders\n"
                                 "控制列,名字,id,transparent,path\n"
                                 "eng,matname,matid,transid,path\n"
                                 "type,string,int,int,string\n"
                                 "-\n"
                                 ",lightqz/a,2,10002,assets/a.shader\n"
                                 ",hidden/b,10002,0,\n"),
              eCsvErrorInfo::eNone);
    ASSERT_EQ(table.GetShaderIDs(), (std::vector<int32_t>{2, 10002}));
    const ShaderindexCsv::Row first = table.GetShaderCSV(2);
    EXPECT_EQ(first->sMatname, "lightqz/a");
    EXPECT_EQ(first->strTransId, 10002);
    EXPECT_EQ(first->strPath, "assets/a.shader");
    // This compares pointers: both lookups lead to the same row object.
    EXPECT_EQ(table.GetShaderCSVByString("hidden/b"), table.GetShaderCSV(10002));
    // An entry is the id, a caret and the part of the name after its last slash. The row below
    // hidden/ is left out.
    EXPECT_EQ(table.GetAllShader(), "2^a;");

    // After the forced reload, the second text replaces the rows instead of adding to them, so
    // neither the old name nor the old id is found.
    table.ForceReload();
    ASSERT_EQ(table.LoadByString("控制列,名字,id,transparent,path\ne,matname,matid,transid,path\n"
                                 "t,string,int,int,string\n-\n,c,7,0,\n"),
              eCsvErrorInfo::eNone);
    EXPECT_EQ(table.GetShaderIDs(), std::vector<int32_t>{7});
    EXPECT_FALSE(table.HasShaderName("lightqz/a"));
    EXPECT_EQ(table.GetShaderCSV(2), nullptr);
}

TEST(ShaderindexCsvTest, ALaterRowReplacesTheOneWithItsId) {
    const runtime::Log::Capture log;
    ShaderindexCsv table;
    table.AddShaderCSV(MakeRow("first", 5));
    EXPECT_TRUE(log.Lines().empty());
    // A repeated id is logged but not refused. The later row wins the lookup by id, while the list
    // of ids keeps one entry for each row added, hence 5 twice.
    table.AddShaderCSV(MakeRow("second", 5));
    EXPECT_TRUE(log.Contains("重复的id5"));
    EXPECT_EQ(table.ShaderIDtoName(5), "second");
    EXPECT_EQ(table.GetShaderIDs(), (std::vector<int32_t>{5, 5}));

    // Removing by name affects the lookup by name alone. The row can still be reached through its
    // id.
    table.RemoveShaderCSV("second");
    EXPECT_EQ(table.GetShaderCSVByString("second"), nullptr);
    EXPECT_NE(table.GetShaderCSV(5), nullptr);
    // Zero, a negative id and an unused id are treated alike: an empty name and a logged message
    // with the id.
    for (const int32_t id : {0, -5, 6}) {
        EXPECT_EQ(table.ShaderIDtoName(id), "");
        EXPECT_TRUE(log.Contains("无法通过ID查找到shader , ID: " + std::to_string(id)));
    }
}

TEST(ShaderindexCsvTest, MenusListShadersByGroup) {
    ShaderindexCsv table;
    // The lower-case prefix hides a shader from the menu. Hidden/deep/er below has a capital
    // letter and is listed, so the comparison is case-sensitive. The entries follow the order of
    // adding, 3 before 2, not the order of ids.
    table.AddShaderCSV(MakeRow("hidden/x", 1));
    EXPECT_EQ(table.GetAllShader(), "");
    table.AddShaderCSV(MakeRow("plain", 3));
    table.AddShaderCSV(MakeRow("Hidden/deep/er", 2));
    EXPECT_EQ(table.GetAllShader(), "3^plain;2^er;");
    // Each group is a name with its lower and upper bound. Unlike the shader list, this text has
    // no separator at its end.
    EXPECT_EQ(table.GetAllGroup(),
              "Transparent^10000^10999;hidden_Transparent/Cutout1^11000^11999;hidden_ImageEffect^12000^12999;"
              "VertexColored^14000^14999;LightFlow^15000^15999;Handle^19002^19004;Particle^16000^16999;"
              "NonTransparent^0^19");
    // The bounds themselves lie outside a group: 10000 and 10999 give no name, while 10001 and
    // 10998 do. The hidden_ prefix is dropped from the result. Not every listed group is known to
    // this lookup, as 14001 lies within VertexColored and still gives an empty text.
    const std::pair<int32_t, const char*> groups[] = {
        {0, ""},
        {10000, ""},
        {10001, "Transparent"},
        {10998, "Transparent"},
        {10999, ""},
        {11001, "Cutout1"},
        {11999, ""},
        {12998, "ImageEffect"},
        {14001, ""},
    };
    for (const auto& [id, group] : groups) {
        EXPECT_EQ(table.GetGroupString(id), group) << id;
    }
}

TEST(ShaderindexCsvTest, VariantsOfAShader) {
    using Csv = ShaderindexCsv;
    // One mapping under test, with its result for ids that have no variant and the pairs for those
    // that have one.
    struct Case {
        int32_t (*find)(int32_t);
        int32_t none;
        std::vector<std::pair<int32_t, int32_t>> variants;
    };
    // Here the variant is the id plus 10000, for the ids 1 to 8.
    const std::vector<std::pair<int32_t, int32_t>> basicToTransparent = {
        {1, 10001}, {2, 10002}, {3, 10003}, {4, 10004}, {5, 10005}, {6, 10006}, {7, 10007}, {8, 10008}};
    // The result without a variant is not zero everywhere: the shadow texture index falls back to
    // 5 and the distortion shader to 17005. The shadow entries hold while s_bUsePSSM is false, so
    // this test relies on finding it that way.
    const Case cases[] = {
        {&Csv::NomalShader2ShadowMapShader,
         0,
         {{1, 24}, {2, 24}, {3, 24}, {4, 24}, {5, 25}, {6, 25}, {7, 25}, {8, 25}}},
        {&Csv::NomalShader2AcceptShadowShader, 0, {{1, 9}, {2, 10}, {8, 11}}},
        {&Csv::NomalShader2ShadowTexIndex, 5, {{9, 0}, {10, 1}, {11, 1}, {13, 0}, {14, 1}, {15, 1}}},
        {&Csv::GetDistortionMapShaderIdByNormalShader,
         17005,
         {{1, 17004},
          {10001, 17004},
          {6, 17002},
          {7, 17002},
          {8, 17002},
          {10005, 17002},
          {10006, 17002},
          {10007, 17002},
          {10008, 17002},
          {14002, 17003},
          {14005, 17003},
          {14004, 17001}}},
        {&Csv::DistortionMapTexIndex, 0, {{17001, 1}, {17002, 1}, {17003, 1}, {17004, 1}, {17005, 1}}},
        {&Csv::NomalShader2TransparentShader, 0, basicToTransparent},
        {&Csv::NomalShader2VertexColoredShader, 0, {{1, 14001}, {4, 14002}, {5, 14003}, {8, 14004}}},
        {&Csv::NormalShader2XRayShader,
         0,
         {{2, 13004},
          {4, 13004},
          {10002, 13004},
          {10003, 13004},
          {10004, 13004},
          {21002, 13004},
          {6, 13003},
          {8, 13003},
          {10006, 13003},
          {21001, 13003}}},
        {&Csv::NormalShader2GrayShader,
         0,
         {{2, 21002},
          {4, 21002},
          {10002, 21002},
          {10003, 21002},
          {10004, 21002},
          {6, 21001},
          {8, 21001},
          {10006, 21001},
          {16001, 21007},
          {16002, 21009},
          {16003, 21008},
          {16004, 21010},
          {16005, 21003},
          {16006, 21004},
          {16007, 21005},
          {16008, 21006}}},
        {&Csv::DisplayShader2OutlineShader,
         0,
         {{22017, 30525},
          {30002, 30502},
          {30005, 30503},
          {30006, 30504},
          {30008, 30512},
          {30101, 30505},
          {30103, 30506},
          {30104, 30507},
          {30201, 30508},
          {30202, 30509},
          {30301, 30511},
          {30305, 30501},
          {30307, 30510},
          {30312, 30526},
          {37001, 37010},
          {37002, 37007},
          {37004, 37008},
          {37006, 37009}}},
        {&Csv::ParticleShader2MergerShader,
         0,
         {{16001, 22005},
          {16002, 22007},
          {16003, 22006},
          {16004, 22008},
          {16005, 22001},
          {16006, 22002},
          {16007, 22003},
          {16008, 22004}}},
        {&Csv::SpriteShader2OutlineShader, 0, {{40001, 40003}, {40002, 40004}}},
    };
    // Checks all ids of the known ranges, including those without a variant.
    for (const Case& test : cases) {
        const std::map<int32_t, int32_t> variants(test.variants.begin(), test.variants.end());
        for (int32_t id = -1; id <= 51000; ++id) {
            const auto found = variants.find(id);
            // ASSERT stops at the first wrong id, as a broken mapping could otherwise report
            // thousands. The pointer difference is the position of the case in the array, which
            // works because the loop variable is a reference to the element.
            ASSERT_EQ(test.find(id), found != variants.end() ? found->second : test.none)
                << "id " << id << ", lookup " << &test - cases;
        }
    }
    EXPECT_EQ(Csv::NomalShader2TransparentAlphaTestShader(8), 11008);
    EXPECT_EQ(Csv::NomalShader2TransparentAlphaTestShader(9), 0);

    // The setting selects other shadow shaders: 4 now leads to 26 instead of 24, 5 to 27 instead
    // of 25, and 8 to 15 instead of 11. It is global, so it is switched off again for the tests
    // that follow.
    RenderConfig::s_bUsePSSM = true;
    EXPECT_EQ(Csv::NomalShader2ShadowMapShader(4), 26);
    EXPECT_EQ(Csv::NomalShader2ShadowMapShader(5), 27);
    EXPECT_EQ(Csv::NomalShader2AcceptShadowShader(8), 15);
    RenderConfig::s_bUsePSSM = false;
}

}  // namespace
}  // namespace LightQz
