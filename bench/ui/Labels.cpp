// Main-thread time of a frame in which each of 200 labels gets a new text. The floor looks the same glyphs up in the
// font, writes their quads into one mesh by hand and draws it. On the OpenGL device both wait for the rasteriser
// outside the measured time. A software driver takes most of that time, so the frame is also measured without a device.

#include <GLES3/gl3.h>

#include "bench/LitPixels.h"
#include "bench/Ratio.h"
#include "runtime/core/Text.h"
#include "runtime/frame/FrameLoop.h"
#include "runtime/gl/GlDevice.h"
#include "runtime/text/Font.h"
#include "tests/support/UIShaders.h"
#include "ui/core/WgtTools.h"
#include "ui/core/panel/UIDrawCall.h"
#include "ui/text/UILabel.h"

using namespace LightQz;
using namespace runtime;

namespace {

constexpr int kLabels = 200;
constexpr int kFontSize = 14;

Vec3 PositionOf(int label) {
    return {float(label % 6 * 200 - 500), float(label / 6 * 20 - 340), 0};
}

/// Its destructor waits until the frame has been rasterised.
struct PendingFrame {
    ~PendingFrame() {
        if (onGl) {
            glFinish();
        }
    }
    bool onGl;
};

/// The quads of plain texts in one mesh.
struct HandMadeText {
    void Add(Font& font, std::string_view text, Vec3 pen) {
        for (std::size_t i = 0; i < text.size();) {
            const Glyph& glyph = *font.Find(char16_t(text::Next(text, i)), kFontSize * 2, FontStyle::Normal);
            const float left = pen.x + float(glyph.minX) / 2, right = pen.x + float(glyph.maxX) / 2;
            const float top = pen.y + float(glyph.maxY) / 2, bottom = pen.y + float(glyph.minY) / 2;
            pen.x += float(glyph.advance) / 2;
            if (glyph.character != ' ') {
                positions.insert(positions.end(),
                                 {{left, top, 0}, {left, bottom, 0}, {right, bottom, 0}, {right, top, 0}});
                uvs.insert(uvs.end(), {glyph.topLeft, glyph.bottomLeft, glyph.bottomRight, glyph.topRight});
                colors.insert(colors.end(), {kWhite, kWhite, kWhite, kWhite});
            }
        }
    }
    void MoveTo(Mesh& mesh) {
        mesh.SetPositions(positions);
        mesh.SetUvs(0, uvs);
        mesh.SetColors(colors);
        positions.clear();
        uvs.clear();
        colors.clear();
    }

    std::vector<Vec3> positions;
    std::vector<Vec2> uvs;
    std::vector<Color> colors;
};

bool MeasureLabels(const char* what, double limit, bool onGl) {
    GraphicsDevice::Install(onGl ? MakeGlDevice({1280, 720, "", false}) : nullptr);
    FrameLoop::SetTargetRate(0);
    const UIShaders shaders;
    UIPanel* panel = WgtTools::CreateUIRoot(false, Node::LayerNamed("UI"));
    Font* font = Font::Load("DejaVu Sans");
    std::vector<std::string> texts;
    for (int i = 0; i < 1000; ++i) {
        texts.push_back("金币 Gold " + std::to_string(100000 + i * 877) + " / " + std::to_string(1000 + i));
    }
    std::vector<UILabel*> labels;
    for (int i = 0; i < kLabels; ++i) {
        labels.push_back(WgtTools::AddChild_Wgt<UILabel>(&panel->GetNode()));
        labels[i]->Transform().SetLocalPosition(PositionOf(i));
        labels[i]->SetDimensions(200, 20);
        labels[i]->SetfontSize(kFontSize);
        labels[i]->SettrueTypeFont(font);
        labels[i]->Settext(texts[i]);
    }
    FrameLoop::Frame();

    // All texts have the same number of quads, so the triangles stay.
    const UIDrawCall& drawCall = *panel->drawCalls.at(0);
    const Camera& camera = *panel->anchorCamera();
    Mesh* mesh = Make<Mesh>();
    mesh->SetTriangles(drawCall.GetNode().Get<MeshFilter>()->SharedMesh()->Triangles());
    View view;
    view.pixels = camera.PixelViewport();
    view.view = camera.View();
    view.projection = camera.Projection();
    DrawCall call;
    call.mesh = mesh;
    call.material = font->Material();
    call.pass = &font->Material()->Shader()->Passes().front();
    call.world = drawCall.Transform().World();

    HandMadeText handMade;
    std::size_t frame = 0;
    const auto work = [&] {
        ++frame;
        for (int i = 0; i < kLabels; ++i) {
            labels[i]->Settext(texts[(frame + i) % texts.size()]);
        }
        FrameLoop::Frame();
        return PendingFrame{onGl};
    };
    const auto floor = [&] {
        for (int i = 0; i < kLabels; ++i) {
            handMade.Add(*font, texts[(frame + i) % texts.size()], PositionOf(i));
        }
        handMade.MoveTo(*mesh);
        GraphicsDevice& device = GraphicsDevice::Current();
        device.Begin(view);
        device.Clear(true, true, camera.background);
        device.Draw(call);
        device.Present();
        return PendingFrame{onGl};
    };
    work();
    const bool workDraws = !onGl || PixelsAreLit("The work", 1280, 720);
    floor();
    const bool floorDraws = !onGl || PixelsAreLit("The floor", 1280, 720);
    const bool within = workDraws && floorDraws && WithinRatio(what, limit, work, floor);
    FrameLoop::Reset();
    GraphicsDevice::Install(nullptr);
    return within;
}

}  // namespace

int main() {
    const bool drawn = MeasureLabels("200 labels with new texts", 3, true);
    const bool undrawn = MeasureLabels("the same without a device", 5, false);
    return drawn && undrawn ? 0 : 1;
}
