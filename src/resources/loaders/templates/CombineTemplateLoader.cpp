/*
 * Loads a template whose textures, materials and clips are stored inside it. The parts build on
 * each other: the material loaders receive the textures read so far, and from version 3 on the
 * renderers refer to the materials by index, so each list must come before its users. Long work is
 * split into steps that may pause. A resumed call carries on from what the members hold, which is
 * why counters and lists are reset only when `resumed` is false.
 */
#include "resources/loaders/templates/CombineTemplateLoader.h"

#include <utility>

#include "data/stream/ReadCount.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/loaders/CombineMaterialLoader.h"
#include "resources/loaders/TextureLoader.h"
#include "resources/loaders/templates/AnimationConstructors.h"
#include "resources/loaders/templates/RendererConstructors.h"
#include "runtime/core/Log.h"
#include "runtime/graphics/Material.h"

namespace LightQz {

CombineTemplateLoader::CombineTemplateLoader(std::string resourceName, RuvoStream* stream, bool parseAtOnce,
                                             int32_t depth)
    : TemplateLoader(std::move(resourceName), stream, parseAtOnce), m_depth(depth) {}

auto CombineTemplateLoader::LoadExpand(int32_t token) -> Step {
    // Both reference tokens are refused before the base class sees them, and the template fails.
    // Every other token takes the usual path.
    if (token == FLAG_TEMPLATE_REFERENCE_TOKEN || token == FLAG_TEMPLATE_REFERENCE_IN_JOINT_TOKEN) {
        runtime::Log::Error("出于效率考虑不再支持合并资源的节点信息缓存，请重新打包" + m_sResourceName);
        return Step::Failed;
    }
    return TemplateLoader::LoadExpand(token);
}

// Inner resources.

auto CombineTemplateLoader::_LoadInnerResource(int32_t token, bool resumed) -> Step {
    switch (token) {
        case FLAG_TEMPLATE_INNER_RESOURCE_TEXTURE_TOKEN: return LoadTextures(resumed);
        case FLAG_TEMPLATE_INNER_RESOURCE_MATERIAL_TOKEN: return LoadMaterials(resumed);
        case FLAG_TEMPLATE_INNER_RESOURCE_TEMPLATE_TOKEN: return LoadTemplates(resumed);
        default: return TemplateLoader::_LoadInnerResource(token, resumed);
    }
}

auto CombineTemplateLoader::LoadTextures(bool resumed) -> Step {
    // Clearing on a resumed call would lose the textures read before the pause and shift the order
    // of the rest.
    if (!resumed) {
        m_vTextures.clear();
    }
    return LoadInnerList(
        resumed, "texture",
        [this] {
            // Each texture takes the next id from a counter in the resource singleton, so the ids
            // do not start again with each template.
            return std::make_unique<TextureLoader>(m_sResourceName, m_stream, ResourceSingleton::Inst->s_nTextureId++);
        },
        [this] { m_vTextures.emplace_back(Nested<TextureLoader>().GetResult()); });
}

auto CombineTemplateLoader::LoadMaterials(bool resumed) -> Step {
    if (!resumed) {
        m_vMaterials.clear();
    }
    return LoadInnerList(
        resumed, "Material", [this] { return MakeMaterialLoader(); },
        [this] { m_vMaterials.emplace_back(Nested<CombineMaterialLoader>().GetResult()); });
}

auto CombineTemplateLoader::LoadTemplates(bool resumed) -> Step {
    const auto make = [this] {
        // The limit bounds the recursion that nested data can cause. A template at depth 63 may
        // still create a loader for depth 64, but that one throws as soon as it has to create
        // another.
        if (m_depth >= kMaxDepth) {
            throw runtime::ParseError("The inner templates of " + m_sResourceName + " are nested too deeply");
        }
        return std::make_unique<CombineTemplateLoader>(m_sResourceName, m_stream, ParseAtOnce(), m_depth + 1);
    };
    // Nothing refers to inner templates, but they have no stored length and must be parsed to be skipped.
    return LoadInnerList(resumed, "Template", make, [] {});
}

std::unique_ptr<ResourceLoaderBase> CombineTemplateLoader::MakeMaterialLoader() {
    return std::make_unique<CombineMaterialLoader>(m_sResourceName, m_stream, ParseAtOnce(), m_vTextures);
}

// Components.

auto CombineTemplateLoader::LoadMaterial(IRendererConstructor& renderer) -> Step {
    // Before version 3 the material is stored in place within the renderer's data. The renderer
    // receives it only once the nested loader is done, and a pause or a failure is passed on to
    // the caller.
    if (m_version < 3) {
        const Step step = LoadNested([this] { return MakeMaterialLoader(); });
        if (step == Step::Done) {
            renderer.mat = Nested<CombineMaterialLoader>().GetResult();
        }
        return step;
    }
    const int32_t index = m_stream->ReadInt();
    // The sign needs its own test, because the second comparison goes by value and would let -1
    // through. With three materials, 0 to 2 are accepted and 3 fails; with none, every index
    // fails.
    if (index < 0 || std::cmp_greater_equal(index, m_vMaterials.size())) {
        return Step::Failed;
    }
    renderer.mat = m_vMaterials[index];
    return Step::Done;
}

auto CombineTemplateLoader::LoadAnimation(AnimationConstructor& animation, bool resumed) -> Step {
    if (!resumed) {
        m_nAnimationClipsLeft = ReadCountOrZero(*m_stream, RuvoStream::s_IntSize);
    }
    // `count` starts again on each call, while the number of clips left survives in the member.
    // Seven clips are read as 3, 3 and 1. Six take a third call too, which reads nothing and
    // reports that the work is done.
    for (int32_t count = 0; m_nAnimationClipsLeft > 0;) {
        animation.vAnimationClips.Read(*m_stream);
        --m_nAnimationClipsLeft;
        if (++count == c_nLoadAnimationBreak) {
            return Step::Paused;
        }
    }
    return Step::Done;
}

}  // namespace LightQz
