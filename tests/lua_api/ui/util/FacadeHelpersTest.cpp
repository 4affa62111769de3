/*
 * Drives the icon, layout and screenshot helpers of the UI facade from Lua and checks the sprites,
 * colliders and images that result. The icon tests are mostly about order: an icon is set at once
 * if its atlas is loaded and otherwise waits for it, and a newer request, a direct sprite change
 * or a clear has to cancel that wait. Tests add their atlases and textures first and then call
 * StartView, which starts the UI and fills the pointers and Lua globals that the rest of the test
 * uses.
 */
#include <gmock/gmock.h>

#include <filesystem>

#include "components/collision/Collider2DQuick.h"
#include "runtime/gl/GlDevice.h"
#include "tests/support/PluginRecorder.h"
#include "tests/support/UIFacadeFixture.h"
#include "ui/core/image/UIAtlas.h"
#include "ui/core/image/UISprite.h"
#include "ui/core/image/UITexture.h"
#include "ui/facade/icon/UIIconLoadUtils.h"
#include "ui/facade/layout/AutoFullScreen.h"
#include "ui/facade/layout/AutoPlacement.h"

namespace {

using namespace LightQz;
using namespace luaBridge;
using namespace runtime;
using testing::HasSubstr;

/// In Lua, `h` is a view with two sprites, at the indexes 1 and 2, and a texture at 3.
class FacadeHelpersTest : public UIFacadeFixture {
protected:
    void StartView() {
        const std::string sprite = tree::Component("UI.UISprite");
        AddTemplate(
            "view",
            tree::Node("view", tree::Binder(R"([1, "a", "UISprite"], [2, "b", "UISprite"], [3, "c", "UITexture"])"),
                       tree::Node("a", sprite) + "," + tree::Node("b", sprite) + "," +
                           tree::Node("c", tree::Component("UI.UITexture", R"("mHeight": 300)"))));
        StartUI();
        const int32_t handle = NewInstance("view");
        view = UIResFacade::GetObjByFindId(handle);
        first = view->Child("a")->Get<UISprite>();
        second = view->Child("b")->Get<UISprite>();
        // Lua gets the handle as a plain number, so scripts name a node by the pair of h and a
        // binder index. Index 0 stands for the view itself.
        lua.Run("Res = luaBridge.load.UIResFacade; Show = luaBridge.load.UIShowFacade; h = " + std::to_string(handle));
    }
    void AddAtlas(const std::string& name, const std::string& icon) {
        AddTemplate(name, tree::Node(name, tree::Component("UI.UIAtlas", R"("mSprites": [{"name": ")" + icon +
                                                                             R"(", "width": 8, "height": 8}])")));
    }
    // Repeats the four colour bytes over an 8 by 8 image. An empty colour gives zeros throughout.
    void AddTexture(const std::string& name, std::array<uint8_t, 4> color) {
        Image image(8, 8);
        for (std::size_t i = 0; i < image.pixels.size(); ++i) {
            image.pixels[i] = color[i % 4];
        }
        AddUIFile(name, "tex", BundleWriter().Add(name + ".png", AssetKind::Image, EncodePng(image)).Bytes());
    }

    // Null until StartView has run. The node tree owns all three, so none may be used once its
    // target is destroyed.
    Node* view = nullptr;
    UISprite* first = nullptr;
    UISprite* second = nullptr;
};

