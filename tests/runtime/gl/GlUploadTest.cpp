/*
 * Checks what reaches the OpenGL textures and buffers, in two ways: the device's count of uploaded
 * bytes shows how much was sent, and small draws read back from the screen show whether it was
 * right. The cases cover partial updates, raw data in many formats, mip levels, formats that
 * cannot be drawn, and the handling of OpenGL errors. Uploads happen when something is drawn, so a
 * test has to draw after a change before it reads the count or a pixel.
 */
#include <GLES3/gl3.h>
#include <gtest/gtest-spi.h>

#include "runtime/core/Log.h"
#include "tests/support/GlFixture.h"

namespace runtime {
namespace {

class GlUploadTest : public GlFixture {
protected:
    static Material* Showing(Texture* texture) {
        Material* material = Make<Material>(Shader::Find("Copy"));
        material->SetMainTexture(texture);
        return material;
    }
    /// Draws the texture so small that the last mip level is sampled.
    static Color SeenFromAfar(Texture2D* texture) {
        Material* material = Showing(texture);
        // The texture repeats 1024 times across the square, so many texels fall on one pixel and
        // the smallest level is chosen.
        material->Values().SetTextureScale(Shader::Id("_MainTex"), {1024, 1024});
        Draw(material);
        return Seen();
    }
    static Color SeenUpClose(Texture2D* texture) {
        Draw(Showing(texture));
        return Seen();
    }
    // Puts the copies behind the bytes in the last argument. That parameter is a copy, so calls
    // can be nested to join blocks: four red ones and then a blue one, for example.
    static std::vector<uint8_t> Repeated(const std::vector<uint8_t>& block, int count, std::vector<uint8_t> to = {}) {
        for (int i = 0; i < count; ++i) {
            to.insert(to.end(), block.begin(), block.end());
        }
        return to;
    }

