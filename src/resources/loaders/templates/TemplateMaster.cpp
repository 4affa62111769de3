#include "resources/loaders/templates/TemplateMaster.h"

#include <utility>

#include "components/option/SceneNodeOption2D.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/GF.h"
#include "kernel/pool/VectorCacheManager.h"

namespace LightQz {
namespace {

void CacheBoneTransform(SceneNodeOption& option, const runtime::Node& bone) {
    option.m_lisBoneName.push_back(bone.Name());
    option.m_lisBone.emplace_back(&bone.Transform());
    for (const runtime::Node* child : bone.Children()) {
        CacheBoneTransform(option, *child);
    }
}

/// Makes the instance of a referenced template follow the visibility of the instance that it hangs in.
void HangObjectToVoz(SceneNodeOption& option, const runtime::Node* hung) {
    SceneNodeOption* hungOption = hung != nullptr ? hung->Get<SceneNodeOption>() : nullptr;
    if (hungOption == nullptr) {
        return;
    }
    hungOption->SetIsRoot(false);
    if (VectorCacheManager* caches = VectorCacheManager::Inst; caches != nullptr && option._nextOri.empty()) {
        caches->gameOptionCache().AttainList(4, option._nextOri);
    }
    option._nextOri.emplace_back(hungOption);
}

}  // namespace

TemplateMaster::TemplateMaster(std::string resourceName, const TemplateDataBundle& data)
    : m_sResourceName(std::move(resourceName)), m_data(data), m_holder(runtime::Node::CreateTemplate()) {}

TemplateMaster::~TemplateMaster() {
    runtime::Destroy(m_holder.Get());
}

// The master copy.

bool TemplateMaster::_TimeOutInstantiateTemplate(double lastFrameTime, float timeOut) {
    const auto overBudget = [=] { return GF::RealTimer() - lastFrameTime > timeOut; };
    const std::vector<SceneNodeConstructor>& nodes = m_data.vTansformsData;
    int32_t done = 0;
    while (m_nGobjInstIndex < nodes.size()) {
        CreateNode(nodes[m_nGobjInstIndex++]);
        if (++done >= c_nInstCheckTimeOut && overBudget()) {
            return false;
        }
    }
    while (m_nGobjCombineIndex < nodes.size()) {
        nodes[m_nGobjCombineIndex++].CombineInstantiates(m_masterCopyInsts);
        if (++done >= c_nCombineCheckTimeOut && overBudget()) {
            return false;
        }
    }
    while (m_nComponentInstIndex < m_data.vComponentsData.size()) {
        CreateComponent(*m_data.vComponentsData[m_nComponentInstIndex++]);
        if (overBudget()) {
            return false;
        }
    }
    m_masterCopyInsts.templateRoot = m_masterCopyInsts.FindNode(m_data.nTemplateRootId);
    m_masterCopyInsts.templateRoot->SetActive(false);
    return true;
}

void TemplateMaster::CreateNode(const SceneNodeConstructor& constructor) {
    runtime::Node* node = runtime::Node::Create("", &*m_holder);
    // If the data gives two objects the same id, the transform keeps it, because the tree is built from those.
    auto& objects = m_masterCopyInsts.dInstantiatedObjects;
    objects.try_emplace(constructor.nGameObjId, node);
    objects[constructor.nObjectId] = &constructor.Instantiate(*node, eCullLayerDefine::eCL_Default);
    m_dInstIdObjectIdPair[node->Id()] = constructor.nObjectId;
    if (constructor.nObjectId == m_data.nBoneRootId) {
        m_masterCopyInsts.bJointInst = m_data.jointData.Instantiate(*node);
    }
}

void TemplateMaster::CreateComponent(IEngineObjectConstructor& constructor) {
    runtime::Node* node = m_masterCopyInsts.FindNode(constructor.nParentId);
    if (node == nullptr) {
        return;
    }
    if (runtime::Object* component = constructor.Instantiate(*node, eCullLayerDefine::eCL_Default, m_masterCopyInsts)) {
        m_masterCopyInsts.dInstantiatedObjects.try_emplace(constructor.nObjectId, component);
    }
    m_bHasAniamiton = m_bHasAniamiton || constructor.SnoCompType() == eSNOComponent::eAnimation;
}

// Instances.

runtime::Node* TemplateMaster::Instantiate(eCullLayerDefine layer) const {
    const double start = GF::RealTimer();
    const InstantiatedObjects instance = m_masterCopyInsts.Clone();
    runtime::Node& root = *instance.templateRoot;
    try {
        SceneNodeOption& option = _RebuildObjectInst(root, layer);
        GlobalConfig::s_fInstSceneNodeElsp += static_cast<float>(GF::RealTimer() - start);
        for (const auto& constructor : m_data.vComponentsData) {
            constructor->SetDataToInstantiate(instance);
        }
        HangReferences(option, instance, layer);
        option.Optimize();
    } catch (...) {
        runtime::Destroy(&root);
        throw;
    }
    return &root;
}

SceneNodeOption& TemplateMaster::_RebuildObjectInst(runtime::Node& root, eCullLayerDefine layer) const {
    SceneNodeOption& option = GlobalConfig::Is2DGame() ? *root.Add<SceneNodeOption2D>() : *root.Add<SceneNodeOption>();
    RebuildNode(option, layer, *Root(), root);
    option._bHasAnyAnimation = m_bHasAniamiton;
    option.SetIsRoot(true);
    return option;
}

void TemplateMaster::RebuildNode(SceneNodeOption& option, eCullLayerDefine layer, const runtime::Node& original,
                                 runtime::Node& copy) const {
    copy.SetLayer(static_cast<int32_t>(layer));
    const int32_t objectId = m_dInstIdObjectIdPair.at(original.Id());
    if (objectId == m_data.nBoneRootId) {
        if (VectorCacheManager* caches = VectorCacheManager::Inst) {
            caches->strCache().AttainList(m_data.jointData.nBoneNum(), option.m_lisBoneName);
            caches->transCache().AttainList(m_data.jointData.nBoneNum(), option.m_lisBone);
        }
        CacheBoneTransform(option, copy);
        return;
    }

    option._bPureNode = true;
    const auto components = m_data.dComponentData.find(objectId);
    if (components == m_data.dComponentData.end()) {
        LDebug::Error(m_sResourceName + "资源在组装节点" + std::to_string(objectId) + "信息的时候找不到组件数据");
        return;
    }
    const bool isRoot = copy.Parent() == nullptr;
    SCENENODEOPTIONS* record = nullptr;
    for (const IEngineObjectConstructor* constructor : components->second) {
        if (constructor->SnoCompType() == eSNOComponent::eUnsupportComponent) {
            continue;
        }
        if (record == nullptr) {
            record = isRoot ? option._op.get() : option.CheckChild(copy.Name());
        }
        if (record != nullptr) {  // There is no root record before the engine has started.
            constructor->FillOption({copy, option, *record, isRoot, m_data.bIsNativeCombined});
        }
    }
    for (int32_t i = 0; i < original.ChildCount(); ++i) {
        RebuildNode(option, layer, *original.ChildAt(i), *copy.ChildAt(i));
    }
}

void TemplateMaster::HangReferences(SceneNodeOption& option, const InstantiatedObjects& instance,
                                    eCullLayerDefine layer) const {
    if (m_data.nBoneRootId != -1) {
        for (const SplitReferInJointConstructor& reference : m_data.vReferInJointConstructor) {
            HangObjectToVoz(option, reference.HangObject(instance, layer));
        }
    }
    for (const SplitReferenceConstructor& reference : m_data.vReferenceConstructor) {
        HangObjectToVoz(option, reference.HangObject(instance, layer));
    }
}

}  // namespace LightQz
