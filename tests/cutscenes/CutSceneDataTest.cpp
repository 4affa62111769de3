#include "cutscenes/data/CutSceneData.h"

#include <gmock/gmock.h>

#include "cutscenes/data/CameraCutSceneData.h"
#include "cutscenes/data/CutSceneCameraKeys.h"
#include "cutscenes/data/CutSceneItemData.h"
#include "kernel/core/EngineErrors.h"
#include "runtime/core/Log.h"
#include "tests/support/CutSceneWriter.h"

namespace {

using namespace LightQz;
using runtime::Vec3;
using enum eCutSceneKeyType;

class CutSceneDataTest : public testing::Test {
protected:
    bool Load(const Bytes& file) {
        RuvoStream stream = file.Stream();
        const bool loaded = data.Load(stream);
        rest = stream.GetRest();
        return loaded;
    }
    template <class T>
    static T& Item(const CutSceneData& cut, std::size_t index) {
        return dynamic_cast<T&>(*cut.ItemDatas().at(index));
    }
    template <class T>
    static T& Key(const CutSceneItemBaseData& item, eCutSceneKeyType type, std::size_t index = 0) {
        return dynamic_cast<T&>(*item.GetKeys(type).at(index));
    }

    /// Every kind of item and key.
    static Bytes Everything(int v) {
        const Bytes camera = cut::Camera(
            0, 9,
            {{cut::kPosition, {cut::Position(0, 2, {{1, 2, 3}}, cut::kLazy, {{0.5f, 0.25f}}, v)}},
             {cut::kCamClip, {cut::Clip{.time = 2, .id = 5, .offset = Vec3{7, 8, 9}, .out = cut::kLazy}.Write(v)}}},
            Bytes().Short(63).Byte(1).Float(4, 50, 90, 2, 0.1f, 0.2f, 0.3f, 0.4f), v);
        const Bytes object = cut::Object(1, 8, 7, 20,
                                         {{cut::kRotation, {cut::Euler(1, 1, {0, 30, 0}, cut::kLazy, v)}},
                                          {cut::kScale, {cut::Scale(1, 1, 2, cut::kImmediately, v)}},
                                          {cut::kAnim, {cut::Anim{1, 3, "run", 10, 6, "trot", 1.5f}.Write(v)}},
                                          {cut::kEquip, {cut::Equip(1, cut::kAttachRes, 6, 77, "sword")}}},
                                         true, v);
        const Bytes panel =
            cut::Panel(0, 1, 115, 3,
                       {{cut::kText1, {cut::KeyStart(0, 0).Text("你好").Byte(1).Byte(1).Float(20, 1, 2, 3, 4)}},
                        {cut::kColor, {cut::KeyStart(0, 0).Float(1, 0, 0, 1)}},
                        {cut::kPosition, {cut::Position(0, 0, {{5, 5, 0}}, cut::kSmooth, {}, v)}}},
                       v);
        return cut::File{
            .length = 9,
            .items = {camera, object, cut::Element(2, 3, 55, 7, 0, {}, {1, 0, 2}), panel, cut::Weather(0, 1, 1),
                      cut::PlaySound(0, 1, "a", cut::Sound::Once), cut::PlaySound(0, 1, "b", cut::Sound::Loop),
                      cut::PlaySound(0, 1, "c", cut::Sound::Spatial), cut::Shake(3, 4)},
            .soundOnly = true,
            .fog = false,
            .onlyCut = true,
            .mvpRole = 7,
            .placement = Bytes().Float(1, 0, 1, 10, 0, 0, 90),
            .version = v}
            .Write();
    }

