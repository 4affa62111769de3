/*
 * Tests the geometry a sprite produces for each of its types, down to single corners and texture
 * pixels. A test sets up a sprite from the shared atlas, lets Frames() fill the geometry, and
 * reads it back as quads or asks whether a point is covered. Further tests change, replace or
 * destroy the atlas under a living sprite, compare a fade with a complete refill, and count
 * allocations. Sprites measure 100 by 100 units around the origin unless a test resizes them.
 */
#include "ui/core/image/UISprite.h"

#include <gmock/gmock.h>

#include "tests/support/Allocations.h"
#include "tests/support/AtlasMaker.h"
#include "tests/support/UIFixture.h"

namespace {

using namespace LightQz;
using namespace LightQz::UIEnum;
using namespace runtime;

// Supplies the atlas and the helpers that read geometry. Quads are stored as four consecutive
// vertices starting at the bottom left and running clockwise, so the first and the third describe
// the whole rectangle.
class UISpriteTest : public UIFixture {
protected:
    UISprite* AddSprite(const std::string& name, eUISpriteType type = eUISpriteType::eSimple) {
        UISprite* sprite = WgtTools::AddSprite(root, atlas, name);
        sprite->SetSpriteType(type);
        return sprite;
    }
    /// Left, bottom, right and top of a quad, in units or in texture pixels.
    static Vec4 QuadOf(const UIWidget* widget, std::size_t quad) {
        const Vec3 first = widget->geometry.verts.at(quad * 4), third = widget->geometry.verts.at(quad * 4 + 2);
        return {first.x, first.y, third.x, third.y};
    }
    static Vec4 TexelsOf(const UIWidget* widget, std::size_t quad) {
        const Vec2 first = widget->geometry.uvs.at(quad * 4), third = widget->geometry.uvs.at(quad * 4 + 2);
        // The atlas texture is 128 pixels wide and high. Rows count from the bottom here, so a
        // sprite in the atlas's top row of 32 spans 96 to 128.
        return Vec4{first.x, first.y, third.x, third.y} * 128;
    }
    // Splits each quad along the diagonal from its first to its third vertex and tests both
    // triangles. The comparison is strict, so a point exactly on an edge or on the diagonal is not
    // covered. Triangles that run anticlockwise never cover anything.
    static bool Covers(const UIWidget* widget, Vec2 point) {
        const VertexList& v = widget->geometry.verts;
        const auto rightOf = [point](Vec3 a, Vec3 b) {
            return (b.x - a.x) * (point.y - a.y) - (b.y - a.y) * (point.x - a.x) < 0;
        };
        for (std::size_t i = 0; i < v.size(); i += 4) {
            for (const std::size_t k : {i + 1, i + 2}) {
                if (rightOf(v[i], v[k]) && rightOf(v[k], v[k + 1]) && rightOf(v[k + 1], v[i])) {
                    return true;
                }
            }
        }
        return false;
    }

