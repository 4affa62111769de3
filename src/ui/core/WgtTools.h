#pragma once

#include <cstdint>
#include <limits>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Delegate.h"
#include "runtime/math/Shapes.h"
#include "runtime/scene/Node.h"
#include "ui/core/AnchorPoint.h"

namespace runtime {
class BoxCollider;
class BoxCollider2D;
}  // namespace runtime

namespace LightQz {

class BoxCollider2DQuick;
class UIAtlas;
class UIPanel;
class UISprite;
class UIWidget;

using OnInitFunc = runtime::Delegate<void(UIWidget*)>;

/// The UI's tools for nodes, depths, colliders, the camera and the screen. UI components, the UI facade and the Lua
/// bridges call them. A pointer argument may be null, which gives a neutral result.
class WgtTools {
public:
    /// As a depth, it stands for the next free depth below the parent.
    static constexpr int kNextDepth = std::numeric_limits<int>::max();
    /// As a layer, it stands for the parent's layer.
    static constexpr int kParentLayer = -1;

    // Creating nodes and components.
    static runtime::Node* AddChildStepLayer(runtime::Node* parent, bool undo = false, int layer = kParentLayer);
    static runtime::Node* AddChildTemplate(runtime::Node* parent, runtime::Node* original, int layer = kParentLayer);
    /// Adds a child node that is named after the component's type and carries a new component of it.
    template <class T>
    static T* AddChild_Wgt(runtime::Node* parent) {
        return static_cast<T*>(AddChildWith(parent, runtime::TypeOf<T>()));
    }
    /// Adds a child node with a widget of 100 by 100 pixels.
    template <class T>
    static T* AddWidget(runtime::Node* parent, int depth = kNextDepth) {
        return static_cast<T*>(AddWidgetOfType(parent, runtime::TypeOf<T>(), depth));
    }
    static UISprite* AddSprite(runtime::Node* parent, UIAtlas* atlas, const std::string& spriteName,
                               int depth = kNextDepth);
    template <class T>
    static T* AddMissingComponent(runtime::Node& node) {
        return node.GetOrAdd<T>();
    }
    /// Returns the immediate-mode widget with this id; the first call creates it and passes it to `onInit`. Returns
    /// null if the id belongs to a widget of another type.
    template <class T>
    static T* Draw(const std::string& id, const OnInitFunc& onInit = {}) {
        return dynamic_cast<T*>(DrawOfType(id, runtime::TypeOf<T>(), onInit));
    }
    /// Finds or builds a UI root with camera and panel for the layer, and moves the transform's tree into it.
    static UIPanel* CreateUI(runtime::Transform* transform, bool advanced3D, int layer);
    static UIPanel* CreateUIRoot(bool advanced3D, int layer) { return CreateUI(nullptr, advanced3D, layer); }

    // The hierarchy.
    /// Returns the names from the top ancestor down to the node, joined by backslashes.
    static std::string GetHierarchy(const runtime::Node* node);
    static runtime::Node* GetRoot(runtime::Node* node);
    /// It is also true if both are the same.
    static bool IsChild(const runtime::Transform* parent, const runtime::Transform* child);
    /// Returns the transform of the parent node, or null.
    static runtime::Transform* ParentOf(const runtime::Transform& transform) {
        const runtime::Node* parent = transform.GetNode().Parent();
        return parent != nullptr ? &parent->Transform() : nullptr;
    }

    // Activation and layers.
    static void SetActive(runtime::Node* node, bool state) { SetActiveCompatiblity(node, state, true); }
    /// After activating, it lets every widget of the tree find its panel at once.
    static void SetActiveCompatiblity(runtime::Node* node, bool state, bool compatibilityMode);
    static void Activate(runtime::Transform& transform) { ActivateCompatibility(transform, false); }
    /// In compatibility mode, the children are activated too if none of them is active.
    static void ActivateCompatibility(runtime::Transform& transform, bool compatibilityMode);
    static void Deactivate(runtime::Transform& transform) { transform.GetNode().SetActive(false); }
    static void CallCreatePanel(runtime::Transform& transform);
    static void SetActiveChildren(runtime::Node* node, bool state);
    static void SetActiveSelf(runtime::Node* node, bool state);
    static bool GetActiveBehaviour(const runtime::Switchable* behaviour) {
        return behaviour != nullptr && behaviour->Enabled() && GetActiveSceneNode(&behaviour->GetNode());
    }
    static bool IsActive(const runtime::Switchable* behaviour) { return GetActiveBehaviour(behaviour); }
    static bool GetActiveSceneNode(const runtime::Node* node) { return node != nullptr && node->ActiveInTree(); }
    /// Sets the layer of the node and of all nodes below it.
    static void SetLayer(runtime::Node* node, int layer);
    /// Sets the layer of the nodes below the transform only.
    static void SetChildLayer(runtime::Transform& transform, int layer);
    /// Must be called after a tree with rectangles was given another parent.
    static void MarkParentAsChanged(runtime::Node* node);

    // Destruction takes effect at the end of the frame.
    /// Detaches a node, or the node of a transform, from its parent first.
    static void Destroy(runtime::Object* object);
    static void DestroyChildren(runtime::Transform& transform);
    static void DestroyImmediate(runtime::Object* object) { runtime::DestroyLater(object); }

