#include "resources/loaders/templates/SplitTemplateLoader.h"

#include <utility>

#include "data/stream/ReadCount.h"
#include "kernel/data/WorldType.h"
#include "resources/core/AnimationResource.h"
#include "resources/loaders/MaterialResource.h"
#include "resources/loaders/templates/AnimationConstructors.h"
#include "resources/loaders/templates/IEngineSceneNodeResource.h"
#include "resources/loaders/templates/RendererConstructors.h"
#include "runtime/graphics/Material.h"

namespace LightQz {

SplitTemplateLoader::SplitTemplateLoader(std::string resourceName, RuvoStream* stream, bool parseAtOnce, bool isUI)
    : TemplateLoader(std::move(resourceName), stream, parseAtOnce), m_bIsUI(isUI) {}

template <class T>
std::shared_ptr<T> SplitTemplateLoader::ReadResource() {
    return std::dynamic_pointer_cast<T>(GetResourceFromList(m_stream->ReadInt()));
}

auto SplitTemplateLoader::LoadExpand(int32_t token) -> Step {
    switch (token) {
        case FLAG_TEMPLATE_REFERENCE_TOKEN: return LoadReferenceTemplates();
        case FLAG_TEMPLATE_REFERENCE_IN_JOINT_TOKEN: return LoadReferenceTemplatesInJoint();
        default: return TemplateLoader::LoadExpand(token);
    }
}

auto SplitTemplateLoader::LoadReferenceTemplates() -> Step {
    for (int32_t left = ReadCountOrZero(*m_stream, 3 * RuvoStream::s_IntSize); left > 0; --left) {
        SplitReferenceConstructor& reference = m_templateDatas.vReferenceConstructor.emplace_back();
        reference.nParentId = m_stream->ReadInt();
        reference.nObjectId = m_stream->ReadInt();
        reference.rTemplateRes = ReadResource<IEngineSceneNodeResource>();
        if (reference.rTemplateRes.expired()) {
            return Step::Failed;
        }
    }
    return Step::Done;
}

auto SplitTemplateLoader::LoadReferenceTemplatesInJoint() -> Step {
    for (int32_t left = ReadCountOrZero(*m_stream, 2 * RuvoStream::s_IntSize); left > 0; --left) {
        SplitReferInJointConstructor& reference = m_templateDatas.vReferInJointConstructor.emplace_back();
        for (int32_t parts = ReadCountOrZero(*m_stream, RuvoStream::s_ShortSize); parts > 0; --parts) {
            reference.sPath += "|" + m_stream->ReadString();
        }
        reference.rTemplateRes = ReadResource<IEngineSceneNodeResource>();
        if (reference.rTemplateRes.expired()) {
            return Step::Failed;
        }
    }
    return Step::Done;
}

auto SplitTemplateLoader::LoadMaterial(IRendererConstructor& renderer) -> Step {
    if (m_bIsUI) {
        renderer.matId = m_stream->ReadInt();
        return Step::Done;
    }
    const auto material = ReadResource<MaterialResource>();
    if (material == nullptr) {
        return Step::Failed;
    }
    renderer.mat = dynamic_cast<runtime::Material*>(SharedContentOf(*material));
    return Step::Done;
}

auto SplitTemplateLoader::LoadAnimation(AnimationConstructor& animation, bool /*resumed*/) -> Step {
    for (int32_t left = ReadCountOrZero(*m_stream, RuvoStream::s_IntSize); left > 0; --left) {
        const auto clip = ReadResource<AnimationResource>();
        if (clip == nullptr) {
            return FailLoading("Animation Clip");
        }
        runtime::Object* content = clip->InstantiateSceneNodeAndCombine(eCullLayerDefine::eCL_Default);
        animation.vAnimationClips.AddShared(dynamic_cast<runtime::AnimationClip*>(content));
    }
    return Step::Done;
}

}  // namespace LightQz
