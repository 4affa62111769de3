// Main-thread time of a frame with 2,000 moving and fading sprites on the OpenGL device. The floor writes the same
// quads into one mesh by hand. Both wait for the rasteriser outside the measured time.

#include <GLES3/gl3.h>

#include "bench/LitPixels.h"
#include "bench/Ratio.h"
#include "runtime/gl/GlDevice.h"

using namespace runtime;

namespace {

// Moves and recolours the sprite components and renders them through a camera, while the floor
// fills the vertex arrays of one mesh and gives the device a single draw call. Both sides take
// their values from PositionOf and ColorOf with a shared frame counter that only the work
// advances, so the floor repeats the frame drawn last by the work. Each side first runs once and
// must light pixels before anything is measured.
constexpr int kSprites = 2000;
constexpr float kSide = 16;

// Sprites move right by one unit per frame and wrap from 599 to -600. Sprite 100 starts at x -500,
// y 200 and depth 94. With y between -340 and 339, a 16-unit quad stays inside a 1280 by 720 area
// around the origin.
Vec3 PositionOf(int sprite, int frame) {
    return {float((sprite * 37 + frame) % 1200 - 600), float(sprite * 53 % 680 - 340), float(sprite * 7 % 101)};
}

// Alpha runs from 1/64 to 1 and then drops back, so it never reaches 0 and no sprite becomes fully
// transparent.
Color ColorOf(int sprite, int frame) {
    return {1, 1, 1, float((sprite + frame) % 64 + 1) / 64};
}

Camera* NewCamera() {
    Camera* camera = Node::Create("Camera")->Add<Camera>();
    camera->orthographic = true;
    camera->orthographicSize = 360;
    camera->Transform().SetLocalPosition({0, 0, -10});
    return camera;
}

/// Its destructor waits until the frame has been rasterised.
struct PendingFrame {
    ~PendingFrame() {
        GraphicsDevice::Current().Present();
        glFinish();
    }
};

}  // namespace

int main() {
    GraphicsDevice::Install(MakeGlDevice({1280, 720, "", false}));
    Texture2D* texture = Make<Texture2D>(16, 16);
    texture->SetRaw(std::vector<uint8_t>(16 * 16 * 4, 200));
    Sprite* sprite = Make<Sprite>(texture, Rect{0, 0, kSide, kSide}, Vec2(), 1);
    std::vector<SpriteRenderer*> sprites;
    for (int i = 0; i < kSprites; ++i) {
        sprites.push_back(Node::Create("Sprite")->Add<SpriteRenderer>());
        sprites[i]->SetSprite(sprite);
    }
    Camera* camera = NewCamera();

    Mesh* merged = Make<Mesh>();
    Material* material = Make<Material>(Shader::Find("Sprite"));
    material->SetMainTexture(texture);
    std::vector<Vec3> positions(kSprites * 4);
    std::vector<Color> colors(kSprites * 4);
    std::vector<Vec2> uvs;
    std::vector<uint32_t> triangles;
    // The texture coordinates and indexes don't depend on the frame, so they are set once, outside
    // the floor. The second quad uses the triangles 4, 5, 6 and 4, 6, 7.
    for (uint32_t first = 0; first < kSprites * 4; first += 4) {
        uvs.insert(uvs.end(), {{0, 0}, {0, 1}, {1, 1}, {1, 0}});
        triangles.insert(triangles.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
    }
    merged->SetUvs(0, uvs);
    merged->SetTriangles(triangles);
    View view;
    view.pixels = camera->PixelViewport();
    view.view = camera->View();
    view.projection = camera->Projection();
    DrawCall call;
    call.mesh = merged;
    call.material = material;
    call.pass = &material->Shader()->Passes().front();

    int frame = 0;
    const auto work = [&] {
        ++frame;
        for (int i = 0; i < kSprites; ++i) {
            sprites[i]->Transform().SetLocalPosition(PositionOf(i, frame));
            sprites[i]->SetColor(ColorOf(i, frame));
        }
        camera->Render();
        return PendingFrame();
    };
    const auto floor = [&] {
        // These go round the quad in the same order as the texture coordinates above. Changing one
        // order without the other would turn or mirror the picture.
        constexpr Vec3 kCorners[] = {{0, 0, 0}, {0, kSide, 0}, {kSide, kSide, 0}, {kSide, 0, 0}};
        for (int i = 0; i < kSprites; ++i) {
            const Vec3 position = PositionOf(i, frame);
            const Color color = ColorOf(i, frame);
            for (int corner = 0; corner < 4; ++corner) {
                positions[i * 4 + corner] = position + kCorners[corner];
                colors[i * 4 + corner] = color;
            }
        }
        merged->SetPositions(positions);
        merged->SetColors(colors);
        GraphicsDevice& device = GraphicsDevice::Current();
        device.Begin(view);
        device.Clear(true, true, camera->background);
        device.Draw(call);
        return PendingFrame();
    };
    // The work goes first because it advances the counter. Its unused result is destroyed at the
    // end of the statement, so the frame is finished before the pixels are checked.
    work();
    const bool workDraws = PixelsAreLit("The work", 1280, 720);
    floor();
    const bool floorDraws = PixelsAreLit("The floor", 1280, 720);
    const bool within = workDraws && floorDraws && WithinRatio("2,000 moving and fading sprites", 1.3, work, floor);
    GraphicsDevice::Install(nullptr);
    return within ? 0 : 1;
}
