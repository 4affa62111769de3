/*
 * Gives tests a graphics device of 32 by 32 pixels that a whole suite shares, with helpers that
 * make a mesh, a texture or a material, draw it and read pixels back as colors. `SetUp` clears the
 * picture, so nothing drawn by an earlier test shows through. A test then typically draws with
 * `Draw`, reads with `Seen` and compares with `ExpectNear`. `TearDown` resets the frame loop and
 * the render settings, but the device stays until the suite ends.
 */
#pragma once

#include <gtest/gtest.h>

#include "runtime/frame/FrameLoop.h"
#include "runtime/gl/GlDevice.h"
#include "runtime/graphics/Graphics.h"

namespace runtime {

/// Draws small pictures off screen and looks at their pixels.
class GlFixture : public testing::Test {
protected:
    static constexpr int32_t kSize = 32;

    static void SetUpTestSuite() { GraphicsDevice::Install(MakeGlDevice({kSize, kSize, "", false})); }
    static void TearDownTestSuite() { GraphicsDevice::Install(nullptr); }

    void SetUp() override { Clear(); }
    void TearDown() override {
        FrameLoop::Reset();
        RenderSettings::Current() = {};
    }

    /// Space from -1 to 1 is the whole screen; larger z is nearer.
    static View WholeScreen() {
        View view;
        view.pixels = {0, 0, kSize, kSize};
        view.projection = Orthographic(-1, 1, -1, 1, -10, 10);
        return view;
    }
    static void Clear(Color color = kBlack) {
        GraphicsDevice::Current().Begin(WholeScreen());
        GraphicsDevice::Current().Clear(true, true, color);
    }
    /// Fills the screen; faces the viewer.
    static Mesh* Square() {
        Mesh* mesh = Make<Mesh>();
        mesh->SetPositions({{-1, -1, 0}, {1, -1, 0}, {1, 1, 0}, {-1, 1, 0}});
        mesh->SetUvs(0, std::vector<Vec2>{{0, 0}, {1, 0}, {1, 1}, {0, 1}});
        // Both triangles share the diagonal from corner 0 to corner 2 and have the same winding,
        // so culling treats them alike.
        mesh->SetTriangles({0, 1, 2, 0, 2, 3});
        return mesh;
    }
    static Texture2D* Plain(Color color, int32_t size = 1) {
        Texture2D* texture = Make<Texture2D>(size, size);
        for (int32_t i = 0; i < size * size; ++i) {
            texture->SetPixel(i % size, i / size, color);
        }
        return texture;
    }
    static Material* Colored(std::string_view shader, Color color) {
        Material* material = Make<Material>(Shader::FindOrStandIn(shader));
        material->SetColor(color);
        return material;
    }

    // Calls no `Begin`, so the view begun last stays in force; that lets a test draw into a view
    // of its own. The default mesh is made anew on each call.
    static void DrawIntoPresent(Material* material, Mesh* mesh = Square(), const Mat4& world = kIdentity,
                                const ShaderPass* pass = nullptr, const LightSet* lights = nullptr) {
        DrawCall call;
        call.mesh = mesh;
        call.material = material;
        // Without a given pass the first one of the shader is used, so the shader must have at
        // least one.
        call.pass = pass != nullptr ? pass : &material->Shader()->Passes().front();
        call.world = world;
        call.lights = lights;
        GraphicsDevice::Current().Draw(call);
    }
    /// On the screen, over what is there.
    static void Draw(Material* material, Mesh* mesh = Square(), const Mat4& world = kIdentity,
                     const ShaderPass* pass = nullptr, const LightSet* lights = nullptr) {
        GraphicsDevice::Current().Begin(WholeScreen());
        DrawIntoPresent(material, mesh, world, pass, lights);
    }
    static Color Seen(int32_t x = kSize / 2, int32_t y = kSize / 2) {
        // Reads a single pixel, by default (16, 16). A byte of 128 comes back as about 0.502.
        const Image picture = GraphicsDevice::Current().Read(nullptr, x, y, 1, 1);
        const uint8_t* pixel = picture.At(0, 0);
        return Color{float(pixel[0]), float(pixel[1]), float(pixel[2]), float(pixel[3])} * (1 / 255.0f);
    }
    static void ExpectNear(Color seen, Color wanted) {
        // The tolerance lets a channel be off by two steps of 1/255 (0.0078), but not by three
        // (0.0118).
        EXPECT_NEAR(seen.r, wanted.r, 0.01f);
        EXPECT_NEAR(seen.g, wanted.g, 0.01f);
        EXPECT_NEAR(seen.b, wanted.b, 0.01f);
        EXPECT_NEAR(seen.a, wanted.a, 0.01f);
    }
};

}  // namespace runtime
