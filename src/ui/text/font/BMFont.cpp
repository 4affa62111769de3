/*
 * Stores the glyphs of a font in a list and finds them by character code through a map of list
 * positions. The map is filled on demand: loading and creating only append to the list, and the
 * next lookup indexes what is new. The map holds positions, not pointers, because a growing list
 * may move its glyphs.
 */
#include "ui/text/font/BMFont.h"

#include "data/stream/ReadCount.h"
#include "runtime/core/Types.h"

namespace LightQz {

static const runtime::Described<BMFont> describedBMFont;

BMGlyph* BMFont::GetGlyph(int index, bool createIfMissing) {
    for (; mIndexedCount < mSaved.size(); ++mIndexedCount) {
        mDict[mSaved[mIndexedCount].index] = mIndexedCount;
    }
    if (const auto found = mDict.find(index); found != mDict.end()) {
        return &mSaved[found->second];
    }
    if (!createIfMissing) {
        return nullptr;
    }
    // The new glyph is not indexed here. The loop above does it at the next call, when its code is
    // set.
    BMGlyph& glyph = mSaved.emplace_back();
    glyph.index = index;
    return &glyph;
}

void BMFont::Clear() {
    mSaved.clear();
    mDict.clear();
    // With the old count, GetGlyph would skip the glyphs added next.
    mIndexedCount = 0;
}

void BMFont::Trim(int xMin, int yMin, int xMax, int yMax) {
    for (BMGlyph& glyph : mSaved) {
        glyph.Trim(xMin, yMin, xMax, yMax);
    }
}

bool BMFont::UnSerializable(RuvoStream& stream) {
    for (int* field : {&mSize, &mBase, &mWidth, &mHeight}) {
        *field = stream.ReadInt();
    }
    mSpriteName = stream.ReadString();
    constexpr uint32_t kMinGlyphSize = 10 * RuvoStream::s_IntSize;
    for (int32_t left = ReadCountOrZero(stream, kMinGlyphSize); left > 0; --left) {
        mSaved.emplace_back().UnSerializable(stream);
    }
    return true;
}

void BMFont::Describe(runtime::TypeInfo<BMFont>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Internal.BMFont")
        .Field("mSize", &BMFont::mSize)
        .Field("mBase", &BMFont::mBase)
        .Field("mWidth", &BMFont::mWidth)
        .Field("mHeight", &BMFont::mHeight)
        .Field("mSpriteName", &BMFont::mSpriteName)
        .Field("mSaved", &BMFont::mSaved);
}

}  // namespace LightQz
