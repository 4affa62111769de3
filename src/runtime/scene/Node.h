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

/// What stays the same when a node moves to another parent.
enum class Keep { Local, World };

/// A node of the scene tree: a name, a place, components and children. Main thread only.
class Node final : public Object {
public:
    /// A new node is active, on layer 0, and stands last below `parent` or at the top of the active scene. Throws
    /// ObjectDisposedError below a node that is being destroyed.
    static Node* Create(std::string_view name = "", Node* parent = nullptr);

    runtime::Transform& Transform() const { return *transform_; }
    runtime::Scene& Scene() const;

    // The tree.
    Node* Parent() const { return parent_; }
    /// The node goes last below its new parent; null is the top. A parent below the node itself is refused.
    bool SetParent(Node* parent, Keep keep);
    Node& Root();
    bool IsBelow(const Node& other) const;  // or the same
    std::span<Node* const> Children() const { return children_; }
    int32_t ChildCount() const { return static_cast<int32_t>(children_.size()); }
    Node* ChildAt(int32_t index) const;  // throws IndexError
    int32_t SiblingIndex() const;
    void SetSiblingIndex(int32_t index);
    /// By the path "a/b", inactive ones too; null when missing.
    Node* Child(std::string_view path) const;

    // Among active nodes only; the first one from the top down, scene by scene in the order of loading. A path "a/b"
    // finds a b below any a; "/a/b" starts at the top.
    static Node* Find(std::string_view nameOrPath);
    static Node* FindByTag(std::string_view tag);
    static std::vector<Node*> AllByTag(std::string_view tag);

    bool Active() const { return active_; }
    bool ActiveInTree() const { return activeInTree_; }
    void SetActive(bool active);

    /// 0 to 31; children do not inherit it.
    int32_t Layer() const { return layer_; }
    void SetLayer(int32_t layer);
    void SetLayerBelow(int32_t layer);  // this node and all below
    /// The number of a layer that has a name, or -1.
    static int32_t LayerNamed(std::string_view name);
    const std::string& Tag() const { return tag_; }
    void SetTag(std::string_view tag) { tag_ = tag; }

    // Components, in the order of adding. Lookups take derived types, pass over the destroyed, and give the
    // first match or null.
    template <class T>
    T* Add() {
        return static_cast<T*>(Add(TypeOf<T>()));
    }
    /// On an active node, `Wake` and `OnEnable` have run when it returns. Throws ArgumentError for a type that is
    /// no component or has no constructor without arguments.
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
    /// Starts at the node itself and goes up.
    template <class T>
    T* GetAbove(bool withInactive = false) const {
        return Cast<T>(GetAbove(TypeOf<T>(), withInactive));
    }
    Component* GetAbove(const Type& type, bool withInactive = false) const;
    /// Starts at the node itself and goes down, depth first.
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
    /// Some may be null while a component is being destroyed.
    std::span<Component* const> Components() const { return components_; }

    /// Calls the message of every component that has it, disabled ones too, in the order of adding. No receiver
    /// is no error; what a receiver throws leaves the call. Components that never woke do not hear it.
    void Send(std::string_view message, const Value& argument = {});
    void Broadcast(std::string_view message, const Value& argument = {});  // this node, then all below

    static void Describe(TypeInfo<Node>& type);

private:
    friend Node* Clone(Node* original, std::unordered_map<int32_t, Object*>* made);
    friend class LifeCycle;
    friend class Component;
    friend class runtime::Scene;
    template <class T, class... Arguments>
    friend T* runtime::Make(Arguments&&...);

    Node() = default;
    static Node* Place(std::string_view name, Node* parent, bool activeInTree);
    struct Copied {
        Component* original;
        Component* copy;
    };
    static Node* CopyTree(const Node& original, Node* parent, std::unordered_map<int32_t, Object*>& made,
                          std::vector<Copied>& components);
    Component* Attach(const Type& type);  // without its hooks
    void OnDestroyed() override;
    bool IsAsset() const override { return false; }
    std::vector<Node*>& Siblings();
    void Detach();
    void EnterScene(runtime::Scene* scene);
    void MoveToScene(runtime::Scene& scene);  // a top-level node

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

    runtime::Transform* transform_ = nullptr;
    Node* parent_ = nullptr;
    runtime::Scene* scene_ = nullptr;
    std::vector<Node*> children_;
    std::vector<Component*> components_;
    std::string tag_;
    int32_t layer_ = 0;
    bool active_ = true;
    bool activeInTree_ = false;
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
/// Every living object of the type: components on inactive nodes too, nodes, assets.
std::vector<Object*> Loaded(const Type& type);
template <class T>
std::vector<T*> Loaded() {
    std::vector<T*> all;
    for (Object* object : Loaded(TypeOf<T>())) {
        all.push_back(static_cast<T*>(object));
    }
    return all;
}

/// Copies a node with everything below it to the top of the active scene: names, own activity, layers, tags,
/// order and described fields, all in place before any hook runs. References into the tree point into the copy;
/// assets are shared, lists, records and curves copied. `made`, if given, gets the copy of each node and component by
/// the original's id.
Node* Clone(Node* original, std::unordered_map<int32_t, Object*>* made = nullptr);

}  // namespace runtime
