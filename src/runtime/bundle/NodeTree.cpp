/*
 * Builds a tree of nodes with components and materials from JSON text below a root that the caller
 * supplies. It works in passes: the nodes and components are created first, then the materials,
 * and the fields of the components are read last, when whatever they may refer to in the tree
 * exists. References are resolved by path, by material name, as a built-in mesh or through the
 * caller's asset finder. Malformed data throws `ParseError` and leaves a partial tree for the
 * caller to destroy, whereas an unknown asset is only logged.
 */
#include "runtime/bundle/NodeTree.h"

#include <algorithm>
#include <map>
#include <nlohmann/json.hpp>

#include "runtime/core/JsonReader.h"
#include "runtime/core/Log.h"
#include "runtime/graphics/Material.h"
#include "runtime/graphics/Mesh.h"
#include "runtime/scene/Node.h"

namespace runtime {
namespace {

using nlohmann::json;

// Serves a single call of `BuildNodeTree`. It refers to the caller's root, finder and material
// list and points into the parsed JSON, so it must not outlive them.
class TreeBuilder {
public:
    TreeBuilder(Node& root, const AssetFinder& findAsset, std::vector<Ref<Object>>& materials)
        : root_(root), findAsset_(findAsset), allMaterials_(materials) {}

    bool Build(const json& tree) {
        BuildNode(tree, root_, root_.Name());
        for (const auto& [name, material] : Members(tree, "materials", root_.Name()).items()) {
            BuildMaterial(name, material);
        }
        // Comes last, because a field may refer to a node further down the tree or to a material
        // by name. Reading the fields while the nodes are created would miss both.
        for (const PendingFields& pending : pending_) {
            reader_.Read(*pending.fields, pending.component->ExactType(), pending.component, pending.where);
        }
        // The state of the root is returned instead of being set, so the caller decides when the
        // finished tree becomes active.
        return Member(tree, "active", root_.Name(), true);
    }

private:
    struct PendingFields {
        Component* component;
        const json* fields;
        std::string where;
    };

    /// A misspelt member would otherwise be ignored and leave a default in its place.
    static void CheckMembers(const json& object, std::initializer_list<std::string_view> known,
                             const std::string& where) {
        // An empty array passes as an object without members: `[]` is accepted, `[1]` throws. The
        // loop below then has nothing to visit.
        if (!object.is_object() && object != json::array()) {
            throw ParseError(where + " should be an object, but is " + object.type_name());
        }
        for (auto member = object.begin(); member != object.end(); ++member) {
            if (std::ranges::find(known, member.key()) == known.end()) {
                throw ParseError(where + " has the unknown member " + member.key());
            }
        }
    }

    /// The member, which must be of the given container type unless it is missing or empty.
    static const json& Container(const json& object, const char* name, json::value_t type, const std::string& where) {
        // Static, because callers keep references to the result: `pending_` stores its address
        // until the fields are read.
        static const json kEmpty = json::object();
        const auto member = object.find(name);
        // `null`, `[]` and `{}` all count as empty, whichever container is expected, so
        // "children": {} is no error. The type is checked only when there is something in it.
        if (member == object.end() || member->empty()) {
            return kEmpty;
        }
        if (member->type() != type) {
            throw ParseError(where + "." + name + " should not be " + member->type_name());
        }
        return *member;
    }
    static const json& Elements(const json& object, const char* name, const std::string& where) {
        return Container(object, name, json::value_t::array, where);
    }
    static const json& Members(const json& object, const char* name, const std::string& where) {
        return Container(object, name, json::value_t::object, where);
    }

    template <class T>
    T Member(const json& object, const std::string& name, const std::string& where, T value = {}) {
        // A missing member leaves the default in `value`. Without a "scale", for example, a node
        // gets 1, 1, 1, while its position falls back to zero.
        if (const auto member = object.find(name); member != object.end()) {
            reader_.Read(*member, TypeOf<T>(), &value, where + "." + name);
        }
        return value;
    }

