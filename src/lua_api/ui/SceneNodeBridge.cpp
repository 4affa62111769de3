#include <optional>
#include <string>

#include "kernel/data/WorldType.h"
#include "lua_api/ui/WidgetBridge.h"
#include "runtime/scene/Node.h"
#include "ui/core/UIWidget.h"
#include "ui/core/WgtMath.h"
#include "ui/facade/UIResFacade.h"

namespace luaBridge {

namespace {

/// Gives scripts the name, the active state and the layer of a node of a UI instance. For a missing node, the getters
/// return defaults and the setters do nothing.
struct SceneNodeBridge {
    static runtime::Node* Find(IdPair address, Checked checked = Checked::Component) {
        return address.FindNode(RootIndex::ZeroAndMinusOne, checked);
    }

    static std::optional<std::string_view> name(IdPair address) {
        const runtime::Node* node = Find(address);
        return node != nullptr ? std::optional<std::string_view>(node->Name()) : std::nullopt;
    }
    static void nameSet(IdPair address, std::string_view name) {
        if (runtime::Node* node = Find(address)) {
            node->SetName(name);
        }
    }
    static bool activeInHierarchy(IdPair address) {
        const runtime::Node* node = Find(address);
        return node != nullptr && node->ActiveInTree();
    }
    static bool activeSelf(IdPair address) {
        const runtime::Node* node = Find(address);
        return node != nullptr && node->Active();
    }
    static void SetActive(IdPair address, bool value) {
        if (runtime::Node* node = Find(address, Checked::Fully)) {
            node->SetActive(value);
        }
    }
    /// Moves the depth of the widget on the instance's root into the block of depths that starts at `base`.
    static void SetRuleDepth(IdPair address, int32_t base) {
        if (base == 0) {
            throw runtime::ArgumentError("The base depth must not be 0.");
        }
        const runtime::Node* root = UIResFacade::GetObjByFindId(address.fatherId);
        if (auto* widget = root != nullptr ? root->Get<LightQz::UIWidget>() : nullptr) {
            widget->Setdepth(static_cast<int32_t>(base + int64_t{widget->depth()} % base));
        }
    }
    static runtime::Vec3 GetBoundsSize(IdPair address) {
        const runtime::Node* node = Find(address);
        return node != nullptr ? LightQz::WgtMath::CalculateRelativeWidgetBoundsTransform(&node->Transform()).Size()
                               : runtime::Vec3{};
    }
    static void LayerIsShowInCamera(IdPair address, bool isShow) {
        using LightQz::eCullLayerDefine;
        if (runtime::Node* node = Find(address)) {
            node->SetLayerBelow(
                static_cast<int32_t>(isShow ? eCullLayerDefine::eCL_UI : eCullLayerDefine::eCL_UIExtend));
        }
    }
};

const auto kSceneNodeBridge = WidgetBridge<runtime::Transform>("SceneNodeBridge")
                                  .StaticProperty("name", &SceneNodeBridge::name, &SceneNodeBridge::nameSet)
                                  .Static("activeInHierarchy", &SceneNodeBridge::activeInHierarchy)
                                  .Static("activeSelf", &SceneNodeBridge::activeSelf)
                                  .Static("SetActive", &SceneNodeBridge::SetActive)
                                  .Static("SetRuleDepth", &SceneNodeBridge::SetRuleDepth)
                                  // The size of all widgets at and below the node.
                                  .Static("GetBoundsSize", &SceneNodeBridge::GetBoundsSize)
                                  // (isShow): whether the UI camera draws the node and those below it.
                                  .Static("LayerIsShowInCamera", &SceneNodeBridge::LayerIsShowInCamera);

}  // namespace

}  // namespace luaBridge
