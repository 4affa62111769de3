/*
 * Copies a node with its descendants and components so that references inside the tree lead to the
 * copies. CopyTree builds the nodes and empty components and records each pair in a map from the
 * original's id to the copy. CopyFields then fills the components and uses that map to redirect
 * references. Only after that does ActivityChanged run the hooks, so they see a finished tree.
 */
#include <vector>

#include "runtime/scene/LifeCycle.h"
#include "runtime/scene/Node.h"

namespace runtime {
namespace {

using Made = std::unordered_map<int32_t, Object*>;

// Null means "leave the reference alone": the object is null or was not copied.
Object* CopyOf(const Object* object, const Made& made) {
    const auto found = object != nullptr ? made.find(object->Id()) : made.end();
    return found != made.end() ? found->second : nullptr;
}

// Lets the copy skip values that cannot hold a reference. A list counts if its elements do, at any
// depth; a record always counts, without a look at its fields.
bool MayRefer(const Type& type) {
    const Type::Kind kind = type.GetKind();
    return kind == Type::Kind::Reference || kind == Type::Kind::Record ||
           (kind == Type::Kind::List && MayRefer(type.Element()));
}

void Redirect(const Type& type, void* address, const Made& made);

/// The value with its references into the original tree pointing into the copy.
Value Redirected(const Type& type, const Value& value, const Made& made) {
    if (Object* copy = CopyOf(value.AsObject(), made)) {
        return copy;
    }
    // A reference to something outside the tree stays shared between original and copy.
    if (type.GetKind() == Type::Kind::Reference) {
        return value;
    }
    // Lists and records are changed in a temporary of their type: write the value in, redirect it
    // in place, read it out. If the type does not accept the value, it is returned unchanged.
    const std::shared_ptr<void> changed = type.MakeValue();
    if (!type.Write(changed.get(), value)) {
        return value;
    }
    Redirect(type, changed.get(), made);
    return type.Read(changed.get());
}

void Redirect(const Type& type, void* address, const Made& made) {
    // A field of type Value can hold anything, so its content decides here, not its declared type.
    // Only a directly held object is redirected.
    if (&type == &TypeOf<Value>()) {
        Value& value = *static_cast<Value*>(address);
        if (Object* copy = CopyOf(value.AsObject(), made)) {
            value = copy;
        }
        return;
    }
    switch (type.GetKind()) {
        case Type::Kind::Reference:
            if (Object* copy = CopyOf(type.Read(address).AsObject(), made)) {
                type.Write(address, copy);
            }
            break;
        case Type::Kind::List:
            if (MayRefer(type.Element())) {
                for (std::size_t i = 0, count = type.Count(address); i < count; ++i) {
                    Redirect(type.Element(), type.At(address, i), made);
                }
            }
            break;
        case Type::Kind::Record:
            for (const Field& field : type.Fields()) {
                const Type& valueType = field.ValueType();
                if (!MayRefer(valueType)) {
                    continue;
                }
                // A field with an address is changed in place. One that exists only as getter and
                // setter is read, redirected and set again, and is left alone if it cannot be
                // written.
                if (void* inner = field.Address(address)) {
                    Redirect(valueType, inner, made);
                } else if (field.CanWrite()) {
                    field.Set(address, Redirected(valueType, field.Get(address), made));
                }
            }
            break;
        default: break;
    }
}

void CopyFields(Component& from, Component& to, const Made& made) {
    for (const Field& field : from.ExactType().Fields()) {
        const Type& valueType = field.ValueType();
        // The guard surrounds a single field, so that a setter that throws does not keep the
        // remaining fields from being copied.
        LifeCycle::Guard(to, [&] {
            if (void* address = field.Address(&to)) {
                // The plain copy still holds the original's references, so Redirect has to follow
                // it.
                valueType.Copy(address, field.Address(&from));
                Redirect(valueType, address, made);
            } else if (field.CanWrite() && !field.IsComputed()) {
                const Value value = field.Get(&from);
                field.Set(&to, MayRefer(valueType) ? Redirected(valueType, value, made) : value);
            }
        });
    }
}

// Objects waiting for DestroyLater to take effect count as gone already, so they are not cloned.
bool Lasting(const Object* object) {
    const Life& life = Object::LifeOf(object);
    return life.alive && !life.destroyPending;
}

}  // namespace

Node* Node::CopyTree(const Node& original, Node* parent, Made& made, std::vector<Copied>& components) {
    Node* copy = CreateUnchecked(original.name_, parent, false);
    made[original.Id()] = copy;
    // Written to the member directly, so that no hook runs while the tree is incomplete.
    copy->active_ = original.active_;
    copy->layer_ = original.layer_;
    copy->tag_ = original.tag_;
    copy->transform_->CopyPlacement(*original.transform_);
    // A node comes with its transform. It is therefore mapped here and skipped below, where Attach
    // would add a second one.
    made[original.transform_->Id()] = copy->transform_;
    for (Component* component : original.components_) {
        // Null entries are the gaps that destroyed components leave until LifeCycle::Compact
        // removes them.
        if (component != nullptr && component != original.transform_ && Lasting(component)) {
            Component* twin = copy->Attach(component->ExactType());
            twin->name_ = component->name_;
            made[component->Id()] = twin;
            components.push_back({component, twin});
        }
    }
    for (const Node* child : original.children_) {
        if (Lasting(child)) {
            CopyTree(*child, copy, made, components);
        }
    }
    return copy;
}

// A caller that passes `made` gets the map from original ids to copies and can look up the twin of
// any copied node or component.
Node* Clone(Node* original, Made* made) {
    if (original == nullptr) {
        throw NullReferenceError("There is no node to clone!");
    }
    // First the whole tree, then the fields, which may refer to any part of it, and the hooks last.
    Made own;
    Made& map = made != nullptr ? *made : own;
    std::vector<Node::Copied> components;
    Node* copy = Node::CopyTree(*original, nullptr, map, components);
    for (const auto& [from, to] : components) {
        CopyFields(*from, *to, map);
    }
    LifeCycle::ActivityChanged(*copy);
    return copy;
}

}  // namespace runtime