    static const Type& TypeNamed(const std::string& name, const std::string& where) {
        const Type* type = Types::Find(name);
        if (type == nullptr) {
            throw ParseError(where + ": there is no type \"" + name + "\"");
        }
        return *type;
    }

    // `where` is a copy that grows on the way down and serves only for messages. For a child
    // "Panel" of the root "Menu" it arrives as "Menu/" and becomes "Menu/Panel"; a component type
    // "Label" there is reported as "Menu/Panel:Label".
    void BuildNode(const json& source, Node& node, std::string where) {
        // Only the root may have "materials". The list has a fixed length, so for other nodes the
        // last place just repeats "name".
        CheckMembers(source,
                     {"name", "active", "layer", "tag", "position", "rotation", "scale", "components", "children",
                      &node == &root_ ? "materials" : "name"},
                     where);
        node.SetName(Member(source, "name", where, node.Name()));
        // The root skips this block: its path is already complete, and `Build` reads its "active"
        // member.
        if (const Node* parent = node.Parent()) {
            where += node.Name();
            // The layer is passed down before the node's own is read. Below a root on layer 5,
            // nodes without a "layer" are on 5 too, until one sets another and hands that on to
            // its children.
            node.SetLayer(parent->Layer());
            node.SetActive(Member(source, "active", where, true));
        }
        node.SetLayer(Member(source, "layer", where, node.Layer()));
        node.SetTag(Member(source, "tag", where, node.Tag()));
        node.Transform().SetLocalPosition(Member<Vec3>(source, "position", where));
        node.Transform().SetLocalEuler(Member<Vec3>(source, "rotation", where));
        node.Transform().SetLocalScale(Member(source, "scale", where, Vec3{1, 1, 1}));

        for (const json& component : Elements(source, "components", where)) {
            CheckMembers(component, {"type", "fields"}, "A component of " + where);
            const Type& type = TypeNamed(Member<std::string>(component, "type", where), where);
            const std::string owner = where + ":" + std::string(type.ShortName());
            // The component is added now, so that references can find it, but its fields are only
            // remembered. The pointer leads into the parsed JSON, which must stay alive and
            // unchanged until `Build` has finished.
            pending_.push_back({node.Add(type), &Members(component, "fields", owner), owner});
        }
        for (const json& child : Elements(source, "children", where)) {
            // The child is created below its parent without a name, since `BuildNode` needs the
            // parent for the layer and sets the name itself.
            BuildNode(child, *Node::Create("", &node), where + "/");
        }
    }

    void BuildMaterial(const std::string& name, const json& source) {
        const std::string where = "The material " + name;
        CheckMembers(source, {"shader", "queue", "keywords", "floats", "vectors", "textures"}, where);
        const auto shader = Member<std::string>(source, "shader", where);
        auto* material = Make<Material>(shader.empty() ? nullptr : Shader::Register(shader));
        // Handed to the caller's list before the other members are read, so the material has an
        // owner even if one of them throws.
        allMaterials_.emplace_back(material);
        materials_[name] = material;
        material->SetName(name);
        material->SetQueue(Member(source, "queue", where, material->Queue()));
        for (const std::string& keyword : Member<std::vector<std::string>>(source, "keywords", where)) {
            material->SetKeyword(keyword, true);
        }
        SetProperties<float>(Members(source, "floats", where), where,
                             [material](int32_t id, float value) { material->Values().SetFloat(id, value); });
        SetProperties<Vec4>(Members(source, "vectors", where), where,
                            [material](int32_t id, Vec4 value) { material->Values().SetVector(id, value); });
        SetProperties<Ref<Texture>>(
            Members(source, "textures", where), where,
            [material](int32_t id, const Ref<Texture>& value) { material->Values().SetTexture(id, value.Get()); });
        material->AddPropertiesToShader();
    }

