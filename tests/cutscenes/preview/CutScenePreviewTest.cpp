#include "cutscenes/preview/CutScenePreview.h"

#include "cutscenes/data/CameraCutSceneData.h"
#include "cutscenes/preview/CameraPreview.h"
#include "cutscenes/preview/ObjectPreview.h"
#include "cutscenes/preview/UIPreview.h"
#include "objects/display/attach/AttachFeature.h"
#include "runtime/animation/Animator.h"
#include "runtime/animation/ClipPlayer.h"
#include "tests/support/CutSceneFixture.h"

namespace {

using namespace LightQz;
using runtime::Node;
using runtime::Vec3;
using testing::ElementsAre;

/// Drives a preview as an authoring tool does.
class CutScenePreviewTest : public CutSceneFixture {
protected:
    ~CutScenePreviewTest() override {
        Cuts().mCutScenePreview = nullptr;
        preview.Destroy();
        CameraPreview::Reset();
    }

    void Build(const cut::File& file) {
        preview.Destroy();
        auto loaded = std::make_unique<CutSceneData>();
        RuvoStream stream = file.Write().Stream();
        loaded->Load(stream);
        preview.mData = loaded.get();
        preview.InitCSPreview();
        data = std::move(loaded);
    }
    void Open(const cut::File& file) {
        Start();
        Build(file);
        Cuts().mCutScenePreview = &preview;
        preview.InitEntityForPreview();
    }
    void Show(float time) {
        preview.SetPreviewTime(time);
        for (const int32_t index : preview.UpdateSort()) {
            preview.ItemPreviews()[index]->UpDate(preview.PreviewTime());
        }
    }
    template <class T>
    T& Item(std::size_t index) {
        return dynamic_cast<T&>(*preview.ItemPreviews().at(index));
    }
    ObjectPreview& LoadedObject(std::size_t index) {
        Await([&] { return Item<ObjectPreview>(index).IsResLoaded(); });
        return Item<ObjectPreview>(index);
    }
    static Bytes Looking(int role, int at) {
        return cut::Object(0, 1, role, 1, {{cut::kRotation, {cut::LookAt(0, at)}}});
    }

