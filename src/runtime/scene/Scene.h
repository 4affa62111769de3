#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace runtime {

class Node;

/// A group of root nodes that are loaded and unloaded together.
class Scene {
public:
    /// Creates the nodes of a scene. New root nodes belong to the scene that is being loaded.
    using Builder = std::function<void()>;

    /// Adds a loadable scene, or replaces the one with that name. An empty builder removes it. Scene bundles register
    /// their scenes while they are open.
    static void Register(std::string_view name, Builder builder);
    /// Destroys all scenes and their nodes, except nodes passed to `KeepAcrossScenes`, then builds this scene. Throws
    /// ArgumentError for an unknown name.
    static void Load(std::string_view name);
    /// Loads the scene in addition to the open ones. `Wake` has run on its components when this returns.
    static Scene* LoadAdditive(std::string_view name);
    /// Destroys the scene and its nodes in step 10 of the frame. Returns false if no such scene is loaded.
    static bool UnloadAsync(std::string_view name);

    static Scene& Active();
    static const std::string& ActiveName();
    static bool SetActive(std::string_view name);
    /// The open scenes in the order of loading, followed by the scene that holds the kept nodes.
    static std::vector<Scene*> All();
    /// Makes the node a root that survives every change of scene, together with its descendants.
    static void KeepAcrossScenes(Node* node);

    /// Holds the nodes of `Node::CreateTemplate`. It is not part of `All`, and no change of scene affects it.
    static Scene& Templates();

    const std::string& Name() const { return name_; }
    /// The top-level nodes, in order.
    const std::vector<Node*>& Roots() const { return roots_; }

    /// Destroys all scenes immediately, including the kept nodes and the templates. Used by tests and at exit.
    static void Reset();

    // The frame loop's steps.
    static void DestroyUnloaded();
    static void FreeClosed();

private:
    friend class Node;
    struct Content;
    static Content& Get();

    Scene() = default;
    void DestroyNodes();

    std::string name_;
    std::vector<Node*> roots_;
    bool unloading_ = false;
};

}  // namespace runtime