    // Compressed blocks of one colour.
    const std::vector<uint8_t> etcRed = {0xF8, 0, 0, 0x02, 0xFF, 0xFF, 0, 0};
    const std::vector<uint8_t> etcBlue = {0, 0, 0xF8, 0x02, 0xFF, 0xFF, 0, 0};
};

TEST_F(GlUploadTest, OnlyChangedChannelsAndAreasAreUploaded) {
    Texture2D* texture = Plain(kWhite, 4);
    Material* material = Colored("Sprite", kWhite);
    material->SetMainTexture(texture);
    Mesh* mesh = Square();
    GraphicsDevice& device = GraphicsDevice::Current();
    const auto frame = [&] {
        // Ending the frame before and after the draw makes the counts cover this draw alone.
        device.Present();
        Draw(material, mesh);
        device.Present();
        EXPECT_EQ(device.LastFrame().drawCalls, 1);
        return device.LastFrame().uploadedBytes;
    };
    // Four vertices with a position and a uv, six indexes, and 16 texels of four bytes each.
    EXPECT_EQ(frame(), 4 * (sizeof(Vec3) + sizeof(Vec4)) + 6 * sizeof(uint32_t) + 4 * 4 * 4);
    EXPECT_EQ(frame(), 0u);

    // Setting the same contents again must cost nothing. The literals below therefore have to
    // match what Square made.
    mesh->SetPositions(std::vector(mesh->Positions()));
    mesh->SetUvs(0, std::vector<Vec2>{{0, 0}, {1, 0}, {1, 1}, {0, 1}});
    mesh->SetTriangles({0, 1, 2, 0, 2, 3});
    EXPECT_EQ(frame(), 0u);

    mesh->SetColors(std::vector<Color>(4, Color{1, 0, 0, 1}));
    EXPECT_EQ(frame(), 4 * sizeof(Color));
    EXPECT_EQ(Seen(), (Color{1, 0, 0, 1}));
    texture->SetPixel(0, 0, kBlack);
    EXPECT_EQ(frame(), 4u);

    // More vertices make the colours too short, so those must be padded although they did not change.
    std::vector<Vec3> positions = mesh->Positions();
    positions.resize(5);
    mesh->SetPositions(positions);
    // The number of vertices changes the size of every channel, so all three are sent again along
    // with the indexes. The texture is not part of the sum, as it did not change.
    EXPECT_EQ(frame(), 5 * (sizeof(Vec3) + sizeof(Vec4) + sizeof(Color)) + 6 * sizeof(uint32_t));
    mesh->SetColors(std::vector<Color>());
    // Giving up the colours uploads nothing, and the mesh is drawn as if they were white.
    EXPECT_EQ(frame(), 0u);
    EXPECT_EQ(Seen(), kWhite);
}

TEST_F(GlUploadTest, ChangedAreasReachTheirPlaces) {
    const auto block = [](Color color) { return Plain(color, 100)->ToImage(); };
    const Color red{1, 0, 0, 1}, blue{0, 0, 1, 1};
    Texture2D* texture = Plain(kWhite, 400);
    // This draw uploads the whole texture. Without it the later changes would be part of the first
    // upload and no single area would be tested.
    EXPECT_EQ(SeenUpClose(texture), kWhite);
    texture->SetPixels(0, 50, block(red));
    texture->SetPixels(300, 250, block(blue));
    EXPECT_EQ(texture->Changed().areas.size(), 2u);
    EXPECT_EQ(SeenUpClose(texture), kWhite);
    // kSize / 8 and kSize / 4 fall on texel (50, 100), inside the red block that spans x 0 to 99
    // and y 50 to 149. Mixed-up rows would show red at three quarters of the height instead.
    EXPECT_EQ(Seen(kSize / 8, kSize / 4), red);
    EXPECT_EQ(Seen(kSize / 8, kSize * 3 / 4), kWhite);
    EXPECT_EQ(Seen(kSize * 7 / 8, kSize * 3 / 4), blue);
    EXPECT_EQ(Seen(kSize * 7 / 8, kSize / 4), kWhite);
}

TEST_F(GlUploadTest, StoredFormatsAreDecoded) {
    const std::vector<uint8_t> astcGreen = {0xFC, 0xFD, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF,
                                            0,    0,    0xFF, 0xFF, 0,    0,    0xFF, 0xFF};
    const Color red{1, 0, 0, 1}, green{0, 1, 0, 1};
    const struct {
        int32_t code;
        std::vector<uint8_t> block;
        // Uncompressed formats count a pixel as a block, which makes 91. Blocks of 4 x 4 need four
        // across and two down, so 8, because a partly used block at the edge is stored whole.
        int blocks;  // For 13 x 7 pixels.
        Color color;
    } cases[] = {
        {2, {0x6F, 0x30}, 91, {0, 0.4f, 1, 0.2f}},
        {5, {51, 0, 102, 255}, 91, {0, 0.4f, 1, 0.2f}},
        {14, {255, 102, 0, 51}, 91, {0, 0.4f, 1, 0.2f}},
        {10, {0xE0, 0x07, 0, 0, 0, 0, 0, 0}, 8, green},
        {12, {51, 0, 0, 0, 0, 0, 0, 0, 0xE0, 0x07, 0, 0, 0, 0, 0, 0}, 8, {0, 1, 0, 0.2f}},
        {34, etcRed, 8, red},
        {45, etcRed, 8, red},
        {46, etcRed, 8, red},
        {47, Repeated(etcRed, 1, {51, 0, 0, 0, 0, 0, 0, 0}), 8, {1, 0, 0, 0.2f}},
        {48, astcGreen, 8, green},
        {50, astcGreen, 6, green},
        {51, astcGreen, 2, green},
        {55, astcGreen, 6, green},
        {58, astcGreen, 2, green},
        {59, astcGreen, 2, green},
    };
    EXPECT_TRUE(GraphicsDevice::Current().Supports(PixelFormat::Etc2Rgba8));  // OpenGL ES 3 requires it.
    for (const auto& one : cases) {
        SCOPED_TRACE(one.code);
        const auto format = static_cast<PixelFormat>(one.code);
        const std::vector<uint8_t> data = Repeated(one.block, one.blocks);
        // Data that is a single byte short must be refused.
        EXPECT_THROW(Texture2D::FromRaw(13, 7, format, false, {data.begin() + 1, data.end()}), ArgumentError);
        Texture2D* texture = Texture2D::FromRaw(13, 7, format, false, data);
        if (GraphicsDevice::Current().Supports(format)) {
            ExpectNear(SeenUpClose(texture), one.color);
        }
        if (IsUncompressed(format)) {
            ExpectNear(texture->Pixel(3, 3), one.color);
            texture->SetPixel(0, 0, one.color);
            // Writing a colour that is already there must give back the same bytes, so packing has
            // to undo unpacking exactly.
            EXPECT_TRUE(std::ranges::equal(texture->Raw(), data));
        } else {
            EXPECT_THROW(texture->Pixel(0, 0), NotSupportedError);
        }
    }
}

TEST_F(GlUploadTest, MipMapsAreTakenFromTheDataOrGenerated) {
    const Color red{1, 0, 0, 1}, blue{0, 0, 1, 1};
    // 8 x 4 pixels are two blocks, and each of the three smaller levels is one.
    const std::vector<uint8_t> chain = Repeated(etcBlue, 1, Repeated(etcRed, 4));
    Texture2D* compressed = Texture2D::FromRaw(8, 4, PixelFormat::Etc2Rgb, true, chain);
    ExpectNear(SeenUpClose(compressed), red);
    ExpectNear(SeenFromAfar(compressed), blue);
    compressed->SetAnisotropy(1000);
    ExpectNear(SeenFromAfar(compressed), blue);
    // Without mip maps the fifth block is surplus and is ignored, so even from afar the texture
    // stays red.
    ExpectNear(SeenFromAfar(Texture2D::FromRaw(8, 4, PixelFormat::Etc2Rgb, false, chain)), red);
    ExpectNear(SeenFromAfar(Texture2D::FromRaw(8, 4, PixelFormat::Etc2Rgb, true, Repeated(etcRed, 2))), red);
    // Two blocks hold the first level alone and five hold the whole chain. Four are neither, so
    // they are refused.
    EXPECT_THROW(Texture2D::FromRaw(8, 4, PixelFormat::Etc2Rgb, true, Repeated(etcRed, 4)), ArgumentError);

    Texture2D* plain = Texture2D::FromRaw(2, 1, PixelFormat::Rgb24, true, {255, 0, 0, 255, 0, 0, 0, 0, 255});
    ExpectNear(SeenFromAfar(plain), blue);
    plain->SetPixel(1, 0, kBlack);
    // Changing a pixel replaces the blue level that came with the data by the average of the two
    // pixels: red and black give half red.
    ExpectNear(SeenFromAfar(plain), {0.5f, 0, 0, 1});
    plain->SetPixel(1, 0, kWhite);
    ExpectNear(SeenFromAfar(plain), {1, 0.5f, 0.5f, 1});
}

TEST_F(GlUploadTest, AnUnsupportedFormatIsLoggedOnceAndDrawnAsTheErrorTexture) {
    Log::Capture log;
    Texture2D* texture = Texture2D::FromRaw(16000, 16000, static_cast<PixelFormat>(33), true, {1, 2, 3});
    // The name must be set before the first draw, because that is when the message is logged.
    texture->SetName("Unsupported");
    EXPECT_EQ(texture->Raw().size(), 3u);
    EXPECT_EQ(SeenUpClose(texture), (Color{1, 0, 1, 1}));
    Texture2D::SetErrorTexture(Plain({1, 1, 0, 1}));
    EXPECT_EQ(SeenUpClose(texture), (Color{1, 1, 0, 1}));
    Texture2D::SetErrorTexture(texture);
    EXPECT_EQ(SeenUpClose(texture), (Color{1, 0, 1, 1}));
    Texture2D::SetErrorTexture(nullptr);
    EXPECT_TRUE(log.Contains("Unsupported"));
    EXPECT_EQ(log.Lines().size(), 1u);

    texture->Load(EncodePng(Plain(kWhite)->ToImage()));
    EXPECT_EQ(SeenUpClose(texture), kWhite);
}

TEST_F(GlUploadTest, AnOpenGlErrorFailsTheTestAndIsOtherwiseLogged) {
    glEnable(0xFFFF);
    // The invalid value raises GL_INVALID_ENUM, which is 0x0500. The next fixture call that checks
    // for errors reports it, and this macro expects that failure instead of passing it on.
    EXPECT_NONFATAL_FAILURE(Clear(), "0x0500");

    Log::Capture log;
    const GlErrorHandler handler = SetGlErrorHandler(nullptr);
    glEnable(0xFFFF);
    GraphicsDevice::Current().Present();
    // The handler is shared by the whole process, so later tests would only log their errors if it
    // were not put back.
    SetGlErrorHandler(handler);
    EXPECT_TRUE(log.Contains("0x0500"));
}

}  // namespace
}  // namespace runtime
