#include "render/effects/trails/EffectConstructors.h"

#include <algorithm>

#include "data/anim/AnimationData.h"
#include "data/anim/AnimationDataParseUtil.h"
#include "data/stream/ReadCount.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/WorldType.h"
#include "render/effects/trails/ChainBehaviour.h"
#include "render/effects/trails/LightingBoltBehaviour.h"
#include "render/effects/trails/LinkTargetBehaviour.h"
#include "render/effects/trails/SmokeTrailBehaviour.h"
#include "render/effects/trails/TrailBehaviour.h"
#include "resources/core/Resource.h"
#include "resources/loaders/templates/InstantiatedObjects.h"
#include "resources/loaders/templates/OutterScriptHelper.h"

namespace LightQz {
namespace {

template <class T>
using Entry = OutterScriptHelper::Entry<T>;
const Entry<EffectMaterialConstructor> kMaterialEntry(ResourceToken::FLAG_SCENENODE_EFFECT_MATERIL_TOKEN);
const Entry<TrailBehaviourConstructor> kTrailEntry(ResourceToken::FLAG_SCENENODE_TRAILBEHAVIOUR_TOKEN);
const Entry<SmokeTrailBehaviourConstructor> kSmokeEntry(ResourceToken::FLAG_SCENENODE_SMOKETRAILBEHAVIOUR_TOKEN);
const Entry<LightingBoltBehaviourConstructor> kBoltEntry(ResourceToken::FLAG_SCENENODE_LIGHTBOLTBEHAVIOUR_TOKEN);
const Entry<LinkTargetBehaviourConstructor> kBeamEntry(ResourceToken::FLAG_SCENENODE_LINKTARGETBEHAVIOUR_TOKEN);
const Entry<ChainBehaviourConstructor> kChainEntry(ResourceToken::FLAG_SCENENODE_CHAINBEHAVIOUR_TOKEN);

template <class T>
std::vector<T> ListOf(const Array<T>& array) {
    return {array.begin(), array.end()};
}

runtime::Gradient ReadTrailGradient(RuvoStream& stream) {
    std::vector<runtime::Gradient::AlphaKey> alphaKeys(ReadCountOrZero(stream, 2 * sizeof(float)));
    for (auto& key : alphaKeys) {
        key.alpha = stream.ReadFloat();
        key.time = stream.ReadFloat();
    }
    std::vector<runtime::Gradient::ColorKey> colorKeys(ReadCountOrZero(stream, 5 * sizeof(float)));
    for (auto& key : colorKeys) {
        key.color = stream.ReadNativeColor();
        key.time = stream.ReadFloat();
    }
    runtime::Gradient gradient;
    gradient.SetAlphaKeys(std::move(alphaKeys));
    gradient.SetColorKeys(std::move(colorKeys));
    return gradient;
}

}  // namespace

// Materials.

bool MaterialScriptConstructor::LoadRelativeResource(const RelatedResources& resources) {
    m_dResourcesNeeded = resources;
    return true;
}

runtime::Material* MaterialScriptConstructor::MaterialOf(int32_t id, std::string_view fallbackShader) const {
    if (const std::shared_ptr<Resource> resource = m_dResourcesNeeded.Find(id)) {
        runtime::Object* content = SharedContentOf(*resource);
        if (auto* material = dynamic_cast<runtime::Material*>(content)) {
            return material;
        }
    }
    LDebug::Error("Fail to get related resource :" + std::to_string(id));
    return runtime::Make<runtime::Material>(runtime::Shader::Find(fallbackShader));
}

bool EffectMaterialConstructor::LoadData(RuvoStream& stream) {
    m_nMatId = stream.ReadInt();
    return true;
}

runtime::Object* EffectMaterialConstructor::Instantiate(runtime::Node& node, eCullLayerDefine layer,
                                                        const InstantiatedObjects& master) {
    auto* behaviour = dynamic_cast<EffectMaterilBehaviour*>(reflectData.Instantiate(node, layer, master));
    if (behaviour != nullptr) {
        Fill(*behaviour);
    }
    return behaviour;
}

void EffectMaterialConstructor::SetDataToInstantiate(const InstantiatedObjects& instance) {
    const runtime::Node* node = instance.FindNode(nParentId);
    if (auto* behaviour = node != nullptr ? node->Get<EffectMaterilBehaviour>() : nullptr) {
        behaviour->material = MaterialOf(m_nMatId, "lightqz/other/trail_add");
    }
}

// Trails.

template <class Trail>
bool RibbonConstructor<Trail>::LoadData(RuvoStream& stream) {
    EffectMaterialConstructor::LoadData(stream);
    gradientData = ReadTrailGradient(stream);
    stream.ReadInt();  // This value is unused.
    AnimationCurveData curve;
    curve.Read(stream, -1, 0);
    curveWidth = AnimationDataParseUtil::TransToAnimationCurve(curve);
    return true;
}

template <class Trail>
void RibbonConstructor<Trail>::Fill(runtime::Object& behaviour) const {
    if (auto* trail = dynamic_cast<Trail*>(&behaviour)) {
        trail->colors = gradientData;
        trail->width = curveWidth;
    }
}

// Bolts and beams.

void LinkLinesData::ReadSegments(RuvoStream& stream) {
    segementNum = ListOf(stream.ReadArrayInt());
    uvSpeed = ListOf(stream.ReadArrayFloat());
}

void LinkLinesData::ReadRanges(RuvoStream& stream) {
    randomCenterPos = ListOf(stream.ReadArrayVec2());
    randomWidth = ListOf(stream.ReadArrayVec2());
    randomRotate = ListOf(stream.ReadArrayVec2());
}

void LinkLinesData::CopyTo(LinkLinesBehaviour& lines) const {
    lines.segementNum = segementNum;
    lines.uvSpeed = uvSpeed;
    lines.randomCenterPos = randomCenterPos;
    lines.randomWidth = randomWidth;
    lines.randomRotate = randomRotate;
}

bool LightingBoltBehaviourConstructor::LoadData(RuvoStream& stream) {
    EffectMaterialConstructor::LoadData(stream);
    m_lines.ReadSegments(stream);
    height = ListOf(stream.ReadArrayFloat());
    m_lines.ReadRanges(stream);
    randomY = ListOf(stream.ReadArrayFloat());
    randomXZ = ListOf(stream.ReadArrayFloat());
    return true;
}

void LightingBoltBehaviourConstructor::Fill(runtime::Object& behaviour) const {
    if (auto* bolt = dynamic_cast<LightingBoltBehaviour*>(&behaviour)) {
        m_lines.CopyTo(*bolt);
        bolt->height = height;
        bolt->randomY = randomY;
        bolt->randomXZ = randomXZ;
    }
}

bool LinkTargetBehaviourConstructor::LoadData(RuvoStream& stream) {
    EffectMaterialConstructor::LoadData(stream);
    m_lines.ReadSegments(stream);
    randomHeight = ListOf(stream.ReadArrayVec2());
    m_lines.ReadRanges(stream);
    return true;
}

void LinkTargetBehaviourConstructor::Fill(runtime::Object& behaviour) const {
    if (auto* beam = dynamic_cast<LinkTargetBehaviour*>(&behaviour)) {
        m_lines.CopyTo(*beam);
        beam->randomHeight = randomHeight;
    }
}

// Chains.

bool ChainBehaviourConstructor::LoadData(RuvoStream& stream) {
    mMaterialId.resize(ReadCountOrZero(stream, sizeof(int32_t)));
    mWidth = stream.ReadFloat();
    mLinkTime = stream.ReadFloat();
    for (int32_t& id : mMaterialId) {
        id = stream.ReadInt();
    }
    return true;
}

runtime::Object* ChainBehaviourConstructor::Instantiate(runtime::Node& node, eCullLayerDefine layer,
                                                        const InstantiatedObjects& master) {
    return dynamic_cast<ChainBehaviour*>(reflectData.Instantiate(node, layer, master));
}

void ChainBehaviourConstructor::SetDataToInstantiate(const InstantiatedObjects& instance) {
    const runtime::Node* node = instance.FindNode(nParentId);
    auto* chain = node != nullptr ? node->Get<ChainBehaviour>() : nullptr;
    if (chain == nullptr) {
        return;
    }
    chain->mSubChainNum = static_cast<int32_t>(mMaterialId.size());
    chain->mWidth = mWidth;
    chain->mLinkTime = mLinkTime;
    chain->mMaterial.resize(ChainBehaviour::MAX_SUB_CHAIN);
    for (std::size_t i = 0; i < std::min(mMaterialId.size(), chain->mMaterial.size()); ++i) {
        chain->mMaterial[i] = MaterialOf(mMaterialId[i], "lightqz/other/chain_alpha_uvanim");
    }
}

}  // namespace LightQz
