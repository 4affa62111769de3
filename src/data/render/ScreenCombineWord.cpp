/*
 * Builds only whole squares for the glyphs: a `max` of 10 gives 2.
 */
#include "data/render/ScreenCombineWord.h"

#include "data/render/ScreenCombineQuad.h"

namespace LightQz {

void ScreenCombineWord::InitQuad() {
    ScreenCombineQuad::FillSquares(*this, mMax / 4, true);
}

}  // namespace LightQz
