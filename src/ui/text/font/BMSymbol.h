#pragma once

#include <string>
#include <string_view>

#include "runtime/math/Shapes.h"
#include "ui/core/IUIScriptDataStruct.h"

namespace LightQz {

class UIAtlas;

/// A character sequence that labels draw as a sprite of their font's atlas, such as an emoticon. The text engine gets
/// it from `UIFont::MatchSymbol`.
class BMSymbol : public IUIScriptDataStruct {
public:
    /// The length of the sequence in UTF-16 code units.
    int length() const { return static_cast<int>(Characters().size()); }
    std::u16string_view Characters() const;

    /// Looks the sprite up unless that has succeeded before. Returns whether the values below are valid.
    bool Validate(UIAtlas* atlas);
    /// Must be called after the sequence, the sprite name or the atlas has changed.
    void MarkAsChanged();
    int offsetX() const { return mOffsetX; }
    int offsetY() const { return mOffsetY; }
    int width() const { return mWidth; }
    int height() const { return mHeight; }
    int advance() const { return mAdvance; }
    runtime::Rect uvRect() const { return mUV; }

    bool UnSerializable(RuvoStream& stream) override;
    static void Describe(runtime::TypeInfo<BMSymbol>& type);

    std::string sequence;
    std::string spriteName;

private:
    /// The sequence as UTF-16, or empty until it is needed.
    mutable std::u16string mCharacters;
    bool mIsValid = false;
    int mOffsetX = 0, mOffsetY = 0, mWidth = 0, mHeight = 0, mAdvance = 0;
    runtime::Rect mUV;
};

}  // namespace LightQz
