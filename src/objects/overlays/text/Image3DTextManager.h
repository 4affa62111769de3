#pragma once

#include <memory>
#include <string>
#include <vector>

#include "objects/overlays/text/Image3DText.h"
#include "objects/overlays/text/UICombineWord.h"
#include "resources/core/ResourceUse.h"

namespace LightQz {

/// Creates the world-space texts, holds the one font that all of them use, and draws their glyphs every frame. It draws
/// nothing until it has the font.
class Image3DTextManager {
public:
    Image3DTextManager() = default;
    ~Image3DTextManager();
    Image3DTextManager(const Image3DTextManager&) = delete;
    Image3DTextManager& operator=(const Image3DTextManager&) = delete;

    // Only the first font counts; later calls are ignored.
    /// Takes the font from the font service, which loads it if necessary.
    void SetFontName(const std::string& fontName);
    void SetFont(runtime::Font* font);
    runtime::Font* GetFont() const { return mFont.Get(); }

    /// Returns a text that is drawn from now on. If it is the one that was removed last, it still has its settings.
    std::shared_ptr<Image3DText> CreateImage3DText();
    /// Destroys the text and keeps it for reuse.
    void RemoveImage3DText(const std::shared_ptr<Image3DText>& text);

    /// Draws the texts where their last `Update` has placed them.
    void Update();
    /// Releases the font if this manager has loaded it.
    void Destroy() { mFontResource.Release(); }

private:
    void CollectAllData();
    void OnFontRebuilt(runtime::Font& font);
    void KeepGlyphs(runtime::Font& font);
    void LayOutTexts();

    std::vector<std::shared_ptr<Image3DText>> mTextPool;
    std::vector<std::shared_ptr<Image3DText>> mListText;  // in drawing order
    UICombineWordList mUICombineWordList;
    UICombineWordDataCollection mCollection;
    runtime::Ref<runtime::Font> mFont;
    runtime::Ref<runtime::Texture> mTexture;
    ResourceUse mFontResource;  // if this manager has loaded the font
};

}  // namespace LightQz
