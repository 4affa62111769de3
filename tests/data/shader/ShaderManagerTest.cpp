/*
 * Tests the shader manager against a small shader table and a fake bundle that counts its loads.
 * The fixture publishes its own tables through a global pointer, and the tests add rows, hand over
 * the bundle callback and then ask for shaders by id. The load counts show whether a shader was
 * fetched once, again or not at all. Several tests change the order of reading the table, setting
 * the bundle and asking for a shader, because a request that comes too early must not spoil a
 * later one.
 */
#include "data/shader/ShaderManager.h"

#include <gtest/gtest.h>

#include <map>

#include "data/csv/CsvWrapperManager.h"
#include "data/stream/RuvoStream.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/config/RenderConfig.h"
#include "kernel/core/EngineErrors.h"
#include "runtime/core/Log.h"
#include "runtime/graphics/Material.h"

namespace LightQz {
namespace {

using runtime::Shader;

class ShaderManagerTest : public testing::Test {
protected:
    // The members are already constructed when this body runs, so the address of the tables is
    // valid. Developer mode is switched off because it fills the manager without a bundle, which
    // would hide the loads that are counted here.
    ShaderManagerTest() {
        CsvWrapperManager::Inst = &tables;
        GlobalConfig::SetUseDevelop(false);
        ShaderindexCsv::RegisterCSV();
    }
    // These globals outlive the fixture. The pointer is cleared before the tables are destroyed,
    // and the fast read flag is reset here because one test switches it on.
    ~ShaderManagerTest() override {
        CsvWrapperManager::Inst = nullptr;
        GlobalConfig::SetUseDevelop(true);
        GlobalConfig::s_bOpenFastCsvRead = false;
    }

    // The twin is the id of the other variant of the shader. The table must have been registered,
    // which the constructor does, before it can be fetched here.
    void AddRow(const std::string& name, int32_t id, int32_t twin, const std::string& path) {
        tables.GetCsv<ShaderindexCsv>(eAllCSV::eShaderIndex)
            ->AddShaderCSV(std::make_shared<SHADERIND>(SHADERIND{name, id, twin, path}));
    }
    /// Adds a shader with its transparent variant, one without a file, and one whose file is not a shader.
    void AddRows() {
        // This row and the next name each other as twins, so loading a shader together with its
        // twin must not go round in a circle.
        AddRow("lightqz/test/solid", 2, 10002, "solid");
        AddRow("lightqz/test/transparent", 10002, 2, "transparent");
        AddRow("lightqz/test/elsewhere", 3, 0, "");
        AddRow("lightqz/test/picture", 4, -1, "picture");
    }
    // The callback captures the fixture and must not be called after it is gone. It counts before
    // it looks anything up, so a load without a usable result is counted too. The cast gives both
    // branches the same pointer type.
    ShaderManager::ShaderBundle Bundle() {
        return [this](const std::string& path) -> runtime::Object* {
            ++loads[path];
            return path == "picture" ? static_cast<runtime::Object*>(runtime::Make<runtime::Material>())
                                     : Shader::Find("lightqz/test/" + path);
        };
    }

