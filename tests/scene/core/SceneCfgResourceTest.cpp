/*
 * Loads scene configurations from a file image built in memory and checks the blocks that come
 * out. The fixture registers the map table and the resource manager and fills the block factory,
 * which the configurations share. A resource is loaded through the service and can then fill
 * several PathConfig objects, which write the same bytes back. The last tests pass in empty, wrong
 * and cut data.
 */
#include "scene/core/SceneCfgResource.h"

#include <gmock/gmock.h>

#include <map>

#include "data/files/DataBlockFactory.h"
#include "scene/path/PathPointMap.h"
#include "scene/path/RoadPointData.h"
#include "tests/support/PathBlocks.h"
#include "tests/support/ResourceFixture.h"

namespace LightQz {
namespace {

/// A configuration with the path-finding blocks of a 2D map.
class PathConfig : public SceneCfgBase {
public:
    explicit PathConfig(DataBlockFactory& types) : SceneCfgBase("SceneConfig2D", 1001, types) {
        // The factory is shared, so it is bound to this configuration before the blocks are added.
        types.Binding(this);
        types.AddBlock(std::make_unique<TerrainBlock2D>(MapRowOfCells(1, 1)));
        types.AddBlock(std::make_unique<PathPointData2D>());
        types.AddBlock(std::make_unique<PathPointMap2D>());
        types.AddBlock(std::make_unique<DynamicBlock2D>());
    }
    bool CheckType(int32_t fileType) const override { return fileType == 1001; }

    template <class Block>
    Block& Get(int32_t id) {
        // The id must belong to a block that was read: the result is dereferenced unchecked, and a
        // block of another class throws std::bad_cast.
        return dynamic_cast<Block&>(*_GetSceneBlock(GetDataBlock(DBType(id, ""))));
    }
    using SceneCfgBase::_GetSceneBlock;
};

class SceneCfgResourceTest : public ResourceFixture {
protected:
    static constexpr int32_t kId = 70000001;

    SceneCfgResourceTest() {
        CsvWrapperManager::Inst->AddCSVCreate<MapCsv>(eAllCSV::eMap);
        Service().RegManager(eResType::eSceneCfg, std::make_unique<SceneCfgResourceManager>());
        // The file below has nineteen slots, so the factory is filled up to as many types.
        while (types.Size() < 19) {
            types.AddType("unused");
        }
    }

    static Bytes File() {
        const std::map<int32_t, std::pair<std::string, Bytes>> blocks = {
            {1, {"Block", Bytes().Int(4, 2).Byte(0x02)}},
            {8, {"RoadPoint", Bytes().Int(1).Int(150, 50, 0, 0).Int(0, 0)}},
            {14, {"PathPointMap", Bytes().Int(1, 1).Short(8).Short(0)}},
            {15, {"DynamicBlock", Bytes().Int(1).Int(3, 1, 5, 5)}}};
        Bytes file = Bytes().Int(1001).Text("SceneConfig2D").Int(2, 19, 0);
        for (int32_t slot = 0; slot < 19; ++slot) {
            // Every slot has a byte that says whether a block follows; an empty slot consists of
            // this byte alone.
            file.Byte(blocks.contains(slot));
            if (blocks.contains(slot)) {
                const auto& [name, body] = blocks.at(slot);
                file.Int(slot).Text(name).Int(1, body.all.size()).Add(body);
            }
        }
        return file;
    }

    DataBlockFactory types;
};

TEST_F(SceneCfgResourceTest, FillsAnyNumberOfConfigurationsFromItsLoadCallbackOn) {
    AddCompressedFile({.id = kId, .name = "forest", .type = "scenecfg"}, File().all);
    LoadCatalogue();
    PathConfig first(types), second(types);
    const auto resource = std::dynamic_pointer_cast<SceneCfgResource>(
        Load(kId, [&first](Resource& loaded) { dynamic_cast<SceneCfgResource&>(loaded).LoadSceneConfig(first); }));
    ASSERT_NE(resource, nullptr);
    resource->LoadSceneConfig(second);

    for (PathConfig* config : {&first, &second}) {
        EXPECT_FALSE(config->m_loadError);
        EXPECT_TRUE(config->Get<TerrainBlock2D>(1).GetTerrainBlock(1, 0));
        EXPECT_EQ(config->Get<PathPointData2D>(8).m_roadPoint.size(), 1u);
        RuvoStream written({}, false);
        config->WriteFileForRuvoStream(written);
        // Equal bytes also show that the empty slots are written again in their places.
        EXPECT_EQ(written.PopBuffer().Take(), File().all);
    }

    Service().UnLoadResource(resource);
    resource->Destroy();
    // The pointer still holds the object, but its content is gone after Destroy, so filling a
    // configuration throws.
    EXPECT_THROW(resource->LoadSceneConfig(second), runtime::NullReferenceError);
}

TEST_F(SceneCfgResourceTest, AnEmptyFileFailsToLoad) {
    AddCompressedFile({.id = kId, .name = "forest", .type = "scenecfg"}, {});
    LoadCatalogue();
    EXPECT_TRUE(Load(kId)->HasFailed());
    log.Clear();
}

TEST_F(SceneCfgResourceTest, DamageSetsTheLoadError) {
    PathConfig config(types), cutOff(types);
    RuvoStream otherType = Bytes().Int(1002).Stream(), cutName = Bytes().Int(1001).Short(20).Stream();
    // A wrong type still returns true, so callers have to look at m_loadError. A name announced as
    // 20 long but absent throws and sets it too.
    EXPECT_TRUE(config.Initialize(otherType));
    EXPECT_TRUE(config.m_loadError);
    EXPECT_ANY_THROW(cutOff.Initialize(cutName));
    EXPECT_TRUE(cutOff.m_loadError);

    DataBlock foreign(1, DBType(2, "Foreign"));
    EXPECT_EQ(PathConfig::_GetSceneBlock(&foreign), nullptr);
    EXPECT_TRUE(log.Contains("数据包格式错误Foreign"));
    log.Clear();
}

}  // namespace
}  // namespace LightQz
