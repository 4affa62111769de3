/*
 * Keeps the registered builders and the open scenes, and decides which scene is active. Loading
 * makes a new scene active while its builder runs. `Load` closes the previous scenes on the spot,
 * whereas `UnloadAsync` only marks a scene for `DestroyUnloaded`. In both cases `Close` destroys
 * the nodes and sets the `Scene` object aside until `FreeClosed`, so pointers to it stay valid in
 * the meantime. Destruction hooks may open and close scenes themselves, hence the repeated lookups
 * and restarted loops.
 */
#include "runtime/scene/Scene.h"

#include <algorithm>
#include <map>

#include "runtime/core/Errors.h"
#include "runtime/scene/Node.h"

namespace runtime {

struct Scene::Content {
    std::map<std::string, Builder, std::less<>> builders;
    std::vector<std::unique_ptr<Scene>> open;
    // Closed scenes are kept until the end of the frame, because code running on a destroyed node may still ask for its
    // scene.
    std::vector<std::unique_ptr<Scene>> closed;
    // Null means undecided; `Active` then chooses a scene.
    Scene* active = nullptr;
    // Neither this scene nor `templates` is ever in `open`, so loading and unloading pass them by.
    std::unique_ptr<Scene> kept{new Scene};
    std::unique_ptr<Scene> templates{new Scene};

    Scene* Find(std::string_view name) const {
        const auto found = std::ranges::find_if(
            open, [name](const std::unique_ptr<Scene>& scene) { return !scene->unloading_ && scene->name_ == name; });
        return found == open.end() ? nullptr : found->get();
    }

    const Builder& BuilderOf(std::string_view name) const {
        const auto found = builders.find(name);
        if (found == builders.end()) {
            throw ArgumentError("There is no scene " + std::string(name));
        }
        return found->second;
    }

    Scene* Open(std::string_view name) {
        open.emplace_back(new Scene);
        open.back()->name_ = name;
        return open.back().get();
    }

    /// Nodes that the destruction hooks create go into another scene.
    void Close(Scene* scene) {
        // Marking the scene and clearing `active` must come before the nodes are destroyed.
        // `Active` then passes over this scene when a hook asks for one.
        scene->unloading_ = true;
        if (active == scene) {
            active = nullptr;
        }
        scene->DestroyNodes();
        const auto found = std::ranges::find(open, scene, &std::unique_ptr<Scene>::get);
        if (found != open.end()) {  // a hook may have closed it already
            closed.push_back(std::move(*found));
            open.erase(found);
        }
    }
};

Scene::Content& Scene::Get() {
    static Content& content = *new Content;
    return content;
}

void Scene::DestroyNodes() {
    // The list is read anew in each round, because destroying one root may add or remove others.
    while (!roots_.empty()) {
        Node* root = roots_.back();
        Destroy(root);
        if (!roots_.empty() && roots_.back() == root) {
            roots_.pop_back();  // it is already being destroyed further up the stack
        }
    }
}

void Scene::Register(std::string_view name, Builder builder) {
    if (builder) {
        Get().builders.insert_or_assign(std::string(name), std::move(builder));
    } else if (const auto found = Get().builders.find(name); found != Get().builders.end()) {
        Get().builders.erase(found);
    }
}

void Scene::Load(std::string_view name) {
    Content& content = Get();
    const std::string copy(name);  // the name may belong to a node that is destroyed here
    // A copy, because a hook or the builder itself may replace or remove the registration while it
    // is in use. An unknown name throws here, before anything has been destroyed.
    const Builder build = content.BuilderOf(copy);
    std::vector<Scene*> old;
    for (const std::unique_ptr<Scene>& scene : content.open) {
        old.push_back(scene.get());
    }
    // The new scene is opened after the list of old ones is taken, so it is not closed with them,
    // and before they are closed, so that it is active while their hooks run.
    content.active = content.Open(copy);
    for (Scene* scene : old) {
        content.Close(scene);
    }
    build();
}

Scene* Scene::LoadAdditive(std::string_view name) {
    Content& content = Get();
    const Builder build = content.BuilderOf(name);
    // Fetched before the new scene opens. If no scene is active or open, this creates an unnamed
    // one to return to.
    Scene* before = &Active();
    Scene* scene = content.Open(name);
    content.active = scene;
    const auto goBack = [&] {
        // If the builder has chosen another active scene, that choice stands. If the previous
        // scene is unloading, null lets `Active` pick another.
        if (content.active == scene) {
            content.active = before->unloading_ ? nullptr : before;
        }
    };
    try {
        build();
    } catch (...) {
        // Done before closing, so that the previous scene is active again while the hooks of the
        // failed one run.
        goBack();
        content.Close(scene);
        throw;
    }
    goBack();
    return scene;
}

bool Scene::UnloadAsync(std::string_view name) {
    Scene* scene = Get().Find(name);
    if (scene == nullptr) {
        return false;
    }
    // From here on `Find` ignores the scene, so a second call with this name returns false unless
    // another open scene shares it.
    scene->unloading_ = true;
    return true;
}

void Scene::DestroyUnloaded() {
    Content& content = Get();
    for (std::size_t i = 0; i < content.open.size();) {
        if (content.open[i]->unloading_) {
            content.Close(content.open[i].get());
            i = 0;  // hooks may have opened and closed others
        } else {
            ++i;
        }
    }
}

void Scene::FreeClosed() {
    Get().closed.clear();
}

Scene& Scene::Active() {
    Content& content = Get();
    if (content.active == nullptr) {
        // Takes the earliest opened scene that is not unloading, or else opens an unnamed one, so
        // the result is never null.
        const auto open = std::ranges::find_if(content.open, [](const auto& scene) { return !scene->unloading_; });
        content.active = open != content.open.end() ? open->get() : content.Open("");
    }
    return *content.active;
}

const std::string& Scene::ActiveName() {
    return Active().name_;
}

bool Scene::SetActive(std::string_view name) {
    Scene* scene = Get().Find(name);
    if (scene != nullptr) {
        Get().active = scene;
    }
    return scene != nullptr;
}

std::vector<Scene*> Scene::All() {
    std::vector<Scene*> all;
    for (const std::unique_ptr<Scene>& scene : Get().open) {
        all.push_back(scene.get());
    }
    all.push_back(Get().kept.get());
    return all;
}

void Scene::KeepAcrossScenes(Node* node) {
    if (!node->SetParent(nullptr, Keep::World)) {
        return;  // it is being destroyed
    }
    node->MoveToScene(*Get().kept);
}

Scene& Scene::Templates() {
    return *Get().templates;
}

void Scene::Reset() {
    Content& content = Get();
    constexpr int kMostRounds = 8;  // some nodes create a new node when they are destroyed
    // The limit ends the loop even if every destroyed node creates a successor.
    for (int round = 0; round < kMostRounds && (!content.open.empty() || !content.kept->roots_.empty()); ++round) {
        // Closes at most as many scenes as were open when the round began. If two are open and
        // closing the second makes a hook open a third, the third is left for the next round.
        for (std::size_t count = content.open.size(); count > 0 && !content.open.empty(); --count) {
            content.Close(content.open.front().get());
        }
        content.kept->DestroyNodes();
    }
    content.templates->DestroyNodes();
}

}  // namespace runtime
