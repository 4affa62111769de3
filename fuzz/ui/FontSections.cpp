// UI fonts, pre-rendered fonts and font configurations in the token-stream format. Each loader gets the same input.

#include "fuzz/resources/SectionFuzzing.h"
#include "runtime/scene/Node.h"
#include "ui/core/image/UIAtlas.h"
#include "ui/resources/CustomFontLoader.h"
#include "ui/resources/UIFontLoader.h"
#include "ui/text/font/UIFont.h"

static const FuzzTarget kFontSectionsTarget("FontSections", [](std::span<const uint8_t> bytes) {
    using namespace LightQz;
    FuzzedSection input(bytes);

    UIFontLoader uiFont("font", &input.stream);
    // Kept in a local because the node is destroyed below whether or not the read was complete.
    runtime::Node* node = uiFont.GetResult();
    const bool complete = input.Read(uiFont);
    if (UIFont* font = node->Get<UIFont>(); complete && font != nullptr) {
        // A padded glyph image makes the font trim its glyphs.
        UISpriteData image;
        image.name = "font";
        // With one unit of padding on each side, the 4 by 4 image stands for a glyph of 6 by 6.
        image.SetRect(1, 1, 4, 4);
        image.SetPadding(1, 1, 1, 1);
        auto* material = runtime::Make<runtime::Material>();
        material->SetMainTexture(runtime::Texture2D::White());
        UIAtlas* atlas = node->Add<UIAtlas>();
        atlas->SetspriteMaterial(material);
        atlas->SetspriteList({image});
        font->Setatlas(atlas);
        for (const BMGlyph& glyph : font->bmFont()->glyphs()) {
            // The lookup result is used without a null check, so this relies on every listed index
            // being found again.
            font->bmFont()->GetGlyph(glyph.index)->GetKerning('A');
        }
        font->MatchSymbol(u":)", 0, 2);
        // The material was made here and is not a component of the node, so it gets its own
        // Destroy.
        runtime::Destroy(material);
    }
    runtime::Destroy(node);

    CustomFontLoader prerendered("font", &input.stream, 1);
    input.Read(prerendered);
    // The result of Read is not consulted: names and infos must pair up even after a read that
    // stopped early.
    for (const FontData& font : prerendered.Fonts()) {
        input.Require(font.vName.size() == font.vInfo.size());
    }
    // This 1 is the number given to the loader above.
    TextureManager::Inst->RemoveInnerTexture(1);
    runtime::UnloadUnusedAssets();

    FontConfigLoader configuration("font", &input.stream);
    input.Read(configuration);
});
