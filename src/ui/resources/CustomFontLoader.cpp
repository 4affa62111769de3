/*
 * Parses fonts from a stream: first all font records with their glyphs, then the one texture that
 * they share. FontConfigLoader reads a plainer list of names, sizes and characters. The fields are
 * read purely by position, so each read or skip must follow the stored order exactly, or
 * everything after it shifts.
 */
#include "ui/resources/CustomFontLoader.h"

#include "data/stream/ReadCount.h"
#include "resources/loaders/TextureLoader.h"
#include "ui/core/UIEnum.h"

namespace LightQz {
namespace {

// The sizes in bytes of records whose strings and lists are empty.
constexpr uint32_t kMinFontRecordSize = 16, kMinGlyphRecordSize = 75, kMinFontConfigRecordSize = 12;

std::vector<std::string> ReadFontNames(RuvoStream& stream) {
    std::vector<std::string> names;
    for (int32_t left = ReadCountOrZero(stream, RuvoStream::s_ShortSize); left > 0; --left) {
        names.push_back(stream.ReadString());
    }
    return names;
}

}  // namespace

void CustomFontLoader::_Parse(int32_t /*token*/) {
    for (int32_t left = ReadCountOrZero(*m_stream, kMinFontRecordSize); left > 0; --left) {
        m_vFont.push_back(_ReadFont());
    }
    // The texture starts where the last font record ends, so it can only be parsed after them.
    // That is why the fonts get their image in a second pass.
    TextureLoader texture(m_sResourceName, m_stream, m_nHandle);
    texture.ProceedParsing(0, 0);
    runtime::Texture2D* image = texture.GetResult();
    for (FontData& font : m_vFont) {
        font.tex = image;
    }
}

FontData CustomFontLoader::_ReadFont() {
    FontData font;
    font.fontName = m_stream->ReadString();
    font.fontSize = m_stream->ReadInt();
    font.texName = m_stream->ReadString();
    font.fontNames = ReadFontNames(*m_stream);
    // The minimum of 75 bytes is a string length of 2, ten ints of 4, one bool and four vectors of
    // 8.
    for (int32_t left = ReadCountOrZero(*m_stream, kMinGlyphRecordSize); left > 0; --left) {
        // Both lists grow together, so index i gives the name and the data of the same glyph.
        font.vName.push_back(m_stream->ReadString());
        font.vInfo.push_back(ReadCharacterInfo(*m_stream));
    }
    return font;
}

runtime::Glyph CustomFontLoader::ReadCharacterInfo(RuvoStream& stream) {
    runtime::Glyph glyph;
    glyph.character = static_cast<char16_t>(stream.ReadInt());
    glyph.style = UIEnum::FontStyleFunc::IntToStyle(stream.ReadInt());
    glyph.advance = stream.ReadInt();
    stream.Skip(3 * RuvoStream::s_IntSize);  // Bearing, height and width repeat what the extents say.
    glyph.maxX = stream.ReadInt();
    glyph.maxY = stream.ReadInt();
    glyph.minX = stream.ReadInt();
    glyph.minY = stream.ReadInt();
    const bool flipped = stream.ReadBool();
    glyph.bottomLeft = stream.ReadVector2();
    glyph.topRight = stream.ReadVector2();
    stream.Skip(2 * RuvoStream::s_Float2Size);  // The other two corners follow from those.

    // With (1, 2) as bottom left and (3, 6) as top right, bottom right is (3, 2) and top left is
    // (1, 6); a flipped glyph gets these two exchanged.
    glyph.bottomRight = {glyph.topRight.x, glyph.bottomLeft.y};
    glyph.topLeft = {glyph.bottomLeft.x, glyph.topRight.y};
    if (flipped) {  // The glyph lies on its side in the texture.
        std::swap(glyph.bottomRight, glyph.topLeft);
    }
    return glyph;
}

void FontConfigLoader::_Parse(int32_t /*token*/) {
    // A repeated parse replaces the entries instead of adding to them.
    m_vConfigData.clear();
    for (int32_t left = ReadCountOrZero(*m_stream, kMinFontConfigRecordSize); left > 0; --left) {
        FontConfigData& entry = m_vConfigData.emplace_back();
        entry.fontName = m_stream->ReadString();
        entry.fontSize = m_stream->ReadInt();
        entry.fontNames = ReadFontNames(*m_stream);
        entry.chars = m_stream->ReadString();
    }
}

}  // namespace LightQz
