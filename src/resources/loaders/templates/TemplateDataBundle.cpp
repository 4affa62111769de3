#include "resources/loaders/templates/TemplateDataBundle.h"

#include <algorithm>

#include "kernel/core/LDebug.h"
#include "kernel/data/WorldType.h"
#include "resources/core/Resource.h"
#include "resources/loaders/templates/InstantiatedObjects.h"

namespace LightQz {
namespace {

runtime::Node* HangTemplate(const std::weak_ptr<Resource>& source, runtime::Node* parent, eCullLayerDefine layer) {
    const std::shared_ptr<Resource> resource = source.lock();
    if (resource == nullptr || resource->IsDestroyed()) {
        return nullptr;
    }
    auto* node = dynamic_cast<runtime::Node*>(resource->InstantiateSceneNodeAndCombine(layer));
    if (node != nullptr) {
        node->SetParent(parent, runtime::Keep::Local);
    }
    return node;
}

}  // namespace

runtime::Transform& SceneNodeConstructor::Instantiate(runtime::Node& node, eCullLayerDefine layer) const {
    node.SetName(sName);
    node.SetLayer(static_cast<int32_t>(layer));
    runtime::Transform& transform = node.Transform();
    transform.SetLocalPosition(vPosition);
    transform.SetLocalEuler(vRotation);
    transform.SetLocalScale(vScale);
    node.SetActive(bIsActive);
    return transform;
}

void SceneNodeConstructor::CombineInstantiates(const InstantiatedObjects& master) const {
    if (runtime::Node* parent = nParentId != -1 ? master.FindNode(nParentId) : nullptr) {
        master.FindNode(nObjectId)->SetParent(parent, runtime::Keep::Local);
    }
}

runtime::Node* SplitReferenceConstructor::HangObject(const InstantiatedObjects& instance,
                                                     eCullLayerDefine layer) const {
    if (instance.Find(nParentId) == nullptr) {
        LDebug::Error("找不到引用template挂接点 " + std::to_string(nParentId));
        return nullptr;
    }
    return HangTemplate(rTemplateRes, instance.FindNode(nParentId), layer);
}

runtime::Node* SplitReferInJointConstructor::HangObject(const InstantiatedObjects& instance,
                                                        eCullLayerDefine layer) const {
    runtime::Node* bone = instance.FindBone(sPath);  // An empty path is that of the bone root.
    if (bone == nullptr) {
        LDebug::Error("找不到骨骼中的节点 (" + sPath + ")");
    }
    return HangTemplate(rTemplateRes, bone, layer);
}

const SceneNodeConstructor* TemplateDataBundle::FindNode(int32_t objectId) const {
    const auto found = dTansformsData.find(objectId);
    return found != dTansformsData.end() ? &vTansformsData[found->second] : nullptr;
}

bool TemplateDataBundle::IsTree() const {
    const auto reachesTop = [this](const SceneNodeConstructor& start) {
        const SceneNodeConstructor* node = &start;
        for (int32_t depth = 0; node != nullptr && depth < kMaxDepth; ++depth) {
            node = node->nParentId != -1 ? FindNode(node->nParentId) : nullptr;
        }
        return node == nullptr;
    };
    return FindNode(nTemplateRootId) != nullptr && std::ranges::all_of(vTansformsData, reachesTop);
}

bool TemplateDataBundle::LoadRelativeResource(const RelatedResources& resources) {
    return std::ranges::all_of(vComponentsData,
                               [&](const auto& component) { return component->LoadRelativeResource(resources); });
}

void TemplateDataBundle::DestroyComponents() {
    for (const auto& component : vComponentsData) {
        component->Destroy();
    }
    vComponentsData.clear();
    dComponentData.clear();
}

}  // namespace LightQz
