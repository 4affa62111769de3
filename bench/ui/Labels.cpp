// Time of a frame in which each of 200 labels gets a new text. The floor looks the same glyphs up in the font and writes
// their quads into one mesh by hand. Nothing is drawn, since the time of a software driver would hide the difference.

#include "bench/Ratio.h"
#include "runtime/core/Text.h"
#include "runtime/frame/FrameLoop.h"
#include "runtime/graphics/Mesh.h"
#include "runtime/text/Font.h"
#include "tests/support/UIShaders.h"
#include "ui/core/WgtTools.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/text/UILabel.h"

using namespace LightQz;
using namespace runtime;

namespace {

constexpr int kLabels = 200;
constexpr int kFontSize = 14;

Vec3 PositionOf(int label) {
    return {float(label % 6 * 200 - 500), float(label / 6 * 20 - 340), 0};
}

/// The quads of plain texts in one mesh.
struct HandMadeText {
    void Add(Font& font, std::string_view text, Vec3 pen) {
        for (std::size_t i = 0; i < text.size();) {
            const Glyph& glyph = *font.Find(char16_t(text::Next(text, i)), kFontSize * 2, FontStyle::Normal);
            const float left = pen.x + float(glyph.minX) / 2, right = pen.x + float(glyph.maxX) / 2;
            const float top = pen.y + float(glyph.maxY) / 2, bottom = pen.y + float(glyph.minY) / 2;
            pen.x += float(glyph.advance) / 2;
            if (glyph.character != ' ') {
                positions.insert(positions.end(), {{left, top, 0}, {left, bottom, 0}, {right, bottom, 0}, {right, top, 0}});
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

}  // namespace

int main() {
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

    Mesh* mesh = Make<Mesh>();
    HandMadeText handMade;
    std::size_t frame = 0;
    const bool within = WithinRatio(
        "200 labels with new texts", 3,
        [&] {
            ++frame;
            for (int i = 0; i < kLabels; ++i) {
                labels[i]->Settext(texts[(frame + i) % texts.size()]);
            }
            FrameLoop::Frame();
        },
        [&] {
            for (int i = 0; i < kLabels; ++i) {
                handMade.Add(*font, texts[(frame + i) % texts.size()], PositionOf(i));
            }
            handMade.MoveTo(*mesh);
        });
    FrameLoop::Reset();
    return within ? 0 : 1;
}
