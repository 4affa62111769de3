#pragma once

#include <memory>
#include <vector>

#include "objects/overlays/OverlayNode.h"
#include "objects/overlays/text/UICombineWordData.h"

namespace LightQz {

/// The mesh that draws one batch of glyphs.
class UICombineWord {
public:
    /// Makes the font texture point-sampled. The first call builds the mesh.
    void SetTexture(runtime::Texture& texture);
    void SetData(const UICombineWordData& batch);
    /// Sets the sorting order.
    void SetDeep(int32_t deep) { m_node.GetRenderer().SetSortingOrder(deep); }
    void SetParent(runtime::Node* root) { m_node.GetNode().SetParent(root, runtime::Keep::World); }
    void SetVisible(bool visible) { m_node.SetVisible(visible); }

private:
    OverlayNode m_node{"UICombineWord"};
};

/// The meshes that draw a collection of glyphs, one for each batch in use. Spare meshes are hidden and kept.
class UICombineWordList {
public:
    /// Replaces the texture of all meshes.
    void SetTexture(runtime::Texture* texture);
    void CreateNewObject(int32_t count);
    void Update(const UICombineWordDataCollection& collection);

    /// The sorting order of the next mesh of any list.
    static inline int32_t sDeep = 10000;

private:
    std::vector<std::unique_ptr<UICombineWord>> mList;
    runtime::Ref<runtime::Texture> mTexture;
};

}  // namespace LightQz
