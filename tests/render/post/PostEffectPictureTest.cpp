/*
 * Draws real frames with OpenGL and checks what the effects do to chosen areas of them. SetUp
 * builds a scene and keeps its picture without effects in plain; ExpectChanges then renders a new
 * frame and compares brightness, contrast and saturation per area with that reference. The areas
 * rely on the pixel positions and distances that SetUp gives the objects, so the two must change
 * together. A test that alters the camera has to take plain again before it compares.
 */
#include <cmath>

#include "render/post/image/BloomAndLensFlares.h"
#include "runtime/gl/GlDevice.h"
#include "tests/render/post/PostEffectFixture.h"

namespace {

/// A rectangle of pixels around a centre.
struct Area {
    const char* name;
    // The area runs from x - halfWidth up to but not including x + halfWidth, so the default is 16
    // by 16 pixels.
    int32_t x, y, halfWidth = 8, halfHeight = 8;
};

/// Renders a small scene in front of a chequered wall with OpenGL, and compares areas of the picture with and without
/// an effect.
class PostEffectPicture : public PostEffectFixture {
protected:
    static constexpr int32_t kWidth = 320, kHeight = 180;
    static constexpr char kOpaque[] = "lightqz/3d/normal/opaque/texture";
    static constexpr char kTransparent[] = "lightqz/3d/normal/transparent/texture";
    static constexpr char kAdditive[] = "lightqz/particle/particle_add_color";

    static constexpr Area kCentre{"centre", 160, 90, 4, 4}, kCorner{"corner", 16, 164}, kPanel{"near panel", 50, 45},
        kByLamp{"beside the lamp", 124, 140, 2, 4}, kByFlame{"beside the flame", 254, 140, 2, 4},
        kByGem{"beside the gem", 281, 45, 2, 4}, kHeat{"hot air", 110, 45};

    enum Change { kSame, kBrighter, kBlurred, kMoved, kGrey };
    using Changes = std::vector<std::pair<Area, Change>>;

    static void SetUpTestSuite() {
        // One device serves the whole suite, so a test that resizes the screen has to restore the
        // size.
        runtime::GraphicsDevice::Install(runtime::MakeGlDevice({kWidth, kHeight, "", false}));
    }
    static void TearDownTestSuite() { runtime::GraphicsDevice::Install(nullptr); }

    void SetUp() override {
        using runtime::Shader;
        PostEffectFixture::SetUp();
        runtime::Node::Create("Sun")->Add<runtime::Light>()->kind = runtime::Light::Kind::Directional;
        // A wall of 320 by 180 pixels with 80 by 45 cells has cells of 4 pixels, so even the 8 by
        // 8 centre area holds both colours and has contrast to lose.
        Put(kOpaque, {160, 90}, 30, {320, 180}).SetMainTexture(Chequers(80, 45, {0.05f, 0.1f, 0.3f, 1}));
        Put(kOpaque, {50, 45}, 5, {64, 64}).SetMainTexture(Chequers(16, 16, {0.3f, 0.05f, 0.05f, 1}));
        Put(kAdditive, {50, 45}, 10, {24, 24});  // A flame behind the panel.
        Put(kOpaque, {110, 140}, 10, {20, 20});  // The lamp.
        Put(kAdditive, {240, 140}, 10, {20, 20}).Values().SetColor(Shader::Id("_TintColor"), {0.5f, 0.2f, 0, 0.5f});
        runtime::Material& gem = Put("runtime/diffuse", {262, 45}, 10, {26, 26}, 0, runtime::Mesh::Kind::Sphere);
        gem.SetColor({0, 0.3f, 0.1f, 1});
        gem.Values().SetColor(Shader::Id("_GlowColor"), {0.2f, 1, 0.2f, 1});

        // Only the cameras of the two distortions see these. The hot air lies partly behind the panel.
        Put(kTransparent, {85, 45}, 8, {110, 40}, 19).SetColor({1, 0.5f, 0, 1});
        // This one covers the pixels from 140 to 180 across, so of the named areas only the centre
        // lies inside it.
        Put(kTransparent, {160, 90}, 10, {40, 40}, 18).SetColor({1, 0.5f, 0, 1});
        // This comes last because the reference has to contain every object.
        plain = Picture();
    }

