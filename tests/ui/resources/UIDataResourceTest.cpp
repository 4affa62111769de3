/*
 * Writes UI data files token by token and checks the UIs that a UIDataResource builds from them.
 * LoadUIData packs the UIs, starts the engine services and waits for the file; after that a UI is
 * built over several frames once it has been requested, and Await repeats the request until its
 * bundle is ready. The tests compare such a UI pixel by pixel with one from an asset bundle, mix
 * damaged UIs with a good one, and follow the order in which requests are served.
 */
#include <gmock/gmock.h>

#include "components/option/ComponentFunc.h"
#include "kernel/data/GF.h"
#include "kernel/data/WorldType.h"
#include "resources/loaders/RelatedResources.h"
#include "resources/loaders/templates/TemplateMaster.h"
#include "runtime/gl/GlDevice.h"
#include "tests/support/TemplateWriter.h"
#include "tests/support/UIFacadeFixture.h"
#include "ui/language/CustomFontManager.h"
#include "ui/resources/UIAssetManagers.h"
#include "ui/resources/UIDataResource.h"

namespace {

using namespace LightQz;
using namespace runtime;

class UIDataResourceTest : public ResourceFixture {
protected:
    static constexpr int32_t kDataId = 18, kFontId = 61, kAtlasId = 100000001, kBundleId = 115000001;
    static inline const std::string kPrefix = "LightQz.CommonSystem.UICommon.";

    UIDataResourceTest() {
        AddService<CustomFontManager>();
        RegisterUIAssetManagers(Service());
    }
    // This body runs before the members are destroyed, so the frame loop, camera and device are
    // reset while GF::s_ComFunc still points to components.
    ~UIDataResourceTest() override {
        FrameLoop::Reset();
        UICamera::Reset();
        GraphicsDevice::Install(nullptr);
    }

    // Writes only the head of a field. The caller appends a value that fits the token, so the two
    // must be kept in step.
    static Bytes Field(std::string_view name, int token) { return Bytes().Text(name).Int(token); }
    static Bytes EnumField(std::string_view name, std::string_view value) {
        return Field(name, 539).Text("unused").Text(value).Int(0);
    }
    static Bytes Script(int id, std::string_view name, const std::string& type, const std::vector<Bytes>& fields) {
        return Bytes().Int(560, id).Add(Blob(Bytes().Text(kPrefix + type).Text(name).Byte(1).Add(Counted(fields))));
    }
    /// A UI of that many nodes, with a panel on each.
    static Bytes PanelsUI(int count, const std::vector<Bytes>& fields = {}) {
        TemplateSection section;
        for (int id = 1; id <= count; ++id) {
            // Node 1 has the parent -1 and is the root, and all others are its direct children.
            // Script ids start at 501 to stay apart from the node ids, so PanelsUI(3) has the
            // nodes 1 to 3 and the scripts 501 to 503.
            section.nodes.push_back({id, "n", id == 1 ? -1 : 1, Script(500 + id, "n", "UI.UIPanel", fields)});
        }
        return section.Write();
    }

    /// Loads a file whose UIs have the ids 0, 1 and so on, as the engine start does on a platform that uses UI data.
    UIDataResource& LoadUIData(const std::vector<Bytes>& uis) {
        Bytes file = Bytes().Int(uis.size());
        for (std::size_t id = 0; id < uis.size(); ++id) {
            file.Int(id).Add(Blob(uis[id]));
        }
        AddCompressedFile({.id = kDataId, .name = "uidata", .type = "uidata"}, file.all);
        LoadCatalogue();
        {
            // The platform is changed only while the services start, since that is when the UI
            // data gets loaded. The inner block ends the change before any frame runs.
            const runtime::ScopedAssign platform(PlatformDefine::s_RuntimePlatform, eEnginePlatform::eFlash);
            Service().OnEngineInitedAndProLoadResLoaded();
        }
        auto& data = dynamic_cast<UIDataResource&>(*Service().GetUIDataResource());
        // Waiting stops as soon as the stream has arrived, which can be before any UI is built.
        // Clearing the log afterwards leaves the tests with only the messages of their own
        // requests.
        FramesUntil([&] { return data.GetStream() != nullptr || data.IsLoaded() || data.HasFailed(); });
        log.Clear();
        return data;
    }
    static UIInstBundle Await(int32_t uiId) {
        UIInstBundle bundle;
        // The request is repeated in every frame, so a UI whose earlier request was dropped gets
        // queued again here.
        FramesUntil([&] { return TryGetUIInstBundle(Service(), uiId, bundle); });
        return bundle;
    }
    static std::vector<int> BuiltIds(const UIDataResource& data) {
        std::vector<int> ids;
        // The position in the list is the UI's id, and a bundle without UIData has not been built.
        // The ids therefore come out in ascending order and say nothing about the order of
        // building.
        for (int id = 0; const UIInstBundle& bundle : data.GetAllBundles()) {
            if (bundle.UIData != nullptr) {
                ids.push_back(id);
            }
            ++id;
        }
        return ids;
    }

