// Atlases in the token-stream format. Every sprite of one that is accepted is laid out and filled in every type.

#include "fuzz/resources/SectionFuzzing.h"
#include "runtime/scene/Node.h"
#include "ui/core/image/UIAtlas.h"
#include "ui/core/image/UISprite.h"
#include "ui/resources/UIAtlasLoader.h"

static const FuzzTarget kAtlasSectionsTarget("AtlasSections", [](std::span<const uint8_t> bytes) {
    using namespace LightQz;
    FuzzedSection input(bytes);
    UIAtlasLoader loader("atlas", &input.stream);
    const bool complete = input.Read(loader);
    // An atlas from an incomplete read is not drawn, but its node is still destroyed at the end.
    if (UIAtlas* atlas = loader.GetResult()->Get<UIAtlas>(); complete && atlas != nullptr) {
        loader.GetResult()->SetActive(false);
        auto* sprite = loader.GetResult()->Add<UISprite>();
        sprite->Setatlas(atlas);
        sprite->SetDimensions(24, 24);
        sprite->SetfillAmount(0.6f);
        sprite->centerType = sprite->topType = sprite->leftType = UIEnum::eAdvancedType::eAT_Tiled;
        for (const std::string& name : atlas->GetListOfSprites()) {
            sprite->SetspriteName(name);
            // The name comes from the atlas's own list, so the sprite must find it there.
            input.Require(sprite->isValid());
            for (int type = 0; type < 6; ++type) {
                sprite->SetSpriteType(UIEnum::UISpriteType::IntToType(type));
                // Fresh geometry for each type, so the checks below count the vertices of a single
                // fill.
                UIGeometry filled;
                sprite->OnFill(filled.verts, filled.uvs, filled.cols);
                // Vertices come in groups of four with one texture coordinate each. A fill that
                // yields nothing passes, since 0 % 4 is 0.
                input.Require(filled.verts.size() % 4 == 0 && filled.uvs.size() == filled.verts.size());
                input.Require(sprite->GetMinWidth() >= 2 && sprite->GetMinHeight() >= 2);
            }
        }
    }
    // The node is reached through the loader, so it is destroyed before the loader is.
    runtime::Destroy(loader.GetResult());
    loader.Destroy();
});
