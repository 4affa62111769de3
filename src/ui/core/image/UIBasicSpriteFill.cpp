/*
 * Turns a drawing rectangle and two texture rectangles into quads, by the widget's type.
 * FillPixels or a subclass hands over the coordinates, FillRange stores them and picks a fill, and
 * the fills write through a QuadWriter that adds the colour and the grey offset. The stored
 * coordinates are shared state that TileSize, MakeSliceGrid and the fills read, so they must be
 * set first. Flipping changes texture coordinates and borders, while the drawing rectangle stays
 * as it is.
 */
#include <algorithm>
#include <cmath>

#include "kernel/math/MathEx.h"
#include "runtime/graphics/Texture.h"
#include "ui/core/image/RadialCut.h"
#include "ui/core/image/UIBasicSprite.h"
#include "ui/core/panel/UICacheGeometries.h"
#include "ui/core/panel/UIDrawCall.h"

// The fills of the image widgets. A Vec4 that describes a rectangle holds left, bottom, right and top.

namespace LightQz {

using runtime::Color;
using runtime::Vec2;
using runtime::Vec4;
using UIEnum::eAdvancedType;
using UIEnum::eUISpriteFillDirection;
using UIEnum::eUISpriteType;

/// Appends quads with the widget's colour and grey state to its three lists.
class UIBasicSprite::QuadWriter {
public:
    QuadWriter(UIBasicSprite& sprite, VertexList& verts, UvList& uvs, ColorList& cols)
        : color(sprite.drawingColor()),
          geometry_(sprite.geometry),
          verts_(verts),
          uvs_(uvs),
          cols_(cols),
          grayOffset_(sprite.grayState() ? float(GrayAddUVVal) : 0) {}

    /// Takes larger lists from the cache if the widget's own are too small. Call it before the first quad.
    void Reserve(int vertexCount) {
        // Comparing addresses shows whether the caller fills the widget's own geometry; other
        // lists simply grow. Lists that already hold quads are left alone.
        if (&verts_ == &geometry_.verts && verts_.empty() && verts_.capacity() < std::size_t(vertexCount)) {
            UICacheGeometries::PullFromCacheGeometries(vertexCount, geometry_);
        }
    }

    void Add(const QuadCorners& quad, Color bottom, Color top) {
        // Corners 0 and 3 are the lower ones, 1 and 2 the upper ones. Each corner adds one entry
        // to all three lists, which keeps their indices in step.
        for (int i = 0; i < 4; ++i) {
            verts_.push_back({quad.xy[i].x, quad.xy[i].y, 0});
            uvs_.push_back({quad.uvs[i].x, quad.uvs[i].y + grayOffset_});
            cols_.push_back(i == 0 || i == 3 ? bottom : top);
        }
    }
    void Add(const QuadCorners& quad) { Add(quad, color, color); }

    /// Repeats the image from the bottom left corner, and cuts the last column and row. Along an axis without a tile
    /// size, the image is stretched.
    void AddTiles(Vec4 rect, Vec4 uv, std::optional<float> tileWidth, std::optional<float> tileHeight) {
        // Without any width, a row would add no vertices, so the vertex limit in Repeat could not
        // end the loop over the rows.
        if (tileWidth && !(rect.x < rect.z)) {
            return;
        }
        Repeat({rect.y, rect.w, uv.y, uv.w}, tileHeight, [&](Span row) {
            Repeat({rect.x, rect.z, uv.x, uv.z}, tileWidth, [&](Span column) {
                Add({{column.from, row.from, column.to, row.to}, {column.uvFrom, row.uvFrom, column.uvTo, row.uvTo}});
            });
        });
    }

    const Color color;

private:
    /// An interval along one axis.
    struct Span {
        float from, to, uvFrom, uvTo;
    };

    // Visits the interval tile by tile, or once as a whole without a tile size. The tile must be
    // positive, or start would not advance: TiledFill passes at least 2 and AdvancedFill at least
    // 1.
    template <class Visit>
    void Repeat(Span whole, std::optional<float> tile, const Visit& visit) {
        if (!tile) {
            visit(whole);
            return;
        }
        // The draw call reports and refuses a widget with this many vertices, so further tiles would only use memory.
        for (float start = whole.from; start < whole.to && verts_.size() < UIDrawCall::s_MaxVertsNum; start += *tile) {
            Span part{start, start + *tile, whole.uvFrom, whole.uvTo};
            if (part.to > whole.to) {
                part.to = whole.to;
                // Cuts the image with the tile instead of squeezing it. For 0 to 250 with tiles of
                // 100, the last one covers 200 to 250 and ends halfway through the image's
                // coordinates.
                part.uvTo = MathEx::LerpNumber(whole.uvFrom, whole.uvTo, (whole.to - start) / *tile);
            }
            visit(part);
        }
    }

