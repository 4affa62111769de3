#pragma once

#include <string>
#include <unordered_map>

#include "resources/loaders/templates/InstantiatedObjects.h"
#include "resources/loaders/templates/TemplateDataBundle.h"

namespace LightQz {

/// The master copy of a parsed template: a node tree that is built once, over several frames, and whose components
/// never wake. The resource that owns the template makes every instance by cloning it.
class TemplateMaster {
public:
    /// `data` must outlive this object, and its `IsTree` must be true. The name is for the log.
    TemplateMaster(std::string resourceName, const TemplateDataBundle& data);
    /// Destroys the master copy, finished or not. Instances belong to whoever asked for them.
    ~TemplateMaster();
    TemplateMaster(const TemplateMaster&) = delete;
    TemplateMaster& operator=(const TemplateMaster&) = delete;

    /// Builds until more than `timeOut` seconds have passed since the real time `lastFrameTime`. Returns true when the
    /// master copy is complete. Every call makes progress, even if the time has run out already.
    bool _TimeOutInstantiateTemplate(double lastFrameTime, float timeOut);
    /// Null until the master copy is complete.
    runtime::Node* Root() const { return m_masterCopyInsts.templateRoot.Get(); }

    /// Returns a new instance as an inactive top-level node with an option component.
    runtime::Node* Instantiate(eCullLayerDefine layer) const;

private:
    // The number of nodes that one call creates, and creates or parents, before it reads the clock.
    static constexpr int32_t c_nInstCheckTimeOut = 10, c_nCombineCheckTimeOut = 30;

    void CreateNode(const SceneNodeConstructor& constructor);
    void CreateComponent(IEngineObjectConstructor& constructor);

    SceneNodeOption& _RebuildObjectInst(runtime::Node& root, eCullLayerDefine layer) const;
    void RebuildNode(SceneNodeOption& option, eCullLayerDefine layer, const runtime::Node& original,
                     runtime::Node& copy) const;
    void HangReferences(SceneNodeOption& option, const InstantiatedObjects& instance, eCullLayerDefine layer) const;

    std::string m_sResourceName;
    const TemplateDataBundle& m_data;
    /// The parent of every node that has no other, which includes nodes that the data leaves outside the tree.
    runtime::Ref<runtime::Node> m_holder;
    InstantiatedObjects m_masterCopyInsts;
    /// The object id of each node's transform, by the instance id of the master copy's node.
    std::unordered_map<int32_t, int32_t> m_dInstIdObjectIdPair;
    // The next node to create, node to parent and component to create.
    std::size_t m_nGobjInstIndex = 0, m_nGobjCombineIndex = 0, m_nComponentInstIndex = 0;
    bool m_bHasAniamiton = false;
};

}  // namespace LightQz
