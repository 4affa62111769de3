#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace runtime {

class Node;

/// A group of top-level nodes that is loaded and unloaded as one.
class Scene {
public:
    /// Builds a scene's nodes; they are made in the scene that is being loaded.
    using Builder = std::function<void()>;

    /// Adds a scene to the list of those that can be loaded, or replaces the one of that name. An empty builder
    /// takes it off the list. Scene bundles do so while they are open.
    static void Register(std::string_view name, Builder builder);
    /// Ends every scene and its nodes except the kept ones, then builds this one. Throws ArgumentError for an
    /// unknown name.
    static void Load(std::string_view name);
    /// Its nodes have woken when it returns.
    static Scene* LoadAdditive(std::string_view name);
    /// Ends the scene with its nodes in step 10 of the frame; false when no such scene is loaded.
    static bool UnloadAsync(std::string_view name);

    static Scene& Active();
    static const std::string& ActiveName();
    static bool SetActive(std::string_view name);
    /// Open ones in the order of loading, and last the one that holds the kept nodes.
    static std::vector<Scene*> All();
    /// The node, with all below it, survives every change of scene. It moves to the top.
    static void KeepAcrossScenes(Node* node);

    const std::string& Name() const { return name_; }
    /// The top-level nodes, in order.
    const std::vector<Node*>& Roots() const { return roots_; }

    /// Ends all scenes at once, the kept nodes too. For tests and at exit.
    static void Reset();

    // The frame loop's steps.
    static void EndUnloaded();
    static void Tidy();

private:
    friend class Node;
    struct Content;
    static Content& Get();

    Scene() = default;
    void EndNodes();

    std::string name_;
    std::vector<Node*> roots_;
    bool unloading_ = false;
};

}  // namespace runtime
