/*
 * Builds an atlas node from a stream in a fixed order: pixel size, sprites, a flag and, if the
 * flag is set, the textures and the material that uses them. The constructor creates the node,
 * _Parse adds the atlas component and fills it, and m_bIsVaild records whether the parts could be
 * read. The loaders of the textures and the material are kept in m_owners until Destroy passes the
 * call on to them.
 */
#include "ui/resources/UIAtlasLoader.h"

#include "data/stream/ReadCount.h"
#include "kernel/core/LDebug.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/loaders/templates/InstantiatedObjects.h"
#include "runtime/scene/Node.h"
#include "ui/core/image/UIAtlas.h"
#include "ui/resources/UIDataStructConstructor.h"

namespace LightQz {

UIAtlasLoader::UIAtlasLoader(std::string resourceName, RuvoStream* stream)
    : ResourceLoaderBase(std::move(resourceName), stream) {
    const runtime::Transform* root = ResourceSingleton::Inst->s_gUIAtlasRootTransform.Get();
    m_gAtlasObject = runtime::Node::Create(m_sResourceName, root != nullptr ? &root->GetNode() : nullptr);
}

void UIAtlasLoader::Destroy() {
    ResourceLoaderBase::Destroy();
    m_vTextures.clear();
    // The exchange empties m_owners before the loop starts, so a repeated call does not destroy a
    // loader twice.
    for (const auto& owner : std::exchange(m_owners, {})) {
        owner->Destroy();
    }
}

runtime::Node* UIAtlasLoader::GetResult() const {
    return m_gAtlasObject.Get();
}

void UIAtlasLoader::_Parse(int32_t token) {
    if (token != FLAG_SINGLE_UI_DATA_TOKEN) {
        FailOnUnknownToken(token);
        return;
    }
    UIAtlas& atlas = *m_gAtlasObject->Add<UIAtlas>();
    atlas.mPixelSize = m_stream->ReadFloat();
    m_bIsVaild = ReadSprites(atlas);
    if (m_bIsVaild && m_stream->ReadBool()) {
        m_bIsVaild = ReadTextures() && ReadMaterial(atlas);
    }
}

bool UIAtlasLoader::ReadSprites(UIAtlas& atlas) {
    for (int32_t left = ReadCountOrZero(*m_stream, 1); left > 0; --left) {
        UIDataStructConstructor record;
        if (!record.LoadStructData(*m_stream)) {
            // After a failed record the position in the stream is no longer known, so nothing
            // behind it can be read.
            return false;
        }
        const runtime::Value value = record.CreateDataStruct({});
        if (const auto* sprite = value.If<UISpriteData>()) {
            atlas.mSprites.push_back(*sprite);
        } else {
            // A record of another type still takes a place, as a sprite with an empty name, so the
            // sprites after it keep their indices.
            atlas.mSprites.emplace_back().name.clear();
        }
    }
    return true;
}

bool UIAtlasLoader::ReadTextures() {
    for (int32_t left = ReadCountOrZero(*m_stream, RuvoStream::s_IntSize); left > 0; --left) {
        const auto loader =
            std::make_shared<TextureLoader>(m_sResourceName, m_stream, ResourceSingleton::Inst->s_nTextureId++);
        // The loader is stored before it parses, so that Destroy also reaches one whose texture
        // fails.
        m_owners.push_back(loader);
        loader->ProceedParsing(0, 0);
        runtime::Texture2D* texture = loader->GetResult();
        if (texture == nullptr) {
            LDebug::Error("Load texture fail in uiatlas(" + m_sResourceName + ")");
            return false;
        }
        m_vTextures.emplace_back(texture);
    }
    return true;
}

bool UIAtlasLoader::ReadMaterial(UIAtlas& atlas) {
    const auto loader = std::make_shared<CombineMaterialLoader>(m_sResourceName, m_stream, true, m_vTextures);
    m_owners.push_back(loader);
    loader->ProceedParsing(0, 0);
    atlas.material = loader->GetResult();
    return loader->IsVaild();
}

}  // namespace LightQz
