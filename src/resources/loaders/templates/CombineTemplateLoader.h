#pragma once

#include "resources/loaders/templates/TemplateLoader.h"

namespace runtime {
class Material;
class Texture2D;
}  // namespace runtime

namespace LightQz {

/// Reads a template that stores its materials, textures, clips and sub-templates itself.
class CombineTemplateLoader final : public TemplateLoader {
public:
    /// `depth` is the number of templates that enclose this one.
    CombineTemplateLoader(std::string resourceName, RuvoStream* stream, bool parseAtOnce, int32_t depth = 0);

private:
    static constexpr int32_t c_nLoadAnimationBreak = 3;
    static constexpr int32_t kMaxDepth = 64;

    Step LoadExpand(int32_t token) override;
    Step _LoadInnerResource(int32_t token, bool resumed) override;
    Step LoadMaterial(IRendererConstructor& renderer) override;
    Step LoadSprite() override { return Step::Failed; }
    Step LoadAnimation(AnimationConstructor& animation, bool resumed) override;

    Step LoadTextures(bool resumed);
    Step LoadMaterials(bool resumed);
    Step LoadTemplates(bool resumed);
    std::unique_ptr<ResourceLoaderBase> MakeMaterialLoader();

    int32_t m_depth;
    // The inner lists. The nested loaders own their elements.
    std::vector<runtime::Ref<runtime::Texture2D>> m_vTextures;
    std::vector<runtime::Ref<runtime::Material>> m_vMaterials;
    int32_t m_nAnimationClipsLeft = 0;
};

}  // namespace LightQz
