/*
 * Holds a text sequence that is drawn as an atlas sprite, and caches what is derived from it.
 * Characters converts the sequence at first use, and Validate copies the sprite's measures once.
 * Both results stay until MarkAsChanged, so call that after changing the sequence or the sprite.
 */
#include "ui/text/font/BMSymbol.h"

#include "data/stream/RuvoStream.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/graphics/Texture.h"
#include "ui/core/WgtMath.h"
#include "ui/core/image/UIAtlas.h"

namespace LightQz {

static const runtime::Described<BMSymbol> describedBMSymbol;

// The view points into `mCharacters`, so it must not be used after MarkAsChanged.
std::u16string_view BMSymbol::Characters() const {
    if (mCharacters.empty()) {
        mCharacters = runtime::text::ToUtf16(sequence);
    }
    return mCharacters;
}

bool BMSymbol::Validate(UIAtlas* atlas) {
    if (atlas == nullptr) {
        return false;
    }
    // Cached measures are kept even if another atlas is passed.
    if (mIsValid) {
        return true;
    }
    const UISpriteData* sprite = atlas->GetSprite(spriteName);
    const runtime::Texture* texture = atlas->texture();
    if (sprite == nullptr || texture == nullptr) {
        return false;
    }
    mUV = WgtMath::ConvertToTexCoords(sprite->PixelRect(), texture->Width(), texture->Height());
    mOffsetX = sprite->paddingLeft;
    mOffsetY = sprite->paddingTop;
    mWidth = sprite->width;
    mHeight = sprite->height;
    mAdvance = runtime::ToInt(sprite->SizeWith(sprite->Padding()).x);
    // Set only after the lookups succeed, so a failed call is tried again next time.
    mIsValid = true;
    return true;
}

void BMSymbol::MarkAsChanged() {
    mIsValid = false;
    mCharacters.clear();
}

bool BMSymbol::UnSerializable(RuvoStream& stream) {
    sequence = stream.ReadString();
    spriteName = stream.ReadString();
    return true;
}

void BMSymbol::Describe(runtime::TypeInfo<BMSymbol>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Internal.BMSymbol")
        .Field("sequence", &BMSymbol::sequence)
        .Field("spriteName", &BMSymbol::spriteName);
}

}  // namespace LightQz
