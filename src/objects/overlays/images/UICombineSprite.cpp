/*
 * Draws a collection of quads with one mesh for each block. `UICombineSpriteList::Update` works
 * out how many blocks are in use, makes the meshes it lacks, copies each block into the material
 * of its mesh and hides the others. A mesh must get its textures before its data, since the first
 * `SetTexture` builds the node whose material `SetData` fills.
 */
#include "objects/overlays/images/UICombineSprite.h"

#include "data/render/ScreenCombineQuad.h"
#include "data/shader/ShaderIds.h"
#include "kernel/config/GlobalConfig.h"

namespace LightQz {

void UICombineSprite::SetTexture(const runtime::Material& atlas) {
    if (!m_node.IsBuilt()) {
        const bool twoTextures = GlobalConfig::s_bUIDrawCallUseT2;
        const auto build = [this](const char* name, int32_t count, int32_t shaderId) {
            m_node.GetNode().SetName(name);
            m_node.Build(MakeMeshEx<ScreenCombineQuad>(count, name), shaderId);
        };
        // For both image types the mesh is built for as many quads as a block has slots, so the
        // block's arrays can be uploaded whole.
        if (mType == eCombineType::eCT_ImageTrans) {
            build("ScreenCombineTransSprite", UICombineSpriteData::S_MAX_COUNT_PER_TRANS_OBJECT,
                  twoTextures ? ShaderIds::QUAD_BASE_IMAGE_TRANS_T2 : ShaderIds::QUAD_BASE_IMAGE_TRANS);
        } else {
            build("ScreenCombineUnTransSprite", UICombineSpriteData::S_MAX_COUNT_PER_UNTRANS_OBJECT,
                  twoTextures ? ShaderIds::QUAD_BASE_IMAGE_UNTRANS_T2 : ShaderIds::QUAD_BASE_IMAGE_UNTRANS);
        }
    }
    if (runtime::Texture* texture = atlas.MainTexture()) {
        texture->SetSmooth(false);
    }
    m_node.CopyTextures(atlas);
}

void UICombineSprite::SetData(const UICombineSpriteData& block) {
    runtime::PropertyBlock& values = m_node.GetMaterial().Values();
    values.SetVectors(OverlayNode::PosOffsetId(), block.Offset());
    values.SetVectors(OverlayNode::UVOffsetId(), block.UVs());
    if (mType == eCombineType::eCT_ImageTrans) {
        values.SetVectors(OverlayNode::ColorId(), block.Colors());
    }
    m_node.MoveToMainPlayer();
}

void UICombineSpriteList::SetMaterial(runtime::Material* atlas) {
    mMaterial = atlas;
    // Without a material the meshes keep their textures, and the next `Update` hides them.
    if (atlas != nullptr) {
        for (const auto& sprite : mList) {
            sprite->SetTexture(*atlas);
        }
    }
}

// A count below 1 makes nothing: with 3 meshes needed and 5 present it is -2. For a higher count
// `mMaterial` must be set, which `Update` ensures by needing 0 meshes without one.
void UICombineSpriteList::CreateNewObject(int32_t count) {
    for (int32_t i = 0; i < count; ++i) {
        auto sprite = std::make_unique<UICombineSprite>(mType);
        sprite->SetTexture(*mMaterial);
        mList.push_back(std::move(sprite));
    }
}

void UICombineSpriteList::Update(const UICombineSpriteDataCollection& collection) {
    // `RenderCount` is at least 1, even for an empty collection, so that case is tested
    // separately.
    const int32_t needed = collection.IsEmpty() || !mMaterial ? 0 : collection.RenderCount();
    CreateNewObject(needed - static_cast<int32_t>(mList.size()));
    for (int32_t i = 0; i < std::ssize(mList); ++i) {
        mList[i]->SetVisible(i < needed);
        if (i < needed) {
            mList[i]->SetData(collection.AllData()[i]);
        }
    }
}

}  // namespace LightQz