    // The frame's four borders all differ, so mixing up two sides changes the numbers. The other
    // sprites bring no border, an odd width, and a padding on the left only.
    UIAtlas* atlas = MakeAtlas({MakeSpriteData("plain", {0, 0, 32, 32}),
                                MakeSpriteData("a frame with a long name", {32, 0, 32, 32}, {2, 4, 6, 8}),
                                MakeSpriteData("odd", {0, 32, 31, 20}),
                                MakeSpriteData("padded", {64, 0, 20, 20}, {6, 6, 6, 6}, {1, 0, 0, 0})});
    const std::string frame = "a frame with a long name";
};

TEST_F(UISpriteTest, SlicedCellsFollowTheBorderAndTheFlip) {
    UISprite* sprite = AddSprite(frame, eUISpriteType::eSliced);
    Frames();
    ASSERT_EQ(sprite->GetVertsNum(), 36);
    // Cell 0 is the bottom left corner, 2 wide and 4 high like the borders there. Cell 4 is the
    // centre.
    EXPECT_EQ(QuadOf(sprite, 0), (Vec4{-50, -50, -48, -46}));
    EXPECT_EQ(TexelsOf(sprite, 0), (Vec4{32, 96, 34, 100}));
    EXPECT_EQ(QuadOf(sprite, 4), (Vec4{-48, -46, 44, 42}));
    EXPECT_EQ(TexelsOf(sprite, 4), (Vec4{34, 100, 58, 120}));

    sprite->Setflip(eUISpriteFlip::eBoth);
    sprite->SetfillCenter(false);
    Frames();
    EXPECT_EQ(sprite->GetVertsNum(), 32);
    // Flipping both ways brings the top right corner here, so the cell takes that corner's size of
    // 6 by 8 and its texture coordinates run backwards.
    EXPECT_EQ(QuadOf(sprite, 0), (Vec4{-50, -50, -44, -42}));
    EXPECT_EQ(TexelsOf(sprite, 0), (Vec4{64, 128, 58, 120}));

    sprite->SetspriteName("plain");
    Frames();
    // Without a border there is nothing to slice, and a single quad remains.
    EXPECT_EQ(sprite->GetVertsNum(), 4);
}

TEST_F(UISpriteTest, GradientAndGreyChangeOnlyColoursAndV) {
    UISprite* sprite = AddSprite(frame, eUISpriteType::eSliced);
    Frames();
    const UIGeometry before = sprite->geometry;
    sprite->SetapplyGradient(true);
    sprite->SetgradientBottom({1, 0, 0, 1});
    sprite->SetgrayState(true);
    Frames();
    EXPECT_EQ(sprite->geometry.verts, before.verts);
    // Grey is carried by 20 added to v, with u and the colours left alone. Vertex 7 belongs to the
    // second cell, so the shift is not limited to the first.
    EXPECT_EQ(sprite->geometry.uvs[7], before.uvs[7] + (Vec2{0, 20}));
    const Color red{1, 0, 0, 1};
    // The cells run up the left column. The bottom border is entirely red, the middle cell blends
    // from red to white, and the top border is entirely white.
    EXPECT_EQ(ColorList(sprite->geometry.cols.begin(), sprite->geometry.cols.begin() + 12),
              (ColorList{red, red, red, red, red, kWhite, kWhite, red, kWhite, kWhite, kWhite, kWhite}));
}

TEST_F(UISpriteTest, AFadeDrawsLikeAFullRefill) {
    std::vector<UISprite*> sprites;
    for (int type = 0; type < 6; ++type) {
        sprites.push_back(AddSprite(frame, UISpriteType::IntToType(type)));
        sprites.back()->Setcolor({0.5f, 1, 0.25f, 1});
    }
    sprites[1]->SetgrayState(true);
    sprites[1]->SetapplyGradient(true);
    // The callback overwrites a colour after the fill, so a fade that only recomputes alpha from
    // the widget's colour would lose this change.
    sprites[2]->onPostFill = [](UIWidget*, int, VertexList&, UvList&, ColorList& cols) { cols[0] = kWhite; };
    Frames();

    const auto drawn = [&] {
        const Mesh& mesh = *panel->drawCalls.at(0)->GetNode().Get<MeshFilter>()->SharedMesh();
        // The tuple holds copies, so the result of the fade survives the refill that follows.
        return std::tuple(mesh.Positions(), mesh.Uvs(), mesh.Colors());
    };
    for (int step = 1; step <= 4; ++step) {  // In the last two steps, one of the sprites is invisible.
        for (int i = 0; i < 6; ++i) {
            // In step 3 sprite 5 gets (3 + 5) % 8 = 0 and vanishes; in step 4 it returns with 1/8
            // while sprite 4 vanishes. Leaving and entering the mesh are thus both compared.
            sprites[i]->SetAlpha(float((step + i) % 8) / 8);
        }
        Frames();
        const auto faded = drawn();
        // Forces the panel to rebuild everything, which gives the reference for the faded mesh.
        panel->SetDirty();
        Frames();
        EXPECT_EQ(faded, drawn()) << step;
    }
}

TEST_F(UISpriteTest, TilesAreCutAtTheEdgeAndBounded) {
    UISprite* sprite = AddSprite("plain", eUISpriteType::eTiled);
    sprite->SetDimensions(104, 48);
    Frames();
    // 104 / 32 needs four columns and 48 / 32 two rows. The last tile keeps 8 by 16 units, and its
    // texture section is cut to the same size instead of being squeezed.
    ASSERT_EQ(sprite->GetVertsNum(), 4 * 4 * 2);
    EXPECT_EQ(QuadOf(sprite, 7), (Vec4{44, 8, 52, 24}));
    EXPECT_EQ(TexelsOf(sprite, 7), (Vec4{0, 96, 8, 112}));

    // At this size, adding a tile's width to a float no longer changes it.
    sprite->SetDimensions(2000000000, 2000000000);
    UIGeometry huge;
    sprite->OnFill(huge.verts, huge.uvs, huge.cols);
    // The loop cannot rely on reaching the far edge, so the vertex limit has to end it. The fill
    // is called directly, without a frame.
    EXPECT_EQ(huge.verts.size(), UIDrawCall::s_MaxVertsNum);
}

TEST_F(UISpriteTest, TheAdvancedTypeTilesAndHidesSingleParts) {
    UISprite* sprite = AddSprite(frame, eUISpriteType::eAdvanced);
    sprite->leftType = sprite->bottomType = eAdvancedType::eAT_Invisible;
    sprite->centerType = sprite->topType = eAdvancedType::eAT_Tiled;
    Frames();
    // Three corners, the right edge, 4 tiles at the top, and 4 by 5 tiles of 24 by 20 in the centre.
    EXPECT_EQ(sprite->GetVertsNum(), 4 * (3 + 1 + 4 + 20));
    EXPECT_FALSE(Covers(sprite, {-49.5f, -49}));
    EXPECT_FALSE(Covers(sprite, {-49, 1}));
    EXPECT_FALSE(Covers(sprite, {1, -49}));
    EXPECT_TRUE(Covers(sprite, {49, -49.3f}));
    // Quad 0 is the top left corner and quads 1 to 20 are the centre, so this is the first tile of
    // the top edge.
    EXPECT_EQ(QuadOf(sprite, 21), (Vec4{-48, 42, -24, 50}));
}

TEST_F(UISpriteTest, TheMirrorTypeMeetsAtAnInsetSeam) {
    UISprite* sprite = AddSprite("plain", eUISpriteType::eMirror);
    Frames();
    EXPECT_EQ(QuadOf(sprite, 0), (Vec4{-50, -50, 0, 50}));
    // The neighbouring sprite begins at texel 32. The seam stops 0.65 short of it, and the second
    // half runs back from the same place.
    EXPECT_EQ(TexelsOf(sprite, 0), (Vec4{0, 96, 32 - 0.65f, 128}));
    EXPECT_EQ(TexelsOf(sprite, 1), (Vec4{32 - 0.65f, 96, 0, 128}));
}

TEST_F(UISpriteTest, LinearFillsKeepTheirEndOfTheImage) {
    UISprite* sprite = AddSprite("plain", eUISpriteType::eFilled);
    sprite->SetfillDirection(eUISpriteFillDirection::eHorizontal);
    sprite->SetfillAmount(0.25f);
    Frames();
    EXPECT_EQ(QuadOf(sprite, 0), (Vec4{-50, -50, -25, 50}));
    EXPECT_EQ(TexelsOf(sprite, 0), (Vec4{0, 96, 8, 128}));
    sprite->SetfillDirection(eUISpriteFillDirection::eVertical);
    sprite->Setinvert(true);
    Frames();
    // Inverted, the quarter is kept at the top, from 25 to 50, instead of at the bottom.
    EXPECT_EQ(QuadOf(sprite, 0), (Vec4{-50, 25, 50, 50}));
    // An amount this small counts as empty and must leave no sliver, while amounts above 1 are cut
    // to 1.
    sprite->SetfillAmount(0.0009f);
    Frames();
    EXPECT_FALSE(sprite->hasVertices());
    sprite->SetfillAmount(1.7f);
    EXPECT_EQ(sprite->fillAmount(), 1);
}

// Walks along an arc for each radial direction and compares the covered part with the fill amount.
// The radii follow the shape of the swept region: for eRadial180 each half is 50 by 100, so the
// arc is an ellipse of 45 by 90 and the angle grows evenly in both halves.
TEST_F(UISpriteTest, RadialFillsCoverExactlyTheirAngle) {
    struct Sweep {
        eUISpriteFillDirection direction;
        Vec2 center, radius;
        float start, degrees;  // Angles count anticlockwise from the right.
    };
    UISprite* sprite = AddSprite("plain", eUISpriteType::eFilled);
    for (const Sweep& sweep : {Sweep{eUISpriteFillDirection::eRadial90, {-50, -50}, {95, 95}, 0, 90},
                               Sweep{eUISpriteFillDirection::eRadial180, {0, -50}, {45, 90}, 180, -180},
                               Sweep{eUISpriteFillDirection::eRadial360, {0, 0}, {45, 45}, 90, 360}}) {
        for (int step = 0; step < 32; ++step) {
            // The first 16 steps fill from the start of the sweep, the other 16 from its end, each
            // time with amounts from 1/16 to 1.
            const bool invert = step >= 16;
            const float amount = float(step % 16 + 1) / 16;
            sprite->SetfillDirection(sweep.direction);
            sprite->Setinvert(invert);
            sprite->SetfillAmount(amount);
            Frames();
            // Amounts are multiples of 1/16, and the offset of 0.013 keeps the samples off those
            // boundaries. At an amount of 0.25 the eight samples up to about 0.232 are covered and
            // the next, at about 0.263, is not.
            for (float part = 0.013f; part < 1; part += 1 / 32.0f) {
                const float angle = (sweep.start + sweep.degrees * (invert ? 1 - part : part)) * kDegToRad;
                ASSERT_EQ(Covers(sprite, sweep.center + Scale(Vec2{std::cos(angle), std::sin(angle)}, sweep.radius)),
                          part < amount)
                    << sweep.degrees << " step " << step << " at " << part;
            }
            for (std::size_t i = 0; i < sprite->geometry.verts.size(); ++i) {
                // Cutting must not distort the image, so texture coordinates stay linear in
                // position: 100 units show 32 of 128 pixels, which is 1/400 per unit.
                ASSERT_NEAR(sprite->geometry.uvs[i].x, (sprite->geometry.verts[i].x + 50) / 400, 1e-5);
                ASSERT_NEAR(sprite->geometry.uvs[i].y, (sprite->geometry.verts[i].y + 350) / 400, 1e-5);
            }
        }
    }
}

TEST_F(UISpriteTest, PaddingAndOddSizesShapeTheRectangle) {
    UISprite* odd = AddSprite("odd");
    odd->SetDimensions(62, 40);
    // The width of 31 is treated as 32 with an empty column on the right. At twice the size that
    // column takes 2 units, so the image ends at 29.
    EXPECT_EQ(odd->GetDrawingDimensions(), (Vec4{-31, -20, 29, 20}));
    odd->MakePixelPerfect();
    EXPECT_EQ(odd->GetLocalSize(), (Vec2{32, 20}));

    UISprite* padded = AddSprite("padded", eUISpriteType::eSliced);
    // Borders of 6 + 6 and a padding of 1 make 13, raised to the next even number.
    EXPECT_EQ(padded->GetMinWidth(), 14);
    padded->Setflip(eUISpriteFlip::eHorizontally);
    atlas->SetpixelSize(2);
    // The flip moves the padding to the right side, and the pixel size doubles it to 2.
    EXPECT_EQ(padded->GetDrawingDimensions(), (Vec4{-50, -50, 48, 50}));
    EXPECT_EQ(padded->GetMinHeight(), 24);
}

TEST_F(UISpriteTest, OnlyASpriteWithoutANameTakesTheFirstOne) {
    UISprite* unnamed = Add<UISprite>();
    unnamed->Setatlas(atlas);
    UISprite* unknown = AddSprite("unknown");
    Frames();
    EXPECT_EQ(unnamed->spriteName(), "plain");
    // A name that the atlas lacks is not replaced by the first sprite, so the widget draws
    // nothing.
    EXPECT_FALSE(unknown->isValid());
    EXPECT_FALSE(unknown->hasVertices());
}

TEST_F(UISpriteTest, AChangeShowsTheSpriteAsTheAtlasNowHasIt) {
    UISprite* sprite = AddSprite("plain");
    Frames();
    atlas->SetspriteList({MakeSpriteData("plain", {64, 64, 16, 16})});
    // The sprite has to look its name up again here, because the list it was filled from has been
    // replaced.
    sprite->MarkAsChanged();
    Frames();
    EXPECT_EQ(TexelsOf(sprite, 0), (Vec4{64, 48, 80, 64}));

    sprite->SetEnabled(false);
    Frames();
    // The atlas changes while the sprite is disabled, so the new position must be picked up when
    // it is enabled again.
    atlas->MoveSprite("plain", -64, 0);
    sprite->SetEnabled(true);
    Frames();
    EXPECT_EQ(TexelsOf(sprite, 0), (Vec4{0, 48, 16, 64}));
}

TEST_F(UISpriteTest, ASpriteFollowsItsAtlasThroughReplacementAndDestruction) {
    UISprite* sprite = AddSprite("plain");
    Frames();
    UIAtlas* other = MakeAtlas({MakeSpriteData("plain", {64, 64, 16, 16})});
    other->SetspriteMaterial(MakeUIMaterial(other->texture(), "Unlit/Premultiplied Colored"));
    sprite->SetAlpha(0.5f);
    atlas->Setreplacement(other);
    Frames();
    EXPECT_EQ(TexelsOf(sprite, 0), (Vec4{64, 48, 80, 64}));
    // With the premultiplied shader the colour channels carry the alpha too, so white at half
    // alpha becomes 0.5 throughout.
    EXPECT_EQ(sprite->geometry.cols[0], (Color{0.5f, 0.5f, 0.5f, 0.5f}));

    other->SetspriteList({});
    // The sprite outlives both atlases and must end up without vertices instead of using sprite
    // data that is gone.
    Destroy(&other->GetNode());
    Destroy(&atlas->GetNode());
    sprite->MarkAsChanged();
    Frames(2);
    EXPECT_FALSE(sprite->hasVertices());
}

TEST_F(UISpriteTest, RefillingAllocatesNothingOnceWarm) {
    std::vector<UISprite*> sprites;
    for (int type = 0; type < 6; ++type) {
        sprites.push_back(AddSprite(frame, UISpriteType::IntToType(type)));
        sprites.back()->centerType = eAdvancedType::eAT_Tiled;
    }
    const auto animate = [&] {
        for (int step = 1; step <= 10; ++step) {
            for (UISprite* sprite : sprites) {
                sprite->SetfillAmount(float(step) / 11);
                sprite->Setwidth(100 + 10 * step);
                // Switching the name away and back makes each step look the sprite up again. The
                // frame's name has 24 characters, too long for the usual in-place storage of a
                // string, so a careless copy would show up as an allocation.
                sprite->SetspriteName("odd");
                sprite->SetspriteName(frame);
            }
            Frames();
        }
    };
    // The first run grows the buffers, and the second starts from the state in which a run ends.
    // Counting begins only after both.
    animate();
    animate();
    const Allocations allocations;
    animate();
    EXPECT_EQ(allocations.Count(), 0);
}

}  // namespace