    // Depth.
    static int CalculateRaycastDepth(runtime::Node* node);
    static int CalculateNextDepth(runtime::Node* node) { return CalculateNextDepthIgnoreCollider(node, false); }
    static int CalculateNextDepthIgnoreCollider(runtime::Node* node, bool ignoreChildrenWithColliders);
    /// Returns 1 if it adjusted panels, 2 if it adjusted widgets, and otherwise 0.
    static int AdjustDepth(runtime::Node* node, int adjustment);
    static void BringForward(runtime::Node* node);
    static void PushBack(runtime::Node* node);
    // Normalising renumbers the depths from 0 without gaps and keeps their order.
    static void NormalizeDepths();
    static void NormalizeWidgetDepths();
    static void NormalizeWidgetDepthsGo(runtime::Node* node);
    static void NormalizeWidgetDepthsList(std::vector<UIWidget*> widgets);
    static void NormalizePanelDepths();

    // A box collider is fitted to the widget on its node, or else to the bounds of the widgets below it.
    static void AddWidgetCollider(runtime::Node* node) { AddWidgetColliderConsider(node, false); }
    static void AddWidgetColliderConsider(runtime::Node* node, bool considerInactive);
    static void UpdateWidgetCollider(runtime::Node* node) { UpdateWidgetColliderConsider(node, false); }
    static void UpdateWidgetColliderConsider(runtime::Node* node, bool considerInactive);
    static void UpdateWidgetBoxCollider2DQuick(BoxCollider2DQuick* box, bool considerInactive);
    static void UpdateWidgetColliderBox(runtime::BoxCollider* box, bool considerInactive);
    static void UpdateWidgetColliderBox2D(runtime::BoxCollider2D* box, bool considerInactive);

    // The camera and the screen.
    /// Returns the camera that draws the layer, or null. Once one is found, it is the answer for every layer until it
    /// is destroyed or `s_hasCamera` is cleared.
    static runtime::Camera* FindCameraForLayer(int layer);
    static runtime::Vec2 GetScreenSize();
    /// Halves round to the even neighbour.
    static runtime::Vec3 Round(runtime::Vec3 value);
    static void MakePixelPerfect(runtime::Transform& transform);
    /// Moves the node so that its widgets are on the screen.
    static void FitOnScreen(const runtime::Camera& camera, runtime::Transform& transform);
    /// Places the node at a screen position, but keeps its content from leaving the screen to the right or the bottom.
    static void FitOnScreenPos(const runtime::Camera* camera, runtime::Transform& transform, runtime::Vec3 position);
    static void FitOnScreenCenter(const runtime::Camera* camera, runtime::Transform& transform,
                                  runtime::Transform* content, runtime::Vec3 position);
    static void FitOnScreenCenterBound(const runtime::Camera* camera, runtime::Transform& transform,
                                       runtime::Transform* content, runtime::Vec3 position, runtime::Bounds& bounds);
    // The side midpoints and corners of a camera's view. The default depth is halfway between its clip planes, and the
    // default space is the world.
    static Quad GetSides(const runtime::Camera& camera) { return GetSidesRelative(camera, nullptr); }
    static Quad GetSidesDepth(const runtime::Camera& camera, float depth);
    static Quad GetSidesRelative(const runtime::Camera& camera, runtime::Transform* relativeTo);
    static Quad GetSidesDepthRelative(const runtime::Camera& camera, float depth, runtime::Transform* relativeTo);
    static Quad GetWorldCorners(const runtime::Camera& camera) { return GetWorldCornersRelative(camera, nullptr); }
    static Quad GetWorldCornersDepth(const runtime::Camera& camera, float depth);
    static Quad GetWorldCornersRelative(const runtime::Camera& camera, runtime::Transform* relativeTo);
    static Quad GetWorldCornersDepthRelative(const runtime::Camera& camera, float depth,
                                             runtime::Transform* relativeTo);

    // Names. A type's name is given without its namespace and without a leading "UI".
    template <class T>
    static std::string GetTypeName() {
        return NameOfType(runtime::TypeOf<T>());
    }
    static std::string GetTypeNameByObj(const runtime::Object* object);
    static std::string GetFuncName(const runtime::Object* object, std::string_view method);

    // Files in the persistent folder.
    static bool fileAccess() { return true; }
    /// Without bytes, it deletes the file. A failure is logged and gives false.
    static bool Save(std::string_view fileName, std::optional<std::span<const uint8_t>> bytes);
    static std::optional<std::vector<uint8_t>> Load(std::string_view fileName);

    // Colours and text.
    /// Multiplies red, green and blue by the alpha.
    static runtime::Color ApplyPMA(runtime::Color c) { return {c.r * c.a, c.g * c.a, c.b * c.a, c.a}; }
    /// The runtime renders in gamma space, so colours need no conversion.
    static runtime::Color GammaToLinearSpace(runtime::Color color) { return color; }
    static std::string clipboard();
    static void Setclipboard(const std::string& text);
    static std::string EncodeColor(runtime::Color color);
    static runtime::Color ParseColor(std::string_view text, int offset);
    static std::string StripSymbols(std::string_view text);

    /// Whether FindCameraForLayer has found a camera. A new UI root clears it.
    static inline bool s_hasCamera = false;

private:
    static runtime::Component* AddChildWith(runtime::Node* parent, const runtime::Type& type);
    static UIWidget* AddWidgetOfType(runtime::Node* parent, const runtime::Type& type, int depth);
    static UIWidget* DrawOfType(const std::string& id, const runtime::Type& type, const OnInitFunc& onInit);
    static std::string NameOfType(const runtime::Type& type);
};

}  // namespace LightQz
