/*
 * Checks the post-effect service and its table through the components on the camera and the passes
 * that the effects submit. A recording device stands in for a real one, so tests read shaders,
 * target sizes and values instead of pixels. A table row has to exist before AddPostEffect, which
 * creates the component from it; DrawFrame then runs one frame and returns its passes. Other tests
 * cover texture references, quality, leaks, allocations and objects destroyed during a chain, and
 * those that count need their warm-up steps before the first count.
 */
#include <gmock/gmock.h>

#include "components/collision/world/PhysicsWorld.h"
#include "kernel/config/EngineQualitySet.h"
#include "kernel/core/EngineErrors.h"
#include "render/post/PostEffectGroup.h"
#include "render/post/image/BloomPlus.h"
#include "render/post/image/CameraPerRender.h"
#include "render/post/image/DepthDistortionEffect.h"
#include "render/post/image/Distortion.h"
#include "render/post/image/Glow.h"
#include "render/post/image/Gray.h"
#include "render/post/image/SpriteEffect.h"
#include "tests/render/post/PostEffectFixture.h"
#include "tests/support/Allocations.h"

namespace {

using namespace LightQz;
using testing::ElementsAre;

/// The service and the passes of its effects, seen through the recording device.
class PostEffects : public PostEffectFixture {
protected:
    using Drawn = runtime::RecordingDevice::Drawn;

    // The recorder is installed here so that it is in place before SetUp creates the camera and
    // the service. Install takes ownership and device only points at the recorder, so a test that
    // installs another device must not call DrawFrame afterwards.
    PostEffects() {
        auto recorder = std::make_unique<runtime::RecordingDevice>(1920, 1080);
        device = recorder.get();
        runtime::GraphicsDevice::Install(std::move(recorder));
    }
    ~PostEffects() override { runtime::GraphicsDevice::Install(nullptr); }

    // Clears the list first, so it holds the passes of this frame alone. The reference is to the
    // recorder's own list, which the next call overwrites.
    const std::vector<Drawn>& DrawFrame() {
        device->drawn.clear();
        Frames(1);
        return device->drawn;
    }
    /// The width of the target of each pass.
    std::vector<int> DrawnWidths() {
        std::vector<int> widths;
        for (const Drawn& pass : DrawFrame()) {
            widths.push_back(static_cast<int>(pass.view.pixels.width));
        }
        return widths;
    }
    // The frame needs at least one pass, and its last pass has to set this property, because the
    // result of Find is dereferenced directly.
    float LastFloat(const char* property) {
        return *DrawFrame().back().values.Find<float>(runtime::Shader::Id(property));
    }
    /// The numbers of textures, materials and nodes, once the pool has dropped its unused textures.
    std::vector<std::size_t> LiveObjects() {
        Frames(12);
        return {runtime::Loaded<runtime::Texture>().size(), runtime::Loaded<runtime::Material>().size(),
                runtime::Loaded<runtime::Node>().size()};
    }