    /// An atlas with the sprite "frame", which is red with a green border of 4 pixels.
    void AddAtlasAndFont() {
        Image sheet(16, 16);
        for (int i = 0; i < 256; ++i) {
            const int x = i % 16, y = i / 16;
            uint8_t* pixel = sheet.At(x, y);
            // Sets one colour channel and alpha to 255. The index is 1, green, within 4 pixels of
            // an edge and 0, red, elsewhere: in the middle rows x = 3 is green, x = 4 to 11 is red
            // and x = 12 is green again.
            pixel[x < 4 || x >= 12 || y < 4 || y >= 12 ? 1 : 0] = pixel[3] = 255;
        }
        const std::string atlas = R"({"materials": {"m": {"shader": "Unlit/Transparent Colored", "textures":
            {"_MainTex": {"asset": "sheet.png"}}}}, "components": [)" +
                                  tree::Component("UI.UIAtlas", R"("material": {"material": "m"}, "mSprites": [{"name":
            "frame", "width": 16, "height": 16, "borderLeft": 4, "borderRight": 4, "borderTop": 4, "borderBottom": 4}])") +
                                  "]}";
        AddFile({.id = kAtlasId, .name = "common", .type = "uiatlas"},
                BundleWriter()
                    .Add("sheet.png", AssetKind::Image, EncodePng(sheet))
                    .Add("common", AssetKind::Tree, atlas)
                    .Bytes());
        AddFile({.id = kFontId, .name = "main", .type = "font"},
                BundleWriter().Add("Main.ttf", AssetKind::Font, "DejaVu Sans").Bytes());
    }
    // Shows the instance alone under the root and copies the picture of 320 * 240 * 4 bytes. The
    // instance is destroyed before returning, so the next call does not draw over it.
    static std::vector<uint8_t> Draw(Node& instance, Node& root) {
        instance.SetParent(&root, Keep::Local);
        instance.SetActive(true);
        Frames(3);
        const Image image = GraphicsDevice::Current().Read(nullptr, 0, 0, 320, 240);
        Destroy(&instance);
        return {image.At(0, 0), image.At(0, 0) + 320 * 240 * 4};
    }

    // Members are destroyed in reverse order, so the pointer to this object is put back before the
    // object itself goes away.
    ComponentFunc components;
    const runtime::ScopedAssign<IComponentFunc*> installed{GF::s_ComFunc, &components};
    const runtime::ScopedAssign<bool> started{GlobalConfig::s_EngineInited, true};
};

