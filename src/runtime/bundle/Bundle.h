#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "runtime/core/BundleFile.h"
#include "runtime/core/Types.h"

namespace runtime {

class BundleRequest;
class Node;
struct Image;
struct Wait;

/// The object for an asset of the kind `AssetKind::Bytes`.
class BytesAsset final : public Object {
public:
    std::vector<uint8_t> bytes;

    static void Describe(TypeInfo<BytesAsset>& type);
};

/// An open file of named assets, from which resources load their textures, shaders, fonts, templates and scenes.
/// BundleFile.h has the layout of the file and NodeTree.h that of a tree. Damaged data is logged and gives null;
/// only for a damaged scene does `Scene::LoadAdditive` throw.
///
/// A bundle stays open until `Unload`, whether or not anything refers to it. While it is open, trees of other bundles
/// can refer to its assets and `Scene::LoadAdditive` finds its scenes by their short names.
class Bundle final : public Object {
public:
    static Bundle* FromFile(std::string_view path);
    static Bundle* FromBytes(std::vector<uint8_t> bytes);
    /// The bundle keeps the stream and reads from it until `Unload`.
    static Bundle* FromStream(std::shared_ptr<BundleStream> stream);
    // The same on a worker thread.
    static std::shared_ptr<BundleRequest> FromFileAsync(std::string_view path);
    static std::shared_ptr<BundleRequest> FromStreamAsync(std::shared_ptr<BundleStream> stream);

    /// The names of the assets in the order of the file, without the scenes.
    const std::vector<std::string>& Names() const { return names_; }

    /// The asset of that name, or null. Case is ignored, and the short name works too: "skin" for "ui/skin.png". The
    /// object is named with the short name, and every call returns the same one until it is destroyed.
    ///
    /// A tree gives a template: it belongs to no scene and its components never wake. `Clone` makes a live copy.
    Object* Load(std::string_view name);
    /// Null for an asset of another type.
    template <class T>
    T* Load(std::string_view name) {
        return dynamic_cast<T*>(Load(name));
    }
    /// The assets in the order of `Names`, without the damaged ones.
    std::vector<Object*> LoadAll();
    // The same with the images decoded on a worker thread.
    std::shared_ptr<BundleRequest> LoadAsync(std::string_view name);
    std::shared_ptr<BundleRequest> LoadAllAsync();

    /// Closes the bundle, which is empty from then on. `withObjects` also destroys the objects that were loaded from
    /// it; otherwise they stay and belong to their users. A second call does nothing.
    void Unload(bool withObjects);
    bool IsOpen() const { return file_ != nullptr; }

    /// Unloads every bundle with its objects. For tests and at exit.
    static void Reset();

    static void Describe(TypeInfo<Bundle>& type);

private:
    struct Slot {
        Ref<Object> object;
        bool damaged = false;  // It is reported once and not parsed again.
    };

    static Bundle* Adopt(std::shared_ptr<const BundleFile> file, std::string_view name);
    static std::shared_ptr<BundleRequest> OpenAsync(std::function<BundleFile()> open, std::string_view name);
    void RegisterScenes(bool available);
    std::shared_ptr<BundleRequest> LoadNamesAsync(std::vector<std::string> names);
    Object* LoadIndex(std::size_t index, Image* decoded);
    void CreateAsset(const BundleFile::Entry& entry, Image* decoded, Ref<Object>& asset);
    void BuildTree(const BundleFile::Entry& entry, Node& root);
    void BuildScene(std::size_t index);
    Object* FindInOpenBundles(const std::string& name);

    void OnDestroyed() override { Unload(false); }
    bool IsAsset() const override { return !IsOpen(); }

    std::shared_ptr<const BundleFile> file_;
    std::vector<std::string> names_;
    std::unordered_map<std::string, std::size_t> indices_;  // by full and by short name, in lower case
    std::vector<Slot> slots_;                               // one for each entry of the file
    std::vector<Ref<Object>> created_;                      // what `Unload` can destroy
    bool hasScenes_ = false;
};

extern template const Type& TypeOf<Bundle>();
extern template const Type& TypeOf<BytesAsset>();

/// An asynchronous operation of `Bundle`. It finishes in step 3 of a later frame. Dropping the request before that
/// cancels it.
class BundleRequest {
public:
    bool Done() const { return done_; }
    float Progress() const { return done_ ? 1.0f : 0.0f; }
    /// The bundle that was opened or is loaded from. Null while it is being opened and when that failed.
    Bundle* GetBundle() const { return bundle_.Get(); }
    /// The assets that were loaded. Empty when they are missing or the bundle was unloaded meanwhile.
    std::vector<Object*> Assets() const;

private:
    friend class Bundle;

    Ref<Bundle> bundle_;
    std::vector<Ref<Object>> assets_;
    bool done_ = false;
};

/// For routines: `co_yield UntilDone(request);`.
Wait UntilDone(const std::shared_ptr<BundleRequest>& request);

}  // namespace runtime
