#include "elements/ElementCombineLocation.h"
#include "elements/records/BindRecords.h"
#include "elements/records/ElementCombineData.h"
#include "elements/records/ElementCombineResource.h"
#include "objects/animevent/AnimationEventLeaf.h"
#include "objects/display/attach/AttachFeature.h"
#include "objects/equipment/EquipFeature.h"
#include "objects/sound/EngineSound.h"
#include "tests/support/CutSceneFixture.h"

namespace {

using namespace LightQz;
using runtime::Node;
using runtime::Vec3;
using testing::ElementsAre;

class CutSceneItemsTest : public CutSceneFixture {
protected:
    static cut::Tracks StandingAt(Vec3 position) { return {{cut::kPosition, {cut::Position(0, 0, {position})}}}; }

    /// Adds the sound configuration and a bank with the looping events "wind" and "drip", the second of which is 3D.
    void AddSounds() {
        using runtime::AssetKind;
        Bytes wav = Bytes().Int(0x46464952, 1636, 0x45564157, 0x20746D66, 16).Short(1).Short(1).Int(8000, 16000);
        wav.Short(2).Short(16).Int(0x61746164, 1600).all.resize(1644);
        const char* index = R"({"events": {"event:/wind": {"clip": "a.wav", "loop": true},
                                           "event:/drip": {"clip": "a.wav", "loop": true, "3d": true}}})";
        AddCompressedFile(
            {.id = kBank, .name = "effects", .type = "sound"},
            BundleWriter().Add("index.json", AssetKind::Bytes, index).Add("a.wav", AssetKind::Audio, wav.all).Bytes());
        Bytes master, config;
        master.all = BundleWriter().Add("index.json", AssetKind::Bytes, "{}").Bytes();
        for (const char* name : {"master", "master.strings"}) {
            config.Text(name).Text(name).Int(0, master.all.size()).Add(master);
        }
        config.Int(1).Text("effects").Text("effects").Int(kBank, 2);
        config.Text("wind").Text("event:/wind").Int(0).Text("drip").Text("event:/drip").Int(0);
        AddCompressedFile({.id = 16, .name = "soundcfg", .type = "soundcfg"}, config.all);
    }

    /// Adds a combine that shows the spark at its source or its target.
    static void AddCombine(int id, bool atSource, float seconds) {
        auto track = std::make_unique<BIND_POSITION_ELEMENTDATA>();
        track->_eType = eElementType::eAttachPos;
        track->_uResID = kSpark;
        track->_bPosBindSource = atSource;
        track->_fEndTime = seconds;
        const auto combine = std::make_shared<ELEMENTCOMBINE_DATA>();
        combine->_uID = id;
        combine->_fLifeTime = seconds;
        combine->_listElement.push_back(std::move(track));
        combine->_listKeys.emplace_back();
        ElementCombineSingleton::Inst->GetElementResource()->AddCombine(id, combine);
    }

    static constexpr int kBank = 90000001;
};

TEST_F(CutSceneItemsTest, TheCameraItemTakesTheScreenForItsWindow) {
    AddCut("own",
           {.length = 3,
            .items = {cut::Camera(1, 2, StandingAt({1, 2, 3}), Bytes().Short(5).Byte(1).Float(7)), cut::Weather(0, 3)},
            .onlyCut = true});
    AddCut("main", {.length = 3, .items = {cut::Camera(0.5f, 3, StandingAt({4, 5, 6}))}, .trueWorld = true});
    Start();
    Play("own", NewContext("main"));
    EXPECT_TRUE(MainCamera().GetNode().Active());
    RunTo(1);
    EXPECT_FALSE(MainCamera().GetNode().Active());
    EXPECT_THAT(CutView().Position(), IsAt(Vec3{1, 2, 3}));
    EXPECT_TRUE(CutCamera().orthographic);
    EXPECT_EQ(CutCamera().orthographicSize, 7);
    EXPECT_EQ(CutCamera().fieldOfView, 60);
    EXPECT_EQ(CutCamera().cullingMask, 1u << 17);
    EXPECT_EQ(RenderSingleton::Inst->GetCurActiveSceneCamera(), &MainCamera());

    RunTo(3);
    AwaitStart();
    EXPECT_EQ(MainCamera().GetNode().Transform().Position().y, 1000000);
    RunTo(1);
    EXPECT_THAT(MainCamera().GetNode().Transform().Position(), IsAt(Vec3{4, 5, 6}));
    EXPECT_FALSE(CutCamera().GetNode().Active());
}

