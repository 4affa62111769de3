#pragma once

#include <string>
#include <vector>

#include "tests/support/TokenWriter.h"

// Template sections and their component records, written from the file layout like the sections of TokenWriter.h.

/// An int count, then the elements.
inline Bytes Counted(const std::vector<Bytes>& elements) {
    Bytes out;
    out.Int(elements.size());
    for (const Bytes& element : elements) {
        out.Add(element);
    }
    return out;
}

/// A nested stream: an int length, then the bytes.
inline Bytes Blob(const Bytes& content) {
    return Bytes().Int(content.all.size()).Add(content);
}

/// A renderer record of any version but 1. The kinds are 0 for a mesh, 1 for a skinned mesh and 2 for a sprite.
inline Bytes RendererRecord(int id, int kind, const Bytes& items) {
    return Bytes().Int(501, 502, id, 503, kind).Add(items).Int(510);
}

/// A stored clip of one second, in which one property of a transform goes from 0 to `end` at a constant speed.
inline Bytes ClipRecord(std::string_view name, std::string_view path, std::string_view property, float end) {
    Bytes out;
    out.Int(2).Text("").Text(name).Float(30).Byte(0).Int(8);
    out.Int(1).Text(path).Text("NativeEngine.Transform").Int(1).Text(property).Int(0, 8, 8);
    out.Int(2).Float(0, 0, end, end, 0, 0).Int(0).Float(1, end, end, end, 0, 0).Int(0);
    return out.Byte(0).Int(0).Byte(0);
}

/// A template section. Lists that are empty are not stored.
struct TemplateSection {
    struct Node {
        int id = 0;  // Of the transform. The node itself gets 1000 more.
        std::string name{};
        int parent = -1;
        Bytes components{};  // The records of its component block.
        runtime::Vec3 position{}, scale{1, 1, 1}, rotation{};
        bool active = true;
    };

    int version = 6;
    std::vector<Node> nodes{};
    std::vector<JointSection::Bone> bones{};
    std::vector<Bytes> meshes{}, textures{}, materials{}, templates{};
    Bytes innerRecords{};  // Further records of the inner-resource block.
    Bytes records{};       // Further records of the section.

    Bytes Write() const {
        Bytes out;
        out.Int(16, version, 401).Byte(!bones.empty());
        if (!bones.empty()) {
            out.Add(JointSection{.bones = bones}.Write());
        }
        out.Int(407);
        for (const auto& [token, list] : {std::pair(408, &meshes), std::pair(413, &textures),
                                          std::pair(409, &materials), std::pair(411, &templates)}) {
            if (!list->empty()) {
                out.Int(token).Add(Counted(*list));
            }
        }
        out.Add(innerRecords).Int(410, 404, nodes.size());
        for (const Node& node : nodes) {
            out.Int(node.id, node.id + 1000);
            if (version >= 4) {
                out.Int(9);  // The layer.
            }
            out.Text(node.name).Byte(node.active);
            for (const runtime::Vec3 v : {node.position, node.scale, node.rotation}) {
                out.Float(v.x, v.y, v.z);
            }
            out.Int(node.parent);
        }
        out.Int(405);
        for (const Node& node : nodes) {
            out.Int(node.id).Add(node.components).Int(599);
        }
        return out.Add(records).Int(499);
    }
};