    static void ExpectEverything(CutSceneData& cut, int v) {
        ASSERT_EQ(cut.ItemCount(), 9);
        EXPECT_EQ(cut.TotalTime(), 9);
        EXPECT_TRUE(cut.bCutSceneSoundOnly());
        EXPECT_EQ(cut.SceneID(), v >= 1 ? 42 : 0);
        EXPECT_EQ(cut.IsFog(), v < 7);
        EXPECT_EQ(cut.bOnlyCutScene(), v >= 8);
        EXPECT_EQ(cut.InnerCtrlData()->YRotAngle(), 90);

        const auto& camera = Item<CameraCutSceneData>(cut, 0);
        EXPECT_EQ(camera.OrthSize(), 4);
        EXPECT_EQ(camera.Fov(), 50);
        EXPECT_EQ(camera.FarClip(), 90);
        EXPECT_EQ(camera.color().a, 0.4f);
        const auto& position = Key<CutSceneCamPosKey>(camera, ePosition);
        const auto& clip = Key<CutSceneCamAnimClipKey>(camera, eCamClip);
        EXPECT_EQ(position.TotalStopTime(), v >= 5 ? 0.25f : 0);
        EXPECT_EQ(position.GetStopNodeByIndex(0)->EndTime(), 0.75f);
        EXPECT_EQ(position.mTransitionType == eCutSceneTransitionMode::eLazy, v >= 6);
        EXPECT_EQ(position.GetNextClip(), &clip);
        EXPECT_EQ(clip.Offset(), (Vec3{7, 8, 9}));
        EXPECT_EQ(clip.mRotOutType, eCutSceneTransitionMode::eLazy);

        const auto& object = Item<ObjectCutSceneData>(cut, 1);
        EXPECT_EQ(&cut.RoleManager().GerRoleInfo(7)->RoleData(), &object);
        EXPECT_EQ(object.IsMVP(), v >= 3);
        EXPECT_EQ(object.IsUseClone(), v >= 9);
        EXPECT_EQ(Key<CutSceneAnimKey>(object, eAnim).mHouseAnimName, "trot");
        EXPECT_EQ(Key<CutSceneAnimKey>(object, eAnim).mPlayLength, v >= 10 ? 1.5f : 0);
        EXPECT_EQ(Key<CutSceneEquipKey>(object, eEquip).mEquipKeyDatas.at(0).mBoneName, eBoneName::eWeapon_r);
        EXPECT_THAT(object.KeyTypeList(), testing::ElementsAre(eRotation, eScale, eAnim, eEquip));

        EXPECT_EQ(Item<ElementCutSceneData>(cut, 2).mDestPos, (Vec3{1, 0, 2}));
        const auto& panel = Item<UICutSceneData>(cut, 3);
        EXPECT_EQ(panel.UserDefID(), v >= 4 ? 3 : 0);
        EXPECT_EQ(Key<CutSceneUITextKey>(panel, eUIText1).TypeWriterInfo()->DelayOnNewLine(), 4);
        EXPECT_EQ(Item<EnvCutSceneData>(cut, 4).mWeatherType, eWeatherType::eW_Snow);
        EXPECT_THAT(cut.GetAllCutSceneSounds(), testing::ElementsAre("a", "b", "c"));
        EXPECT_EQ(Item<SoundCutSceneData>(cut, 6).FadeInTime(), 0.125f);
        EXPECT_EQ(Item<SoundCutSceneData>(cut, 7).FadeOutTime(), 0.25f);
        EXPECT_EQ(Item<ShakeCutSceneData>(cut, 8).ShakeData()._fZDecay, 0.3f);
    }