TEST_F(CutSceneItemsTest, AnItemThatEndsLeavesTheCameraToTheNextShot) {
    const cut::Tracks dolly = {{cut::kCamClip, {cut::Clip{.time = 1, .id = kCameraClip}.Write()}}};
    std::vector<Bytes> items = {cut::Camera(2, 3, StandingAt({5, 0, 0})),
                                cut::Camera(0, 1, StandingAt({1, 2, 3})),
                                cut::Shake(0, 1),
                                cut::Weather(0, 4),
                                cut::Shake(1, 3),
                                cut::Camera(1, 2, dolly)};
    AddCut("forwards", {.length = 4, .items = items});
    std::ranges::reverse(items);
    AddCut("backwards", {.length = 4, .items = items});
    Start();
    for (const char* name : {"forwards", "backwards"}) {
        SCOPED_TRACE(name);
        Play(name);
        RunTo(1.5f);
        Cuts().Pause();
        Frames(4, kStep);
        EXPECT_NEAR(CutView().Position().x, 4, 0.01f);
        EXPECT_GT(Length(RenderSingleton::Inst->GetCameraEffectPosOffset()), 0.01f);
        Cuts().Resume();
        RunTo(2.5f);
        EXPECT_EQ(CutView().Position().x, 5);
        EXPECT_TRUE(CutCamera().GetNode().Active());
        EXPECT_FALSE(MainCamera().GetNode().Active());
        RunTo(3);
        EXPECT_FALSE(CutCamera().GetNode().Active());
        EXPECT_TRUE(MainCamera().GetNode().Active());
        EXPECT_EQ(RenderSingleton::Inst->GetCameraEffectPosOffset(), Vec3{});
        Cuts().Stop(true);
    }
}

TEST_F(CutSceneItemsTest, ARoleTakesOverFromItsPlaceholderAndSurvivesItsDeletion) {
    AddCut("a", {.length = 3,
                 .items = {cut::Object(1, 3, 1, kHero, StandingAt({3, 0, 4})),
                           cut::Object(0, 3, 2, 999, StandingAt({})), cut::Object(0, 3, 0, kProp, StandingAt({}))}});
    Start();
    Play("a");
    EXPECT_TRUE(log.Contains("形象信息没找到 999"));
    EXPECT_EQ(Registry().DisplayObjectQzNums(), 1);
    RunTo(1);
    EXPECT_EQ(Role(1).sceneNode()->Name(), "_Fake role1");
    DisplayObjectQz& role = LoadedRole(1);
    EXPECT_THAT(role.GetNode()->Transform().Position(), IsAt(Vec3{3, 0, 4}));
    EXPECT_EQ(role.GetNode()->Layer(), 17);
    EXPECT_EQ(role.GetAnimationTreeID(), 0);

    Registry().DeleteDisplayObject(role.GetDisplayHandle());
    const uint32_t stranger = CreateDisplay();
    RunTo(3);
    EXPECT_NE(Registry().GetDisplayObject(stranger), nullptr);
    EXPECT_EQ(Registry().DisplayObjectQzNums(), 1);
    EXPECT_EQ(Node::Find("_Fake role2"), nullptr);
}

