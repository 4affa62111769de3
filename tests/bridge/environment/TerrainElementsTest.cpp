/*
 * Exercises terrain elements through a running engine: their handles, collider shapes, fog mask
 * and the two forms of their definition table. The fixture owns the service, publishes it as the
 * singleton and hands it to the engine, so engine and test body work on the same object. A test
 * writes a table, starts the engine, creates elements by id and runs frames until their models are
 * loaded. The table has to be in place before the engine is created, and the engine has to stop
 * before the service goes away.
 */
#include <gmock/gmock.h>

#include "data/stream/ElementRuvoText.h"
#include "kernel/config/DataConfig.h"
#include "runtime/gl/GlDevice.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/physics/Collider2D.h"
#include "scene/environment/terrain/TerrainElementManagerSingleton.h"
#include "tests/support/EngineFixture.h"
#include "tests/support/ObjectFixture.h"

namespace {

using namespace LightQz;

class TerrainElementsTest : public ObjectContent<EngineFixture> {
protected:
    static constexpr int kPond = 1, kFog = 2, kLost = 3;

    TerrainElementsTest() { TerrainElementManagerSingleton::Inst = &service; }
    ~TerrainElementsTest() override {
        // The engine still holds the address of the service member. Members are destroyed after
        // this body has run, so stopping here ends that use in time.
        StopEngine();
        TerrainElementManagerSingleton::Inst = nullptr;
        runtime::GraphicsDevice::Install(nullptr);
    }

    /// The pond is a circle of radius 2 around (1, 0). The fog has no shape, and the third model does not exist.
    static Bytes Table() {
        Bytes file;
        // The header is the version 2, a text and the number of rows. Each row then gives id,
        // model, name, type and a byte that tells whether a shape follows.
        file.Int(2).Text("flag").Int(3);
        file.Int(kPond, kFigure).Text("figure").Int(0).Byte(1).Int(0, 0).Float(1, 0, 2);
        file.Int(kFog, kSpark).Text("spark").Int(1).Byte(0);
        // Type 7 is unknown and is expected to be read as the default type. This row takes 15
        // bytes, a number on which the round trip below relies.
        return file.Int(kLost, 20000099).Text("").Int(7).Byte(0);
    }
    void Start(const Bytes& table = Table()) {
        AddCompressedFile({.id = 17, .name = "terrainelement", .type = "terrainelement", .url = "bytes/"}, table.all);
        CreateEngine().AddSingleton(&service);
        StartEngine();
        AddObjectRows();
    }
    // Waits for the model, so the id must be in the table and its model must exist. An unknown id
    // would yield handle 0 and no element to refer to.
    TerrainElementObject& Ready(int id, eCullLayerDefine layer = eCullLayerDefine::eCL_Default) {
        TerrainElementRuntimeConfig config;
        config.m_TerrainElementId = id;
        config.m_CullLayer = layer;
        TerrainElementObject& element = *service.GetTerrainElementObject(service.CreateTerrainElementObject(config));
        FramesUntil([&element] { return element.HasInited(); });
        return element;
    }
    uint32_t Create(int id) {
        TerrainElementRuntimeConfig config;
        config.m_TerrainElementId = id;
        return service.CreateTerrainElementObject(config);
    }
    static std::shared_ptr<TerrainElementResource> Data() {
        return std::dynamic_pointer_cast<TerrainElementResource>(Service().GetResource(17));
    }

