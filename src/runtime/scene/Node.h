#pragma once

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "runtime/scene/Component.h"
#include "runtime/scene/Transform.h"

namespace runtime {

class Scene;

/// Selects whether the local or the world transform is preserved when a node gets a new parent.
enum class Keep { Local, World };

/// A node of the scene tree, with a name, a transform, components and children. Main thread only.
class Node final : public Object {
public:
    /// Creates an active node on layer 0, as the last child of `parent` or as a root of the active scene. Throws
    /// ObjectDisposedError if the parent is being destroyed.
    static Node* Create(std::string_view name = "", Node* parent = nullptr);
    /// Creates a root that is never active in the tree, whatever its own flag says, so that the components below it do
    /// not wake. It serves as the original for `Clone`.
    static Node* CreateTemplate();

    runtime::Transform& Transform() const { return *transform_; }
    runtime::Scene& Scene() const;

    // The tree.
    Node* Parent() const { return parent_; }
    /// Makes the node the last child of `parent`, or a root if that is null. Returns false if it would create a cycle
    /// or either node is being destroyed.
    bool SetParent(Node* parent, Keep keep);
    Node& Root();
    bool IsBelow(const Node& other) const;  // also true for the node itself
    /// The names from the root down to this node, joined by the separator.
    std::string Path(char separator = '/') const;
    std::span<Node* const> Children() const { return children_; }
    int32_t ChildCount() const { return static_cast<int32_t>(children_.size()); }
    Node* ChildAt(int32_t index) const;  // throws IndexError
    int32_t SiblingIndex() const;
    void SetSiblingIndex(int32_t index);
    /// Finds a descendant by a path such as "a/b", including inactive ones. Returns null if there is none.
    Node* Child(std::string_view path) const;

    // These search only active nodes, depth first, and scenes in the order of loading. The path "a/b" finds a child b
    // of any node a; "/a/b" requires a to be a root.
    static Node* Find(std::string_view nameOrPath);
    static Node* FindByTag(std::string_view tag);

    bool Active() const { return active_; }
    bool ActiveInTree() const { return activeInTree_; }
    void SetActive(bool active);

    /// 0 to 31; children do not inherit it.
    int32_t Layer() const { return layer_; }
    void SetLayer(int32_t layer);
    void SetLayerBelow(int32_t layer);  // sets this node and all descendants
    /// Returns the number of the layer with this name, or -1.
    static int32_t LayerNamed(std::string_view name);
    const std::string& Tag() const { return tag_; }
    void SetTag(std::string_view tag) { tag_ = tag; }

    // Components, in the order of adding. Lookups match derived types, skip destroyed components, and return the first
    // match or null.
    template <class T>
    T* Add() {
        return static_cast<T*>(Add(TypeOf<T>()));
    }
    /// On an active node, `Wake` and `OnEnable` run before this returns. Throws ArgumentError if the type is not a
    /// component or has no default constructor.
    Component* Add(const Type& type);
    template <class T>
    T* Get() const {
        return Cast<T>(Get(TypeOf<T>()));
    }
    Component* Get(const Type& type) const;
    template <class T>
    T* GetExact() const {
        return static_cast<T*>(GetExact(TypeOf<T>()));
    }
    Component* GetExact(const Type& type) const;
    template <class T>
    T* GetOrAdd() {
        T* found = Get<T>();
        return found != nullptr ? found : Add<T>();
    }
    /// Searches the node itself, then its ancestors.
    template <class T>
    T* GetAbove(bool withInactive = false) const {
        return Cast<T>(GetAbove(TypeOf<T>(), withInactive));
    }
    Component* GetAbove(const Type& type, bool withInactive = false) const;
    /// Searches the node itself, then its descendants, depth first.
    template <class T>
    T* GetBelow(bool withInactive = false) const {
        return Cast<T>(GetBelow(TypeOf<T>(), withInactive));
    }
    Component* GetBelow(const Type& type, bool withInactive = false) const;
    template <class T>
    std::vector<T*> GetAll() const {
        return CastAll<T>(GetAll(TypeOf<T>()));
    }
    std::vector<Component*> GetAll(const Type& type) const;
    template <class T>
    std::vector<T*> GetAllBelow(bool withInactive = false) const {
        return CastAll<T>(GetAllBelow(TypeOf<T>(), withInactive));
    }
    std::vector<Component*> GetAllBelow(const Type& type, bool withInactive = false) const;
    /// Entries of components that were destroyed in this frame are null.
    std::span<Component* const> Components() const { return components_; }