    // Declared before the manager, so it is destroyed after it.
    CsvWrapperManager tables;
    ShaderManager shaders;
    std::map<std::string, int> loads;
};

TEST_F(ShaderManagerTest, ShadersComeFromTheBundleWhenAskedFor) {
    AddRows();
    shaders.PreLoadShader();
    shaders.SetShaderAB(Bundle());
    Shader* solid = shaders.GetShader(2);
    ASSERT_NE(solid, nullptr);
    EXPECT_EQ(solid->Name(), "lightqz/test/solid");
    // Its transparent variant was loaded with it, and neither was loaded twice.
    EXPECT_EQ(loads, (std::map<std::string, int>{{"solid", 1}, {"transparent", 1}}));
    EXPECT_EQ(shaders.GetTransparentShader(solid), Shader::Find("lightqz/test/transparent"));
    EXPECT_EQ(shaders.GetShader(2), solid);
    EXPECT_EQ(loads["solid"], 1);

    // Three ways to fail: 3 has an empty path, 4 loads a material instead of a shader, and 5 has
    // no row.
    for (const int32_t missing : {3, 4, 5}) {
        EXPECT_EQ(shaders.GetShader(missing), nullptr) << missing;
    }
    // Names are resolved through the table, so id 3 is found although its shader could not be
    // loaded.
    EXPECT_EQ(shaders.GetShaderIdByName("lightqz/test/elsewhere"), 3);
    EXPECT_EQ(shaders.GetShaderIdByName("lightqz/test/unknown"), -1);

    // A shader added by hand is filed under the id that its name has in the table, here 3. Its
    // twin is 0, which gives no transparent variant.
    shaders.AddNewShader(Shader::Find("lightqz/test/elsewhere"));
    EXPECT_EQ(shaders.GetShader(3), Shader::Find("lightqz/test/elsewhere"));
    EXPECT_EQ(shaders.GetTransparentShader(shaders.GetShader(3)), nullptr);
    // No row has this name, so nothing is added. The three entries are 2, 10002 and 3, which also
    // shows that the failed requests for 4 and 5 left none behind.
    shaders.AddNewShader(Shader::Find("Sprite"));
    EXPECT_EQ(shaders.m_mats.size(), 3U);
}

TEST_F(ShaderManagerTest, OneRowAFrameIsMadeReady) {
    AddRows();
    shaders.SetShaderAB(Bundle());
    shaders.GetShader(2);
    const std::map<std::string, int> both = {{"solid", 1}, {"transparent", 1}};
    for (int frame = 0; frame < 3; ++frame) {
        shaders.SingletonUpdate(0, 0);
        EXPECT_EQ(loads, both) << frame;
    }
    // With one row a frame, the picture row has its turn in the fourth frame. The two frames after
    // it must not load it again, although it gave no shader.
    for (int frame = 0; frame < 3; ++frame) {
        shaders.SingletonUpdate(0, 0);
    }
    EXPECT_EQ(loads["picture"], 1);
}

TEST_F(ShaderManagerTest, AShaderAskedForBeforeTheBundleIsLoadedOnceTheBundleIsSet) {
    EXPECT_EQ(shaders.GetShader(2), nullptr);
    EXPECT_EQ(shaders.GetShaderIdByName("lightqz/test/solid"), -1);
    AddRows();
    shaders.PreLoadShader();
    // The row is known now but there is no bundle yet. This failure must not be remembered, or the
    // request after SetShaderAB would fail as well.
    EXPECT_EQ(shaders.GetShader(2), nullptr);
    shaders.SetShaderAB(Bundle());
    EXPECT_NE(shaders.GetShader(2), nullptr);
    EXPECT_EQ(loads["solid"], 1);
}

TEST_F(ShaderManagerTest, DevelopersHaveAllShadersAtOnce) {
    GlobalConfig::SetUseDevelop(true);
    AddRows();
    shaders.PreLoadShader();
    // No bundle was set, yet each of the four rows has an entry, even the one with an empty path.
    EXPECT_EQ(shaders.m_mats.size(), 4U);
    EXPECT_NE(shaders.GetTransparentShader(Shader::Find("lightqz/test/solid")), nullptr);
}

/// At start-up the shader bundle can arrive before the table is read from its pack.
TEST_F(ShaderManagerTest, TheTableMayBeReadAfterTheShadersAreAskedFor) {
    // In this mode LoadStream returns false and the rows can't be used until LoadCsvByNames has
    // run.
    GlobalConfig::s_bOpenFastCsvRead = true;
    const uint8_t table[] = {4, 0, 0, 0, 5, 0, 0, 0, 2, 0, 0, 0, 2, 0, 0, 0, 5, 0, 0, 0,  // columns
                             1, 0, 0, 0,                                                  // rows
                             0, 0, 0, 0, 7, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0};
    RuvoStream pack({}, false);
    pack.WriteInt(2);
    pack.WriteString("lightqz/test/late");
    pack.WriteString("late");
    pack.WriteInt(1);
    pack.WriteString("shaderindex");
    pack.WriteInt(sizeof(table));
    pack.Write(table);
    // The pack was opened for writing and refuses reads, so its bytes are copied into a second
    // stream that is opened for reading.
    const std::span<const uint8_t> bytes = pack.GetByteBuffer();
    RuvoStream stream(std::vector<uint8_t>(bytes.begin(), bytes.end()), true);
    ASSERT_FALSE(tables.LoadStream(stream, false));

    shaders.PreLoadShader();
    shaders.SetShaderAB(Bundle());
    // This update finds no rows. It must not count as finished, since the update after
    // LoadCsvByNames still has to load the shader.
    shaders.SingletonUpdate(0, 0);
    EXPECT_EQ(shaders.GetShader(7), nullptr);
    EXPECT_EQ(Shader::Find("lightqz/test/late"), nullptr);

    ASSERT_TRUE(tables.LoadCsvByNames());
    shaders.SingletonUpdate(0, 0);
    EXPECT_EQ(loads["late"], 1);
    ASSERT_NE(shaders.GetShader(7), nullptr);
    EXPECT_EQ(shaders.GetShader(7), Shader::Find("lightqz/test/late"));
    EXPECT_EQ(shaders.GetShaderIdByName("lightqz/test/late"), 7);
}

TEST_F(ShaderManagerTest, ShadersForDrawingIntoTextures) {
    const runtime::Log::Capture log;
    Shader* sprite = Shader::Find("Sprite");
    // Without a replacement the shader itself comes back and a message is logged. The second call
    // finds an entry under the shader's name and logs nothing, so the log ends with one line.
    EXPECT_EQ(shaders.GetRtReplaceShader(sprite), sprite);
    EXPECT_TRUE(log.Contains("没有找到替换的RenderTarget shader --Sprite"));
    shaders.m_dRtRelpaceShader["Sprite"] = Shader::Find("Copy");
    EXPECT_EQ(shaders.GetRtReplaceShader(sprite), Shader::Find("Copy"));
    EXPECT_EQ(log.Lines().size(), 1U);
}

TEST_F(ShaderManagerTest, PropertiesHaveNumbers) {
    shaders.InitSingleton();
    EXPECT_EQ(RenderConfig::TextureID2ID(0), Shader::Id("_MainTex"));
    EXPECT_EQ(RenderConfig::TextureID2ID(3), Shader::Id("_Texture4"));
    EXPECT_EQ(RenderConfig::s_nColorId, Shader::Id("_Color"));

    // The data is a four-byte count, then for each entry a text with a two-byte length and a
    // four-byte engine id. One map leads from the name to the engine id, the other from the engine
    // id to the number that Shader::Id gives for the name.
    const auto read = [this](std::vector<uint8_t> bytes) {
        RuvoStream stream(std::move(bytes), true);
        return shaders.ReadPropertyData(stream);
    };
    EXPECT_TRUE(read({0, 0, 0, 0}));
    EXPECT_TRUE(shaders.m_dicProEngineID2NativeID.empty());
    EXPECT_TRUE(read({2, 0, 0, 0, 2, 0, '_', 'A', 9, 0, 0, 0, 2, 0, '_', 'B', 8, 0, 0, 0}));
    EXPECT_EQ(shaders.m_dicProName2EngineID["_B"], 8);
    EXPECT_EQ(shaders.m_dicProEngineID2NativeID[9], Shader::Id("_A"));
    // A count of two billion, followed by a single entry.
    EXPECT_THROW(read({255, 255, 255, 127, 2, 0, '_', 'C', 7, 0, 0, 0}), OutOfRanceError);
    // Entries are stored as they are read, so the one before the failure stays in the maps.
    EXPECT_EQ(shaders.m_dicProEngineID2NativeID[7], Shader::Id("_C"));
}

}  // namespace
}  // namespace LightQz
