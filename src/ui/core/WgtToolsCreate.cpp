// The tools that create nodes, widgets and whole UI roots.

#include <algorithm>
#include <unordered_map>

#include "runtime/graphics/Camera.h"
#include "runtime/sound/AudioSource.h"
#include "ui/core/WgtTools.h"
#include "ui/core/image/UIAtlas.h"
#include "ui/core/image/UISprite.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/core/panel/UIRoot.h"
#include "ui/input/UICamera.h"

namespace LightQz {
namespace {

// Creates nodes, widgets and whole UI roots. AddChildStepLayer makes the bare node, AddChildWith
// names it and adds the component, and AddWidgetOfType adds size and depth for AddSprite and
// DrawOfType. CreateUI prefers what exists: a root above the transform, a root on the layer, then
// a panel on the layer, and only after these a new root. DrawOfType keeps a map of widgets and a
// shared panel between calls. A layer is used as a bit of a 32-bit mask, hence the range 0 to 31.
bool IsLayer(int layer) {
    return layer >= 0 && layer <= 31;
}

void PlaceUnderParent(runtime::Node& node, runtime::Node& parent, int layer) {
    // The parent comes first, because the position, rotation and scale set next are relative to
    // it. A layer that is neither kParentLayer nor within 0 to 31, such as 40, leaves the node's
    // layer as it was.
    node.SetParent(&parent, runtime::Keep::Local);
    node.Transform().SetLocalPosition({});
    node.Transform().SetLocalRotation(runtime::kNoRotation);
    node.Transform().SetLocalScale({1, 1, 1});
    if (layer == WgtTools::kParentLayer) {
        node.SetLayer(parent.Layer());
    } else if (IsLayer(layer)) {
        node.SetLayer(layer);
    }
}

UIRoot* FindRootOnLayer(int layer) {
    for (const runtime::Ref<UIRoot>& root : UIRoot::list()) {
        if (root && root->GetNode().Layer() == layer) {
            return root.Get();
        }
    }
    return nullptr;
}

/// Returns the first panel on the layer that can become the parent of `child`.
UIPanel* FindPanelOnLayer(int layer, const runtime::Transform* child) {
    for (const runtime::Ref<UIPanel>& panel : UIPanel::list()) {
        // Skips a panel inside the child's own tree, since a node cannot be moved below itself.
        // With a null child, IsChild is false and the first panel on the layer is taken.
        if (panel && panel->GetNode().Layer() == layer && !WgtTools::IsChild(child, &panel->Transform())) {
            return panel.Get();
        }
    }
    return nullptr;
}

bool HasOtherProjection(const UIRoot& root, bool advanced3D) {
    UICamera* events = root.GetNode().GetBelow<UICamera>();
    const runtime::Camera* camera = events != nullptr ? events->cachedCamera() : nullptr;
    // Equal flags mean a mismatch: an orthographic camera (true) does not suit a 3D request
    // (true), nor a perspective one (false) a 2D request (false). A root without an event camera
    // counts as matching.
    return camera != nullptr && camera->orthographic == advanced3D;
}

UIRoot* CreateRootNode(bool advanced3D, int layer) {
    runtime::Node* node = runtime::Node::Create(advanced3D ? "UI Root (3D)" : "UI Root");
    node->SetLayer(layer);
    UIRoot* root = node->Add<UIRoot>();
    root->scalingStyle = advanced3D ? UIEnum::eScaling::eConstrained : UIEnum::eScaling::eFlexible;
    root->UpdateScale();
    return root;
}

/// Adds a camera that draws the root's layer over everything else, and takes that layer from the other cameras.
void AddRootCamera(runtime::Node& root, bool advanced3D) {
    const uint32_t layerBit = 1u << root.Layer();
    bool screenIsCleared = false;
    float topDepth = -1;
    // Must run before the new camera exists, or that camera would count itself. For layer 5 the
    // bit is 32, which each camera found here loses from its mask.
    for (runtime::Camera* other : runtime::All<runtime::Camera>()) {
        screenIsCleared |=
            other->clearFlags == runtime::ClearFlags::Color || other->clearFlags == runtime::ClearFlags::SkyBox;
        topDepth = std::max(topDepth, other->depth);
        other->cullingMask &= ~layerBit;
    }

    auto* camera = WgtTools::AddChild_Wgt<runtime::Camera>(&root);
    // If another camera already clears the screen with a colour or sky box, clearing only the
    // depth keeps its picture visible behind the UI.
    camera->clearFlags = screenIsCleared ? runtime::ClearFlags::Depth : runtime::ClearFlags::Color;
    camera->background = {0.5f, 0.5f, 0.5f, 1};
    camera->cullingMask = layerBit;
    // Depths of 0 and 3 give 4. Without other cameras the start value of -1 gives 0.
    camera->depth = topDepth + 1;
    if (advanced3D) {
        camera->nearClip = 0.1f;
        camera->farClip = 4;
        camera->Transform().SetLocalPosition({0, 0, -700});
    } else {
        camera->orthographic = true;
        camera->orthographicSize = 1;
        camera->nearClip = -10;
        camera->farClip = 10;
    }
    camera->GetNode().Add<UICamera>();
    if (runtime::All<runtime::AudioListener>().empty()) {
        camera->GetNode().Add<runtime::AudioListener>();
    }
}

UIPanel* CreateImmediateModePanel() {
    // Takes the first root whose layer has an orthographic event camera, and falls back to
    // CreateUIRoot if there is none.
    for (const runtime::Ref<UIRoot>& root : UIRoot::list()) {
        UICamera* events = root ? UICamera::FindCameraForLayer(root->GetNode().Layer()) : nullptr;
        if (events != nullptr && events->cachedCamera()->orthographic) {
            return WgtTools::AddChild_Wgt<UIPanel>(&root->GetNode());
        }
    }
    return WgtTools::CreateUIRoot(false, runtime::Node::LayerNamed("UI"));
}

}  // namespace

runtime::Node* WgtTools::AddChildStepLayer(runtime::Node* parent, bool /*undo*/, int layer) {
    runtime::Node* node = runtime::Node::Create();
    // Without a parent the node stays at the top of the scene, and the layer argument has no
    // effect.
    if (parent != nullptr) {
        PlaceUnderParent(*node, *parent, layer);
    }
    return node;
}

runtime::Node* WgtTools::AddChildTemplate(runtime::Node* parent, runtime::Node* original, int layer) {
    runtime::Node* node = original != nullptr ? runtime::Clone(original) : nullptr;
    if (node != nullptr && parent != nullptr) {
        PlaceUnderParent(*node, *parent, layer);
    }
    return node;
}

runtime::Component* WgtTools::AddChildWith(runtime::Node* parent, const runtime::Type& type) {
    runtime::Node* node = AddChildStepLayer(parent);
    node->SetName(NameOfType(type));
    return node->Add(type);
}

UIWidget* WgtTools::AddWidgetOfType(runtime::Node* parent, const runtime::Type& type, int depth) {
    // The depth is worked out before the widget is added, so the new widget cannot influence its
    // own number.
    if (depth == kNextDepth) {
        depth = CalculateNextDepth(parent);
    }
    auto* widget = static_cast<UIWidget*>(AddChildWith(parent, type));
    widget->Setwidth(100);
    widget->Setheight(100);
    widget->Setdepth(depth);
    return widget;
}

UISprite* WgtTools::AddSprite(runtime::Node* parent, UIAtlas* atlas, const std::string& spriteName, int depth) {
    // The sprite data only decides between sliced and simple. If the atlas or the sprite is
    // missing, the type is simple and the name is still set.
    const UISpriteData* data = atlas != nullptr ? atlas->GetSprite(spriteName) : nullptr;
    auto* sprite = AddWidget<UISprite>(parent, depth);
    const bool sliced = data != nullptr && data->hasBorder();
    sprite->SetSpriteType(sliced ? UIEnum::eUISpriteType::eSliced : UIEnum::eUISpriteType::eSimple);
    sprite->Setatlas(atlas);
    sprite->SetspriteName(spriteName);
    return sprite;
}

UIWidget* WgtTools::DrawOfType(const std::string& id, const runtime::Type& type, const OnInitFunc& onInit) {
    static std::unordered_map<std::string, runtime::Ref<UIWidget>> widgets;
    static runtime::Ref<UIPanel> panel;
    // The map holds references that become empty when a widget is destroyed, so the same id then
    // builds a new widget and runs onInit again.
    if (UIWidget* known = widgets[id].Get()) {
        return known;
    }
    if (!panel) {
        panel = CreateImmediateModePanel();
        panel->Setdepth(100000);
        panel->GetNode().SetName("Immediate Mode GUI");
    }
    UIWidget* widget = AddWidgetOfType(&panel->GetNode(), type, kNextDepth);
    widget->GetNode().SetName(id);
    // Stored before onInit runs, so a callback that draws the same id gets this widget instead of
    // creating a second one.
    widgets[id] = widget;
    if (onInit) {
        onInit(widget);
    }
    return widget;
}

UIPanel* WgtTools::CreateUI(runtime::Transform* transform, bool advanced3D, int layer) {
    if (!IsLayer(layer)) {
        layer = runtime::Node::LayerNamed("UI");
    }
    UIRoot* root = transform != nullptr ? transform->GetNode().GetAbove<UIRoot>(true) : nullptr;
    if (root == nullptr) {
        root = FindRootOnLayer(layer);
    }
    // A panel is looked for only if no root was found. The transform itself moves below it,
    // without its ancestors.
    if (UIPanel* panel = root == nullptr ? FindPanelOnLayer(layer, transform) : nullptr) {
        if (transform != nullptr) {
            transform->GetNode().SetParent(&panel->GetNode(), runtime::Keep::World);
            transform->SetLocalScale({1, 1, 1});
        }
        return panel;
    }
    // A root of the other projection is left alone and a new one is built. Clearing the transform
    // keeps its tree where it is.
    if (root != nullptr && HasOtherProjection(*root, advanced3D)) {
        root = nullptr;
        transform = nullptr;
    }
    runtime::Node& rootNode = (root != nullptr ? root : CreateRootNode(advanced3D, layer))->GetNode();

    UIPanel* panel = rootNode.GetBelow<UIPanel>();
    // A root that already has a panel gets no further camera. The camera takes its layer from the
    // root node, which CreateRootNode has set by now.
    if (panel == nullptr) {
        AddRootCamera(rootNode, advanced3D);
        panel = rootNode.Add<UIPanel>();
    }
    if (transform != nullptr) {
        runtime::Node& top = transform->GetNode().Root();
        // If the panel already lies in the transform's tree, moving the top node below it would
        // close a loop, so the top node supplies the panel instead. This is the case for a
        // transform that is already under the root.
        if (panel->GetNode().IsBelow(top)) {
            return top.GetOrAdd<UIPanel>();
        }
        top.SetParent(&panel->GetNode(), runtime::Keep::World);
        top.Transform().SetLocalScale({1, 1, 1});
        top.Transform().SetLocalPosition({});
        // Must follow the move, so that the added tree gets the panel's layer too; a camera from
        // AddRootCamera draws no other layer.
        SetChildLayer(panel->Transform(), panel->GetNode().Layer());
    }
    return panel;
}

}  // namespace LightQz