    /// Adds an object that covers these pixels at this distance.
    runtime::Material& Put(const char* shader, runtime::Vec2 centre, float distance, runtime::Vec2 size,
                           int32_t layer = 0, runtime::Mesh::Kind shape = runtime::Mesh::Kind::Quad) {
        // This is the size of one pixel in world units at the given distance. At 30 the view is 2
        // * 30 * tan(30) = 34.6 units high, so a pixel is 0.192 and the wall's 180 pixels fill the
        // height.
        const float pixel = 2 * distance * std::tan(30 * runtime::kDegToRad) / kHeight;
        runtime::Node* node = runtime::Node::Create("Thing");
        node->SetLayer(layer);
        node->Transform().SetPosition(camera->ScreenToWorld({centre.x, centre.y, distance}));
        // The depth follows the width, which keeps a sphere of equal width and height round.
        node->Transform().SetLocalScale({size.x * pixel, size.y * pixel, size.x * pixel});
        node->Add<runtime::MeshFilter>()->SetSharedMesh(runtime::Mesh::Primitive(shape));
        auto* material = runtime::Make<runtime::Material>(runtime::Shader::Find(shader));
        node->Add<runtime::MeshRenderer>()->SetSharedMaterial(material);
        return *material;
    }
    static runtime::Texture2D* Chequers(int32_t columns, int32_t rows, runtime::Color color,
                                        runtime::Color other = {0.25f, 0.25f, 0.05f, 1}) {
        auto* texture = runtime::Make<runtime::Texture2D>(columns, rows);
        // Hard edges between the cells give the plain picture the contrast that the blur checks
        // measure.
        texture->SetSmooth(false);
        for (int32_t i = 0; i < columns * rows; ++i) {
            texture->SetPixel(i % columns, i / columns, (i % columns + i / columns) % 2 == 0 ? color : other);
        }
        return texture;
    }
    // Runs a frame first, so that changes made since the last one are in the pixels it reads from
    // the screen.
    static runtime::Image Picture() {
        Frames(1);
        return runtime::GraphicsDevice::Current().Read(nullptr, 0, 0, kWidth, kHeight);
    }

    /// Means over an area, from 0 to 255.
    struct Measure {
        float brightness = 0;
        float saturation = 0;
        float contrast = 0;    // The standard deviation of red.
        float difference = 0;  // From the plain picture.
    };
    Measure MeasureArea(const runtime::Image& picture, const Area& area) const {
        // This is the number of pixels, 256 for half sizes of 8. Each sample is divided by it as
        // it is added, so the sums are already means.
        const auto count = static_cast<float>(4 * area.halfWidth * area.halfHeight);
        Measure measure;
        float red = 0, redSquared = 0;
        for (int32_t y = area.y - area.halfHeight; y < area.y + area.halfHeight; ++y) {
            for (int32_t x = area.x - area.halfWidth; x < area.x + area.halfWidth; ++x) {
                const uint8_t *now = picture.At(x, y), *before = plain.At(x, y);
                const auto [low, high] = std::minmax({now[0], now[1], now[2]});
                measure.brightness += float(now[0] + now[1] + now[2]) / 3 / count;
                measure.saturation += float(high - low) / count;
                // Only red and green count here: changes of 10 and 4 give a difference of 7.
                measure.difference += float(std::abs(now[0] - before[0]) + std::abs(now[1] - before[1])) / 2 / count;
                red += float(now[0]) / count;
                redSquared += float(now[0] * now[0]) / count;
            }
        }
        // The variance is the mean of the squares less the square of the mean. If half the reds
        // are 0 and half are 100, that is 5000 - 2500, and the result is 50. Rounding can push the
        // variance of an even area just below zero, hence the limit before the root.
        measure.contrast = std::sqrt(std::max(redSquared - red * red, 0.0f));
        return measure;
    }
    void ExpectChanges(const Changes& changes) {
        const runtime::Image picture = Picture();
        for (const auto& [area, change] : changes) {
            SCOPED_TRACE(area.name);
            const Measure before = MeasureArea(plain, area), now = MeasureArea(picture, area);
            switch (change) {
                case kSame: EXPECT_LT(now.difference, 1.5f); break;
                case kBrighter: EXPECT_GT(now.brightness, before.brightness + 8); break;
                case kGrey: EXPECT_EQ(now.saturation, 0); break;
                // A blur has to take away more than 40 percent of the contrast but keep the mean
                // brightness, so an area that merely got darker does not pass.
                case kBlurred:
                    EXPECT_LT(now.contrast, before.contrast * 0.6f);
                    EXPECT_NEAR(now.brightness, before.brightness, 4);
                    break;
                // Moved pixels differ from the reference but keep more than 80 percent of the
                // contrast, which tells a shift from a blur.
                case kMoved:
                    EXPECT_GT(now.difference, 10);
                    EXPECT_GT(now.contrast, before.contrast * 0.8f);
                    break;
            }
        }
    }

