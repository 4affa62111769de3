/*
 * Builds and changes the scene tree, attaches components to its nodes, looks both up and delivers
 * messages to them. A node is listed either among its parent's children or among the roots of its
 * scene, and `Siblings` picks that list from `parent_` and `scene_`. So a node has to leave its
 * old list before either field changes, and it enters the new list afterwards. The parent links of
 * the transforms are kept in step with those of the nodes. Once a change of parent, active flag or
 * components is complete, it is reported to `LifeCycle`, so hooks meet a finished tree.
 */
#include "runtime/scene/Node.h"

#include <algorithm>

#include "runtime/core/Log.h"
#include "runtime/scene/LifeCycle.h"
#include "runtime/scene/Scene.h"

namespace runtime {

template const Type& TypeOf<Node>();
static const Described<Node> describedNode;

void Node::Describe(TypeInfo<Node>& type) {
    type.Name("NativeEngine.Node").Property("name", &Node::Name, &Node::SetName);
}

Node* Node::Create(std::string_view name, Node* parent) {
    if (parent != nullptr && Object::LifeOf(parent).destroying) {
        throw ObjectDisposedError("The node " + parent->name_ + " is being destroyed");
    }
    // A new node's own flag is true, so its state in the tree is simply that of its parent; a root
    // starts active.
    return CreateUnchecked(name, parent, parent == nullptr || parent->activeInTree_);
}

Node* Node::CreateTemplate() {
    Node* node = CreateUnchecked("", nullptr, false);
    // Creation without a parent lists the node among the roots of the active scene, so it has to
    // be moved out of there.
    node->MoveToScene(Scene::Templates());
    return node;
}

Node* Node::CreateUnchecked(std::string_view name, Node* parent, bool activeInTree) {
    Node* node = Make<Node>();
    node->name_ = name;
    node->transform_ = Make<runtime::Transform>();
    node->transform_->node_ = node;
    // The transform is itself a component and does not go through `Attach`, which refuses its
    // type, so the fields that `Attach` would fill are set here by hand. It is its own transform.
    node->transform_->transform_ = node->transform_;
    // No `LifeCycle::Added` call follows for the transform. Without this flag `Send` would skip
    // it.
    node->transform_->woken_ = true;
    Object::LifeOf(node->transform_).destroying = true;  // it can only be destroyed together with its node
    node->components_.push_back(node->transform_);
    node->parent_ = parent;
    node->transform_->SetParent(parent != nullptr ? parent->transform_ : nullptr);
    node->scene_ = parent != nullptr ? parent->scene_ : &Scene::Active();
    // `Siblings` reads `parent_` and `scene_`, so both must be set by now.
    node->Siblings().push_back(node);
    node->activeInTree_ = activeInTree;
    return node;
}

Scene& Node::Scene() const {
    return *scene_;
}

// The tree ------------------------------------------------------------------------------------------------------

std::vector<Node*>& Node::Siblings() {
    return parent_ != nullptr ? parent_->children_ : scene_->roots_;
}

// Removes the node from its current list only; `parent_` and `scene_` stay as they are. Call it
// before changing them, or the search runs in the wrong list and the old entry remains. A node
// that is not listed is left alone.
void Node::Detach() {
    std::vector<Node*>& siblings = Siblings();
    const auto found = std::ranges::find(siblings, this);
    if (found != siblings.end()) {
        siblings.erase(found);
    }
}

void Node::EnterScene(runtime::Scene* scene) {
    scene_ = scene;
    for (Node* child : children_) {
        child->EnterScene(scene);
    }
}

void Node::MoveToScene(runtime::Scene& scene) {
    // For a root the list is found through `scene_`, so this must come before `EnterScene`
    // overwrites it.
    Detach();
    EnterScene(&scene);
    scene.roots_.push_back(this);
}

// Without a parent the node becomes a root of the scene it is already in, not of the active one.
// `IsBelow` also holds for the node itself, so making a node its own parent is refused too.
bool Node::SetParent(Node* parent, Keep keep) {
    if (Object::LifeOf(this).destroying ||
        (parent != nullptr && (Object::LifeOf(parent).destroying || parent->IsBelow(*this)))) {
        Log::Error("The node " + name_ + " cannot move below " + (parent != nullptr ? parent->name_ : "nothing"));
        return false;
    }
    // Below the same parent, keeping the local placement gives the same result without rounding errors.
    const bool keepWorld = keep == Keep::World && parent != parent_;
    Vec3 position, scale;
    Quat rotation;
    // The world placement must be read while the transform still hangs below the old parent.
    if (keepWorld) {
        position = transform_->Position();
        rotation = transform_->Rotation();
        scale = transform_->Scale();
    }

    Detach();
    parent_ = parent;
    transform_->SetParent(parent != nullptr ? parent->transform_ : nullptr);
    if (parent != nullptr && parent->scene_ != scene_) {
        EnterScene(parent->scene_);
    }
    Siblings().push_back(this);

    if (keepWorld) {
        const Vec3 above = parent != nullptr ? parent->transform_->Scale() : Vec3{1, 1, 1};
        // The local scale is the old world scale divided by the new parent's, per axis: 6 below a
        // parent of 2 becomes 3. Below a parent scaled to 0 no local value can restore it, so 0 is
        // used instead of dividing by zero.
        const auto part = [](float whole, float by) { return by != 0 ? whole / by : 0; };
        transform_->SetPosition(position);
        transform_->SetRotation(rotation);
        transform_->SetLocalScale({part(scale.x, above.x), part(scale.y, above.y), part(scale.z, above.z)});
    }
    // Comes last, so that hooks started by the change see the new parent, scene and placement.
    LifeCycle::ActivityChanged(*this);
    return true;
}

Node& Node::Root() {
    Node* root = this;
    while (root->parent_ != nullptr) {
        root = root->parent_;
    }
    return *root;
}

std::string Node::Path(char separator) const {
    return parent_ != nullptr ? parent_->Path(separator) + separator + Name() : Name();
}

bool Node::IsBelow(const Node& other) const {
    for (const Node* node = this; node != nullptr; node = node->parent_) {
        if (node == &other) {
            return true;
        }
    }
    return false;
}

Node* Node::ChildAt(int32_t index) const {
    if (index < 0 || index >= ChildCount()) {
        throw IndexError("The node " + name_ + " has no child " + std::to_string(index));
    }
    return children_[index];
}

int32_t Node::SiblingIndex() const {
    // The cast is only needed because `Siblings` is not const; the list is not changed here.
    const std::vector<Node*>& siblings = const_cast<Node*>(this)->Siblings();
    return static_cast<int32_t>(std::ranges::find(siblings, this) - siblings.begin());
}

// The index is the final position, because the node is taken out before the list is measured. In
// a, b, c, moving a to 2 leaves b, c and inserts behind them: b, c, a. Values out of range are
// clamped to the first or last place.
void Node::SetSiblingIndex(int32_t index) {
    Detach();
    std::vector<Node*>& siblings = Siblings();
    siblings.insert(siblings.begin() + std::clamp<int32_t>(index, 0, static_cast<int32_t>(siblings.size())), this);
}

Node* Node::Child(std::string_view path) const {
    const std::size_t slash = path.find('/');
    const std::string_view first = path.substr(0, slash);
    for (Node* child : children_) {
        if (child->name_ == first) {
            // Siblings may share a name. If the rest of the path is not found below this child,
            // the loop goes on to the next one with the same name.
            Node* found = slash == std::string_view::npos ? child : child->Child(path.substr(slash + 1));
            if (found != nullptr) {
                return found;
            }
        }
    }
    return nullptr;
}

void Node::SetActive(bool active) {
    active_ = active;
    LifeCycle::ActivityChanged(*this);
}

void Node::SetLayer(int32_t layer) {
    if (layer < 0 || layer > 31) {
        throw ArgumentError("There is no layer " + std::to_string(layer));
    }
    layer_ = layer;
}

void Node::SetLayerBelow(int32_t layer) {
    // Throws on a bad layer before any node has changed, so the subtree is never left half
    // updated.
    SetLayer(layer);
    for (Node* child : children_) {
        child->SetLayerBelow(layer);
    }
}

int32_t Node::LayerNamed(std::string_view name) {
    return name == "UI" ? 5 : name == "Posteffect" ? 18 : -1;
}

void Node::OnDestroyed() {
    // Reported while the node is still in its parent's or scene's list.
    LifeCycle::OnDestroying(*this);
    Detach();
}

// Components ----------------------------------------------------------------------------------------------------

Component* Node::Add(const Type& type) {
    Component* component = Attach(type);
    // The component is already in the list with its node and transform set, so its hooks can use
    // them and find it by lookup.
    LifeCycle::Added(*component);
    return component;
}

Component* Node::Attach(const Type& type) {
    if (Object::LifeOf(this).destroying) {
        throw ObjectDisposedError("The node " + name_ + " is being destroyed");
    }
    // A node gets its one transform on creation, so a second is refused.
    if (type.GetKind() != Type::Kind::Object || &type == &TypeOf<runtime::Transform>()) {
        throw ArgumentError(type.Name() + " cannot be added to a node");
    }
    Object* made = type.MakeObject();
    auto* component = dynamic_cast<Component*>(made);
    if (component == nullptr) {
        // The object had to be made before its class could be checked, so it is destroyed again
        // rather than left without an owner.
        Destroy(made);
        throw ArgumentError(type.Name() + " is no component");
    }
    component->node_ = this;
    component->transform_ = transform_;
    components_.push_back(component);
    return component;
}

Component* Node::Get(const Type& type) const {
    for (Component* component : components_) {
        // Null entries stay in the list until `LifeCycle::Compact` removes them, so each walk over
        // it has to test for null.
        if (component != nullptr && !Object::LifeOf(component).destroyPending && type.Matches(component)) {
            return component;
        }
    }
    return nullptr;
}

Component* Node::GetExact(const Type& type) const {
    for (Component* component : components_) {
        // Compares the addresses of the type descriptions, so a derived type does not match.
        if (component != nullptr && !Object::LifeOf(component).destroyPending && &component->ExactType() == &type) {
            return component;
        }
    }
    return nullptr;
}

Component* Node::GetAbove(const Type& type, bool withInactive) const {
    for (const Node* node = this; node != nullptr; node = node->parent_) {
        // An inactive node is passed over, but the search still continues with its ancestors,
        // which may be active.
        Component* found = withInactive || node->activeInTree_ ? node->Get(type) : nullptr;
        if (found != nullptr) {
            return found;
        }
    }
    return nullptr;
}

Component* Node::GetBelow(const Type& type, bool withInactive) const {
    // Nodes below one that is inactive in the tree are inactive too, so the whole branch can be
    // skipped.
    if (!withInactive && !activeInTree_) {
        return nullptr;
    }
    Component* found = Get(type);
    for (std::size_t i = 0; found == nullptr && i < children_.size(); ++i) {
        found = children_[i]->GetBelow(type, withInactive);
    }
    return found;
}

std::vector<Component*> Node::GetAll(const Type& type) const {
    std::vector<Component*> all;
    for (Component* component : components_) {
        if (component != nullptr && !Object::LifeOf(component).destroyPending && type.Matches(component)) {
            all.push_back(component);
        }
    }
    return all;
}

std::vector<Component*> Node::GetAllBelow(const Type& type, bool withInactive) const {
    std::vector<Component*> all;
    // The lambda receives itself as an argument because it cannot refer to itself by name.
    const auto collect = [&](const Node& node, auto& self) -> void {
        if (withInactive || node.activeInTree_) {
            const std::vector<Component*> own = node.GetAll(type);
            all.insert(all.end(), own.begin(), own.end());
            for (const Node* child : node.children_) {
                self(*child, self);
            }
        }
    };
    collect(*this, collect);
    return all;
}

void Node::Send(std::string_view message, const Value& argument) {
    // Iterate by index, because receivers may add or destroy components.
    for (std::size_t i = 0; i < components_.size(); ++i) {
        Component* component = components_[i];
        if (component != nullptr && component->woken_ && Object::LifeOf(component).alive) {
            if (const Type::Message* receive = component->ExactType().FindMessage(message)) {
                (*receive)(component, argument);
            }
        }
    }
}

void Node::Broadcast(std::string_view message, const Value& argument) {
    // Receivers may change the tree. Each node that was in it at the start receives the message once.
    std::vector<Node*> nodes{this};
    // Collects parents before their children, so the message arrives in that order. Inactive nodes
    // are included.
    const auto collect = [&nodes](const Node& node, auto& self) -> void {
        for (Node* child : node.children_) {
            nodes.push_back(child);
            self(*child, self);
        }
    };
    collect(*this, collect);
    for (Node* node : nodes) {
        node->Send(message, argument);
    }
}

// Searches over everything --------------------------------------------------------------------------------------

namespace {

/// Calls `take` for each active node, depth first, until it returns true.
template <class Take>
Node* FirstActive(std::span<Node* const> nodes, Take& take) {
    for (Node* node : nodes) {
        // An inactive node hides its whole subtree from the search.
        if (node->ActiveInTree()) {
            Node* found = take(*node) ? node : FirstActive(node->Children(), take);
            if (found != nullptr) {
                return found;
            }
        }
    }
    return nullptr;
}

template <class Take>
Node* FirstActive(Take take) {
    for (const Scene* scene : Scene::All()) {
        if (Node* found = FirstActive(scene->Roots(), take)) {
            return found;
        }
    }
    return nullptr;
}

/// Whether the node and its ancestors match the names of the path, compared from the last name backwards.
bool EndsPath(const Node* node, std::string_view path) {
    while (node != nullptr) {
        // For "/a/b" on a node b, the last slash is at 2 and "b" matches; the path shrinks to "/a"
        // and the node becomes its parent. There the slash is at 0 and "a" matches, which is
        // enough only if that node is a root. For "a/b" the second round finds no slash and
        // accepts at any depth.
        const std::size_t slash = path.rfind('/');
        if (node->Name() != path.substr(slash + 1)) {
            return false;
        }
        if (slash == std::string_view::npos || (slash == 0 && node->Parent() == nullptr)) {
            return true;
        }
        path = path.substr(0, slash);
        node = node->Parent();
    }
    return false;
}

}  // namespace

Node* Node::Find(std::string_view nameOrPath) {
    return FirstActive([nameOrPath](const Node& node) { return EndsPath(&node, nameOrPath); });
}

Node* Node::FindByTag(std::string_view tag) {
    return FirstActive([tag](const Node& node) { return node.tag_ == tag; });
}

std::vector<Component*> All(const Type& type) {
    std::vector<Component*> all;
    for (Object* object : Loaded(type)) {
        auto* component = dynamic_cast<Component*>(object);
        // A component's own enabled state is not considered, only whether its node is active.
        if (component != nullptr && component->node_ != nullptr && component->node_->ActiveInTree()) {
            all.push_back(component);
        }
    }
    return all;
}

std::vector<Object*> Loaded(const Type& type) {
    std::vector<Object*> all;
    // Walks the table of all objects, so the cost grows with everything loaded, not with the
    // number of matches.
    for (Object* object : ObjectTable::All()) {
        if (object != nullptr && Object::LifeOf(object).alive && !Object::LifeOf(object).destroyPending &&
            type.Matches(object)) {
            all.push_back(object);
        }
    }
    return all;
}

}  // namespace runtime
