// Main-thread time of a frame in which all 1,000 sprites of a panel move, on the OpenGL device. The floor transforms
// the same quads into one mesh by hand and draws it with the same shader. Both wait for the rasteriser outside the
// measured time. Sprites that also fade are compared with those that only move.

#include <GLES3/gl3.h>

#include <algorithm>

#include "bench/LitPixels.h"
#include "bench/Ratio.h"
#include "runtime/frame/FrameLoop.h"
#include "runtime/gl/GlDevice.h"
#include "tests/support/UIShaders.h"
#include "ui/core/WgtTools.h"
#include "ui/core/image/UIAtlas.h"
#include "ui/core/image/UISprite.h"
#include "ui/core/panel/UIDrawCall.h"

using namespace LightQz;
using namespace runtime;

namespace {

constexpr int kSprites = 1000, kSide = 16;

Vec3 PositionOf(int sprite, int frame) {
    return {float((sprite * 37 + frame) % 1200 - 600), float(sprite * 53 % 680 - 340), 0};
}

/// Its destructor waits until the frame has been rasterised.
struct PendingFrame {
    ~PendingFrame() { glFinish(); }
};

}  // namespace

int main() {
    GraphicsDevice::Install(MakeGlDevice({1280, 720, "", false}));
    FrameLoop::SetTargetRate(0);
    const UIShaders shaders;
    UIPanel* panel = WgtTools::CreateUIRoot(false, Node::LayerNamed("UI"));
    Material* material = Make<Material>(Shader::Find("Unlit/Transparent Colored"));
    // An atlas sprite is trimmed at its edges, so it needs more than one pixel.
    Image white(kSide, kSide);
    std::ranges::fill(white.pixels, 255);
    material->SetMainTexture(Texture2D::From(white));
    UIAtlas* atlas = Node::Create("Atlas")->Add<UIAtlas>();
    atlas->SetspriteMaterial(material);
    UISpriteData square;
    square.SetRect(0, 0, kSide, kSide);
    atlas->SetspriteList({square});
    std::vector<UISprite*> sprites;
    for (int i = 0; i < kSprites; ++i) {
        sprites.push_back(WgtTools::AddChild_Wgt<UISprite>(&panel->GetNode()));
        sprites[i]->Setatlas(atlas);
        sprites[i]->SetDimensions(kSide, kSide);
    }
    FrameLoop::Frame();

    const UIDrawCall& drawCall = *panel->drawCalls.at(0);
    const Camera& camera = *panel->anchorCamera();
    Mesh* mesh = Make<Mesh>();
    mesh->CopyFrom(*drawCall.GetNode().Get<MeshFilter>()->SharedMesh());
    const std::vector<Vec3> corners = mesh->Positions();
    std::vector<Vec3> positions(corners.size());
    View view;
    view.pixels = camera.PixelViewport();
    view.view = camera.View();
    view.projection = camera.Projection();
    DrawCall call;
    call.mesh = mesh;
    call.material = material;
    call.pass = &material->Shader()->Passes().front();
    call.world = drawCall.Transform().World();

    int frame = 0;
    const auto work = [&] {
        ++frame;
        for (int i = 0; i < kSprites; ++i) {
            sprites[i]->Transform().SetLocalPosition(PositionOf(i, frame));
        }
        FrameLoop::Frame();
        return PendingFrame();
    };
    const auto workAndFade = [&, alpha = 1.0f]() mutable {
        alpha = 1.9f - alpha;
        for (UISprite* sprite : sprites) {
            sprite->SetAlpha(alpha);
        }
        return work();
    };
    const auto floor = [&] {
        for (int i = 0; i < kSprites; ++i) {
            const Vec3 position = PositionOf(i, frame);
            for (int corner = i * 4; corner < i * 4 + 4; ++corner) {
                positions[corner] = position + corners[corner];
            }
        }
        mesh->SetPositions(positions);
        GraphicsDevice& device = GraphicsDevice::Current();
        device.Begin(view);
        device.Clear(true, true, camera.background);
        device.Draw(call);
        device.Present();
        return PendingFrame();
    };
    work();
    const bool workDraws = PixelsAreLit("The work", 1280, 720);
    floor();
    const bool floorDraws = PixelsAreLit("The floor", 1280, 720);
    const bool within = workDraws && floorDraws && WithinRatio("1,000 moving sprites", 3, work, floor) &&
                        WithinRatio("1,000 moving and fading sprites", 1.3, workAndFade, work);
    FrameLoop::Reset();
    GraphicsDevice::Install(nullptr);
    return within ? 0 : 1;
}
