#include "objects/registry/ObjectBaseInfo.h"

#include <gtest/gtest.h>

#include "components/collision/shapes/ColliderShapeParams.h"
#include "data/light/LightmapInfo.h"
#include "data/stream/RuvoStream.h"
#include "tests/support/Bytes.h"

namespace LightQz {
namespace {

Bytes StoredObject(int kind, int lightMaps) {
    Bytes out;
    out.Int(1).Float(1, 2, 3, 4, 5, 6, 7, 8, 9, -1, -2, -3, 10, 11, 12).Byte(1).Byte(200).Byte(0).Byte(1).Byte(0);
    out.Int(77).Text("rock").Int(13, 14).Text("rock_1").Int(2, kind, 4, 8, 0).Byte(0).Byte(1).Int(100, 200, 3, 5);
    return out.Int(lightMaps);
}

TEST(ObjectBaseInfoTest, TheStoredFormIsReadAndWrittenBack) {
    const Bytes file = StoredObject(7, 1).Int(6).Float(0.5f, 0.5f, 0.25f, 0);
    RuvoStream stream = file.Stream();
    ObjectBaseInfo info;
    info.Load(stream);
    EXPECT_EQ(info.m_vScale, (runtime::Vec3{4, 5, 6}));
    EXPECT_EQ(info.m_visibleBoundMax, (runtime::Vec3{10, 11, 12}));
    EXPECT_EQ(info.m_uShaderID, 200);
    EXPECT_TRUE(info.m_bCanPick && info.m_bCastShadow && info.m_bNeedDelay);
    EXPECT_FALSE(info.m_bAutoStart || info.m_bVisbile || info.m_bNeedShow);
    EXPECT_EQ(info.m_strName, "rock_1");
    EXPECT_EQ(info.m_eObjectType, eObjectType::eSceneObject3D);
    EXPECT_EQ(info.m_eCulllayer, eCullLayerDefine::eCL_SceneModel);
    EXPECT_EQ(info.m_nDelayMax, 200);
    EXPECT_EQ(info.m_vLightMapInfos.at(0)->m_idx, 6);

    RuvoStream written(MemoryBuffer(), false);
    info.Save(written);
    EXPECT_EQ(written.PopBuffer().Take(), file.all);
}

TEST(ObjectBaseInfoTest, UnknownKindsAndImpossibleCountsAreSafe) {
    ObjectBaseInfo info;
    RuvoStream negative = StoredObject(18, -5).Stream();
    info.Load(negative);
    EXPECT_EQ(info.m_eObjectType, eObjectType::eModelObject);
    RuvoStream huge = StoredObject(7, 2000000000).Stream();
    EXPECT_THROW(info.Load(huge), runtime::Error);
    EXPECT_TRUE(info.m_vLightMapInfos.empty());
}

TEST(ObjectBaseInfoTest, AReusedRecordDoesNotGiveItsOldColliderToAnotherObject) {
    ObjectBaseInfo info;
    info.m_ColliderParams = std::make_shared<ColliderShapeCircleParams>();
    info.m_bNeedCollider = true;
    info.m_userData = "the previous user's";
    info.Initialize();
    EXPECT_EQ(info.m_ColliderParams, nullptr);
    EXPECT_FALSE(info.m_bNeedCollider);
    EXPECT_TRUE(info.m_userData.IsNone());
}

}  // namespace
}  // namespace LightQz