    runtime::Image plain;
};

TEST_F(PostEffectPicture, EveryEffectChangesThePictureAsItsNameSays) {
    struct Case {
        Effect type;
        std::string parameters;
        Changes changes;
    };
    // Depth 5 is the distance of the panel and 30 that of the wall, so the two depth of field
    // cases swap the area that stays sharp. The first motion blur is measured on only 2 by 2
    // pixels at the centre, where the picture must stay while the corner blurs.
    const Case cases[] = {
        {Effect::eGray, "", {{kCorner, kGrey}, {kPanel, kGrey}}},
        {Effect::eSprite, "float4^SpriteParameter^2^1^1^0", {{kByFlame, kBrighter}, {kCorner, kSame}}},
        {Effect::eGaussianBlur, "", {{kCentre, kBlurred}, {kPanel, kBlurred}}},
        {Effect::eMotionBlur, "", {{kCorner, kBlurred}, {{"centre", 160, 90, 1, 1}, kSame}}},
        {Effect::eMotionBlur, "float4^UvCenter^0^0^0^0&float4^UvDir^1^0.5^0^0", {{kCentre, kBlurred}}},
        {Effect::eMotionBlurPlus, "", {{kCorner, kBlurred}, {kCentre, kSame}}},
        {Effect::eDepthOfField, "float^depth^5", {{kPanel, kSame}, {kCentre, kBlurred}}},
        {Effect::eDepthOfField, "float^depth^30", {{kPanel, kBlurred}, {kCentre, kSame}}},
        {Effect::eBloom, "", {{kByLamp, kBrighter}, {kByGem, kSame}, {kCorner, kSame}}},
        {Effect::eBloom, "float^threshold^1", {{kByLamp, kSame}}},
        {Effect::eBloomPlus, "", {{kByLamp, kBrighter}, {kByFlame, kBrighter}, {kCorner, kSame}}},
        {Effect::eGlow, "", {{kByFlame, kBrighter}, {kByGem, kBrighter}, {kByLamp, kSame}, {kPanel, kSame}}},
        {Effect::eDistortion, "", {{kCentre, kMoved}, {kCorner, kSame}}},
        {Effect::eSceneDistortion, "", {{{"right", 290, 100}, kMoved}, {kCorner, kSame}}},
        {Effect::eDepthDistortionEffect, "float^strength^0.0006", {{kHeat, kMoved}, {kPanel, kSame}, {kCentre, kSame}}},
    };
    // The second frame of the sheet covers the right half of the screen, and so does the displacement of the map.
    runtime::Texture2D* sheet = runtime::Make<runtime::Texture2D>(4, 1);
    sheet->SetSmooth(false);
    sheet->SetPixel(0, 0, runtime::kWhite);
    // Pixel 3 is the last quarter of the sheet and falls on the screen from 240 to 320, where the
    // area beside the flame lies.
    sheet->SetPixel(3, 0, {1, 1, 1, 0.5f});
    // Red and green of 0.5 leave the picture in place, so only the red of 1 in the right cell
    // shifts it.
    runtime::Texture2D* map = Chequers(2, 1, {0.5f, 0.5f, 0, 1}, {1, 0.5f, 0, 1});
    // The distortion draws with texture 12. Loading it here keeps the pictures from depending on
    // when it arrives.
    Load(12);

    for (const Case& c : cases) {
        SCOPED_TRACE(std::to_string(static_cast<int>(c.type)) + " " + c.parameters);
        Open(c.type, c.parameters);
        if (c.type == Effect::eSprite) {
            Post().SetTexture(kWorld, c.type, 0, "SpriteTex", sheet);
        } else if (c.type == Effect::eSceneDistortion) {
            Post().SetTexture(kWorld, c.type, 0, "distortionMap", map);
        }
        ExpectChanges(c.changes);
        // The effect stays open but is forbidden, and now every byte has to match, without the
        // tolerance of kSame.
        Post().SetAllowPostEffect(kWorld, c.type, false);
        EXPECT_TRUE(Picture().pixels == plain.pixels) << "A forbidden effect changed the picture.";
        // The ban outlives Close, so without this line a later case of the same type would show
        // nothing.
        Post().SetAllowPostEffect(kWorld, c.type, true);
        Close(c.type);
    }
    // The message is built only when the check fails, so front() is not called on an empty log.
    EXPECT_TRUE(log.Lines().empty()) << log.Lines().front().text;
}

// Bloom and glow process the picture before the depth effects get it. The hot air reaches behind
// the panel, so the panel stays the same only if the distortion still compares with the depth of
// the scene.
TEST_F(PostEffectPicture, EffectsLaterInTheChainStillKnowTheDepthOfTheScene) {
    Open(Effect::eBloom, "float^threshold^1");
    Open(Effect::eGlow);
    Open(Effect::eDepthDistortionEffect, "float^strength^0.0006");
    ExpectChanges({{kByFlame, kBrighter}, {kHeat, kMoved}, {kPanel, kSame}});
    Open(Effect::eDepthOfField, "float^depth^5");
    ExpectChanges({{kPanel, kSame}, {kCorner, kBlurred}});
}

TEST_F(PostEffectPicture, AnOrthographicCameraFocusesAtTheSameDistance) {
    camera->orthographic = true;
    camera->orthographicSize = 5 * std::tan(30 * runtime::kDegToRad);  // The near panel keeps its pixels.
    // Objects at other distances than 5 change their size on the screen, so the old reference no
    // longer fits.
    plain = Picture();
    Open(Effect::eDepthOfField, "float^depth^5");
    ExpectChanges({{kPanel, kSame}});
    Post().SetFloat(kWorld, Effect::eDepthOfField, "depth", 30);
    ExpectChanges({{kPanel, kBlurred}});
}

TEST_F(PostEffectPicture, LensFlaresSpreadSidewaysByDeltaAndAllAroundByRadius) {
    // The lamp covers 100 to 120 across and 130 to 150 in height. The area above starts 10 pixels
    // from its edge and the one far beside 18, so light that reaches only the latter must have
    // spread sideways.
    const Area farBeside{"far beside the lamp", 140, 140, 2, 4}, above{"above the lamp", 110, 162, 4, 2};
    auto* flares = camera->GetNode().Add<LightQz::BloomAndLensFlares>();
    flares->radius = 0.3f;
    flares->delta = 0;
    ExpectChanges({{kByLamp, kBrighter}, {farBeside, kSame}, {above, kSame}});
    flares->delta = 1.5f;
    ExpectChanges({{farBeside, kBrighter}, {above, kSame}});
    flares->radius = 2;
    flares->delta = 0;
    ExpectChanges({{above, kBrighter}});
}

TEST_F(PostEffectPicture, AllEffectsTogetherKeepTheColourOfAOnePixelScreen) {
    runtime::GraphicsDevice& device = runtime::GraphicsDevice::Current();
    ASSERT_TRUE(device.SetScreenSize(1, 1, false));
    // With nothing but the background to draw, a pixel has the value 0.2 * 255 = 51, and the whole
    // chain has to hand it on within 2.
    camera->cullingMask = 0;
    camera->background = {0.2f, 0.2f, 0.2f, 1};
    OpenAll();
    Frames(2);
    EXPECT_NEAR(device.Read(nullptr, 0, 0, 1, 1).pixels[0], 51, 2);
    // The effects stay open during the resize, so the second read also shows that they follow a
    // new screen size.
    device.SetScreenSize(kWidth, kHeight, false);
    Frames(1);
    EXPECT_NEAR(device.Read(nullptr, 300, 170, 1, 1).pixels[0], 51, 2);
    EXPECT_TRUE(log.Lines().empty()) << log.Lines().front().text;
}

}  // namespace
