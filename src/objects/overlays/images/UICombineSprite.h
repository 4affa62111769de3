#pragma once

#include <memory>
#include <vector>

#include "objects/overlays/OverlayNode.h"
#include "objects/overlays/images/UICombineSpriteData.h"

namespace LightQz {

/// The mesh that draws one block of quads.
class UICombineSprite {
public:
    explicit UICombineSprite(eCombineType eType) : mType(eType) {}

    /// Takes the textures from the atlas material and makes the atlas point-sampled. The first call builds the mesh.
    void SetTexture(const runtime::Material& atlas);
    /// Opaque quads are drawn without their colours.
    void SetData(const UICombineSpriteData& block);
    void SetVisible(bool visible) { m_node.SetVisible(visible); }

private:
    OverlayNode m_node{"UICombineSprite"};
    eCombineType mType;
};

/// The meshes that draw a collection, one for each block in use. Spare meshes are hidden and kept.
class UICombineSpriteList {
public:
    explicit UICombineSpriteList(eCombineType eType) : mType(eType) {}

    /// Nothing is drawn without a material. A new one replaces the textures of all meshes.
    void SetMaterial(runtime::Material* atlas);
    void CreateNewObject(int32_t count);
    void Update(const UICombineSpriteDataCollection& collection);

private:
    std::vector<std::unique_ptr<UICombineSprite>> mList;
    runtime::Ref<runtime::Material> mMaterial;
    eCombineType mType;
};

}  // namespace LightQz
