#pragma once

#include "resources/loaders/templates/TemplateLoader.h"

namespace LightQz {

/// Reads a template whose materials, clips and sub-templates are resources of their own, which it names by id.
class SplitTemplateLoader final : public TemplateLoader {
public:
    /// A UI template is read before its dependencies are known. It keeps the ids of its materials and of the resources
    /// of its scripts until `TemplateDataBundle::LoadRelativeResource`.
    SplitTemplateLoader(std::string resourceName, RuvoStream* stream, bool parseAtOnce, bool isUI);

private:
    Step LoadExpand(int32_t token) override;
    Step LoadMaterial(IRendererConstructor& renderer) override;
    Step LoadSprite() override { return Step::Done; }
    Step LoadAnimation(AnimationConstructor& animation, bool resumed) override;
    bool _SetRelatResourceInTime() const override { return !m_bIsUI; }
    bool _ComponentNeedBreak(int32_t completedNodes) const override { return completedNodes > 5; }

    Step LoadReferenceTemplates();
    Step LoadReferenceTemplatesInJoint();
    /// Reads a resource id. Returns null unless the template has such a dependency and it is a `T`.
    template <class T>
    std::shared_ptr<T> ReadResource();

    bool m_bIsUI;
};

}  // namespace LightQz