TEST_F(CutSceneItemsTest, TheMainPlayerIsBorrowedOrCopied) {
    cut::Tracks tracks = StandingAt({9, 0, 9});
    tracks.push_back({cut::kScale, {cut::Scale(0, 0, 3)}});
    AddCut("borrow", {.items = {cut::Object(0, 1, 1, 0, tracks)}, .mvpRole = 1});
    AddCut("copy", {.items = {cut::Object(0, 1, 1, 0, tracks, true)}, .mvpRole = 1});
    Start();
    DisplayObjectQz& player = ReadyDisplay(kHero, {1, 2});
    Registry().SetMVPObject(player.GetDisplayHandle());
    player.SetDirection(90);
    player.AttachByInfo(DisplayAttachInfo::NewEmpty_Engine(eBoneName::eWeapon_r, kProp, true, 0));
    Frames(5);
    runtime::Transform& body = player.GetNode()->Transform();

    const Context moved = NewContext();  // Control data makes the cut play from a copy of its record.
    moved->mbUseCtrlData = true;
    moved->mOffset = {1, 0, 0};
    Play("borrow", moved);
    RunTo(0.5f);
    EXPECT_EQ(Role(1).RoleDisplayObj(), &player);
    EXPECT_THAT(body.Position(), IsAt(Vec3{10, 0, 9}));
    EXPECT_EQ(player.GetNode()->Layer(), 17);
    EXPECT_EQ(player.GetPhysicsFeature(), nullptr);
    RunTo(1);
    EXPECT_THAT(body.Position(), IsAt(Vec3{1, 0, 2}));
    EXPECT_THAT(body.Forward(), IsAt(Vec3{1, 0, 0}));
    EXPECT_EQ(body.LocalScale().x, 1);
    EXPECT_EQ(player.GetNode()->Layer(), 0);
    EXPECT_EQ(player.GetAnimationTreeID(), 1);
    EXPECT_TRUE(player.IsShowing());

    const int32_t displays = Registry().DisplayObjectQzNums();
    Play("copy");
    DisplayObjectQz& copy = LoadedRole(1);
    RunTo(0.5f);
    EXPECT_NE(&copy, &player);
    EXPECT_EQ(copy.GetNode()->Layer(), 17);
    EXPECT_NE(copy.GetAttachFeature()->FindDisplayInfo(eBoneName::eWeapon_r), nullptr);
    EXPECT_THAT(body.Position(), IsAt(Vec3{1, 0, 2}));
    RunTo(1);
    Frames(5);
    EXPECT_EQ(Registry().DisplayObjectQzNums(), displays);
}

TEST_F(CutSceneItemsTest, ABorrowedPlayerKeepsWhatTheGameDoesToHimMeanwhile) {
    cut::Tracks tracks = StandingAt({9, 0, 9});
    tracks.push_back({cut::kRotation, {cut::Euler(0, 0, {0, 45, 0})}});
    tracks.push_back({cut::kScale, {cut::Scale(0, 0, 3)}});
    AddCut("borrow", {.items = {cut::Object(0, 1, 1, 0, tracks)}, .mvpRole = 1});
    Start();
    DisplayObjectQz& player = ReadyDisplay(kHero, {1, 2});
    DisplayObjectQz& mount = ReadyDisplay(kStatue, {40, 5});
    Registry().SetMVPObject(player.GetDisplayHandle());
    const auto body = [&player]() -> runtime::Transform& { return player.GetNode()->Transform(); };
    const auto playCut = [&](const auto& change) {
        Play("borrow");
        RunTo(0.5f);
        EXPECT_EQ(body().LocalScale().x, 3);
        change();
        Frames(3, 0);
        RunTo(1);
        Frames(5);
    };

    playCut([&player] {
        player.SetPosXYZ(5, 0, 6);
        player.SetEuler(0, 90, 0);
        player.SetSize(2);
        player.SetUseAnimationEventTree(true, 7);
    });
    EXPECT_THAT(body().Position(), IsAt(Vec3{5, 0, 6}));
    EXPECT_THAT(body().Forward(), IsAt(Vec3{1, 0, 0}));
    EXPECT_EQ(body().LocalScale().x, 2);
    EXPECT_EQ(player.GetAnimationTreeID(), 7);

    playCut([&player] {
        player.AttachByInfo(DisplayAttachInfo::NewEmpty_Engine(eBoneName::eWeapon_r, kSpark, false, 0));
        Await([] { return Node::Find("spark") != nullptr; });
        EXPECT_EQ(Node::Find("spark")->Layer(), 17);
    });
    EXPECT_EQ(Node::Find("spark")->Layer(), 0);

    playCut([&] { player.AttachTo(mount, eBoneName::eRide_link, false); });
    EXPECT_THAT(body().Position(), IsAt(Vec3{40, 2, 5}));

    player.SetUseAnimationEventTree(true, 1);
    for (const int event : {kRun, kAttack}) {
        int interruptions = 0;
        auto usd = Take<UseEventData>();
        usd->nEvent = event;
        usd->onInterrupt = [&interruptions](const runtime::Value&, int) { ++interruptions; };
        player.PassEvent(std::move(usd));
        Frames(2);
        playCut([&interruptions] { EXPECT_EQ(interruptions, 1); });
        EXPECT_EQ(player.GetCurAniEventLeaf()->m_nNodeID, kStand);
    }

    player.SetShow(false);
    playCut([] {});
    player.SetShow(true);
    EXPECT_TRUE(player.IsShowing());
}

