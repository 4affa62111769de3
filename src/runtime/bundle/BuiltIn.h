#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string_view>
#include <vector>

namespace runtime {

class Node;
class Sprite;

/// Assets that ship with the client and are available before any download, looked up by path. Templates are built in
/// code; files are read from the folder "Resources" of the shipped content. Paths have no extension unless stated
/// otherwise. A path that leaves the folder throws IoError.
class BuiltIn {
public:
    /// Populates the root node of the template, which is still inactive.
    using Builder = std::function<void(Node& root)>;

    /// Adds a template, or replaces the one with that path. An empty builder removes it.
    static void Register(std::string_view path, Builder builder);
    /// Instantiates the template, or returns null if it does not exist. The tree is complete before any hook runs.
    static Node* Make(std::string_view path);

    /// Loads a PNG or JPEG file as a sprite, or returns null if it is missing. Every call reads the file again. Throws
    /// ParseError for a corrupt image.
    static Sprite* LoadSprite(std::string_view path);
    /// Returns the raw bytes of a text file, which may be scrambled. The path includes the extension: "Lua/main.lua".
    static std::optional<std::vector<uint8_t>> LoadText(std::string_view path);
};

}  // namespace runtime