TEST_F(FacadeHelpersTest, IconsArriveWithTheirAtlasesAndAreThenSetAtOnce) {
    AddAtlas("pre_icon_bag0", "sword");
    AddAtlas("pre_icon_bag1", "shield");
    AddUIFile("pre_icon_bag2", "wgt", {1, 2, 3});  // A damaged atlas costs only its own icons.
    AddAtlas("pre_icon_bag1-kr", "a_currency_1");
    StartView();
    // No atlas is loaded yet, so both icons wait. They lie in different atlases, although the
    // script gives only the kind, 0.
    lua.Run("Res.SetItemIcon(h, 1, 'shield', 0, false, -1, -1); Res.SetItemIcon(h, 2, 'sword', 0, false, -1, -1)");
    FramesUntil([this] { return first->spriteName() == "shield"; });
    EXPECT_EQ(first->atlas()->Name(), "pre_icon_bag1");
    EXPECT_EQ(second->spriteName(), "sword");

    Wait(31);
    // The atlases are in memory by now, so these calls take effect without a frame in between. A
    // name that no atlas holds leaves the old icon in place.
    lua.Run("Res.SetItemIcon(h, 1, 'unknown', 0, false, -1, -1)");
    EXPECT_EQ(first->spriteName(), "shield");
    // The second handle and index name an alternative sprite. Kind 20 puts the icon there and
    // hides the first sprite; kind 0 below does the reverse.
    lua.Run("Res.SetItemIconByAtlasName(h, 1, 'shield', 20, false, h, 2, 'pre_icon_bag')");
    EXPECT_EQ(second->spriteName(), "shield");
    EXPECT_FALSE(first->GetNode().Active());
    lua.Run("Res.SetItemIcon(h, 1, 'sword', 0, false, h, 2)");
    EXPECT_EQ(first->spriteName(), "sword");
    EXPECT_TRUE(first->GetNode().Active() && !second->GetNode().Active());
    EXPECT_THAT(lua.ErrorOf("Res.SetItemIcon(h, 1, 'a', 21, false, -1, -1)"), HasSubstr("kind 21"));
    EXPECT_THAT(lua.ErrorOf("Res.SetItemIcon(h, 3, 'a', 0, false, -1, -1)"), HasSubstr("has no UISprite"));

    // With 'kr' as the answer, a_currency_1 comes from the atlas whose name ends in -kr.
    // Destroying one of the two waiting sprites must not keep the other from getting it.
    lua.Run(R"(function LuaGlobal.JudgeIsInOtherPackage() return 'kr' end
        luaBridge.UIBridge.UISpriteBridge.spriteNameSet(h, 1, 'a_currency_1')
        luaBridge.UIBridge.UISpriteBridge.spriteNameSet(h, 2, 'a_currency_1'))");
    Destroy(first);
    FramesUntil([this] { return second->isValid(); });
    EXPECT_EQ(second->atlas()->Name(), "pre_icon_bag1-kr");
}

TEST_F(FacadeHelpersTest, ALateAtlasDoesNotReplaceANewerIcon) {
    AddAtlas("pre_icon_bag0", "sword");
    AddAtlas("pre_icon_skill0", "fire");
    StartView();
    NewInstance("pre_icon_bag0");
    // Only the bag atlas is loaded, so fire waits while sword is set at once. The second sprite
    // tells when the skill atlas has arrived; by then the older request of the first must have
    // been dropped.
    lua.Run("Res.SetItemIcon(h, 1, 'fire', 1, false, -1, -1); Res.SetItemIcon(h, 2, 'fire', 1, false, -1, -1)");
    lua.Run("Res.SetItemIcon(h, 1, 'sword', 0, false, -1, -1)");
    FramesUntil([this] { return second->spriteName() == "fire"; });
    EXPECT_EQ(first->spriteName(), "sword");
}

TEST_F(FacadeHelpersTest, ALateIconIsSeenWhileAnAtlasWithoutItIsLoaded) {
    AddAtlas("pre_icon_bag0", "sword");
    AddAtlas("pre_icon_bag1", "shield");
    StartView();
    NewInstance("pre_icon_bag1");
    // The loaded bag1 has no sword, so the request has to wait for bag0. The choice between the
    // two sprites must still be made when the icon comes late.
    lua.Run("Res.SetItemIcon(h, 1, 'sword', 0, false, h, 2)");
    FramesUntil([this] { return first->spriteName() == "sword"; });
    EXPECT_TRUE(first->GetNode().Active() && !second->GetNode().Active());
}

TEST_F(FacadeHelpersTest, ALateAtlasDoesNotReplaceAnImageThatAScriptHasSet) {
    AddAtlas("pre_icon_bag0", "sword");
    AddAtlas("pre_icon_skill0", "fire");
    AddAtlas("pre_icon_bag0-kr", "a_currency_1");
    StartView();
    NewInstance("pre_icon_bag0");
    // Sprite 1 waits for the -kr atlas and sprite 2 for the skill atlas when each is set back to
    // sword. Sprite 2 had that name before, so setting a name has to end the wait even if the name
    // is not new.
    lua.Run(R"(function LuaGlobal.JudgeIsInOtherPackage() return 'kr' end
        Sprite = luaBridge.UIBridge.UISpriteBridge
        for i = 1, 2 do Res.SetItemIcon(h, i, 'sword', 0, false, -1, -1) end
        Sprite.spriteNameSet(h, 1, 'a_currency_1')
        Sprite.spriteNameSet(h, 1, 'sword')
        Res.SetItemIcon(h, 2, 'fire', 1, false, -1, -1)
        Sprite.spriteNameSet(h, 2, 'sword'))");
    FramesUntil(
        [] { return UIResFacade::IsResLoaded("pre_icon_bag0-kr") && UIResFacade::IsResLoaded("pre_icon_skill0"); });
    Frames(5);
    for (const UISprite* sprite : {first, second}) {
        EXPECT_EQ(sprite->spriteName(), "sword");
        EXPECT_EQ(sprite->atlas()->Name(), "pre_icon_bag0");
    }
}