TEST_F(CutSceneItemsTest, ABorrowedPlayerTakesOffWhatTheCutPutOnUnlessTheGameWantsIt) {
    constexpr int kHand = static_cast<int>(eBoneName::eWeapon_r), kHead = static_cast<int>(eBoneName::eHead);
    constexpr int kBody = static_cast<int>(eBoneName::ePart_body);
    cut::Tracks tracks = StandingAt({});
    tracks.push_back(
        {cut::kEquip,
         {cut::Equip(0, cut::kDetachDisplay, kHand, kProp), cut::Equip(0.125f, cut::kAttachDisplay, kHand, kStatue),
          cut::Equip(0.25f, cut::kAttachRes, kHead, kSpark), cut::Equip(0.375f, cut::kChangePart, kBody, kSuit, "suit"),
          cut::Equip(0.5f, cut::kDetachRes, kHand, kSword, "sword"),
          cut::Equip(0.625f, cut::kAttachDisplay, kHand, 0)}});
    AddCut("borrow", {.items = {cut::Object(0, 1, 1, 0, tracks)}, .mvpRole = 1});
    Start();
    DisplayObjectQz& player = ReadyDisplay(kHero, {1, 2});
    Registry().SetMVPObject(player.GetDisplayHandle());
    player.AttachByInfo(DisplayAttachInfo::NewEmpty_Engine(eBoneName::eWeapon_r, kProp, true, 0));
    player.AttachByInfo(DisplayAttachInfo::NewEmpty_Engine(eBoneName::eWeapon_r, kSword, false, 0));
    Frames(5);
    const AttachFeature& attached = *player.GetAttachFeature();
    const auto inHand = [&attached] { return attached.FindDisplayInfo(eBoneName::eWeapon_r)->_displayID; };
    const auto hasSword = [&attached] {
        const auto* list = attached.GetBoneAttachInfo(eBoneName::eWeapon_r);
        return list != nullptr && list->front()->m_obj->IsVisible();
    };
    const auto play = [&](const std::function<void()>& game) {
        Play("borrow");
        RunTo(0.75f);
        EXPECT_EQ(inHand(), kStatue);
        EXPECT_EQ(player.GetEquipFeature()->GetSuitID(eBoneName::ePart_body), kSuit);
        EXPECT_NE(attached.GetBoneAttachInfo(eBoneName::eHead), nullptr);
        EXPECT_FALSE(hasSword());
        game();
        RunTo(1);
    };

    play([] {});
    EXPECT_EQ(inHand(), kProp);
    EXPECT_NE(player.GetEquipFeature()->GetSuitID(eBoneName::ePart_body), kSuit);
    EXPECT_EQ(attached.GetBoneAttachInfo(eBoneName::eHead), nullptr);
    EXPECT_TRUE(hasSword());

    play([&player] {
        player.AttachByInfo(DisplayAttachInfo::NewEmpty_Engine(eBoneName::eWeapon_r, kStatue, true, 0));
        player.AttachByInfo(DisplayAttachInfo::NewEmpty_Engine(eBoneName::eHead, kSpark, false, 0));
        player.ChangeEquipment_Engine(kSuit, eBoneName::ePart_body, false);
        player.DetachObject_Engine(eBoneName::eWeapon_r, kSword, false);
    });
    EXPECT_EQ(inHand(), kStatue);
    EXPECT_EQ(player.GetEquipFeature()->GetSuitID(eBoneName::ePart_body), kSuit);
    EXPECT_NE(attached.GetBoneAttachInfo(eBoneName::eHead), nullptr);
    EXPECT_EQ(attached.GetBoneAttachInfo(eBoneName::eWeapon_r), nullptr);
}

