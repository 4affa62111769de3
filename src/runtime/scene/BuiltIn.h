#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string_view>
#include <vector>

namespace runtime {

class Node;
class Sprite;

/// What the client brings along and can show before anything is downloaded, by path: templates, which are built in
/// code, and the files in the folder "Resources" of the shipped content. Paths have no ending unless said otherwise;
/// one that leads out of the folder throws IoError.
class BuiltIn {
public:
    /// Fills the template's top node, which is not active yet.
    using Builder = std::function<void(Node& root)>;

    /// Adds a template, or replaces the one of that path. An empty builder takes it away.
    static void Register(std::string_view path, Builder builder);
    /// A new tree from the template, complete before any of its hooks run; null when there is no such template.
    static Node* Make(std::string_view path);

    /// The whole of a PNG or JPEG picture, or null. Each call reads the file: keep what you need again. Throws
    /// ParseError for a broken picture.
    static Sprite* LoadSprite(std::string_view path);
    /// The bytes of a text, which may be scrambled: "Lua/main.lua", with its ending.
    static std::optional<std::vector<uint8_t>> LoadText(std::string_view path);
};

}  // namespace runtime