    runtime::Log::Capture log;
    CutSceneData data;
    uint32_t rest = 0;
};

TEST_F(CutSceneDataTest, EveryVersionIsReadAndCopiedWithItsOwnLinksAndRoles) {
    for (int version = 0; version <= 10; ++version) {
        SCOPED_TRACE(version);
        CutSceneData original;
        RuvoStream stream = Everything(version).Stream();
        ASSERT_TRUE(original.Load(stream));
        EXPECT_EQ(stream.GetRest(), 0u);
        ExpectEverything(original, version);
        ExpectEverything(dynamic_cast<CutSceneData&>(*original.Clone(false)), version);
    }
    EXPECT_THAT(log.Lines(), testing::IsEmpty());
}

TEST_F(CutSceneDataTest, AFileThatEndsEarlyIsNeverAccepted) {
    Bytes file = Everything(10);
    while (!file.all.empty()) {
        file.all.pop_back();
        EXPECT_THROW(Load(file), OutOfRanceError) << file.all.size();
    }
}

TEST_F(CutSceneDataTest, UnknownVersionsAndItemsLeaveAnEmptyCut) {
    EXPECT_FALSE(Load(Everything(11)));
    EXPECT_TRUE(log.Contains("（version=10），读取新版本的剧情文件 ver = 11\n"));

    EXPECT_FALSE(Load(cut::File{.items = {cut::Object(0, 1, 7, 1, {}), Bytes().Short(7).Float(0, 1)}}.Write()));
    EXPECT_TRUE(log.Contains("未识别的类型资源 eCSI_NONE"));
    EXPECT_EQ(data.ItemCount(), 0);
    EXPECT_FALSE(data.RoleManager().CheckRoleEditID(7));

    EXPECT_THROW(Load(cut::File{.items = {cut::Weather(0, 1, 3)}}.Write()), OutOfRanceError);
}

TEST_F(CutSceneDataTest, OddKeySectionsAreReadAsStored) {
    // A count of 0 still stores one key, type 10 reads as a position, and its chain replaces the earlier one.
    Bytes object = Bytes().Short(1).Float(0, 1).Short(2);
    object.Short(cut::kPosition).Short(0).Add(cut::Position(0, 0, {{1, 1, 1}}));
    object.Short(10).Short(1).Add(cut::Position(0, 0, {{2, 0, 0}, {}, {}, {}}));
    ASSERT_TRUE(Load(cut::File{.items = {object.Int(1, 1).Text("").Byte(0)}, .mvpRole = 9}.Write()));
    EXPECT_EQ(rest, 0u);
    EXPECT_EQ(data.ItemDatas()[0]->GetKeys(ePosition).size(), 1u);
    EXPECT_EQ(data.ItemDatas()[0]->GetInitialPos(), (Vec3{2, 0, 0}));
    EXPECT_TRUE(log.Contains("CutSceneKeyType.ToType Invalid val = 10"));
    EXPECT_TRUE(log.Contains("Invalid point num = 4"));
    EXPECT_TRUE(log.Contains("BindRoleAsMVP Invalid role Index = 9"));
    EXPECT_THROW(data.ItemDatas()[0]->GetHeadKey(ePosition)->GetNextClip(), runtime::NotSupportedError);
}

TEST_F(CutSceneDataTest, ClipsLinkToTheKeysAroundThem) {
    const auto at = [](float time) { return cut::Position(time, 1, {{}}); };
    const auto clipAt = [](float time) { return cut::Clip{.time = time, .id = 1}.Write(); };
    ASSERT_TRUE(Load(cut::File{
        .items = {cut::Camera(
            0, 9, {{cut::kPosition, {at(0), at(4), at(6)}}, {cut::kCamClip, {clipAt(2), clipAt(3), clipAt(6)}}})}}
                         .Write()));
    const auto& camera = *data.ItemDatas()[0];
    const auto key = [&](int i) { return &Key<CutSceneCamPosKey>(camera, ePosition, i); };
    const auto clip = [&](int i) { return &Key<CutSceneCamAnimClipKey>(camera, eCamClip, i); };
    EXPECT_EQ(key(0)->GetNextClip(), clip(0));
    EXPECT_EQ(clip(0)->GetNextPRKey(ePosition), nullptr);
    EXPECT_EQ(clip(1)->GetNextPRKey(ePosition), key(1));
    EXPECT_EQ(key(1)->GetNextClip(), clip(2));
    EXPECT_EQ(clip(2)->GetNextPRKey(ePosition), key(2));  // A key at the clip's own time follows it.
    EXPECT_EQ(key(2)->GetNextClip(), nullptr);
}

TEST_F(CutSceneDataTest, ControlDataMovesEverythingButThePanels) {
    ASSERT_TRUE(Load(Everything(10)));
    const CutSceneCtrlData placement = *data.InnerCtrlData();
    data.Modify(placement);
    EXPECT_LT(Length(data.ItemDatas()[0]->GetInitialPos() - Vec3{12, 2, 0}), 1e-5f);
    EXPECT_EQ(Key<CutSceneRotateKey>(*data.ItemDatas()[1], eRotation).mEuler.y, 120);
    EXPECT_LT(Length(Item<ElementCutSceneData>(data, 2).mDestPos - Vec3{11, 0, 0}), 1e-5f);
    EXPECT_EQ(Item<ElementCutSceneData>(data, 2).mSrcPos, Vec3{});
    EXPECT_EQ(data.ItemDatas()[3]->GetInitialPos(), (Vec3{5, 5, 0}));

    CutSceneCtrlData other = placement;
    other.mCutScenePivot.x += 0.00005f;
    EXPECT_TRUE(Item<CameraCutSceneData>(data, 0).CtrlData()->Equals(&other));
    other.SetYRotAngle(90.00001f);
    EXPECT_FALSE(placement.Equals(&other));
}

TEST_F(CutSceneDataTest, BordersStayInsideTheCut) {
    ASSERT_TRUE(Load(cut::File{.length = 2}.Write()));
    data.SetCutSceneStartFrame(30);
    data.SetCutSceneEndFrame(61);
    EXPECT_EQ(data.CutSceneStartTime() + data.CutSceneEndTime(), 0);
    data.SetCutSceneEndFrame(60);
    data.SetCutSceneStartFrame(30);
    EXPECT_EQ(data.CutSceneStartTime(), 1);
    EXPECT_EQ(data.CutSceneEndTime(), 2);
}

}  // namespace