    runtime::RecordingDevice* device = nullptr;
};

TEST_F(PostEffects, TheTableRowSetsTheFieldsOfTheComponent) {
    // Type 9 has two rows, and the later one counts. Its entries try a repeated name, an unknown
    // name, a fraction for a whole number, a missing value, a wrong type and an empty entry.
    ASSERT_EQ(Table().LoadByString("控制列,a,b,c,d\nname,id,name,shaders,data\ntype,int,string,string,string\n-\n"
                                   ",9,old,,float^radius^7\n"
                                   ",9,plus,,float^radius^1&float^radius^2&float^unknown^1&float^iteration^3.5&"
                                   "float^threshold&float4^exposure^1^1^1^1&&float^intensity^9\n"
                                   ",4,sprite,,tex^SpriteTex&odd^x&float4^SpriteParameter^1^2^3^4&tex^second&\n"
                                   ",6,none,,float^a^1\n"),
              eCsvErrorInfo::eNone);
    for (const Effect type :
         {Effect::eBloomPlus, Effect::eSprite, Effect::eColorMul, Effect::eGray, Effect::eScreenTest}) {
        Post().AddPostEffect(kWorld, type);
        ASSERT_NE(Post().GetPostEffect(kWorld, type), nullptr);
    }
    // The radius is 2 because the last of the repeated entries wins, and the iteration of 3.5 is
    // cut to 3. The threshold without a value and the exposure given as float4 change nothing. The
    // intensity stays 0.8 and not 9, since it stands behind the empty entry, where reading ends.
    const BloomPlus& bloom = *OnCamera<BloomPlus>();
    EXPECT_THAT((std::vector{bloom.radius, bloom.threshold, bloom.exposure, bloom.intensity}),
                ElementsAre(2, 0.33f, 0.74f, 0.8f));
    EXPECT_EQ(bloom.iteration, 3);
    EXPECT_EQ(OnCamera<SpriteEffect>()->SpriteParameter, (runtime::Vec4{1, 2, 3, 4}));
    // All five effects are known to the service, yet only two of them got a component.
    EXPECT_EQ(camera->GetNode().GetAll<PostEffectsBase>().size(), 2u);  // Grey has no row.

    // Both texture names are listed in their order, so the unknown kind odd^x between them is
    // skipped and does not end the row.
    EXPECT_THAT(Table().GetCsv(Effect::eSprite)->needSetTexture, ElementsAre("SpriteTex", "second"));
    const auto* floats = Table().GetPosteffectProperty(Effect::eBloomPlus, ePostEffectDataType::eFloat);
    EXPECT_EQ(std::get<float>(floats->At("radius")), 2);
    // A row without floats gives null here, not an empty map.
    EXPECT_EQ(Table().GetPosteffectProperty(Effect::eSprite, ePostEffectDataType::eFloat), nullptr);

    // This row has two fields instead of four, which is reported in the log.
    Table().SetCsvByString(Effect::eGray, "5;grey");
    EXPECT_TRUE(log.Contains("缺少足够的post effect csv信息: 5;grey"));
}

TEST_F(PostEffects, AnEffectControlsOnlyAComponentThatItAdded) {
    auto* authored = camera->GetNode().Add<Bloom>();
    // The camera already has a Bloom, so neither the row's 3, nor the 4, nor the ban reaches the
    // authored component.
    Open(Effect::eBloom, "float^intensity^3");
    Post().SetFloat(kWorld, Effect::eBloom, "intensity", 4);
    Post().SetAllowPostEffect(kWorld, Effect::eBloom, false);
    EXPECT_EQ(authored->intensity, 1);
    EXPECT_TRUE(authored->CanShow());

    // Close leaves no Bloom at all, not even the authored one, so the next AddPostEffect creates a
    // component of its own. That one takes 3 from the row, which is still in the table, and not
    // the 4 set before. The ban was kept and now applies.
    Close(Effect::eBloom);
    EXPECT_EQ(OnCamera<Bloom>(), nullptr);
    Post().AddPostEffect(kWorld, Effect::eBloom);
    EXPECT_EQ(OnCamera<Bloom>()->intensity, 3);
    EXPECT_FALSE(OnCamera<Bloom>()->CanShow());

    // A scene distortion is a kind of distortion, but neither stands in for the other.
    Open(Effect::eSceneDistortion);
    Open(Effect::eDistortion);
    Close(Effect::eDistortion);
    // Closing the base kind must not take the derived component with it.
    EXPECT_NE(OnCamera<SceneDistortion>(), nullptr);
}

TEST_F(PostEffects, AGroupFindsALaterCameraWorldOnlyWhenItIsAddedAgain) {
    constexpr eWorldType kCutScene = eWorldType::eCutSceneWorld;
    Table().SetCsvByString(Effect::eGray, "5;;;");
    // No camera world of this kind exists yet. Setting a value and removing the group must work
    // all the same, and the effect added next has a record but no script.
    Post().SetFloat(kCutScene, Effect::eGray, "x", 1);
    Post().RemoveGroup(kCutScene);
    Post().AddPostEffect(kCutScene, Effect::eGray);
    EXPECT_EQ(Post().GetPostEffect(kCutScene, Effect::eGray)->Script(), nullptr);

    const auto world = std::make_shared<CameraWorld>(kCutScene);
    world->Init();
    RenderSingleton::Inst->AddCameraWorld(world);
    // The group looks for its camera world at this point. The old record still has no script, so
    // it is deleted before the effect is added again, and this time the component lands on the new
    // world's root.
    Post().AddGroup(kCutScene);
    Post().DeletePostEffect(kCutScene, Effect::eGray);
    Post().AddPostEffect(kCutScene, Effect::eGray);
    EXPECT_NE(world->GetRoot()->Get<Gray>(), nullptr);
    EXPECT_EQ(OnCamera<Gray>(), nullptr);
}

TEST_F(PostEffects, QualityAndScenesReachTheServiceUntilItShutsDown) {
    // The quality is a static value shared by all tests, so the scoped assignment puts the old one
    // back at the end.
    const runtime::ScopedAssign quality(EngineQualitySet::s_CurQuality, eEngineQuality::eMidQuality);
    EngineQualitySet::SetPostEffectQuality();
    Open(Effect::eGlow);
    Open(Effect::eDepthDistortionEffect);
    // The reference is kept because the same component has to serve across both quality levels.
    const runtime::Ref<DepthDistortionEffect> distortion = OnCamera<DepthDistortionEffect>();
    EXPECT_TRUE(OnCamera<Glow>()->CanShow());
    EXPECT_FALSE(distortion->CanShow());
    Frames(1);
    // While the depth distortion is forbidden there is only the main camera. At high quality the
    // effect brings a second one, which must not become the main camera.
    EXPECT_EQ(runtime::Camera::All().size(), 1u);

    EngineQualitySet::s_CurQuality = eEngineQuality::eHighQuality;
    EngineQualitySet::SetPostEffectQuality();
    Frames(1);
    EXPECT_EQ(runtime::Camera::All().size(), 2u);
    EXPECT_EQ(runtime::Camera::Main(), camera.Get());

    // World 0 and type 12 reach the depth distortion on the main camera, as the changed strength
    // shows. The numbers in the loop below are refused with an exception.
    PostEffectProxy::SetPostEffect(0, 12, "strength", 0.5f);
    EXPECT_EQ(distortion->strength, 0.5f);
    for (const int32_t type : {0, 11, 13, 15}) {
        EXPECT_THROW(PostEffectProxy::SetPostEffect(0, type, "strength", 1), OutOfRanceError);
    }

    // The service hooks itself into these two static callbacks, and they must be empty once it has
    // stopped, or later calls would reach a service that is gone.
    StopServices();
    EXPECT_FALSE(PostEffectProxy::s_setPostEffect);
    EXPECT_FALSE(EngineQualitySet::SetAllowPostEffect);
}

TEST_F(PostEffects, TexturesArriveFromResourcesAndAreReleasedWithTheEffect) {
    Open(Effect::eSprite);
    Post().SetTextureByID(kWorld, Effect::eSprite, "SpriteTex", 1000);
    const std::shared_ptr<Resource> resource = Service().GetResource(1000);
    // This gives back the reference that GetResource took, so that the count below shows only what
    // the effect left behind.
    Service().UnLoadResource(resource);
    Close(Effect::eSprite);  // It is still loading.
    // A count of 1 is what remains when no effect holds the texture; each holder adds one.
    EXPECT_EQ(resource->GetRef(), 1);

    const runtime::Ref picture = runtime::Make<runtime::Texture2D>(7, 7);
    Open(Effect::eSprite);
    Post().SetTextureByID(kWorld, Effect::eSprite, "SpriteTex", 1000);
    // The texture set by hand comes after the request by number, so the resource must not replace
    // it when its loading ends.
    Post().SetTexture(kWorld, Effect::eSprite, 0, "SpriteTex", picture.Get());
    Service().UnLoadResource(Load(1000));
    EXPECT_EQ(OnCamera<SpriteEffect>()->SpriteTex, picture);
    Close(Effect::eSprite);

    Open(Effect::eSprite);
    Open(Effect::eDistortion);
    // This refers to the field itself, so the checks below see each new texture without fetching
    // the component again. It is valid as long as the sprite effect stays open.
    const auto& sheet = OnCamera<SpriteEffect>()->SpriteTex;
    Post().SetTextureByID(kWorld, Effect::eSprite, "SpriteTex", 1000);
    // Both textures arrive over several frames. The width of 3 then identifies resource 1000.
    FramesUntil([&] { return sheet && OnCamera<Distortion>()->distortionMap; });
    EXPECT_EQ(sheet->Width(), 3);
    EXPECT_EQ(OnCamera<Distortion>()->distortionMap->Name(), "renderTarget");

    // There is no wait before the check, so the new texture has to be in place when the call
    // returns. The former one is released, which brings its count back to 1.
    Post().SetTextureByID(kWorld, Effect::eSprite, "SpriteTex", 12);
    EXPECT_EQ(sheet->Width(), 12);
    EXPECT_EQ(resource->GetRef(), 1);
    // No resource has this number, and the field is cleared instead of keeping the old picture.
    Post().SetTextureByID(kWorld, Effect::eSprite, "SpriteTex", 999);
    EXPECT_FALSE(sheet);
    Post().SetTexture(kWorld, Effect::eSprite, 0, "Other", nullptr);
    EXPECT_TRUE(log.Contains("后期脚本中找不到名为Other的参数"));
}

TEST_F(PostEffects, PassesHaveTheirSizesAndValues) {
    Open(Effect::eGaussianBlur, "float^Times^3");
    // Each of the three rounds draws once at half width and once at full width.
    EXPECT_THAT(DrawnWidths(), ElementsAre(960, 1920, 960, 1920, 960, 1920));
    Close(Effect::eGaussianBlur);

    Open(Effect::eBloom);
    // The picture is halved five times down to 60, grows back to 480, and the last pass writes the
    // full screen.
    EXPECT_THAT(DrawnWidths(), ElementsAre(960, 480, 240, 120, 60, 120, 240, 480, 1920));
    EXPECT_NEAR(LastFloat("_SampleScale"), 0.577f, 0.001f);
    EXPECT_NEAR(LastFloat("_Cutoff"), 5.63f, 0.01f);
    Close(Effect::eBloom);

    Open(Effect::eGlow);
    EXPECT_THAT(DrawnWidths(), ElementsAre(1920, 960, 480, 240, 120, 60, 30, 60, 120, 240, 480, 1920, 1920));
    Close(Effect::eGlow);

    Open(Effect::eBloomPlus);
    EXPECT_THAT(DrawnWidths(), ElementsAre(1920, 960, 480, 240, 120, 240, 480, 960, 1920));
    // Here h halvings take 1 + 2h passes: four give the 9 above, and -1 still gives two and so 5.
    // By the same pattern the 31 passes for 1e30 mean 15 halvings, so a huge value is limited as
    // well.
    Post().SetFloat(kWorld, Effect::eBloomPlus, "iteration", -1);
    EXPECT_THAT(DrawnWidths(), ElementsAre(1920, 960, 480, 960, 1920));
    Post().SetFloat(kWorld, Effect::eBloomPlus, "iteration", 1e30f);
    EXPECT_EQ(DrawnWidths().size(), 31u);
    Close(Effect::eBloomPlus);

    Open(Effect::eDepthOfField);
    camera->nearClip = 1;
    camera->farClip = 101;
    // The focus is the depth as a share of the clip range: (51 - 1) / (101 - 1) = 0.5. A depth in
    // front of the near plane gives 0 and one behind the far plane gives 1.
    for (const auto& [depth, focus] : {std::pair{51.0f, 0.5f}, {0.5f, 0.0f}, {200.0f, 1.0f}}) {
        Post().SetFloat(kWorld, Effect::eDepthOfField, "depth", depth);
        EXPECT_EQ(LastFloat("_FocalDistance"), focus);
    }
    // Near and far are now equal, so the range is zero and the focus has to be 0 instead of the
    // result of a division by zero.
    camera->farClip = 1;
    EXPECT_EQ(LastFloat("_FocalDistance"), 0);
    Close(Effect::eDepthOfField);

    Open(Effect::eSceneDistortion);
    EXPECT_FLOAT_EQ(LastFloat("_Power"), 0.0005f);
    // A scale of 2 shows 1 / 2 = 0.5 of the texture, and the offset (1 - 0.5) / 2 = 0.25 centres
    // it. A scale of 10 gives the same values as 2.
    for (const float scale : {2.0f, 10.0f}) {
        Post().SetFloat(kWorld, Effect::eSceneDistortion, "Scale", scale);
        EXPECT_EQ(DrawFrame().back().material->Vector(runtime::Shader::Id("_Texture2_ST")),
                  (runtime::Vec4{0.5f, 0.5f, 0.25f, 0.25f}));
    }
}

TEST_F(PostEffects, AnEffectThatCannotRunDisablesItselfAndTheChainGoesOn) {
    // Shader 12012 is gone before the effect opens, so the scene distortion cannot build its
    // material.
    ShaderManager::Inst->m_mats.clear();
    Open(Effect::eSceneDistortion);
    Open(Effect::eGray);
    camera->Render();  // Before the components have started.
    // In the frame that finds the shader missing, a plain copy takes the place of the distortion
    // so that grey still gets its input. From the next frame on only the pass of grey is left.
    ASSERT_EQ(device->drawn.size(), 2u);
    EXPECT_EQ(device->drawn[0].shader, "Copy");
    EXPECT_TRUE(log.Contains("Missing shader in SceneDistortion"));
    EXPECT_EQ(DrawFrame().size(), 1u);

    const runtime::ScopedAssign unsupported(runtime::Device::Current().supportsImageEffects, false);
    // Grey copies the picture once while it disables itself, and after that no pass is drawn.
    EXPECT_EQ(DrawFrame().back().shader, "Copy");
    EXPECT_TRUE(log.Contains("The image effect Gray has been disabled as it's not supported on the current platform."));
    EXPECT_TRUE(DrawFrame().empty());
}

TEST_F(PostEffects, RegisteredObjectsWearTheDistortionMaterialForThatCameraOnly) {
    Load(12);
    Open(Effect::eDistortion);
    const runtime::Ref material = runtime::Make<runtime::Material>(runtime::Shader::Find("runtime/diffuse"));
    runtime::Node* outer = runtime::Node::Create("Outer");
    runtime::Node* inner = runtime::Node::Create("Inner", outer);
    runtime::Node* cube = runtime::Node::Create("Cube", inner);
    cube->SetLayer(4);
    cube->Add<runtime::MeshFilter>()->SetSharedMesh(runtime::Mesh::Primitive(runtime::Mesh::Kind::Cube));
    cube->Add<runtime::MeshRenderer>()->SetSharedMaterial(material.Get());
    // The cube is below both registered nodes, and the list also holds a null. It still has to be
    // drawn only once for the distortion.
    camera->GetNode().GetBelow<CameraPerRender>()->distortionObjs = {outer, inner, nullptr};

    const std::vector<Drawn>& drawn = DrawFrame();
    // The cube is drawn into the distortion map first, with the effect's material and texture 12,
    // and then for the main camera with its own material. That leaves one for the image pass.
    ASSERT_EQ(drawn.size(), 3u);
    EXPECT_EQ(drawn[0].view.target, OnCamera<Distortion>()->distortionMap.Get());
    EXPECT_EQ(drawn[0].material->GetTexture(runtime::Shader::Id("_Texture2"))->Width(), 12);
    EXPECT_EQ(drawn[1].material, material);
    EXPECT_EQ(cube->Layer(), 0);
}

TEST_F(PostEffects, SwitchingEveryEffectAThousandTimesLeavesNothingBehind) {
    runtime::GraphicsDevice::Install(nullptr);
    const std::shared_ptr<Resource> texture = Load(12);
    // Every fourth cycle opens the effects on an inactive node. RenderAll runs before the next
    // frame, so the effects also have to cope with drawing before that frame, and with being
    // switched off and on again.
    const auto cycle = [this](bool startActive) {
        runtime::Node& node = camera->GetNode();
        node.SetActive(startActive);
        OpenAll();
        runtime::Camera::RenderAll();
        node.SetActive(false);
        node.SetActive(true);
        Frames(1);
        for (const Effect type : kVisibleEffects) {
            Close(type);
        }
    };
    runtime::Blit(nullptr, nullptr);  // It creates the runtime's copy material.
    const std::vector<std::size_t> before = LiveObjects();
    for (int i = 0; i < 1000; ++i) {
        cycle(i % 4 != 0);
    }
    EXPECT_EQ(LiveObjects(), before);
    // One of the two references belongs to the Load above, so a thousand cycles have left none of
    // their own.
    EXPECT_EQ(texture->GetRef(), 2);
    EXPECT_TRUE(log.Lines().empty()) << log.Lines().front().text;
}

TEST_F(PostEffects, RenderingAllEffectsAllocatesNothingOnceWarm) {
    runtime::GraphicsDevice::Install(nullptr);
    Load(12);
    OpenAll();
    // The resource is loaded and two frames are drawn before the count begins, so that one-time
    // allocations are already made.
    Frames(2);
    const Allocations allocations;
    runtime::Camera::RenderAll();
    EXPECT_EQ(allocations.Count(), 0);
}

/// An image step that destroys an object in the middle of the chain.
struct DestroyingStep : runtime::ImageStep {
    // Draws first and destroys afterwards, so the next step still gets a picture. Until the test
    // sets victim, nothing is destroyed.
    void DrawImage(runtime::RenderTexture& source, runtime::RenderTexture* destination) override {
        runtime::Blit(&source, destination);
        runtime::Destroy(victim.Get());
    }
    static void Describe(runtime::TypeInfo<DestroyingStep>& type) {
        type.Name("Test.DestroyingStep").Base<ImageStep>();
    }