TEST_F(CutSceneItemsTest, AnElementItemPlaysAtItsRoleAndDeletesOnlyItsOwnCombine) {
    AddCompressedFile({.id = 6, .name = "element", .type = "element"},
                      Bytes().Int(ELEMENT_GLOBAL_DATA::s_curVersion, 0).all);
    AddCut("a", {.length = 9,
                 .items = {cut::Element(0, 1, 1, 1, 0), cut::Object(0, 9, 1, kStatue, StandingAt({3, 0, 4})),
                           cut::Element(2, 4, 2, 0, 0, {}, {7, 0, 0}), cut::Element(5, 6, 1, 2, 0)}});
    Start();
    Load(6);
    const runtime::ScopedAssign weightLimit(EngineQualitySet::s_MaxTheSameTimeElementCombineNums, 0);
    AddCombine(1, true, 50);
    AddCombine(2, false, 0.5f);
    ElementCombineSingleton& elements = *ElementCombineSingleton::Inst;
    const auto sparkPosition = [] {
        Await([] { return Node::Find("spark") != nullptr; });
        EXPECT_EQ(Node::Find("spark")->Layer(), 17);
        return Node::Find("spark")->Transform().Position();
    };

    Play("a");
    EXPECT_GE(Users(kSpark), 1);
    LoadedRole(1);
    RunTo(0.5f);
    EXPECT_THAT(sparkPosition(), IsAt(Vec3{3, 0, 4}));
    RunTo(1.5f);
    EXPECT_EQ(elements.GetSerial(1), 0u);
    RunTo(2.25f);
    EXPECT_THAT(sparkPosition(), IsAt(Vec3{7, 0, 0}));

    RunTo(3);
    auto request = Take<ElementCombineLocation>();
    request->_uElementCombineID = 1;
    ASSERT_EQ(elements._CreateElementCombine(std::move(request), false), 1u);
    RunTo(5.5f);
    EXPECT_NE(elements.GetSerial(1), 0u);
    EXPECT_EQ(elements.GetSerial(2), 0u) << "The role of the last item is not on stage.";
}

TEST_F(CutSceneItemsTest, SoundsStopWithTheirItemUnlessTheyPlayOnce) {
    AddSounds();
    const cut::Tracks dolly = {{cut::kPosition, {cut::Position(0, 4, {{}}), cut::Position(4, 0, {{8, 0, 0}})}}};
    AddCut("a",
           {.length = 4,
            .items = {cut::PlaySound(0, 1, "Drip", cut::Sound::Spatial), cut::PlaySound(0, 1, "wind", cut::Sound::Loop),
                      cut::PlaySound(0, 1, "wind", cut::Sound::Once), cut::Camera(0, 4, dolly)},
            .soundOnly = true});
    Start();
    Load(16);
    const auto sound = [](int handle) { return SoundSingleton::Inst->_TryGetSound(handle, false); };
    constexpr int kOnce = 1, kLoop = 2, kSpatial = 3;

    Play("a");
    RunTo(0.5f);
    ASSERT_TRUE(sound(kOnce) && sound(kLoop) && sound(kSpatial));
    EXPECT_EQ(sound(kLoop)->Group(), eSoundGroup::eSG_Group8);
    EXPECT_EQ(sound(kLoop)->VolumeOrigin(), 0.5f);
    EXPECT_THAT(sound(kSpatial)->SoundVector(), IsAt(Vec3{1, 0, 0}));
    RunTo(2);
    EXPECT_TRUE(sound(kOnce));
    EXPECT_FALSE(sound(kLoop));
    EXPECT_FALSE(sound(kSpatial));
}

TEST_F(CutSceneItemsTest, SoundGroupsComeBackAsTheGameWantsThem) {
    using enum eSoundGroup;
    AddSounds();
    AddCut("a", {.length = 1, .items = {cut::Weather(0, 1)}, .soundOnly = true});
    AddCut("b", {.length = 1, .items = {cut::Weather(0, 1)}});
    Start();
    Load(16);
    SoundSingleton& sounds = *SoundSingleton::Inst;
    sounds.SetSoundGroupVCAPath(eSG_Group0, "of a bank that is missing");
    sounds.SetGroupMute(eSG_Group2, true);
    sounds.SetGroupMute(eSG_Group3, true);
    Play("a", NewContext("b"));
    EXPECT_TRUE(sounds.GetGroupMute(eSG_Group1));
    sounds.SetGroupMute(eSG_Group4, true);
    RunTo(1);
    AwaitStart();
    EXPECT_FALSE(sounds.GetGroupMute(eSG_Group1));
    EXPECT_TRUE(sounds.GetGroupMute(eSG_Group4)) << "The game has muted it during the cut.";
    sounds.SetGroupMute(eSG_Group2, false);
    RunTo(1);
    EXPECT_FALSE(Cuts().HasChain());
    EXPECT_FALSE(sounds.GetGroupMute(eSG_Group2)) << "The game has switched it on during the cut.";
    EXPECT_TRUE(sounds.GetGroupMute(eSG_Group3));
    EXPECT_TRUE(log.Contains("VCA not found"));
}

