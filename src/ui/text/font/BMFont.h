#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "ui/text/font/BMGlyph.h"

namespace LightQz {

/// The glyph table of a bitmap font. A `UIFont` owns it, and the text engine looks glyphs up in it.
class BMFont : public IUIScriptDataStruct {
public:
    bool isValid() const { return !mSaved.empty(); }
    int glyphCount() const { return static_cast<int>(mSaved.size()); }
    const std::vector<BMGlyph>& glyphs() const { return mSaved; }
    /// Returns null for a missing glyph. The result is valid until a glyph is added.
    BMGlyph* GetGlyph(int index, bool createIfMissing = false);
    void Clear();
    void Trim(int xMin, int yMin, int xMax, int yMax);

    /// The size for which the glyphs were made.
    int charSize() const { return mSize; }
    void SetcharSize(int value) { mSize = value; }
    int baseOffset() const { return mBase; }
    void SetbaseOffset(int value) { mBase = value; }
    // The size of the glyph image in pixels.
    int texWidth() const { return mWidth; }
    void SettexWidth(int value) { mWidth = value; }
    int texHeight() const { return mHeight; }
    void SettexHeight(int value) { mHeight = value; }
    /// The name of the atlas sprite that is the glyph image.
    const std::string& spriteName() const { return mSpriteName; }
    void SetspriteName(std::string value) { mSpriteName = std::move(value); }

    /// Appends the stored glyphs.
    bool UnSerializable(RuvoStream& stream) override;
    static void Describe(runtime::TypeInfo<BMFont>& type);

private:
    int mSize = 16;
    int mBase = 0;
    int mWidth = 0, mHeight = 0;
    std::string mSpriteName;
    std::vector<BMGlyph> mSaved;
    /// Maps a character code to the last glyph with that code. It covers the first mIndexedCount glyphs.
    std::unordered_map<int, std::size_t> mDict;
    std::size_t mIndexedCount = 0;
};

}  // namespace LightQz
