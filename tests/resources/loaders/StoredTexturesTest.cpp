/*
 * Renders stored textures with the GL device and compares the colour on the screen with the
 * expected one. Drawn writes a quad and a texture into one stream, loads them one after the other,
 * draws twice and returns what is seen. Levels makes pixel data with one colour in the full-size
 * mip level and another in the rest, so the colour shows which level was sampled.
 */
#include "data/render/TextureManager.h"
#include "resources/loaders/MeshLoader.h"
#include "resources/loaders/TextureLoader.h"
#include "runtime/core/Log.h"
#include "tests/support/GlFixture.h"
#include "tests/support/TokenWriter.h"

using namespace LightQz;

namespace {

/// Draws stored textures on a stored mesh, with the GL device.
class StoredTextures : public runtime::GlFixture {
protected:
    StoredTextures() { TextureManager::Inst = &manager_; }
    // The pointer has to be cleared while manager_ still exists, as members are destroyed after
    // this body.
    ~StoredTextures() override { TextureManager::Inst = nullptr; }

    static runtime::Color Drawn(const TextureSection& section) {
        MeshSection quad = MeshSection::Quad();
        quad.indexes = {0, 2, 1, 0, 3, 2};  // This view looks along -z.
        quad.releaseAfterUpload = true;
        RuvoStream stream = quad.Write().Add(section.Write()).Stream();
        MeshLoader mesh("quad", &stream, true);
        mesh.ProceedParsing(0, 0);
        mesh.FinishProcess();
        // The texture starts where the mesh's end token left the stream, so the two loaders must
        // run in this order.
        TextureLoader texture("texture", &stream, 1);
        texture.ProceedParsing(0, 0);
        EXPECT_EQ(texture.GetResult(), texture.GetResult());

        runtime::Material* material =
            Colored(runtime::Shader::Register("stored/unlit/texture")->Name(), runtime::kWhite);
        material->SetMainTexture(texture.GetResult());
        for (int frame = 0; frame < 2; ++frame) {  // The mesh has no CPU copy in the second one.
            Clear();
            Draw(material, mesh.GetResult());
        }
        texture.Destroy();
        mesh.Destroy();
        return Seen();
    }
    /// All mip levels of a texture of 64 by 64 pixels. The full-size level and the others repeat one block each.
    static TextureSection Levels(int format, int blockSide, const std::vector<uint8_t>& first,
                                 const std::vector<uint8_t>& others) {
        TextureSection section{.width = 64, .height = 64, .mipMaps = true, .format = format, .pixels = {}};
        for (int side = 64; side >= 1; side /= 2) {
            // Sides are rounded up to whole blocks: with blocks of 4, side 64 gives 16, and sides
            // 2 and 1 still give one.
            const int blocks = (side + blockSide - 1) / blockSide;
            const std::vector<uint8_t>& block = side == 64 ? first : others;
            for (int i = 0; i < blocks * blocks; ++i) {
                section.pixels.insert(section.pixels.end(), block.begin(), block.end());
            }
        }
        return section;
    }

private:
    TextureManager manager_;
};

TEST_F(StoredTextures, TheStoredMipLevelsAreDrawnInPlainAndCompressedFormats) {
    const TextureSection redThenGreen[] = {
        Levels(4, 1, {255, 0, 0, 255}, {0, 255, 0, 255}),
        Levels(3, 1, {255, 0, 0}, {0, 255, 0}),
        Levels(34, 4, {255, 0, 0, 0, 0, 0, 0, 0}, {0, 255, 0, 0, 0, 0, 0, 0}),
        Levels(47, 4, {255, 0, 0, 0, 0, 0, 0, 0, 255, 0, 0, 0, 0, 0, 0, 0},
               {255, 0, 0, 0, 0, 0, 0, 0, 0, 255, 0, 0, 0, 0, 0, 0}),
    };
    for (TextureSection section : redThenGreen) {
        SCOPED_TRACE(section.format);
        ExpectNear(Drawn(section), {0, 1, 0, 1});  // The screen has half the size of the texture.
        // The smaller levels stay in the pixel data, but with the flag off the full-size one is
        // drawn.
        section.mipMaps = false;
        ExpectNear(Drawn(section), {1, 0, 0, 1});
    }
}

TEST_F(StoredTextures, AFormatThatTheDeviceLacksIsLoggedOnceAndDrawnAsTheErrorTexture) {
    const runtime::Log::Capture log;
    runtime::Texture2D::SetErrorTexture(Plain({0, 0, 1, 1}));
    // Drawn asks for the result three times, yet the format is logged once.
    ExpectNear(Drawn({.format = 3030}), {0, 0, 1, 1});
    // The error texture is static and would otherwise reach later tests.
    runtime::Texture2D::SetErrorTexture(nullptr);
    EXPECT_EQ(log.Lines().size(), 1U);
}

}  // namespace