    UIGeometry& geometry_;
    VertexList& verts_;
    UvList& uvs_;
    ColorList& cols_;
    const float grayOffset_;
};

/// The four vertical and the four horizontal lines that cut a nine-sliced image into cells.
struct UIBasicSprite::SliceGrid {
    Vec4 Cell(int column, int row) const { return {x[column], y[row], x[column + 1], y[row + 1]}; }
    Vec4 CellUVs(int column, int row) const { return {u[column], v[row], u[column + 1], v[row + 1]}; }

    float x[4], y[4], u[4], v[4];
};

void UIBasicSprite::FillRange(VertexList& verts, UvList& uvs, ColorList& cols, runtime::Rect outer,
                              runtime::Rect inner) {
    mOuterUV = outer;
    mInnerUV = inner;
    // The lists may already hold other quads, so the callback gets the index at which this fill's
    // vertices begin.
    const auto offset = static_cast<int>(verts.size());
    QuadWriter quads(*this, verts, uvs, cols);
    switch (mType) {
        case eUISpriteType::eSimple: SimpleFill(quads); break;
        case eUISpriteType::eSliced: SlicedFill(quads); break;
        case eUISpriteType::eTiled: TiledFill(quads); break;
        case eUISpriteType::eFilled: FilledFill(quads); break;
        case eUISpriteType::eAdvanced: AdvancedFill(quads); break;
        case eUISpriteType::eMirror: MirrowFill(verts, uvs, cols); break;
    }
    CallOnPostFill(this, offset, verts, uvs, cols);
}

void UIBasicSprite::FillPixels(VertexList& verts, UvList& uvs, ColorList& cols, const runtime::Texture& texture,
                               runtime::Rect pixels) {
    const Vec2 size = SizeOf(texture);
    const auto toTexCoords = [size](runtime::Rect rect) {
        return runtime::Rect{rect.x / size.x, rect.y / size.y, rect.width / size.x, rect.height / size.y};
    };
    const Vec4 border = GetBorder();
    // The border is in texture pixels here, not scaled by GetPixelSize. In a 200 by 100 texture, a
    // rectangle at 20, 10 of size 100 by 50 with borders of 10 gives outer 0.1, 0.1, 0.5, 0.5 and
    // inner 0.15, 0.2, 0.4, 0.3.
    const runtime::Rect inner{pixels.x + border.x, pixels.y + border.y, pixels.width - border.x - border.z,
                              pixels.height - border.y - border.w};
    FillRange(verts, uvs, cols, toTexCoords(pixels), toTexCoords(inner));
}

Vec2 UIBasicSprite::TileSize(const runtime::Texture& texture) {
    // A tile is the inner part at its natural size: a width of 0.4 in a 200 pixel texture is 80
    // pixels, or 40 units at a pixel size of 0.5.
    return runtime::Scale(Vec2{mInnerUV.width, mInnerUV.height}, SizeOf(texture)) * GetPixelSize();
}

auto UIBasicSprite::MakeSliceGrid(Vec4 border) -> SliceGrid {
    const Vec4 rect = GetDrawingDimensions(), outer = FlippedUVs(mOuterUV), inner = FlippedUVs(mInnerUV);
    // A flipped image shows its right border on the left, so the border widths must swap with the
    // coordinates. With borders of 10 left and 20 right on a rectangle from 0 to 100, the flipped
    // lines are at 0, 20, 80 and 100.
    border = Flipped(border);
    return {.x = {rect.x, rect.x + border.x, rect.z - border.z, rect.z},
            .y = {rect.y, rect.y + border.y, rect.w - border.w, rect.w},
            .u = {outer.x, inner.x, inner.z, outer.z},
            .v = {outer.y, inner.y, inner.w, outer.w}};
}

void UIBasicSprite::SimpleFill(QuadWriter& quads) {
    quads.Reserve(4);
    const QuadCorners quad(GetDrawingDimensions(), drawingUVs());
    if (mApplyGradient) {
        quads.Add(quad, quads.color * mGradientBottom, quads.color * mGradientTop);
    } else {
        quads.Add(quad);
    }
}

void UIBasicSprite::SlicedFill(QuadWriter& quads) {
    const Vec4 border = ScaledBorder();
    if (border == Vec4{}) {
        SimpleFill(quads);
        return;
    }
    const SliceGrid grid = MakeSliceGrid(border);
    const bool hollow = centerType == eAdvancedType::eAT_Invisible;
    // Only the middle row blends from one colour of the gradient to the other.
    const Color bottom = mApplyGradient ? quads.color * mGradientBottom : quads.color;
    const Color top = mApplyGradient ? quads.color * mGradientTop : quads.color;
    const Color lineColors[4] = {bottom, bottom, top, top};

    quads.Reserve(hollow ? 32 : 36);
    for (int column = 0; column < 3; ++column) {
        for (int row = 0; row < 3; ++row) {
            if (!(hollow && column == 1 && row == 1)) {
                quads.Add({grid.Cell(column, row), grid.CellUVs(column, row)}, lineColors[row], lineColors[row + 1]);
            }
        }
    }
}

void UIBasicSprite::TiledFill(QuadWriter& quads) {
    const runtime::Texture* texture = GetMainTexture();
    if (texture == nullptr) {
        return;
    }
    const Vec2 tile = TileSize(*texture);
    if (tile.x < 2 || tile.y < 2) {
        return;
    }
    const Vec4 rect = GetDrawingDimensions();
    const float vertexCount = 4 * std::ceil((rect.z - rect.x) / tile.x) * std::ceil((rect.w - rect.y) / tile.y);
    // A 250 by 100 rectangle with tiles of 100 needs 3 tiles, so 12 vertices. The count stays a
    // float until it is known to fit, as a huge one would overflow int.
    if (vertexCount > 0 && vertexCount < UIDrawCall::s_MaxVertsNum) {
        quads.Reserve(static_cast<int>(vertexCount));
    }
    quads.AddTiles(rect, FlippedUVs(mInnerUV), tile.x, tile.y);
}

void UIBasicSprite::FilledFill(QuadWriter& quads) {
    if (mFillAmount < 0.001f) {
        return;
    }
    Vec4 rect = GetDrawingDimensions(), uv = drawingUVs();

    // Runs on the rectangle and the coordinates alike, so the image is cut and not squeezed. At
    // 0.25, an interval from 0 to 200 keeps 0 to 50, or 150 to 200 when inverted. Flipped
    // coordinates run backwards, which the signed length allows for.
    const auto shorten = [this](float& from, float& to) {
        const float length = (to - from) * mFillAmount;
        if (mInvert) {
            from = to - length;
        } else {
            to = from + length;
        }
    };
    // Cuts and adds the part of the image that `fractions` selects.
    const auto addWedge = [&](Vec4 fractions, float fill, bool invert, int corner) {
        const auto partOf = [fractions](Vec4 r) {
            return Vec4{MathEx::LerpNumber(r.x, r.z, fractions.x), MathEx::LerpNumber(r.y, r.w, fractions.y),
                        MathEx::LerpNumber(r.x, r.z, fractions.z), MathEx::LerpNumber(r.y, r.w, fractions.w)};
        };
        if (QuadCorners quad(partOf(rect), partOf(uv)); RadialCut(quad, fill, invert, corner)) {
            quads.Add(quad);
        }
    };

    if (mFillDirection == eUISpriteFillDirection::eHorizontal) {
        shorten(rect.x, rect.z);
        shorten(uv.x, uv.z);
        quads.Add({rect, uv});
    } else if (mFillDirection == eUISpriteFillDirection::eVertical) {
        shorten(rect.y, rect.w);
        shorten(uv.y, uv.w);
        quads.Add({rect, uv});
    } else if (mFillAmount < 1 && mFillDirection == eUISpriteFillDirection::eRadial90) {
        addWedge({0, 0, 1, 1}, mFillAmount, mInvert, 0);
    } else if (mFillAmount < 1 && mFillDirection == eUISpriteFillDirection::eRadial180) {
        constexpr Vec4 kHalves[2] = {{0, 0, 0.5f, 1}, {0.5f, 0, 1, 1}};
        for (int side = 0; side < 2; ++side) {
            // The halves fill one after the other. At 0.75 the left half gets 1.5 and the right
            // half 0.5; inverted, they change places. RadialCut receives values outside 0 to 1 as
            // they are.
            addWedge(kHalves[side], 2 * mFillAmount - float(mInvert ? 1 - side : side), !mInvert, (side + 3) % 4);
        }
    } else if (mFillAmount < 1 && mFillDirection == eUISpriteFillDirection::eRadial360) {
        constexpr Vec4 kQuarters[4] = {{0, 0, 0.5f, 0.5f}, {0, 0.5f, 0.5f, 1}, {0.5f, 0.5f, 1, 1}, {0.5f, 0, 1, 0.5f}};
        for (int quarter = 0; quarter < 4; ++quarter) {
            const int center = (quarter + 2) % 4;
            // Without inversion the order is top left, bottom left, bottom right, top right: at
            // 0.6 they get 2.4, 1.4, 0.4 and -0.6. Inversion starts at the top right and goes on
            // through bottom right and bottom left to top left.
            addWedge(kQuarters[quarter], 4 * mFillAmount - float(mInvert ? center : 3 - center), mInvert, center);
        }
    } else {
        // A full radial image ends up here too, as one uncut quad.
        quads.Add({rect, uv});
    }
}

void UIBasicSprite::AdvancedFill(QuadWriter& quads) {
    const runtime::Texture* texture = GetMainTexture();
    if (texture == nullptr) {
        return;
    }
    const Vec4 border = ScaledBorder();
    if (border == Vec4{}) {
        SimpleFill(quads);
        return;
    }
    const SliceGrid grid = MakeSliceGrid(border);
    const Vec2 tile = TileSize(*texture);
    const eAdvancedType columnTypes[3] = {leftType, centerType, rightType};
    const eAdvancedType rowTypes[3] = {bottomType, centerType, topType};

    for (int column = 0; column < 3; ++column) {
        for (int row = 0; row < 3; ++row) {
            // A corner is drawn unless both of its edges are invisible.
            const bool corner = column != 1 && row != 1;
            // The middle column takes the row's type, and the side edges take their own. A corner
            // prefers its column's type and turns to the row's if that is invisible, so with a
            // hidden left edge the bottom left corner follows bottomType.
            const eAdvancedType type = column == 1 || (corner && columnTypes[column] == eAdvancedType::eAT_Invisible)
                                           ? rowTypes[row]
                                           : columnTypes[column];
            if (type == eAdvancedType::eAT_Invisible) {
                continue;
            }
            // Only the middle column or row repeats, so corners are stretched and a tiled top edge
            // repeats sideways only.
            const auto tileSide = [type](int index, float side) {
                return type == eAdvancedType::eAT_Tiled && index == 1 ? std::optional(std::max(side, 1.0f))
                                                                      : std::nullopt;
            };
            quads.AddTiles(grid.Cell(column, row), grid.CellUVs(column, row), tileSide(column, tile.x),
                           tileSide(row, tile.y));
        }
    }
}

void UIBasicSprite::MirrowFill(VertexList& verts, UvList& uvs, ColorList& cols) {
    const runtime::Texture* texture = GetMainTexture();
    if (texture == nullptr) {
        return;
    }
    // The seam lies a little inside the image, so that filtering does not blend in what is beside it.
    const float inset = 0.65f / float(texture->Width());
    Vec4 uv = FlippedUVs(mInnerUV);
    // The seam is at uv.z. In a flipped image that is the image's left side, so the inset changes
    // sign to point inwards. For a texture 130 pixels wide it is 0.005.
    uv.z += FlipsHorizontally() ? inset : -inset;

    const Vec4 rect = GetDrawingDimensions();
    const float middle = (rect.x + rect.z) * 0.5f;
    QuadWriter quads(*this, verts, uvs, cols);
    quads.Add({{rect.x, rect.y, middle, rect.w}, uv});
    // The coordinates run back from the seam, so both halves meet at the same one.
    quads.Add({{middle, rect.y, rect.z, rect.w}, {uv.z, uv.y, uv.x, uv.w}});
}

}  // namespace LightQz