TEST_F(UIDataResourceTest, AUIDrawsTheSameAsFromABundle) {
    // A clipping panel with a sliced frame, a label, and a tinted bar that is anchored to the frame's right side.
    const std::string sprite = R"("mAtlas": {"asset": "common"}, "mSpriteName": "frame", )";
    const std::string children =
        tree::Node("frame",
                   tree::Component("UI.UISprite", sprite + R"("mType": "eSliced", "mWidth": 200, "mHeight": 200)")) +
        "," + tree::Node("bar", tree::Component("UI.UISprite", sprite + R"("mDepth": 1, "mColor": [1, 1, 1, 0.5],
            "mIsAnchored": true, "leftAnchor": {"target": "frame", "relative": 1, "absolute": -30},
            "rightAnchor": {"target": "frame", "relative": 1, "absolute": 40})")) +
        R"(, {"name": "title", "position": [-10, 30, 0], "rotation": [0, 0, 10], "components": [)" +
        tree::Component("UI.UILabel", R"("mTrueTypeFont": {"asset": "Main.ttf"}, "mText": "Bag [0000ff]42",
            "mFontSize": 30, "mWidth": 160, "mDepth": 2)") +
        "]}";
    const std::string view = tree::Node(
        "view",
        tree::Component("UI.UIPanel", R"("mDepth": 1, "mClipping": "eSoftClip", "mClipRange": [0, 0, 260, 160])"),
        children);
    AddAtlasAndFont();
    AddFile({.id = kBundleId, .name = "view", .type = "wgt"},
            BundleWriter().Add("view", AssetKind::Tree, view).Bytes());
    catalogue.AddDependencies(kBundleId, {kAtlasId, kFontId});

    const Bytes atlas = Field("mAtlas", 609).Int(kAtlasId), frame = Field("mSpriteName", 525).Text("frame");
    const auto number = [](const char* name, int value) { return Field(name, 522).Int(value); };
    const auto anchor = [&](const char* name, int offset) {
        // An anchor is a nested object with its own counted fields. Its target is node id 2, the
        // frame, whereas the bundle's tree refers to the same node by name.
        return Field(name, 611)
            .Text(kPrefix + "Internal.AnchorPoint")
            .Add(Counted({Field("target", 606).Int(2), Field("relative", 523).Float(1), number("absolute", offset)}));
    };
    const TemplateSection section{
        .nodes = {
            {1, "view", -1,
             Script(11, "view", "UI.UIPanel",
                    {number("mDepth", 1), EnumField("mClipping", "eSoftClip"),
                     Field("mClipRange", 529).Float(0, 0, 260, 160)})},
            {2, "frame", 1,
             Script(12, "frame", "UI.UISprite",
                    {atlas, frame, EnumField("mType", "eSliced"), number("mWidth", 200), number("mHeight", 200)})},
            {3, "bar", 1,
             Script(13, "bar", "UI.UISprite",
                    {atlas, frame, number("mDepth", 1), Field("mColor", 526).Float(1, 1, 1, 0.5),
                     Field("mIsAnchored", 531).Byte(1), anchor("leftAnchor", -30), anchor("rightAnchor", 40)})},
            {4,
             "title",
             1,
             Script(14, "title", "UI.UILabel",
                    {Field("mTrueTypeFont", 612).Int(kFontId, 30), Field("mText", 525).Text("Bag [0000ff]42"),
                     number("mFontSize", 30), number("mWidth", 160), number("mDepth", 2)}),
             {-10, 30, 0},
             {1, 1, 1},
             {0, 0, 10}}}};

    // The device has the same 320 by 240 size that Draw reads back and the pixel checks assume.
    GraphicsDevice::Install(MakeGlDevice({320, 240, "", false}));
    LoadUIData({section.Write()});
    const auto bundleUI = Load(kBundleId);
    const UIInstBundle storedUI = Await(0);
    // The stored UI refers to the atlas and the font by id but does not load them itself. The
    // bundle depends on the same two ids, so its loaded dependencies are passed on before the UI
    // is instantiated.
    RelatedResources related;
    related.AddDependenciesOf(*bundleUI);
    ASSERT_TRUE(storedUI.UIData->LoadRelativeResource(related));

    const UIShaders shaders;
    Node& root = WgtTools::CreateUIRoot(false, Node::LayerNamed("UI"))->GetNode();
    // With the default settings a low screen gets a larger virtual height, as 270 becomes 320 in
    // the UIRoot test. Lowering the minimum to 240 keeps one UI unit equal to one pixel, which the
    // positions below depend on.
    root.Get<UIRoot>()->minimumHeight = 240;
    root.GetBelow<Camera>()->clearFlags = ClearFlags::Color;
    root.GetBelow<Camera>()->background = kBlack;
    log.Clear();
    const auto fromData = Draw(*storedUI.UIInstantiates->Instantiate(eCullLayerDefine::eCL_UI), root);
    const auto fromBundle = Draw(dynamic_cast<Node&>(*bundleUI->InstantiateSceneNode(eCullLayerDefine::eCL_UI)), root);
    EXPECT_TRUE(fromData == fromBundle);
    // The streamed text is evaluated only when the check fails, so front() is not called on an
    // empty log.
    EXPECT_TRUE(log.Lines().empty()) << log.Lines().front().text;

    // The position is in pixels from the centre.
    const auto seen = [&](int x, int y, int channel) { return fromData[((120 + y) * 320 + 160 + x) * 4 + channel]; };
    EXPECT_EQ(seen(0, -40, 0), 255);
    EXPECT_EQ(seen(-99, -40, 1), 255);
    // The frame reaches 100 units from the centre, but the clip range is 160 high and ends at 80,
    // so a point at 90 must stay black.
    EXPECT_EQ(seen(0, -90, 0), 0) << "The panel clips the frame.";
    // The frame's right edge is at 100, so the anchors put the bar from 100 - 30 = 70 to 100 + 40
    // = 140. At 110 it lies outside the frame, and red at half opacity over black gives about 128.
    EXPECT_NEAR(seen(110, 0, 0), 128, 4) << "The bar follows its anchors.";
    int bluePixels = 0;
    for (int i = 0; i < 320 * 240; ++i) {
        // The atlas has only red and green, so blue pixels can come only from the label's "42",
        // which its colour tag turns blue.
        bluePixels += fromData[i * 4] < 50 && fromData[i * 4 + 2] > 200;
    }
    EXPECT_GT(bluePixels, 50) << "The label is drawn.";
}

TEST_F(UIDataResourceTest, ADamagedUIFailsAlone) {
    Bytes truncated = PanelsUI(3);
    truncated.all.resize(truncated.all.size() / 2);
    // UI 0 is cut in half, 1 has a field the panel does not know, 2 stores text where a number
    // belongs, and the only node of 3 is its own parent. UI 4 is intact.
    UIDataResource& data = LoadUIData({truncated, PanelsUI(2, {Field("unknown", 522).Int(1)}),
                                       PanelsUI(2, {Field("mDepth", 525).Text("no number")}),
                                       TemplateSection{.nodes = {{1, "loop", 1}}}.Write(), PanelsUI(2)});
    const std::size_t nodes = Loaded<Node>().size();
    UIInstBundle bundle;
    // These calls put the damaged UIs in the queue ahead of the good one, so UI 4 is only reached
    // if their failures do not stop the loading.
    for (int id = 0; id < 4; ++id) {
        EXPECT_FALSE(data.TryGetUIInstBundle(id, bundle));
    }
    Await(4);
    Frames(2);
    for (int id = 0; id < 4; ++id) {
        EXPECT_TRUE(log.Contains("UI数据加载失败 第" + std::to_string(id) + "个ui")) << id;
        EXPECT_FALSE(data.TryGetUIInstBundle(id, bundle));
    }
    EXPECT_FALSE(Service().IsUIDataLoaded());
    EXPECT_EQ(Await(4).UIInstantiates->Instantiate(eCullLayerDefine::eCL_UI)->ChildCount(), 1);
    // The UI has 2 nodes, so the limit is 2 for the master copy, 1 for its holder and 2 for the
    // instance. Nodes left behind by the failed UIs would exceed it.
    EXPECT_LE(Loaded<Node>().size(), nodes + 5);  // The master copy with its holder, and the instance.

    EXPECT_FALSE(data.TryGetUIInstBundle(9, bundle));
    EXPECT_TRUE(log.Contains("不存在的Id 9请检查打包报错log"));
}

TEST_F(UIDataResourceTest, FiveRequestsWaitAtATimeAndInterruptPreBuilding) {
    std::vector<Bytes> uis(7, PanelsUI(1));
    uis[0] = PanelsUI(40);
    UIDataResource& data = LoadUIData(uis);
    Frames(3);
    // Having the file is not enough: without a request no UI gets built.
    EXPECT_THAT(BuiltIds(data), testing::IsEmpty());

    data.SetLoadTimeOut(-1000);  // Each frame does the smallest step.
    data.AddPreBuildUI(0);
    Frames(20);
    UIInstBundle bundle;
    // UI 0 is already being pre-built and the second 6 adds nothing, so 6, 5, 4, 3 and 2 are the
    // five that wait. The request for 1 finds no room and is dropped, which is why 1 is missing
    // from the lists below.
    for (const int id : {0, 6, 6, 5, 4, 3, 2, 1}) {
        EXPECT_FALSE(data.TryGetUIInstBundle(id, bundle));
    }
    FramesUntil([&] { return BuiltIds(data).size() == 2; });
    // The requested UIs overtake UI 0, which has had 20 frames of pre-building but is still
    // unfinished with its 40 panels.
    EXPECT_THAT(BuiltIds(data), testing::ElementsAre(5, 6));
    EXPECT_EQ(Await(0).UIInstantiates->Root()->GetAllBelow<UIPanel>(true).size(), 40u);
    EXPECT_THAT(BuiltIds(data), testing::ElementsAre(0, 2, 3, 4, 5, 6));
    // The progress is still 0 with six of the seven UIs built. It is 1 once UI 1 has been
    // requested again and the resource counts as loaded.
    EXPECT_EQ(data.UIDataLoadProgress(), 0);

    Await(1);
    FramesUntil([&] { return data.GetResState() == eResourceState::eLoaded; });
    EXPECT_EQ(Service().GetUIDataLoadProgress(), 1);
}

}  // namespace