    runtime::Ref<runtime::Object> victim;
};

TEST_F(PostEffects, TheTargetTheCameraOrItsNodeMayBeDestroyedInTheMiddleOfTheChain) {
    Load(12);
    // The copy material is created before the count, as it would otherwise look like a leak.
    runtime::Blit(nullptr, nullptr);
    const std::vector<std::size_t> before = LiveObjects();
    for (int victim = 0; victim < 3; ++victim) {
        SCOPED_TRACE(victim);
        const runtime::Ref target = runtime::Make<runtime::RenderTexture>(64, 64);
        const auto world = std::make_shared<CameraWorld>(eWorldType::eCutSceneWorld);
        world->Init();
        world->GetCamera()->SetTarget(target.Get());
        const runtime::Ref root = world->GetRoot();
        RenderSingleton::Inst->AddCameraWorld(world);
        Post().AddGroup(world->World());
        // The step is added before the effects, so that passes are still due when the victim
        // disappears.
        auto* step = root->Add<DestroyingStep>();
        for (const Effect type : kVisibleEffects) {
            Table().SetCsvByString(type, "0;;;");
            Post().AddPostEffect(world->World(), type);
        }
        Frames(1);

        // Number 0 is the target, 1 the camera and 2 the node that carries them all. The frame
        // before this one ran the complete chain once.
        step->victim = std::array<runtime::Object*, 3>{target.Get(), world->GetCamera(), root.Get()}[victim];
        const std::string lastShader = DrawFrame().back().shader;
        // The reference to the target turns false once the target is destroyed. The copy made by
        // the step itself must then be the last pass. In the other two cases the target is still
        // alive and the check passes.
        EXPECT_TRUE(target || lastShader == "Copy") << "The chain went on without its target.";
        Frames(2);
        // The service still has records whose components may be gone, and setting, removing and
        // adding must all work on them.
        for (const Effect type : kVisibleEffects) {
            Post().SetFloat(world->World(), type, "offset", 1);
            Post().RemovePostEffect(world->World(), type);
            Post().AddPostEffect(world->World(), type);
            Post().RemovePostEffect(world->World(), type);
        }
        // Whatever the victim was, the node and the target both have to be gone before the objects
        // are counted.
        runtime::Destroy(root.Get());
        runtime::Destroy(target.Get());
    }
    EXPECT_EQ(LiveObjects(), before);
    EXPECT_TRUE(log.Lines().empty()) << log.Lines().front().text;
}

TEST_F(PostEffects, PassRecordsAreFoundByThePositionOfTheEffect) {
    // The group is used on its own here, without the service or a camera world.
    PostEffectGroup group;
    for (const Effect type : {Effect::eBloomPlus, Effect::eBloom, Effect::eDepthDistortionEffect}) {
        group.AddPostEffect(type);
    }
    group.SetPostEffectConst(Effect::eBloomPlus, 2, "a", std::array{9.0f}, true);
    group.SetPostEffectConst(Effect::eBloomPlus, 2, "a", std::array{1.0f, 0.5f}, true);
    group.SetPostEffectConst(Effect::eBloomPlus, 2, "b", std::array{3.0f}, false);
    // Two effects remain. BloomPlus, which was added first, is now at position 1, and the depth
    // distortion, added last, is ahead of it at 0.
    group.RemovePostEffect(Effect::eBloom);
    group.GetPostEffectInfo(1, 2)->vTexInfo = {7};
    // The second value of a has replaced the 9, and b comes first although it was set later. The
    // last argument decides the letter: f for true and v for false.
    EXPECT_EQ(group.GetPostEffectInfo(1, 2)->ToString(), "2^tex^0^7&2^target^1^1&2^float4^b^v^3&2^float4^a^f^1^0.5&");

    // A position or pass beyond the end gives null and an entry in the log.
    EXPECT_EQ(group.GetPostEffectInfo(100, 0), nullptr);
    EXPECT_EQ(group.GetPostEffectInfo(0, 20), nullptr);
    EXPECT_TRUE(log.Contains("PostEffect数据下标太大:100"));
    EXPECT_TRUE(log.Contains("PostEffect Pass数据下标太大:20"));
    // Neither type is in the group, and -1 is no valid type, so these calls only have to return.
    group.SetPostEffectAllow(Effect::eScreenTest, false);
    group.SetPostEffectAllow(static_cast<Effect>(-1), false);
}

}  // namespace
