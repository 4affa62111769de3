/*
 * Renders one sheet with image widgets of each kind and compares single pixels with expected
 * colours. Placing a cell creates its widget and records its probes in sheet coordinates; once all
 * cells are set up, the scene is drawn, the screen is read back once and the probes are checked
 * together. The cells share one texture whose four differently coloured quarters reveal flips,
 * wrong regions and wrong fill directions.
 */
#include <cstdlib>

#include "runtime/gl/GlDevice.h"
#include "runtime/platform/Files.h"
#include "tests/support/AtlasMaker.h"
#include "tests/support/UIFixture.h"
#include "ui/core/image/UI2DSprite.h"
#include "ui/core/image/UISprite.h"
#include "ui/core/image/UITexture.h"

namespace {

using namespace LightQz;
using namespace LightQz::UIEnum;
using namespace runtime;

/// Draws every kind of image on the GL device, in a grid of cells. To look at the sheet, set the environment variable
/// SPRITE_SHEET to the name of a PNG file.
class SpriteSheetTest : public UIFixture {
protected:
    static constexpr Color kRed{1, 0, 0, 1}, kGreen{0, 1, 0, 1}, kBlue{0, 0, 1, 1}, kYellow{1, 1, 0, 1};
    struct Probe {
        Vec2 offset;
        Color color;
    };

    SpriteSheetTest() {
        // Member initialisers run before this body, so the texture and the atlas that refers to it
        // already exist. The loop below only has to fill in the pixels.
        GraphicsDevice::Install(MakeGlDevice({800, 600, "", false}));
        // From the top left, the quarters are red, green, blue and yellow. The right image has a white border of 4.
        for (int y = 0; y < 32; ++y) {
            for (int x = 0; x < 32; ++x) {
                // Rows count from the bottom, so y >= 16 is the upper half.
                const Color color = y >= 16 ? (x < 16 ? kRed : kGreen) : (x < 16 ? kBlue : kYellow);
                texture->SetPixel(x, y, color);
                texture->SetPixel(x + 32, y, std::min({x, y, 31 - x, 31 - y}) < 4 ? kWhite : color);
            }
        }
        // Smoothing would blend neighbouring colours when 32 pixels are stretched to 100, and
        // probes close to a border would no longer read a pure colour.
        texture->SetSmooth(false);
    }

    /// Puts a widget of 100 by 100 pixels into the next cell. The probes are relative to its centre.
    template <class T>
    T* Place(std::initializer_list<Probe> expected) {
        // Seven cells fit in a row, 110 apart, which leaves gaps of 10. Cell 8, counted from 0,
        // lies at (-220, 110). The screen of 800 by 600 holds five rows, so a 36th cell would fall
        // outside it.
        const Vec2 center{float(cells % 7) * 110 - 330, 220 - float(cells / 7) * 110};
        ++cells;
        for (const Probe& probe : expected) {
            probes.push_back({center + probe.offset, probe.color});
        }
        return Add<T>(nullptr, {center.x, center.y, 0});
    }
    UISprite* Cell(const char* name, eUISpriteType type, std::initializer_list<Probe> expected) {
        auto* sprite = Place<UISprite>(expected);
        sprite->Setatlas(atlas);
        sprite->SetspriteName(name);
        sprite->SetSpriteType(type);
        return sprite;
    }
    /// Adds the fill and its inverse. Each shows only its own probe.
    void FilledCells(eUISpriteFillDirection direction, float amount, Probe normal, Probe inverted) {
        for (const bool invert : {false, true}) {
            // The second probe lies where the other cell of the pair has its fill, and must show
            // the black background. A fill that ignores the inversion therefore fails twice.
            UISprite* sprite = Cell("plain", eUISpriteType::eFilled,
                                    {invert ? inverted : normal, {(invert ? normal : inverted).offset, kBlack}});
            sprite->SetfillDirection(direction);
            sprite->SetfillAmount(amount);
            sprite->Setinvert(invert);
        }
    }