    /// Calls the message handler of every component that has one, including disabled components, in the order of
    /// adding. Components whose `Wake` has not run are skipped. Having no receiver is not an error. An exception from a
    /// receiver propagates to the caller.
    void Send(std::string_view message, const Value& argument = {});
    void Broadcast(std::string_view message, const Value& argument = {});  // to this node, then all descendants

    static void Describe(TypeInfo<Node>& type);

private:
    friend Node* Clone(Node* original, std::unordered_map<int32_t, Object*>* made);
    friend class LifeCycle;
    friend class Component;
    friend class runtime::Scene;
    template <class T, class... Arguments>
    friend T* runtime::Make(Arguments&&...);

    Node() = default;
    static Node* CreateUnchecked(std::string_view name, Node* parent, bool activeInTree);
    struct Copied {
        Component* original;
        Component* copy;
    };
    static Node* CopyTree(const Node& original, Node* parent, std::unordered_map<int32_t, Object*>& made,
                          std::vector<Copied>& components);
    Component* Attach(const Type& type);  // does not run any hooks
    void OnDestroyed() override;
    bool IsAsset() const override { return false; }
    std::vector<Node*>& Siblings();
    void Detach();
    void EnterScene(runtime::Scene* scene);
    void MoveToScene(runtime::Scene& scene);  // only for root nodes

    template <class T>
    static T* Cast(Component* found) {
        if constexpr (std::is_base_of_v<Component, T>) {
            return static_cast<T*>(found);
        } else {
            return dynamic_cast<T*>(found);  // an interface that components share
        }
    }
    template <class T>
    static std::vector<T*> CastAll(const std::vector<Component*>& found) {
        std::vector<T*> all;
        all.reserve(found.size());
        for (Component* component : found) {
            all.push_back(Cast<T>(component));
        }
        return all;
    }

    // What cameras read of every node comes first, so that it shares a cache line.
    runtime::Transform* transform_ = nullptr;
    int32_t layer_ = 0;
    bool active_ = true;
    bool activeInTree_ = false;
    Node* parent_ = nullptr;
    runtime::Scene* scene_ = nullptr;
    std::vector<Node*> children_;
    std::vector<Component*> components_;
    std::string tag_;
};

extern template const Type& TypeOf<Node>();

/// Every component of the type on nodes that are active in the tree, in the order of creation.
std::vector<Component*> All(const Type& type);
template <class T>
std::vector<T*> All() {
    std::vector<T*> all;
    for (Component* component : All(TypeOf<T>())) {
        all.push_back(static_cast<T*>(component));
    }
    return all;
}
/// Every live object of the type, including nodes, assets and components on inactive nodes.
std::vector<Object*> Loaded(const Type& type);
template <class T>
std::vector<T*> Loaded() {
    std::vector<T*> all;
    for (Object* object : Loaded(TypeOf<T>())) {
        all.push_back(static_cast<T*>(object));
    }
    return all;
}

/// Copies a node and its descendants as a new root of the active scene. Names, active flags, layers, tags, child order
/// and described fields are all copied before any hook runs. References into the original tree are redirected to the
/// copy. Assets are shared; lists, records and curves are copied. If `made` is given, it receives the copy of each node
/// and component, keyed by the id of the original.
Node* Clone(Node* original, std::unordered_map<int32_t, Object*>* made = nullptr);

}  // namespace runtime
