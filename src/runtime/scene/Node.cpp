#include "runtime/scene/Node.h"

#include <algorithm>

#include "runtime/core/Log.h"
#include "runtime/scene/LifeCycle.h"
#include "runtime/scene/Scene.h"

namespace runtime {

static const Described<Node> described;

void Node::Describe(TypeInfo<Node>& type) {
    type.Name("NativeEngine.Node").Property("name", &Node::Name, &Node::SetName);
}

Node* Node::Create(std::string_view name, Node* parent) {
    Node* node = Make<Node>();
    node->name_ = name;
    node->transform_ = Make<runtime::Transform>();
    node->transform_->node_ = node;
    node->transform_->woken_ = true;
    Object::LifeOf(node->transform_).dying = true;  // it ends only with its node
    node->components_.push_back(node->transform_);
    node->scene_ = &Scene::Active();
    node->scene_->roots_.push_back(node);
    node->activeInTree_ = true;
    if (parent != nullptr) {
        node->SetParent(parent, Keep::Local);
    }
    return node;
}

Scene& Node::Scene() const {
    return *scene_;
}

// The tree ------------------------------------------------------------------------------------------------------

std::vector<Node*>& Node::Siblings() {
    return parent_ != nullptr ? parent_->children_ : scene_->roots_;
}

void Node::Detach() {
    std::erase(Siblings(), this);
}

void Node::EnterScene(runtime::Scene* scene) {
    scene_ = scene;
    for (Node* child : children_) {
        child->EnterScene(scene);
    }
}

void Node::MoveToScene(runtime::Scene& scene) {
    Detach();
    EnterScene(&scene);
    scene.roots_.push_back(this);
}

bool Node::SetParent(Node* parent, Keep keep) {
    if (parent != nullptr && (parent->IsBelow(*this) || Object::LifeOf(parent).dying)) {
        Log::Error("The node " + name_ + " cannot move below " + parent->name_);
        return false;
    }
    const Vec3 position = transform_->Position();
    const Quat rotation = transform_->Rotation();
    const Vec3 scale = transform_->Scale();

    Detach();
    parent_ = parent;
    transform_->parent_ = parent != nullptr ? parent->transform_ : nullptr;
    if (parent != nullptr && parent->scene_ != scene_) {
        EnterScene(parent->scene_);
    }
    Siblings().push_back(this);

    transform_->Touch();
    if (keep == Keep::World) {
        const Vec3 above = parent != nullptr ? parent->transform_->Scale() : Vec3{1, 1, 1};
        const auto part = [](float whole, float by) { return by != 0 ? whole / by : 0; };
        transform_->SetPosition(position);
        transform_->SetRotation(rotation);
        transform_->SetLocalScale({part(scale.x, above.x), part(scale.y, above.y), part(scale.z, above.z)});
    }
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
    const std::vector<Node*>& siblings = const_cast<Node*>(this)->Siblings();
    return static_cast<int32_t>(std::ranges::find(siblings, this) - siblings.begin());
}

void Node::SetSiblingIndex(int32_t index) {
    std::vector<Node*>& siblings = Siblings();
    std::erase(siblings, this);
    siblings.insert(siblings.begin() + std::clamp<int32_t>(index, 0, static_cast<int32_t>(siblings.size())), this);
}

Node* Node::Child(std::string_view path) const {
    const std::size_t slash = path.find('/');
    const std::string_view first = path.substr(0, slash);
    for (Node* child : children_) {
        if (child->name_ == first) {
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
    SetLayer(layer);
    for (Node* child : children_) {
        child->SetLayerBelow(layer);
    }
}

void Node::OnDestroyed() {
    LifeCycle::Ending(*this);
    Detach();
}

// Components ----------------------------------------------------------------------------------------------------

Component* Node::Add(const Type& type) {
    if (Object::LifeOf(this).dying) {
        throw ObjectDisposedError("The node " + name_ + " is being destroyed");
    }
    if (type.GetKind() != Type::Kind::Object || &type == &TypeOf<runtime::Transform>()) {
        throw ArgumentError(type.Name() + " cannot be added to a node");
    }
    Object* made = type.MakeObject();
    auto* component = dynamic_cast<Component*>(made);
    if (component == nullptr) {
        Destroy(made);
        throw ArgumentError(type.Name() + " is no component");
    }
    component->node_ = this;
    components_.push_back(component);
    LifeCycle::Added(*component);
    return component;
}

Component* Node::Get(const Type& type) const {
    for (Component* component : components_) {
        if (component != nullptr && !Object::LifeOf(component).ending && type.Matches(component)) {
            return component;
        }
    }
    return nullptr;
}

Component* Node::GetExact(const Type& type) const {
    for (Component* component : components_) {
        if (component != nullptr && !Object::LifeOf(component).ending && &component->ExactType() == &type) {
            return component;
        }
    }
    return nullptr;
}

Component* Node::GetAbove(const Type& type, bool withInactive) const {
    for (const Node* node = this; node != nullptr; node = node->parent_) {
        Component* found = withInactive || node->activeInTree_ ? node->Get(type) : nullptr;
        if (found != nullptr) {
            return found;
        }
    }
    return nullptr;
}

Component* Node::GetBelow(const Type& type, bool withInactive) const {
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
        if (component != nullptr && !Object::LifeOf(component).ending && type.Matches(component)) {
            all.push_back(component);
        }
    }
    return all;
}

std::vector<Component*> Node::GetAllBelow(const Type& type, bool withInactive) const {
    std::vector<Component*> all;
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
    // By index: receivers may add components; ended ones leave a gap until the frame is over.
    for (std::size_t i = 0; i < components_.size(); ++i) {
        Component* component = components_[i];
        if (component != nullptr && component->woken_) {
            if (const Type::Message* receive = component->ExactType().FindMessage(message)) {
                (*receive)(component, argument);
            }
        }
    }
}

void Node::Broadcast(std::string_view message, const Value& argument) {
    Send(message, argument);
    for (std::size_t i = 0; i < children_.size(); ++i) {
        children_[i]->Broadcast(message, argument);
    }
}

// Searches over everything --------------------------------------------------------------------------------------

std::vector<Component*> All(const Type& type) {
    std::vector<Component*> all;
    for (Object* object : Loaded(type)) {
        auto* component = dynamic_cast<Component*>(object);
        if (component != nullptr && component->GetNode().ActiveInTree()) {
            all.push_back(component);
        }
    }
    return all;
}

std::vector<Object*> Loaded(const Type& type) {
    std::vector<Object*> all;
    for (Object* object : ObjectTable::All()) {
        if (object != nullptr && Object::LifeOf(object).alive && !Object::LifeOf(object).ending &&
            type.Matches(object)) {
            all.push_back(object);
        }
    }
    return all;
}

}  // namespace runtime
