#include "render/camera/CameraWorld.h"
#include "render/post/PostEffect.h"
#include "render/post/PostEffectCsv.h"
#include "render/post/image/MotionBlurPlus.h"
#include "render/post/image/SpriteEffect.h"
#include "runtime/graphics/Camera.h"
#include "runtime/graphics/Image.h"
#include "tests/elements/tracks/TrackFixture.h"
#include "tests/support/BundleWriter.h"

namespace {

using namespace LightQz;
using enum LightQz::eElementType;

class ScreenTracks : public TrackFixture {
protected:
    static constexpr int kRain = 40000001;

    ScreenTracks() {
        const std::vector<uint8_t> png = runtime::EncodePng(runtime::Image(2, 2));
        AddFile({.id = kRain, .name = "rain", .type = "tex"},
                BundleWriter().Add("rain", runtime::AssetKind::Image, png).Bytes());
    }
    static CameraWorld& World() { return *RenderSingleton::Inst->GetCameraWorld(eWorldType::eTrueWorld); }
};

TEST_F(ScreenTracks, TheCameraShakesOnlyForThePlayersOwnCombines) {
    AddTrack(1, eCameraEffect);
    const uint32_t handle = Play(Request(1));
    Steps(1);
    EXPECT_FALSE(World().IsInCameraShake());
    Registry().SetMVPObject(target);
    Steps(1);
    EXPECT_TRUE(World().IsInCameraShake());
    Elements()._DeleteElementCombine(handle, false);
    EXPECT_FALSE(World().IsInCameraShake());
}

TEST_F(ScreenTracks, ASpriteHangsInFrontOfTheCameraAndALateLoadIsDropped) {
    const runtime::Node& camera = World().GetCamera()->GetNode();
    const int32_t children = camera.ChildCount();
    AddTrack(1, ePostSprite, 0, 0.15f);
    Play(Request(1));
    Steps(1);
    ASSERT_EQ(camera.ChildCount(), children + 1);
    EXPECT_THAT(camera.ChildAt(children)->Transform().LocalPosition(), IsAt(0, 0, 10));
    Steps(1);

    AddTrack<SPRITE_ELEMENTDATA>(2, ePostSprite)._uResID = kSword;
    const uint32_t handle = Play(Request(2));
    Elements().SingletonUpdate(0, 0.1f);
    Elements()._DeleteElementCombine(handle, true);
    EXPECT_EQ(Load(kSword)->GetRef(), 2);
    EXPECT_EQ(camera.ChildCount(), children);

    // A world without a camera shows nothing.
    ElementCombineLocation& elsewhere = Request(1);
    elsewhere._WorldType = eWorldType::eCutSceneWorld;
    Play(elsewhere);
    EXPECT_NO_THROW(Elements().SingletonUpdate(0, 0.1f));
    EXPECT_EQ(runtime::Node::Find("spark"), nullptr);
}

TEST_F(ScreenTracks, APostEffectFollowsItsKeysFromTheFirstFrame) {
    constexpr auto kBlur = ePostEffectType::eMotionBlurPlus;
    CsvWrapperManager::Inst->GetCsv<PostEffectCsv>(eAllCSV::ePostEffect)->SetCsvByString(kBlur, "14;blur;;");
    const auto effect = [] { return PostEffectSingleton::Inst->GetPostEffect(eWorldType::eTrueWorld, kBlur); };
    const auto values = [&] {
        const auto& blur = dynamic_cast<const MotionBlurPlus&>(runtime::Required(effect()->Script()));
        return runtime::Vec3{blur.density, blur.range, 0};
    };
    AddTrack<POST_EFFECT_ELEMENTDATA>(1, ePostEffect, 0, 1.25f)._ePostEffectType = kBlur;
    Keys(1).offsetFrame._keyFrames = {{0, {1, 0, 0}}, {1, {3, 2, 0}}};
    Play(Request(1));
    Steps(5);
    EXPECT_THAT(values(), IsAt(2, 1, 0));
    Steps(7);
    EXPECT_THAT(values(), IsAt(3, 2, 0));
    Steps(1);
    EXPECT_EQ(effect(), nullptr);

    Keys(1).offsetFrame._keyFrames = {{0, {7, 8, 0}}};
    Play(Request(1));
    Steps(1);
    EXPECT_THAT(values(), IsAt(7, 8, 0));
    PostEffectSingleton::Inst->AddPostEffect(eWorldType::eTrueWorld, kBlur);
    Steps(13);
    EXPECT_NE(effect(), nullptr) << "The game has added it too.";
}

TEST_F(ScreenTracks, APostEffectAppearsWithItsTexture) {
    const auto table = CsvWrapperManager::Inst->GetCsv<PostEffectCsv>(eAllCSV::ePostEffect);
    ASSERT_EQ(table->LoadByString("控制列,a,b,c,d\nname,id,name,shaders,data\ntype,int,string,string,string\n-\n"
                                  ",4,sprite,,tex^SpriteTex\n"),
              eCsvErrorInfo::eNone);
    const auto effect = [] {
        return PostEffectSingleton::Inst->GetPostEffect(eWorldType::eTrueWorld, ePostEffectType::eSprite);
    };
    auto& record = AddTrack<POST_EFFECT_ELEMENTDATA>(1, ePostEffect, 0, 1000);
    record._ePostEffectType = ePostEffectType::eSprite;
    record._uResID = kRain;
    ElementCombineLocation& request = Request(1);
    request._fOutterLifeTime = 1000;
    Definition(1)._fLifeTime = 1000;
    const uint32_t handle = Play(request);
    Elements().SingletonUpdate(0, 0.1f);
    EXPECT_EQ(effect(), nullptr);
    FramesUntil([&] { return effect() != nullptr; });
    const auto texture = dynamic_cast<const SpriteEffect&>(runtime::Required(effect()->Script())).SpriteTex;
    ASSERT_TRUE(texture);
    EXPECT_EQ(texture->Width(), 2);

    Elements()._DeleteElementCombine(handle, false);
    EXPECT_EQ(effect(), nullptr);
    EXPECT_EQ(Load(kRain)->GetRef(), 2);
}

}  // namespace