TEST_F(FacadeHelpersTest, AnIconPackWithoutAnAtlasCanBeUnloaded) {
    AddTexture("pre_icon_face0", {});
    StartView();
    lua.Run("Res.SetItemIcon(h, 1, 'smile', 5, false, -1, -1)");
    FramesUntil([] { return UIResFacade::IsResLoaded("pre_icon_face0"); });
    // The pack is loaded now but has no atlas to offer. Neither request may keep a hold on it, or
    // it would outlast Clear and the wait.
    lua.Run("Res.SetItemIcon(h, 1, 'smile', 5, false, -1, -1)");
    UIIconLoadUtils::inst().Clear();
    Wait(31);
    EXPECT_FALSE(UIResFacade::IsResLoaded("pre_icon_face0"));
}

TEST_F(FacadeHelpersTest, ClearingDropsTheIconsThatAreLoading) {
    AddAtlas("pre_icon_skill0", "fire");
    StartView();
    lua.Run("Res.SetItemIcon(h, 1, 'fire', 1, false, -1, -1)");
    // This does not stop the load itself: the bundle still arrives, but its icon is not set and
    // nothing keeps it from being unloaded.
    UIIconLoadUtils::inst().Clear();
    FramesUntil([] { return UIResFacade::IsResLoaded("pre_icon_skill0"); });
    Wait(31);
    EXPECT_EQ(first->atlas(), nullptr);
    EXPECT_FALSE(UIResFacade::IsResLoaded("pre_icon_skill0"));
}

TEST_F(FacadeHelpersTest, BackgroundsAndCollidersCoverAWideScreen) {
    StartView();
    Screen::SetResolution(2340, 1080, false);
    // The view is inactive while its components are added, so the fields set after Add are in
    // place when it is activated.
    view->SetActive(false);
    first->GetNode().Add<AutoFullScreenBG>();
    second->SetDimensions(640, 200);
    second->GetNode().Add<AutoFullScreenBG>()->isForceFullScreen = false;
    view->Add<AutoBoxCollider>()->background = first;
    view->Transform().SetLocalPosition({100, 0, 0});
    view->Transform().SetLocalScale({2, 2, 2});
    auto* steady = view->Child("c")->Add<AutoUpdateScale>();
    steady->fixScale = {1, 1, 1};
    view->SetActive(true);
    Frames(2);
    // The UI is 720 high and 720 * 2340 / 1080 = 1560 wide, and a background gets 5 more in each
    // dimension. The one that is not forced grows in proportion: 640 * 1560 / 1280 + 5 = 785.
    EXPECT_EQ(std::pair(first->width(), first->height()), std::pair(1565, 725));
    EXPECT_EQ(std::pair(second->width(), second->height()), std::pair(785, 205));
    EXPECT_NEAR(steady->Transform().LocalScale().x, 0.5f, 1e-4f);
    const auto* collider = view->Get<BoxCollider2DQuick>();
    EXPECT_EQ(collider->size, (Vec2{1560, 720}));
    // The view sits 100 to the right at a scale of 2, so -100 / 2 brings the collider back to the
    // middle.
    EXPECT_NEAR(collider->offset.x, -50, 0.01f);
    Screen::SetResolution(1440, 1080, false);
    view->Get<AutoBoxCollider>()->Adjust();
    EXPECT_EQ(collider->size, (Vec2{960, 720}));
    // Scripts can let both sides of the UI fit.
    UIShowFacade::inst()->uirootComponent->fitWidth = UIShowFacade::inst()->uirootComponent->fitHeight = true;
    // Neither side falls below 1280 by 720. At 1440 the width is held and the height becomes 1280
    // * 1080 / 1440 = 960; at 2340 the height is held.
    for (const auto& [width, size] : {std::pair(1440, Vec2{1280, 960}), std::pair(2340, Vec2{1560, 720})}) {
        Screen::SetResolution(width, 1080, false);
        view->Get<AutoBoxCollider>()->Adjust();
        EXPECT_EQ(collider->size, size);
    }

    EXPECT_EQ(first->spriteName(), "comm_sp_empty");
    lua.Run("Show.SetFullScreenColliderMask(h, 0, true); Show.SetBoxColliderThrough(h, 0, true)");
    EXPECT_EQ(first->spriteName(), "comm_sp_0099");
    EXPECT_TRUE(view->Get<AutoBoxCollider>()->IsThrough() && collider->isThrough);
}

