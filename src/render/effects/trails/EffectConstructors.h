#pragma once

#include <vector>

#include "resources/loaders/RelatedResources.h"
#include "resources/loaders/templates/ReflectionConstructor.h"
#include "runtime/animation/Curve.h"
#include "runtime/animation/Gradient.h"

// The constructors that read trails, bolts, beams and chains from a template. The template loader finds them through
// `OutterScriptHelper`. If the script record names another type than the constructor expects, its data is not applied.

namespace runtime {
class Material;
}  // namespace runtime

namespace LightQz {

class LinkLinesBehaviour;

/// Base of the constructors that give each instance materials by resource id.
class MaterialScriptConstructor : public ISpecialScriptConstructor {
public:
    bool LoadRelativeResource(const RelatedResources& resources) override;

protected:
    /// Logs and returns a new material with the fallback shader if the template has no such material.
    runtime::Material* MaterialOf(int32_t id, std::string_view fallbackShader) const;

private:
    RelatedResources m_dResourcesNeeded;
};

/// Creates an `EffectMaterilBehaviour` and gives each instance its material.
class EffectMaterialConstructor : public MaterialScriptConstructor {
public:
    bool LoadData(RuvoStream& stream) override;
    runtime::Object* Instantiate(runtime::Node& node, eCullLayerDefine layer,
                                 const InstantiatedObjects& master) override;
    void SetDataToInstantiate(const InstantiatedObjects& instance) override;

protected:
    /// Copies a subclass's data to the behaviour of the master copy.
    virtual void Fill(runtime::Object& /*behaviour*/) const {}

private:
    int32_t m_nMatId = -1;
};

/// Adds the colour gradient and the width curve of a trail of the class `Trail`.
template <class Trail>
class RibbonConstructor final : public EffectMaterialConstructor {
public:
    bool LoadData(RuvoStream& stream) override;

private:
    void Fill(runtime::Object& behaviour) const override;

    runtime::Gradient gradientData;
    runtime::AnimationCurve curveWidth;
};
using TrailBehaviourConstructor = RibbonConstructor<class TrailBehaviour>;
using SmokeTrailBehaviourConstructor = RibbonConstructor<class SmokeTrailBehaviour>;

/// The lists that bolts and beams both store, with one entry for each line.
struct LinkLinesData {
    void ReadSegments(RuvoStream& stream);
    void ReadRanges(RuvoStream& stream);
    void CopyTo(LinkLinesBehaviour& lines) const;

    std::vector<int32_t> segementNum;
    std::vector<float> uvSpeed;
    std::vector<runtime::Vec2> randomCenterPos, randomWidth, randomRotate;
};

/// Adds the lines of a `LightingBoltBehaviour`.
class LightingBoltBehaviourConstructor final : public EffectMaterialConstructor {
public:
    bool LoadData(RuvoStream& stream) override;

private:
    void Fill(runtime::Object& behaviour) const override;

    LinkLinesData m_lines;
    std::vector<float> height, randomY, randomXZ;
};

/// Adds the lines of a `LinkTargetBehaviour`.
class LinkTargetBehaviourConstructor final : public EffectMaterialConstructor {
public:
    bool LoadData(RuvoStream& stream) override;

private:
    void Fill(runtime::Object& behaviour) const override;

    LinkLinesData m_lines;
    std::vector<runtime::Vec2> randomHeight;
};

/// Creates a `ChainBehaviour` and gives each instance its settings and a material for each strip.
class ChainBehaviourConstructor final : public MaterialScriptConstructor {
public:
    bool LoadData(RuvoStream& stream) override;
    runtime::Object* Instantiate(runtime::Node& node, eCullLayerDefine layer,
                                 const InstantiatedObjects& master) override;
    void SetDataToInstantiate(const InstantiatedObjects& instance) override;

private:
    float mWidth = 1, mLinkTime = 0.3f;
    std::vector<int32_t> mMaterialId;
};

}  // namespace LightQz