TEST_F(CutSceneItemsTest, AShakeTurnsTheCameraOnceInEachFrame) {
    const cut::Tracks still = {{cut::kRotation, {cut::Euler(0, 0, {})}}};
    const cut::Tracks waiting = {{cut::kPosition, {cut::Position(0, 3, {{}}), cut::Position(3, 0, {{}})}},
                                 {cut::kRotation, {cut::Tangent(0, cut::kTangent)}}};
    AddCut("keyed", {.length = 3, .items = {cut::Shake(1, 2), cut::Camera(0, 3, still)}});
    AddCut("free", {.length = 3, .items = {cut::Shake(1, 2), cut::Camera(0, 3, {})}});
    AddCut("waiting", {.length = 3, .items = {cut::Shake(1, 2), cut::Camera(0, 3, waiting)}});
    Start();
    for (const char* name : {"keyed", "free", "waiting"}) {
        Play(name);
        RunTo(1);
        const Vec3 offset = RenderSingleton::Inst->GetCameraEffectPosOffset();
        Frames(1, 0.03);
        const Vec3 next = RenderSingleton::Inst->GetCameraEffectPosOffset();
        EXPECT_GT(Length(next), 0.1f);
        EXPECT_LT(Length(CutView().Forward() - Normalize(Vec3{0, 0, 20} + offset)), 1e-5f) << name;
        Frames(1, 0);
        EXPECT_LT(Length(CutView().Forward() - Normalize(Vec3{0, 0, 20} + next)), name[0] == 'k' ? 1e-5f : 1e-3f)
            << name;
        Cuts().Stop(true);
        EXPECT_EQ(RenderSingleton::Inst->GetCameraEffectPosOffset(), Vec3{});
        CutView().SetRotation(runtime::kNoRotation);
    }
}

TEST_F(CutSceneItemsTest, APanelIsPlacedByItsKeysOnTheLayerOfItsCut) {
    const cut::Tracks tracks = {{cut::kScale, {cut::Scale(0, 1, 1), cut::Scale(1, 0, 3)}},
                                {cut::kColor, {cut::KeyStart(0, 0).Float(1, 0, 0, 1)}},
                                {cut::kText1, {cut::KeyStart(0, 0).Text("text").Byte(0).Byte(0)}},
                                {cut::kAnim, {cut::Anim{}.Write()}}};
    const std::vector<Bytes> items = {cut::Panel(0, 2, kPanel, 0, tracks), cut::Panel(0, 1, 115000999, 5)};
    AddCut("own", {.length = 3, .items = items, .hasUI = true});
    AddCut("game", {.length = 3, .items = items, .gameUI = true, .hasUI = true});
    Start();
    for (const auto& [name, layer, parent] : {std::tuple{"own", 20, "cutSceneUILayer"}, {"game", 5, "uiroot"}}) {
        events.clear();
        const Context context = NewContext();
        context->mResWaitTime = 0;
        Play(name, context);
        Await([] { return Node::Find("line") != nullptr; });
        RunTo(0.5f);
        const Node& panel = *Node::Find("line")->Parent();
        EXPECT_EQ(panel.Parent()->Name(), parent);
        EXPECT_EQ(Node::Find("line")->Layer(), layer);
        EXPECT_EQ(panel.Transform().LocalScale().x, 2);
        RunTo(3);
        EXPECT_THAT(events, ElementsAre(testing::_, "ui+ 0", "ui- 5", testing::StartsWith("end")));
    }
    EXPECT_TRUE(log.Contains("ColorKeyCallBack.KeyEnter 暂不支持！"));
    EXPECT_TRUE(log.Contains("根据资源ID加载资源失败，resID = 115000999"));
}

}  // namespace
