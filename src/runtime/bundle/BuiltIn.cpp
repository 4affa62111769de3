/*
 * Serves assets by path from two places: a process-wide map of builder functions and the files
 * under the streaming folder. A template turns into a new node tree on each call, kept inactive
 * until its builder has returned. Images and texts go through one path check before the disk is
 * touched.
 */
#include "runtime/bundle/BuiltIn.h"

#include <map>
#include <string>

#include "runtime/graphics/Texture.h"
#include "runtime/platform/Files.h"
#include "runtime/scene/Node.h"

namespace runtime {
namespace {

using Builders = std::map<std::string, BuiltIn::Builder, std::less<>>;

// Allocated once and not destroyed, so the map can be used while other statics are set up or torn
// down.
Builders& Templates() {
    static Builders& templates = *new Builders;
    return templates;
}

std::string FileOf(std::string_view path) {
    return Files::Inside(Files::StreamingFolder() + "/Resources", path);
}

}  // namespace

void BuiltIn::Register(std::string_view path, Builder builder) {
    if (builder) {
        Templates().insert_or_assign(std::string(path), std::move(builder));
    } else if (const auto found = Templates().find(path); found != Templates().end()) {
        Templates().erase(found);
    }
}

Node* BuiltIn::Make(std::string_view path) {
    const auto found = Templates().find(path);
    if (found == Templates().end()) {
        return nullptr;
    }
    const Builder build = found->second;  // a copy, because the builder may register templates
    // Without a slash `rfind` gives npos, and adding 1 wraps to 0, so the whole path becomes the
    // name; "ui/Box" gives "Box".
    Node* root = Node::Create(path.substr(path.rfind('/') + 1));
    try {
        root->SetActive(false);
        build(*root);
    } catch (...) {
        Destroy(root);
        throw;
    }
    root->SetActive(true);
    return root;
}

Sprite* BuiltIn::LoadSprite(std::string_view path) {
    const std::string file = FileOf(path);
    // The order matters when both files exist: the PNG wins.
    for (const char* ending : {".png", ".jpg"}) {
        if (Files::Exists(file + ending)) {
            Texture2D* texture = Texture2D::From(DecodeImage(Files::Read(file + ending)));
            const Rect whole{0, 0, static_cast<float>(texture->Width()), static_cast<float>(texture->Height())};
            auto* sprite = runtime::Make<Sprite>(texture, whole, Vec2{0.5f, 0.5f});
            sprite->SetName(path.substr(path.rfind('/') + 1));
            return sprite;
        }
    }
    return nullptr;
}

std::optional<std::vector<uint8_t>> BuiltIn::LoadText(std::string_view path) {
    const std::string file = FileOf(path);
    return Files::Exists(file) ? std::optional(Files::Read(file)) : std::nullopt;
}

}  // namespace runtime
