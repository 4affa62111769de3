/*
 * Connects the UI of a cut to the game's UI root and manages the panel of a UI item. A panel
 * begins as an empty node that can already be positioned, and its template's instance later
 * inherits that pose. Whether the cut needs the game's UI decides the layer, the camera mask and
 * the parent, and these choices must agree or the panel is not drawn.
 */
#include "cutscenes/CutSceneUI.h"

#include "cutscenes/CutSceneDisplays.h"
#include "cutscenes/data/CutSceneData.h"
#include "cutscenes/data/CutSceneItemData.h"
#include "objects/engine/SceneNodeHelper.h"
#include "runtime/graphics/Camera.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/core/panel/UIRoot.h"
#include "ui/resources/UIObjectSingleton.h"

namespace LightQz {
namespace {

runtime::Node* FirstUIRootNode() {
    const auto& roots = UIRoot::list();
    return !roots.empty() && roots.front() ? &roots.front()->GetNode() : nullptr;
}

}  // namespace

void CutSceneUI::RequestRoot(const OnUIResourceLoaded& ready) {
    runtime::Node* root = FirstUIRootNode();
    if (root == nullptr) {
        root = UIObjectSingleton::Require().CreateUIByName("uiroot", 0, {}, ready, 0);
    }
    if (root != nullptr) {
        ready(root, 0, {});
    } else {
        LDebug::Error("没有找到UIRoot.template，请检查资源.");
    }
}

bool CutSceneUI::FindCamera(runtime::Ref<runtime::Camera>& camera) {
    const runtime::Node* root = FirstUIRootNode();
    if (root == nullptr) {
        LDebug::Error("CutScenesSingleton.BackupUIState UIRoot.list.Count = 0");
        return false;
    }
    if (const runtime::Node* child = root->Child("Camera")) {
        camera = child->Get<runtime::Camera>();
        if (!camera) {
            LDebug::Error("CutScenes.InitUI uicamera not exist！");
        }
    }
    // True means only that a root exists; the caller must still check the camera itself.
    return true;
}

uint32_t CutSceneUI::CullingMask(const CutSceneData& cut) {
    return cut.bNeedGameUI() ? eWorldMask::eUI : eWorldMask::eUICutScene;
}

runtime::Node& CutSceneUI::ActivateLayer(runtime::Ref<runtime::Node>& layer) {
    // The caller keeps the reference, so one layer node serves repeated calls and is created again
    // only after it is gone.
    if (!layer) {
        layer = runtime::Node::Create("cutSceneUILayer", FirstUIRootNode());
        layer->SetLayer(static_cast<int32_t>(eCullLayerDefine::eCL_UICutScene));
        layer->Add<UIPanel>();
    }
    layer->SetActive(true);
    return *layer;
}

void CutScenePanel::Load(const UICutSceneData& data, runtime::Delegate<void()> loaded) {
    mNode = runtime::Node::Create("_Fake " + data.UIName());
    // The callback and the id are captured by value because the load may end after this function
    // has returned.
    const auto onEnded = [loaded, id = data.UIResID()](bool isLoaded) {
        if (isLoaded) {
            loaded();
        } else {
            LDebug::Error("UIItem.Start 根据资源ID加载资源失败，resID = " + std::to_string(id));
        }
    };
    // The request comes last because it may call back at once, and Instantiate then needs the
    // placeholder's pose.
    mTemplate.Request(data.UIResID(), onEnded, 1);
}

void CutScenePanel::Instantiate(const CutSceneData& cut, runtime::Ref<runtime::Node>& layerNode) {
    const auto layer = cut.bNeedGameUI() ? eCullLayerDefine::eCL_UI : eCullLayerDefine::eCL_UICutScene;
    auto* instance = dynamic_cast<runtime::Node*>(mTemplate.Instantiate(layer));
    if (instance == nullptr) {
        return;
    }
    const NodePose pose = NodePose::Of(mNode.Get());
    runtime::Destroy(mNode.Get());
    mNode = instance;
    if (!cut.bNeedGameUI()) {
        instance->SetParent(&CutSceneUI::ActivateLayer(layerNode), runtime::Keep::Local);
    }
    SceneNodeHelper::SetActiveNodesToLayer(*instance, layer);
    // The pose holds a world position, so it is applied after reparenting, which keeps only local
    // values and would otherwise move the panel.
    pose.ApplyTo(instance);
    instance->SetActive(true);
}

void CutScenePanel::Destroy() {
    mTemplate.Release();
    runtime::Destroy(mNode.Get());
}

runtime::Node* CutScenePanel::Node() const {
    return mNode.Get();
}

}  // namespace LightQz
