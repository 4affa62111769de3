/*
 * Takes world-space texts from font to mesh. `SetFontName` finds or requests the font, `SetFont`
 * adopts it and lays out the texts that were waiting for it, and each `Update` gathers the glyph
 * quads into one collection for the mesh list. From the moment a font is adopted, two font events
 * call back into this object: one repeats the layout when glyphs have moved, the other reports the
 * glyphs in use.
 */
#include "objects/overlays/text/Image3DTextManager.h"

#include <algorithm>

#include "resources/core/Resource.h"
#include "runtime/core/Required.h"
#include "ui/language/CustomFontManager.h"

namespace LightQz {

// The events are shared by all fonts and hold a pointer to this manager, so they would call a
// destroyed object if it stayed registered.
Image3DTextManager::~Image3DTextManager() {
    runtime::Font::Rebuilt().Remove(runtime::Bind<&Image3DTextManager::OnFontRebuilt>(this));
    runtime::Font::Collecting().Remove(runtime::Bind<&Image3DTextManager::KeepGlyphs>(this));
}

void Image3DTextManager::SetFontName(const std::string& fontName) {
    if (mFont) {
        return;
    }
    const CustomFontManager& fonts = runtime::Required(CustomFontManager::Inst);
    SetFont(fonts.GetFontByFontName(fontName, 0));
    // Zero ends the call, either because the font was found at once or because there is no
    // resource to load. A request that already has this id is left alone, so repeated calls do not
    // start it again.
    const int32_t id = mFont ? 0 : fonts.GetResourceIDByFontName(fontName);
    if (id == 0 || (mFontResource && mFontResource.Get()->ResID() == id)) {
        return;
    }
    // The name is captured by value, since the load can end after the caller's string is gone.
    const auto onEnded = [this, fontName](bool loaded) {
        if (loaded) {
            SetFont(CustomFontManager::Inst->GetFontByFontName(fontName, 0));
        } else {
            mFontResource.Release();  // The next call tries again.
        }
    };
    mFontResource.Request(id, onEnded, ResInfo::kMostUrgentWeight);
}

void Image3DTextManager::SetFont(runtime::Font* font) {
    if (mFont || font == nullptr) {
        return;
    }
    mTexture = runtime::Required(font->Material()).MainTexture();
    mFont = font;
    mUICombineWordList.SetTexture(mTexture.Get());
    const auto onRebuilt = runtime::Bind<&Image3DTextManager::OnFontRebuilt>(this);
    const auto keepGlyphs = runtime::Bind<&Image3DTextManager::KeepGlyphs>(this);
    runtime::Font::Rebuilt().Remove(onRebuilt);  // An earlier font may have been destroyed.
    runtime::Font::Rebuilt().Add(onRebuilt);
    runtime::Font::Collecting().Remove(keepGlyphs);
    runtime::Font::Collecting().Add(keepGlyphs);
    LayOutTexts();
}

void Image3DTextManager::LayOutTexts() {
    for (const auto& text : mListText) {
        if (!text->mDestroyed) {
            text->SetFont(mFont.Get());
        }
    }
}

// The glyphs have moved in the texture after this frame's `Update`, and the cameras have not drawn yet.
void Image3DTextManager::OnFontRebuilt(runtime::Font& font) {
    if (mFont == &font) {
        LayOutTexts();
        // The meshes were filled earlier in the frame, and would otherwise draw with the old
        // texture coordinates.
        Update();
    }
}

void Image3DTextManager::KeepGlyphs(runtime::Font& font) {
    if (mFont != &font) {
        return;
    }
    for (const auto& text : mListText) {
        for (const Image3DCharacter& character : text->mImage3Ds) {
            font.Keep({&character.m_info.topLeft, 1});
        }
    }
}

std::shared_ptr<Image3DText> Image3DTextManager::CreateImage3DText() {
    if (mTextPool.empty()) {
        mTextPool.push_back(std::make_shared<Image3DText>());
    }
    std::shared_ptr<Image3DText> text = std::move(mTextPool.back());
    mTextPool.pop_back();
    // Assigning the font directly, not through `SetFont`, avoids laying out the old string of a
    // reused text here.
    text->mFont = mFont;
    text->mDestroyed = false;
    mListText.push_back(text);
    return text;
}

void Image3DTextManager::RemoveImage3DText(const std::shared_ptr<Image3DText>& text) {
    runtime::Required(text.get()).Destroy();
    std::erase(mListText, text);
    // A text that is removed twice must enter the pool once, or two later callers would share it.
    if (std::ranges::find(mTextPool, text) == mTextPool.end()) {
        mTextPool.push_back(text);
    }
}

void Image3DTextManager::Update() {
    // This catches texts that their holders destroyed directly. They leave the list without
    // entering the pool.
    std::erase_if(mListText, [](const auto& text) { return text->mDestroyed; });
    if (mTexture) {
        CollectAllData();
        mUICombineWordList.Update(mCollection);
    }
}

void Image3DTextManager::CollectAllData() {
    // The counts are reset before the texts add their quads, and the unused rest is blanked only
    // after the last one.
    mCollection.ClearAllBuffer();
    for (const auto& text : mListText) {
        text->CollectData(mCollection);
    }
    mCollection.ClearBackBuffer();
}

}  // namespace LightQz
