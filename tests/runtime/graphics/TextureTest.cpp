/*
 * Checks how textures store pixels, refuse bad data, track what must be uploaded and are lent out
 * as temporaries. The pixel tests write through SetPixel, SetPixels or the raw loaders and read
 * back through Pixel or ToImage. Change tracking runs in a cycle: writes add areas, and OnUploaded
 * empties the list. The last test needs running frames, because unused temporaries go away only as
 * frames pass.
 */
#include "runtime/graphics/Texture.h"

#include <algorithm>

#include "runtime/graphics/Graphics.h"
#include "tests/support/SceneFixture.h"

using namespace runtime;

namespace {

class TextureTest : public SceneFixture {};

void ExpectNear(Color a, Color b, float tolerance) {
    EXPECT_NEAR(a.r, b.r, tolerance);
    EXPECT_NEAR(a.g, b.g, tolerance);
    EXPECT_NEAR(a.b, b.b, tolerance);
    EXPECT_NEAR(a.a, b.a, tolerance);
}

}  // namespace

TEST_F(TextureTest, EveryFormatStoresPixels) {
    const Color color{0.2f, 0.6f, 1, 0.4f};
    const struct {
        PixelFormat format;
        // What comes back after storing `color`: a channel the format lacks reads as 1.
        Color read;
        // A little over half a step of the coarsest channel: five bits give steps of 1/31, so the
        // error is up to 0.016 and 0.02 is enough; four bits give 1/15 and 0.033.
        float tolerance;
    } cases[] = {
        {PixelFormat::Rgba32, color, 0.003f},           {PixelFormat::Rgb24, {0.2f, 0.6f, 1, 1}, 0.003f},
        {PixelFormat::Alpha8, {1, 1, 1, 0.4f}, 0.003f}, {PixelFormat::Rgb565, {0.2f, 0.6f, 1, 1}, 0.02f},
        {PixelFormat::Rgba4444, color, 0.04f},          {PixelFormat::HalfRgba, color, 0.001f},
    };
    for (const auto& one : cases) {
        Texture2D* texture = Make<Texture2D>(3, 2, one.format);
        texture->SetPixel(2, 1, color);
        ExpectNear(texture->Pixel(2, 1), one.read, one.tolerance);
        const Image picture = texture->ToImage();
        // The image holds bytes, so an alpha of 0.4 is expected as 102 and the tolerance grows by
        // 255 too.
        EXPECT_NEAR(picture.At(2, 1)[3], one.read.a * 255, 255 * one.tolerance);
    }
    Texture2D* wide = Make<Texture2D>(1, 1, PixelFormat::HalfRgba);
    // Half floats end at 65504, so 70000 becomes infinity, while 0.00001 survives as a subnormal
    // with steps of about 6e-8.
    wide->SetPixel(0, 0, {-2.5f, 70000, 0.00001f, 1000});
    EXPECT_EQ(wide->Pixel(0, 0).r, -2.5f);
    EXPECT_EQ(wide->Pixel(0, 0).g, INFINITY);
    EXPECT_NEAR(wide->Pixel(0, 0).b, 0.00001f, 1e-7f);
    EXPECT_EQ(wide->Pixel(0, 0).a, 1000);
}

TEST_F(TextureTest, OutsideDataIsCheckedAndLeavesTheTextureAsItWas) {
    Texture2D* texture = Make<Texture2D>(2, 2);
    texture->SetPixel(1, 1, kWhite);
    EXPECT_THROW(texture->SetRaw(std::vector<uint8_t>(15)), ArgumentError);
    EXPECT_THROW(texture->Load(std::vector<uint8_t>(15)), ParseError);
    // Two columns starting at x = 1 would reach past the width of 2.
    EXPECT_THROW(texture->SetPixels(1, 0, Image(2, 1)), ArgumentError);
    EXPECT_THROW(texture->SetPixels(-1, 0, Image(1, 1)), ArgumentError);
    EXPECT_THROW(texture->Resize(0, 4), ArgumentError);
    EXPECT_THROW(Make<Texture2D>(100000, 1), ArgumentError);
    EXPECT_EQ(texture->Pixel(1, 1), kWhite);

    EXPECT_EQ(texture->Pixel(5, 7), kWhite);  // the edge goes on
    texture->SetRepeat(true);
    // Repeating wraps -1 and 3 to 1, the white pixel; 2 wraps to 0, which was not written.
    EXPECT_EQ(texture->Pixel(-1, 3), kWhite);
    EXPECT_EQ(texture->Pixel(2, 2), Color());
}

TEST_F(TextureTest, TellsWhichAreasChanged) {
    Texture2D* texture = Make<Texture2D>(1000, 1000);
    // Taken once and read after later writes, so the list has to stay the same object.
    const std::vector<Texture2D::Area>& areas = texture->Changed().areas;
    EXPECT_TRUE(texture->Changed().all);
    texture->OnUploaded();
    EXPECT_FALSE(texture->Changed().all);
    texture->SetPixel(3, 5, kWhite);
    texture->SetPixels(900, 950, Image(10, 20));
    // Columns 4 to 13 adjoin the pixel at (3, 5), so both become one area from 3 to 14 and from 5
    // to 25. Right and top are exclusive.
    texture->SetPixels(4, 5, Image(10, 20));
    ASSERT_EQ(areas.size(), 2u);
    EXPECT_EQ(areas[0].left, 3);
    EXPECT_EQ(areas[0].top, 25);
    EXPECT_EQ(areas[1].bottom, 950);
    EXPECT_EQ(areas[1].right, 910);

    for (int x = 0; x < 1000; ++x) {
        // 617 shares no factor with 1000, so the pixels hit each row once, widely scattered. The
        // list must stay short by merging areas, yet still cover the pixel just written.
        const int y = x * 617 % 1000;
        texture->SetPixel(x, y, kWhite);
        EXPECT_TRUE(std::ranges::any_of(areas, [&](const Texture2D::Area& area) {
            return area.left <= x && x < area.right && area.bottom <= y && y < area.top;
        }));
    }
    EXPECT_LE(areas.size(), 16u);
    texture->OnUploaded();
    EXPECT_TRUE(areas.empty());
}

TEST_F(TextureTest, TemporariesAreLentOnceAndGoWhenNobodyWantsThem) {
    RenderTexture* first = RenderTexture::GetTemporary(64, 0);
    EXPECT_EQ(first->Height(), 1);
    EXPECT_NE(RenderTexture::GetTemporary(64, 1), first);
    first->SetSmooth(false);
    RenderTexture::ReleaseTemporary(first);
    EXPECT_TRUE(log.Lines().empty());
    RenderTexture::ReleaseTemporary(first);
    EXPECT_TRUE(log.Contains("given back"));

    EXPECT_NE(RenderTexture::GetTemporary(64, 1, true), first);  // another kind
    // The other plain 64x1 texture is still lent, so the returned one comes back, with its
    // smoothing reset.
    EXPECT_EQ(RenderTexture::GetTemporary(64, 1), first);
    EXPECT_TRUE(first->Smooth());

    RenderTexture::ReleaseTemporary(first);
    // The Ref does not keep the texture alive; it turns false once the texture is gone.
    const Ref<RenderTexture> watched = first;
    Frames(5);
    EXPECT_TRUE(watched);
    Frames(10);
    EXPECT_FALSE(watched);
}