    template <class T, class Set>
    void SetProperties(const json& properties, const std::string& where, Set set) {
        // The value is looked up again by its key so that `Member` can name it in an error, as in
        // "The material Glass._Alpha".
        for (auto property = properties.begin(); property != properties.end(); ++property) {
            set(Shader::Id(property.key()), Member<T>(properties, property.key(), where));
        }
    }

    Object* Resolve(const json& reference, const Type& wanted, const std::string& where) {
        // The short form: a plain string is a path within this tree, and an empty one means the
        // root.
        if (reference.is_string()) {
            return Select(root_, reference.get<std::string>(), wanted, where);
        }
        CheckMembers(reference, {"asset", "path", "type", "material", "primitive"}, where);
        // The forms are tried in a fixed order. A reference with "material" ignores the other
        // members, and "primitive" comes before "asset" and "path".
        if (reference.contains("material")) {
            const auto name = Member<std::string>(reference, "material", where);
            // Checked first, because the lookup below would otherwise add a null entry for an
            // unknown name.
            if (!materials_.contains(name)) {
                throw ParseError(where + ": there is no material " + name);
            }
            return materials_[name];
        }
        if (reference.contains("primitive")) {
            const auto kind = Member<uint32_t>(reference, "primitive", where);
            // `Quad` is the highest value accepted. The check comes before the cast, so no number
            // beyond it is turned into a kind.
            if (kind > static_cast<uint32_t>(Mesh::Kind::Quad)) {
                throw ParseError(where + ": there is no primitive " + std::to_string(kind));
            }
            return Mesh::Primitive(static_cast<Mesh::Kind>(kind));
        }
        Node* tree = &root_;
        if (reference.contains("asset")) {
            const auto name = Member<std::string>(reference, "asset", where);
            Object* asset = findAsset_(name);
            if (asset == nullptr) {
                // Only logged, unlike a missing node or material. The cast below gives null for a
                // null asset, so the reference becomes null and the rest of the tree is still
                // built.
                Log::Error(where + ": no open bundle has the asset " + name);
            }
            tree = dynamic_cast<Node*>(asset);
            // An asset that is not a tree is returned whole, and "path" and "type" are not looked
            // at. For a tree they select a node or component inside the template.
            if (tree == nullptr) {
                return asset;
            }
        }
        const auto type = Member<std::string>(reference, "type", where);
        const auto path = Member<std::string>(reference, "path", where);
        // A "type" in the reference replaces the type of the field, which helps when the field
        // accepts several kinds of component.
        return Select(*tree, path, type.empty() ? wanted : TypeNamed(type, where), where);
    }

    /// The node at the path, or its component when the type is not that of a node.
    static Object* Select(Node& tree, const std::string& path, const Type& type, const std::string& where) {
        Node* node = path.empty() ? &tree : tree.Child(path);
        if (node == nullptr) {
            throw ParseError(where + ": " + tree.Name() + " has no node " + path);
        }
        // The node is tried before its components, so a type that covers both gives the node.
        if (type.Matches(node)) {
            return node;
        }
        Component* component = node->Get(type);
        if (component == nullptr) {
            throw ParseError(where + ": the node " + node->Name() + " has no " + type.Name());
        }
        return component;
    }

    Node& root_;
    const AssetFinder& findAsset_;
    std::vector<Ref<Object>>& allMaterials_;
    std::map<std::string, Material*> materials_;
    std::vector<PendingFields> pending_;
    // Bound to `this`, so the builder must stay in place while it reads. The references met by the
    // reader are answered by `Resolve`.
    const JsonReader reader_{std::bind_front(&TreeBuilder::Resolve, this)};
};

}  // namespace

bool BuildNodeTree(std::string_view text, Node& root, const AssetFinder& findAsset,
                   std::vector<Ref<Object>>& materials) {
    // The builder and the parsed JSON are both temporaries that live to the end of this statement,
    // so the pointers in `pending_` stay valid throughout `Build`.
    return TreeBuilder(root, findAsset, materials).Build(ParseJson(text));
}

}  // namespace runtime