    TerrainElementManagerSingleton service;
    const runtime::ScopedAssign<bool> preload{DataConfig::s_bStopPreLoadTerrainElementRes, false};
};

TEST_F(TerrainElementsTest, HandlesAreNeverReusedAndDeletionRemovesTheObject) {
    Start();
    // An unknown id is logged and uses up no handle, as the next element still gets 1.
    EXPECT_EQ(Create(9), 0u);
    EXPECT_TRUE(log.Contains("找不到对应ID的TerrainElement数据"));
    EXPECT_EQ(Ready(kPond).GetHandle(), 1u);
    EXPECT_EQ(Create(kFog), 2u);
    // Handle 0 belongs to no element. Deleting it must not disturb the others: after 1 is deleted
    // too, the fog's object is the one that remains.
    service.DeleteTerrainElementObject(0);
    service.DeleteTerrainElementObject(1);
    EXPECT_EQ(service.GetTerrainElementObject(1), nullptr);
    EXPECT_EQ(Registry().GetDynamicObjectsNums(), 1);
    service.ClearAllElement();
    EXPECT_EQ(Registry().GetDynamicObjectsNums(), 0);

    ASSERT_EQ(Create(kLost), 3u);
    TerrainElementObject& lost = *service.GetTerrainElementObject(3);
    // These calls reach an element that has no model to act on. They have to be accepted, and the
    // animation call leaves a line in the log.
    lost.SetPosition(1, 1);
    lost.SetAbsoluteSize(2);
    lost.PlayAnim(kRun, 0, true, 0);
    EXPECT_FALSE(lost.HasInited());
    EXPECT_TRUE(log.Contains("effect System.Object can not use the interface!"));
}

TEST_F(TerrainElementsTest, TheShapeFollowsThePositionAndTheSizeOfItsElement) {
    Start();
    TerrainElementObject& pond = Ready(kPond);
    runtime::Node* ball = runtime::Node::Create("ball");
    auto* circle = ball->Add<runtime::CircleCollider2D>();
    circle->offset = {1, 0};
    ball->Transform().SetLocalScale({2, 1, 1});
    const auto covers = [&](float x) {  // The ball has the radius 1 and its centre at x.
        // The offset 1 is doubled by the scale of 2, so the node stands 2 to the left of the
        // wanted centre.
        ball->Transform().SetLocalPosition({x - 2, 5, 0});
        Frames(1);
        return pond.IsCoverd(circle);
    };
    pond.SetPosition(10, 5);
    // Covered means that the whole ball lies inside. The pond reaches from its centre 11 to x =
    // 13, so a ball of radius 1 fits up to x = 12.
    EXPECT_TRUE(covers(11.9f));
    EXPECT_FALSE(pond.IsCoverd(ball->Add<runtime::BoxCollider2D>()));
    EXPECT_FALSE(covers(12.1f));
    // The drawn circle is 4 wide, so size 8 doubles it together with its offset. Centre 12 and
    // radius 4 give the edge 16 and the limit 15.
    pond.SetAbsoluteSize(8);
    EXPECT_TRUE(covers(14.9f));
    EXPECT_FALSE(covers(15.1f));

    const auto triangle = std::make_shared<ColliderShapeTriangleParams>();
    triangle->SetPoint0({-20, -10});
    triangle->SetPoint1({0, 10});
    triangle->SetPoint2({20, -10});
    pond.SetColliderParameter(triangle);
    // The triangle is 20 high and keeps its drawn size. Its slanted side crosses y = 5 at x = 20,
    // and the ball must stay 1.41 away from that along x, which makes the limit about 18.59.
    pond.SetAbsoluteSize(20);
    EXPECT_TRUE(triangle->hasRigidBody);
    EXPECT_TRUE(covers(18));
    EXPECT_FALSE(covers(19));

    // This element gets the record that the pond gave back to the pool.
    service.ClearAllElement();
    Frames(1);
    TerrainElementObject& fog = Ready(kFog);
    fog.SetAbsoluteSize(8);
    Frames(1);
    // Without a shape there is nothing to scale. A scale other than 1 would come from the pond's
    // former shape.
    EXPECT_EQ(fog.InnerObject()->GetObject()->Transform().LocalScale().x, 1);
    EXPECT_FALSE(fog.IsCoverd(circle));
}

TEST_F(TerrainElementsTest, FogReceivesAMaskOfOneLayerAtHalfTheScreenSize) {
    runtime::GraphicsDevice::Install(runtime::MakeGlDevice({128, 65, "", false}));
    Start();
    const auto maskOf = [](const TerrainElementObject& element) {
        const auto* renderer = element.InnerObject()->GetObject()->GetBelow<runtime::Renderer>();
        return dynamic_cast<runtime::RenderTexture*>(
            renderer->SharedMaterial()->GetTexture(RenderConfig::TextureID2ID(2)));
    };
    const TerrainElementObject& fog = Ready(kFog);
    const TerrainElementObject& pond = Ready(kPond, eCullLayerDefine::eCL_CustomWorld1);
    Frames(2);
    EXPECT_EQ(maskOf(pond), nullptr);
    const runtime::Ref<runtime::RenderTexture> first = maskOf(fog);
    ASSERT_TRUE(first);
    runtime::GraphicsDevice& device = runtime::GraphicsDevice::Current();
    // Half of 65 is rounded down to 32.
    EXPECT_EQ(device.SizeOf(first.Get()), (runtime::Vec2{64, 32}));

    runtime::Transform& camera = engine->GetMainCamera()->Transform();
    // The pond was not moved from the origin, so this view puts its figure in the middle of the
    // mask, at (32, 16).
    camera.SetPosition({0, 0, -5});
    camera.LookAt({}, {0, 1, 0});
    service.PrepareRender();
    const runtime::Image mask = device.Read(first.Get(), 0, 0, 64, 32);
    EXPECT_EQ(mask.At(32, 16)[1], 0) << "The red figure.";
    EXPECT_EQ(mask.At(1, 1)[1], 255);

    // Even an unchanged size replaces the mask. The old texture is destroyed, which empties the
    // reference, and the fog has to be given the new one.
    service.OnReSize(128, 65);
    Frames(1);
    EXPECT_FALSE(first);
    EXPECT_NE(maskOf(fog), nullptr);
}

TEST_F(TerrainElementsTest, BothFormsOfTheTableAreRead) {
    Start();
    const auto data = Data();
    EXPECT_EQ(data->GetTerrainElementData(kLost)->mType, eTerrainElementType::eTET_Default);
    ElementRuvoText text;
    text.SetText("2;npc;2;-");
    RuvoStream written(MemoryBuffer(), false);
    // Saving an element writes just its row, so the header is written by hand, with the same count
    // of 3 as in the table.
    written.Write(Bytes().Int(2).Text("flag").Int(3).all);
    for (const int id : {kPond, kFog}) {
        text.WriteInt(99);
        text.WriteString("{");
        data->GetTerrainElementData(id)->SaveToTxt(text);
        text.WriteString("}");
    }
    ASSERT_TRUE(data->ReadFromeTxt(text));
    EXPECT_EQ(data->Count(), 2);
    data->GetTerrainElementData(kPond)->Save(written);
    data->GetTerrainElementData(kFog)->Save(written);
    const std::vector<uint8_t> bytes = written.PopBuffer().Take(), table = Table().all;
    EXPECT_EQ(bytes, std::vector(table.begin(), table.end() - 15));

    // Version 1 has no type between the name and the shape byte. The unsupported shape is logged,
    // yet the row still counts.
    RuvoStream old(Bytes().Int(1).Text("").Int(1, 5, kSword).Text("").Byte(1).Int(3, 3).Float(0, 0, 4).all, true);
    ASSERT_TRUE(data->ReadFromStream(old));
    EXPECT_TRUE(log.Contains("暂不支持"));
    EXPECT_EQ(data->Count(), 1);
    EXPECT_FALSE(data->AddTerrainElement(5, std::make_shared<TerrainElementData>()));
    EXPECT_TRUE(log.Contains("ID已被使用5"));

    // One missing byte at the end must raise an error instead of yielding a shortened table.
    RuvoStream cut(std::vector(table.begin(), table.end() - 1), true);
    EXPECT_THROW(data->ReadFromStream(cut), runtime::Error);
}

TEST_F(TerrainElementsTest, ANewerTableLetsTheEngineStartWithoutDefinitions) {
    // The extra 3 in front is read as the version. The resource still reports itself as loaded, so
    // that the start can finish, but it holds no rows.
    Start(Bytes().Int(3).Add(Table()));
    EXPECT_TRUE(log.Contains("引擎版本过低"));
    EXPECT_TRUE(Data()->IsLoaded());
    EXPECT_EQ(Create(kPond), 0u);
}

}  // namespace