    std::unique_ptr<CutSceneData> data;
    CutScenePreview preview;
};

TEST_F(CutScenePreviewTest, ItemsComeAfterTheRolesThatTheyReferTo) {
    const Bytes camera = cut::Camera(0, 1, {}), seven = cut::Object(0, 1, 7, 1, {});
    struct Case {
        std::vector<Bytes> items;
        std::vector<int32_t> order;
        bool sorted;
    };
    const Case cases[] = {
        {{camera, cut::Shake(0, 1), seven}, {0, 1}, true},
        {{camera, seven, cut::Element(0, 1, 1, 7, 0)}, {1, 2, 0}, true},
        {{cut::Element(0, 1, 1, 0, 8), Looking(8, 7), seven}, {2, 1, 0}, true},
        {{Looking(8, 5), seven}, {0, 1}, false},  // An unknown role counts as the first item.
        {{seven, Looking(1, 2), Looking(2, 1)}, {0, 1, 2}, false},
    };
    for (const Case& test : cases) {
        Build({.items = test.items});
        EXPECT_EQ(preview.UpdateSort(), test.order);
        EXPECT_EQ(preview.IsSortUsed(), test.sorted);
    }
    EXPECT_THAT(preview.mGraphEdgeStart, ElementsAre(2, 1));
    preview.mReplacement[2] = 7;
    preview.AddVirtualObjItem();
    EXPECT_THAT(preview.UpdateSort(), ElementsAre(0, 1, 2));
    EXPECT_TRUE(preview.IsSortUsed());

    Build({.items = {seven, cut::Element(0, 1, 1, 0, 7), cut::Element(0, 1, 1, 0, 0)}});
    preview.ItemPreviews()[1]->editID = 31;
    preview.StructureElementMap();
    EXPECT_EQ(preview.ElementMap().Size(), 1u);
    EXPECT_THAT(preview.ElementMap().At(7), ElementsAre(31));
}

TEST_F(CutScenePreviewTest, TheCameraTakesTheScreenAndFollowsTheCutsWorld) {
    const cut::Tracks tracks = {{cut::kPosition, {cut::Position(0, 4, {{0, 0, 0}}), cut::Position(4, 0, {{0, 0, 8}})}},
                                {cut::kRotation, {cut::Euler(0, 4, {}), cut::Euler(4, 0, {0, 80, 0})}}};
    Open({.length = 9, .items = {cut::Camera(0, 6, tracks)}});
    CameraPreview& item = Item<CameraPreview>(0);
    runtime::Camera* camera = item.CurCamera();
    EXPECT_THAT(runtime::Camera::All(), ElementsAre(camera, preview.GetUICam()));
    EXPECT_EQ(camera->depth, 4.5f);
    EXPECT_EQ(preview.GetUICam()->cullingMask, 1u << 20);

    preview.mSceneStartTime = 1;
    preview.mSceneEndTime = 8;
    Show(0);
    EXPECT_THAT(camera->GetNode().Transform().Position(), IsAt(Vec3{0, 0, 2}));
    EXPECT_NEAR(camera->GetNode().Transform().Euler().y, 20, 0.01f);
    Cuts().SetPreviewPause(true);
    Show(7);
    EXPECT_TRUE(camera->GetNode().Active());
    Cuts().SetPreviewPause(false);
    Show(7);
    EXPECT_FALSE(camera->GetNode().Active());

    data->SetbOnlyCutScene(true);
    Show(2);
    EXPECT_EQ(camera->cullingMask, 1u << 17);
    EXPECT_NE(RenderSingleton::Inst->GetCurActiveSceneCamera(), camera);
    data->SetIsTrueWold(true);
    dynamic_cast<CameraCutSceneData&>(*data->ItemDatas()[0]).SetFov(33);
    Show(2);
    EXPECT_FALSE(camera->GetNode().Active());
    EXPECT_EQ(item.CurCamera()->fieldOfView, 33);
    EXPECT_EQ(RenderSingleton::Inst->GetCurActiveSceneCamera(), item.CurCamera());
}

TEST_F(CutScenePreviewTest, ARoleIsShownAtAnyTimeInAnyOrder) {
    constexpr int kHand = static_cast<int>(eBoneName::eWeapon_r);
    const cut::Tracks tracks = {
        {cut::kRotation, {cut::Tangent(1, cut::kLevelTangent)}},
        {cut::kPosition, {cut::Position(1, 4, {{0, 0, 0}}), cut::Position(5, 0, {{8, 0, 0}})}},
        {cut::kScale, {cut::Scale(1, 4, 1), cut::Scale(5, 0, 3)}},
        {cut::kAnim, {cut::Anim{2, kRun, "run"}.Write(), cut::Anim{4, 0, "", kProp}.Write()}},
        {cut::kEquip, {cut::Equip(2, cut::kAttachRes, kHand, kSword), cut::Equip(4, cut::kDetachRes, kHand, kSword)}}};
    Open({.length = 9, .items = {cut::Object(1, 6, 7, kStatue, tracks)}});
    EXPECT_EQ(Item<ObjectPreview>(0).InnerObj()->Name(), "Fakerole7");
    ObjectPreview& role = LoadedObject(0);
    const auto swords = [&role] {
        const auto* list = role.DisplayObj()->GetAttachFeature()->GetBoneAttachInfo(eBoneName::eWeapon_r);
        return list != nullptr ? list->size() : 0;
    };
    EXPECT_FALSE(role.InnerObj()->Active());
    EXPECT_EQ(role.InnerObj()->Layer(), 17);

    Show(5.5f);
    EXPECT_THAT(role.InnerObj()->Transform().Forward(), IsAt(Vec3{1, 0, 0}));
    EXPECT_EQ(swords(), 0u);
    EXPECT_EQ(Registry().DisplayObjectQzNums(), 2);

    Await([&] {
        Show(2.5f);
        return role.InnerObj()->GetBelow<runtime::ClipPlayer>()->Playing("run");
    });
    Show(2.5f);
    Frames(10);
    EXPECT_THAT(role.InnerObj()->Transform().Position(), IsAt(Vec3{3, 0, 0}));
    EXPECT_EQ(role.InnerObj()->Transform().LocalScale().x, 1.75f);
    EXPECT_NEAR(role.InnerObj()->GetBelow<runtime::ClipPlayer>()->Find("run")->NormalizedTime(), 0.7f, 1e-4f);
    EXPECT_EQ(swords(), 1u);
    EXPECT_EQ(Registry().DisplayObjectQzNums(), 1);

    Show(0.995f);
    EXPECT_TRUE(role.InnerObj()->Active());
    EXPECT_EQ(swords(), 0u);
    Show(0.98f);
    EXPECT_FALSE(role.InnerObj()->Active());
}

TEST_F(CutScenePreviewTest, EditsOfARoleRecreateItAndAskTheToolToSort) {
    Open({.items = {Looking(1, 2), cut::Object(0, 1, 2, ObjectPreview::kNoDisplay,
                                               {{cut::kPosition, {cut::Position(0, 0, {{4, 0, 0}})}}})}});
    ObjectPreview& role = LoadedObject(0);
    EXPECT_THAT(Node::Find("Fakerole2")->Transform().Position(), IsAt(Vec3{4, 0, 0}));
    EXPECT_THAT(role.InnerObj()->Transform().Forward(), IsAt(Vec3{1, 0, 0}));

    data->SetIsTrueWold(true);
    Show(0);
    EXPECT_EQ(LoadedObject(0).DisplayObj()->worldType(), eWorldType::eTrueWorld);
    EXPECT_FALSE(preview.NeedReSort());
    role.GetObjItemData().keyChange[static_cast<int>(eCutScenePreviewKeyType::eRotKeyPreview)] = true;
    Show(0);
    EXPECT_TRUE(preview.NeedReSort());
    EXPECT_FALSE(preview.NeedReStructure());
    role.GetObjItemData().SetDisplayID(kProp);
    Show(0);
    EXPECT_TRUE(preview.NeedReStructure());
    EXPECT_EQ(LoadedObject(0).DisplayObj()->GetDisplayID(), kProp);

    preview.Destroy();
    EXPECT_EQ(Registry().DisplayObjectQzNums(), 0);
    EXPECT_EQ(Node::Find("Fakerole2"), nullptr);
}

TEST_F(CutScenePreviewTest, APanelShowsItsRecordedAnimationAndHoldsOneReference) {
    Open({.length = 9, .items = {cut::Panel(2, 3, kPanel, 0)}});
    UIPreview& item = Item<UIPreview>(0);
    Show(2.25f);
    Show(2.5f);
    EXPECT_EQ(Users(kPanel), 1);
    Await([&item] { return item.IsCreated(); });
    EXPECT_EQ(item.InnerObj()->Parent()->Name(), "cutSceneUILayer");
    Show(3);
    EXPECT_EQ(item.InnerObj(), nullptr);

    // The template gets an animator that slides its line to x = 10 in one second.
    auto* clip = runtime::Make<runtime::AnimationClip>();
    clip->SetCurve("line", runtime::TypeOf<runtime::Transform>(), "m_LocalPosition.x",
                   runtime::AnimationCurve::Linear(0, 0, 1, 10));
    auto* controller = runtime::Make<runtime::AnimatorController>();
    controller->layers.emplace_back().states.emplace_back().clip = clip;
    for (Node* node : runtime::Loaded<Node>()) {
        if (node->Child("line") != nullptr) {
            node->Add<runtime::Animator>()->SetController(controller);
        }
    }
    for (const float time : {2.5f, 2.9f, 2.1f}) {
        Show(time);
        Frames(3);
        EXPECT_NEAR(item.InnerObj()->Child("line")->Transform().LocalPosition().x, (time - 2) * 10, 0.01f);
    }
    item.Destroy();
    item.Destroy();
    EXPECT_EQ(Users(kPanel), 0);
}

}  // namespace
