// The tools for nodes, names and files. The others are in WgtToolsCreate.cpp, WgtToolsDepth.cpp, WgtToolsCollider.cpp
// and WgtToolsScreen.cpp.

#include "ui/core/WgtTools.h"

#include <algorithm>

#include "runtime/core/Log.h"
#include "runtime/platform/Desktop.h"
#include "runtime/platform/Files.h"
#include "ui/core/UIWidget.h"
#include "ui/text/WgtText.h"

namespace LightQz {
namespace {

// Implements the tools for nodes, names and files as functions that keep no state of their own.
// SetActiveCompatiblity works in two passes: it first switches nodes on, and then calls
// CreatePanel on the widgets of the tree. Destroy detaches a node at once but leaves the deletion
// to the runtime, and DestroyChildren passes each child through it. The file tools resolve names
// against the persistent folder, while the clipboard, colour and symbol functions only hand their
// arguments on.
std::string PersistentPath(std::string_view fileName) {
    return runtime::Files::PersistentFolder() + "/" + std::string(fileName);
}

/// Copies the list of children, for callers whose work may change it.
std::vector<runtime::Node*> ChildrenOf(const runtime::Node& node) {
    // The copy holds plain pointers. They stay valid in DestroyChildren because Destroy only
    // queues the deletion.
    return {node.Children().begin(), node.Children().end()};
}

}  // namespace

// The hierarchy.

std::string WgtTools::GetHierarchy(const runtime::Node* node) {
    return node != nullptr ? node->Path('\\') : std::string();
}

runtime::Node* WgtTools::GetRoot(runtime::Node* node) {
    return node != nullptr ? &node->Root() : nullptr;
}

bool WgtTools::IsChild(const runtime::Transform* parent, const runtime::Transform* child) {
    return parent != nullptr && child != nullptr && child->GetNode().IsBelow(parent->GetNode());
}

// Activation and layers.

void WgtTools::SetActiveCompatiblity(runtime::Node* node, bool state, bool compatibilityMode) {
    if (node == nullptr) {
        return;
    }
    if (state) {
        ActivateCompatibility(node->Transform(), compatibilityMode);
        // Runs once, after the recursion has ended, so the widgets meet the final active state of
        // the tree.
        CallCreatePanel(node->Transform());
    } else {
        Deactivate(node->Transform());
    }
}

void WgtTools::ActivateCompatibility(runtime::Transform& transform, bool compatibilityMode) {
    runtime::Node& node = transform.GetNode();
    node.SetActive(true);
    // One active child is enough to leave its siblings alone. With three children that are all
    // off, all three are switched on, and each repeats the test on its own children; with one of
    // them on, the other two stay off.
    if (compatibilityMode && std::ranges::none_of(node.Children(), &runtime::Node::Active)) {
        for (runtime::Node* child : ChildrenOf(node)) {
            ActivateCompatibility(child->Transform(), true);
        }
    }
}

void WgtTools::CallCreatePanel(runtime::Transform& transform) {
    for (UIWidget* widget : transform.GetNode().GetAllBelow<UIWidget>()) {
        widget->CreatePanel();
    }
}

void WgtTools::SetActiveChildren(runtime::Node* node, bool state) {
    if (node != nullptr) {
        for (runtime::Node* child : ChildrenOf(*node)) {
            child->SetActive(state);
        }
    }
}

void WgtTools::SetActiveSelf(runtime::Node* node, bool state) {
    if (node != nullptr) {
        node->SetActive(state);
    }
}

void WgtTools::SetLayer(runtime::Node* node, int layer) {
    if (node != nullptr) {
        node->SetLayerBelow(layer);
    }
}

void WgtTools::SetChildLayer(runtime::Transform& transform, int layer) {
    for (runtime::Node* child : transform.GetNode().Children()) {
        child->SetLayerBelow(layer);
    }
}

void WgtTools::MarkParentAsChanged(runtime::Node* node) {
    if (node != nullptr) {
        for (UIRect* rect : node->GetAllBelow<UIRect>()) {
            rect->ParentHasChanged();
        }
    }
}

// Destruction.

void WgtTools::Destroy(runtime::Object* object) {
    // Makes a second call for the same object harmless, and the null test must come first because
    // LifeOf takes the pointer.
    if (object == nullptr || !runtime::Object::LifeOf(object).alive || runtime::Object::LifeOf(object).destroying) {
        return;
    }
    // A transform stands for its whole node, whereas any other component is destroyed alone and
    // its node stays.
    if (auto* transform = dynamic_cast<runtime::Transform*>(object)) {
        object = &transform->GetNode();
    }
    if (auto* node = dynamic_cast<runtime::Node*>(object)) {
        node->SetActive(node->ActiveInTree());  // Leaving an inactive parent must not activate the node.
        // Detaching now, not at the end of the frame, means that code which walks the old parent's
        // children no longer meets this node.
        node->SetParent(nullptr, runtime::Keep::World);
    }
    runtime::DestroyLater(object);
}

void WgtTools::DestroyChildren(runtime::Transform& transform) {
    for (runtime::Node* child : ChildrenOf(transform.GetNode())) {
        Destroy(child);
    }
}

// Names.

std::string WgtTools::NameOfType(const runtime::Type& type) {
    // "UISprite" becomes "Sprite", while "Camera" stays as it is. AddChildWith uses the result as
    // the name of new nodes.
    const std::string_view name = type.ShortName();
    return std::string(name.starts_with("UI") ? name.substr(2) : name);
}

std::string WgtTools::GetTypeNameByObj(const runtime::Object* object) {
    return object != nullptr ? NameOfType(object->ExactType()) : "Null";
}

std::string WgtTools::GetFuncName(const runtime::Object* object, std::string_view method) {
    if (object == nullptr) {
        return "<null>";
    }
    // This is the type's Name(), not the shortened one that NameOfType gives.
    const std::string& type = object->ExactType().Name();
    return method.empty() ? type : type + "/" + std::string(method);
}

// Files, the clipboard and text.

bool WgtTools::Save(std::string_view fileName, std::optional<std::span<const uint8_t>> bytes) {
    try {
        // A missing value deletes the file, but a present, empty span still writes one.
        if (bytes) {
            runtime::Files::Write(PersistentPath(fileName), *bytes);
        } else {
            runtime::Files::Delete(PersistentPath(fileName));
        }
        return true;
    } catch (const runtime::IoError& error) {
        runtime::Log::Error(error.what());
        return false;
    }
}

std::optional<std::vector<uint8_t>> WgtTools::Load(std::string_view fileName) {
    const std::string path = PersistentPath(fileName);
    // A missing file gives nullopt, so callers can tell it from an empty one. An IoError from Read
    // is not caught here and reaches the caller.
    if (!runtime::Files::Exists(path)) {
        return std::nullopt;
    }
    return runtime::Files::Read(path);
}

std::string WgtTools::clipboard() {
    return runtime::Desktop::Clipboard();
}

void WgtTools::Setclipboard(const std::string& text) {
    runtime::Desktop::SetClipboard(text);
}

std::string WgtTools::EncodeColor(runtime::Color color) {
    return WgtText::EncodeColor24(color);
}

runtime::Color WgtTools::ParseColor(std::string_view text, int offset) {
    return WgtText::ParseColor24(text, offset);
}

std::string WgtTools::StripSymbols(std::string_view text) {
    return WgtText::StripSymbols(text);
}

}  // namespace LightQz