TEST_F(FacadeHelpersTest, AScreenshotIsStampedShownAndSaved) {
    AddTexture("logo", {255, 0, 0, 255});
    // The red channel of the mask is the coverage of the logo: 128 of 255 is about half.
    AddTexture("mask", {128, 0, 0, 255});
    GraphicsDevice::Install(MakeGlDevice({128, 72, "", false}));
    StartView();
    Node* game = Node::Create();
    game->SetTag("Game");
    auto* camera = game->Add<Camera>();
    camera->depth = 100;
    camera->clearFlags = ClearFlags::Color;
    camera->background = {0, 0, 1, 0};
    UIResFacade::LoadByPath({}, {}, false, {"logo", "mask"}, true, 5);
    FramesUntil([] { return UIResFacade::IsResLoaded("logo") && UIResFacade::IsResLoaded("mask"); });
    lua.Run(R"(Capture = luaBridge.UIBridge.ScreenCaptureBridge
        logo, mask = Res.GetNewFindId('logo'), Res.GetNewFindId('mask')
        function Take(width, x)
            Capture.ExecuteCapture({h, h}, {3, 1}, 77, {logo}, {mask}, {width}, {4}, {x}, {20}, {3})
        end)");
    lua.Flush();
    PluginRecorder plugin;
    plugin.Stub("SavePictureFile");

    // Each of these is refused: 9 is wider than the 8 pixels of the logo, -1 is outside the
    // picture, and 2147483647 plus the width overflows 32 bits.
    lua.Run("Take(9, 10); Take(4, -1); Take(4, 2147483647)");
    Frames(1);
    lua.Run("Capture.SaveFile()");
    EXPECT_THAT(lua.Flush(), testing::IsEmpty());
    EXPECT_THAT(plugin.Take(), testing::IsEmpty());

    lua.Run("Take(6, 10)");
    Frames(1);
    EXPECT_THAT(lua.Flush(), testing::ElementsAre(HasSubstr("77")));
    auto* display = view->Child("c")->Get<UITexture>();
    // The picture is 127 by 71. The display keeps its height of 300 and gets a width of 300 * 127
    // / 71, rounded to 537; the sprite around it is 16 wider.
    EXPECT_EQ(std::pair(display->width(), first->width()), std::pair(537, 553));
    const Image shown = dynamic_cast<Texture2D&>(*display->GetMainTexture()).ToImage();
    const auto pixel = [&](int x, int y) { return std::vector(shown.At(x, y), shown.At(x, y) + 4); };
    // The x of the stamp counts from the right edge: 127 - 10 - 6 = 111 is its first column and
    // 116 its last. Alpha goes through the same blend as the colours: 128 * 128 / 255 + 127 is
    // about 191.
    EXPECT_THAT(pixel(111, 47), testing::ElementsAre(128, 0, 127, 191));
    EXPECT_EQ(pixel(116, 50), pixel(111, 47));
    // Outside the stamp the picture is opaque, although the camera clears to an alpha of 0.
    EXPECT_THAT(pixel(110, 47), testing::ElementsAre(0, 0, 255, 255));
    EXPECT_EQ(pixel(116, 51), pixel(110, 47));

    // The second save finds no picture any more, so the plugin is called once.
    lua.Run("Capture.SaveFile(); Capture.DestroyCaptureView(); Capture.SaveFile()");
    const std::string folder = ZUroz::BuildConfig::GetWritePath() + "/storage/emulated/0/DCIM/TavPhotos";
    EXPECT_THAT(plugin.Take(), testing::ElementsAre("SavePictureFile(" + folder + ")"));
    EXPECT_EQ(DecodeImage(Files::Read(std::filesystem::directory_iterator(folder)->path().string())).width, 127);
}

}  // namespace