    // Must be declared before the atlas, whose initialiser uses it.
    Texture2D* texture = Make<Texture2D>(64, 32);
    UIAtlas* atlas = MakeAtlas(
        {MakeSpriteData("plain", {0, 0, 32, 32}), MakeSpriteData("frame", {32, 0, 32, 32}, {4, 4, 4, 4})}, texture);
    std::vector<Probe> probes;
    int cells = 0;
};

TEST_F(SpriteSheetTest, EveryTypeAndFillModeDraws) {
    using enum eUISpriteType;
    Cell("plain", eSimple, {{{-25, 25}, kRed}, {{25, -25}, kYellow}});
    Cell("plain", eSimple, {{{-25, 25}, kGreen}})->Setflip(eUISpriteFlip::eHorizontally);
    Cell("plain", eSimple, {{{-25, 25}, kBlue}})->Setflip(eUISpriteFlip::eVertically);
    Cell("frame", eSliced, {{{-48, 25}, kWhite}, {{-44, 25}, kRed}});
    Cell("frame", eSliced, {{{-48, 25}, kWhite}, {{-44, 25}, kBlack}})->SetfillCenter(false);
    // Tiles of 32 start at the bottom left corner. The probes lie 8, 24 and 40 units along the
    // diagonal, and 40 is 8 again in the second tile.
    Cell("plain", eTiled, {{{-42, -42}, kBlue}, {{-26, -26}, kGreen}, {{-10, -10}, kBlue}});
    Cell("plain", eMirror, {{{-40, 25}, kRed}, {{0, 25}, kGreen}, {{40, 25}, kRed}});

    // The first probe is 18 and 6 units into a centre tile of 24 by 24, which is yellow there. A
    // stretched centre would show blue at that point.
    UISprite* advanced = Cell("frame", eAdvanced, {{{-28, -40}, kYellow}, {{-48, 0}, kBlack}, {{48, 0}, kWhite}});
    advanced->centerType = advanced->topType = eAdvancedType::eAT_Tiled;
    advanced->leftType = eAdvancedType::eAT_Invisible;
    UISprite* gradient = Cell("frame", eSliced, {{{0, 48}, kWhite}, {{0, -48}, kBlue}});
    gradient->SetapplyGradient(true);
    gradient->SetgradientBottom(kBlue);
    Cell("plain", eSimple, {{{-25, 25}, {0.3f, 0.3f, 0.3f, 1}}})->SetgrayState(true);
    Cell("plain", eSimple, {{{-25, 25}, {0.5f, 0, 0, 1}}})->SetAlpha(0.5f);
    UITexture* part = Place<UITexture>({{{-48, 0}, kWhite}, {{25, 25}, kGreen}});
    part->SetMainTexture(texture);
    part->SetuvRect({0.5f, 0, 0.5f, 1});
    // The texture is twice as wide as high, so it fills only 100 by 50 of the cell, and y = 30
    // lies above it.
    UITexture* fitted = Place<UITexture>({{{-40, 20}, kRed}, {{-40, 30}, kBlack}});
    fitted->SetMainTexture(texture);
    fitted->SetfixedAspect(true);
    // This rectangle counts from the bottom, unlike those of the atlas, so it selects the blue and
    // yellow half.
    Place<UI2DSprite>({{{-25, 25}, kBlue}})->Setsprite2D(Make<Sprite>(texture, Rect{0, 0, 32, 16}, Vec2{}));

    using enum eUISpriteFillDirection;
    FilledCells(eHorizontal, 0.6f, {{-40, 25}, kRed}, {{40, 25}, kGreen});
    FilledCells(eVertical, 0.6f, {{-25, -40}, kBlue}, {{-25, 40}, kRed});
    // The sweep begins at the bottom edge around the bottom left corner and covers 31.5 degrees.
    // The first probe is at about 6 degrees; the other, at about 84, is reached only from the
    // opposite end.
    FilledCells(eRadial90, 0.35f, {{40, -40}, kYellow}, {{-40, 40}, kRed});
    FilledCells(eRadial180, 0.65f, {{-40, -40}, kBlue}, {{40, -40}, kYellow});
    FilledCells(eRadial360, 0.2f, {{-25, 25}, kRed}, {{25, 25}, kGreen});
    FilledCells(eRadial360, 0.65f, {{-25, 25}, kRed}, {{25, 25}, kGreen});

    camera->background = kBlack;
    Frames(2);
    const Image sheet = GraphicsDevice::Current().Read(nullptr, 0, 0, 800, 600);
    // Written before the probes are compared, so the picture is also there to look at when they
    // fail.
    if (const char* path = std::getenv("SPRITE_SHEET")) {
        Files::Write(path, EncodePng(sheet));
    }
    for (const auto& [point, color] : probes) {
        // The sheet's origin is the centre of the screen, pixel (400, 300).
        const uint8_t* pixel = sheet.At(400 + int(point.x), 300 + int(point.y));
        const Vec3 seen = Vec3{float(pixel[0]), float(pixel[1]), float(pixel[2])} / 255;
        EXPECT_LT(Length(seen - Vec3{color.r, color.g, color.b}), 0.03f) << ToText(point) << " is " << ToText(seen);
    }
    EXPECT_TRUE(log.Lines().empty());
}

}  // namespace
