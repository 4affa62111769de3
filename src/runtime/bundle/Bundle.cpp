/*
 * Opens files of named assets and turns their entries into engine objects when they are first
 * asked for. `Adopt` fills the name tables of a parsed file and registers its scenes. `Load` maps
 * a name to an index, `LoadIndex` caches the result or the failure, and `CreateAsset` builds the
 * object, whose references come back through `FindInOpenBundles` and may load further assets. Open
 * bundles share one list, which `Unload` leaves before it drops the file. Workers are given only
 * reading, parsing and decoding, while the steps that create objects are queued for the main
 * thread.
 */
#include "runtime/bundle/Bundle.h"

#include <algorithm>

#include "runtime/animation/AnimatorController.h"
#include "runtime/animation/Timeline.h"
#include "runtime/bundle/AssetReaders.h"
#include "runtime/bundle/NodeTree.h"
#include "runtime/core/Log.h"
#include "runtime/core/Text.h"
#include "runtime/core/ThreadPool.h"
#include "runtime/graphics/Mesh.h"
#include "runtime/platform/Files.h"
#include "runtime/scene/Node.h"
#include "runtime/scene/Routine.h"
#include "runtime/scene/Scene.h"
#include "runtime/sound/AudioClip.h"
#include "runtime/text/Font.h"
#include "runtime/video/VideoClip.h"

namespace runtime {

template const Type& TypeOf<Bundle>();
template const Type& TypeOf<BytesAsset>();
static const Described<Bundle> describedBundle;
static const Described<BytesAsset> describedBytesAsset;

namespace {

constexpr std::string_view kNameOfBytes = "(memory)";
constexpr std::string_view kNameOfStream = "(stream)";

/// Counts one level of assets that load the assets they refer to while they are being built. Each level takes stack.
class AssetNesting {
public:
    // Throws before counting. A constructor that throws has no matching destructor call, so the
    // count stays balanced. Sixteen levels can be open at once and the seventeenth throws. The
    // count is shared by all bundles, so a chain that crosses from one to another is limited as
    // well.
    AssetNesting() {
        if (depth_ == kMaxDepth) {
            throw ParseError("The chain of assets that refer to each other is too long");
        }
        ++depth_;
    }
    ~AssetNesting() { --depth_; }
    AssetNesting(const AssetNesting&) = delete;
    AssetNesting& operator=(const AssetNesting&) = delete;

private:
    static constexpr int kMaxDepth = 16;
    static inline int depth_ = 0;
};

/// In the order of opening.
std::vector<Bundle*>& OpenBundles() {
    // Not destroyed at exit, so a bundle that is closed late still finds the list.
    static auto& bundles = *new std::vector<Bundle*>;
    return bundles;
}

/// The name without its folders and its extension.
std::string_view ShortAssetName(std::string_view name) {
    // A missing slash gives npos, which wraps to 0 and removes nothing; a missing dot gives npos,
    // which keeps the rest. Only the last extension goes: "ui/skin.png" gives "skin" and
    // "ui/a.b.png" gives "a.b".
    name.remove_prefix(name.rfind('/') + 1);
    return name.substr(0, name.rfind('.'));
}

std::string ContentAsString(const BundleFile& file, const BundleFile::Entry& entry) {
    const std::vector<uint8_t> bytes = file.Content(entry);
    return {bytes.begin(), bytes.end()};
}

/// Any thread. Logs a failure and returns null.
template <class Open>
std::shared_ptr<const BundleFile> TryOpenBundle(const Open& open, std::string_view name) {
    try {
        // `open` runs inside the try block, so a failure to read the file is handled like a
        // failure to parse it.
        return std::make_shared<const BundleFile>(open());
    } catch (const std::exception& error) {
        Log::Error("The bundle " + std::string(name) + " cannot be opened: " + error.what());
        return nullptr;
    }
}

}  // namespace

void BytesAsset::Describe(TypeInfo<BytesAsset>& type) {
    type.Name("NativeEngine.BytesAsset").Property("name", &BytesAsset::Name, &BytesAsset::SetName);
}

void Bundle::Describe(TypeInfo<Bundle>& type) {
    type.Name("NativeEngine.Bundle");
}

// Opening and closing -------------------------------------------------------------------------------------------

Bundle* Bundle::FromFile(std::string_view path) {
    return Adopt(TryOpenBundle([path] { return BundleFile(Files::Read(path)); }, path), path);
}

Bundle* Bundle::FromBytes(std::vector<uint8_t> bytes) {
    // The lambda runs before `TryOpenBundle` returns, so it can capture the parameter by reference
    // and move the bytes on without a copy.
    return Adopt(TryOpenBundle([&bytes] { return BundleFile(std::move(bytes)); }, kNameOfBytes), kNameOfBytes);
}

Bundle* Bundle::FromStream(std::shared_ptr<BundleStream> stream) {
    return Adopt(TryOpenBundle([&stream] { return BundleFile(stream); }, kNameOfStream), kNameOfStream);
}

std::shared_ptr<BundleRequest> Bundle::FromFileAsync(std::string_view path) {
    // The lambda owns a copy of the path, because the caller's view may be gone when the worker
    // runs.
    return OpenAsync([path = std::string(path)] { return BundleFile(Files::Read(path)); }, path);
}

std::shared_ptr<BundleRequest> Bundle::FromStreamAsync(std::shared_ptr<BundleStream> stream) {
    return OpenAsync([stream] { return BundleFile(stream); }, kNameOfStream);
}

std::shared_ptr<BundleRequest> Bundle::OpenAsync(std::function<BundleFile()> open, std::string_view name) {
    auto request = std::make_shared<BundleRequest>();
    // The worker holds the request weakly, because only the main thread may drop its references.
    ThreadPool::Queue([open = std::move(open), name = std::string(name), weak = std::weak_ptr(request)] {
        // The worker opens the file and hands it over; the bundle itself is made in the
        // main-thread step. If the request was dropped by then, the file is released without being
        // adopted, so no bundle appears that nobody knows of.
        ThreadPool::QueueMain([file = TryOpenBundle(open, name), name, weak] {
            if (const auto waiting = weak.lock()) {
                waiting->bundle_ = Adopt(file, name);
                // Set after a failure too. `Adopt` gives null for a null file, so a waiting
                // routine goes on and finds no bundle.
                waiting->done_ = true;
            }
        });
    });
    return request;
}

Bundle* Bundle::Adopt(std::shared_ptr<const BundleFile> file, std::string_view name) {
    if (file == nullptr) {
        return nullptr;
    }
    auto* bundle = Make<Bundle>();
    bundle->SetName(name);
    bundle->file_ = std::move(file);
    const std::vector<BundleFile::Entry>& entries = bundle->file_->Entries();
    // Scenes get a slot as well, although `Load` does not find them, so that one index fits both
    // the entries and the slots.
    bundle->slots_.resize(entries.size());
    for (std::size_t i = 0; i < entries.size(); ++i) {
        if (entries[i].kind != AssetKind::Scene) {
            bundle->names_.push_back(entries[i].name);
            // A full name takes precedence over the short name of another asset.
            bundle->indices_.insert_or_assign(text::ToLower(entries[i].name), i);
            // Unlike the line above, this does not overwrite: of "a/skin.png" and "b/skin.png",
            // the first keeps "skin". An asset whose full name is "skin" takes it over, whether it
            // comes earlier or later in the file.
            bundle->indices_.try_emplace(text::ToLower(ShortAssetName(entries[i].name)), i);
        }
    }
    OpenBundles().push_back(bundle);
    bundle->RegisterScenes(true);
    return bundle;
}

// The builders hold a plain pointer to this bundle, so they must be withdrawn before it goes away.
// Withdrawing reads the scene names from the entries, which is why `Unload` calls this while
// `file_` is still set.
void Bundle::RegisterScenes(bool available) {
    const std::vector<BundleFile::Entry>& entries = file_->Entries();
    for (std::size_t i = 0; i < entries.size(); ++i) {
        if (entries[i].kind == AssetKind::Scene) {
            Scene::Register(ShortAssetName(entries[i].name),
                            available ? Scene::Builder([this, i] { BuildScene(i); }) : nullptr);
            hasScenes_ = true;
        }
    }
}

void Bundle::Unload(bool withObjects) {
    if (!IsOpen()) {
        return;
    }
    // Comes first, so that the loop below does not register the scenes of this bundle again.
    // `Reset` also relies on it to reach the end of its loop.
    std::erase(OpenBundles(), this);
    if (hasScenes_) {
        RegisterScenes(false);
        // Goes in the order of opening, so the bundle opened last also registers last, just as
        // when they were opened.
        for (Bundle* other : OpenBundles()) {
            other->RegisterScenes(true);  // It may have a scene of the same name.
        }
    }
    // This drops only the bundle's own share of the file. `BuildScene` holds another while it
    // runs, so its entry stays valid.
    file_ = nullptr;
    names_.clear();
    indices_.clear();
    slots_.clear();
    // The list is taken out of the member first, so `created_` is already empty if destroying an
    // object leads back to this bundle. Without `withObjects` the loop does nothing and only the
    // references are dropped.
    for (const Ref<Object>& object : std::exchange(created_, {})) {
        if (withObjects) {
            Destroy(object.Get());
        }
    }
}

void Bundle::Reset() {
    // Each `Unload` removes its bundle from the list. The list is read again every time instead of
    // being iterated, because it shrinks meanwhile.
    while (!OpenBundles().empty()) {
        OpenBundles().back()->Unload(true);
    }
}

// Loading -------------------------------------------------------------------------------------------------------

Object* Bundle::Load(std::string_view name) {
    // After `Unload` the map is empty, so a closed bundle gives null here before `slots_` or
    // `file_` is used.
    const auto found = indices_.find(text::ToLower(name));
    return found != indices_.end() ? LoadIndex(found->second, nullptr) : nullptr;
}

std::vector<Object*> Bundle::LoadAll() {
    std::vector<Object*> assets;
    for (std::size_t i = 0; i < names_.size(); ++i) {
        if (Object* asset = Load(names_[i])) {
            assets.push_back(asset);
        }
    }
    return assets;
}

std::shared_ptr<BundleRequest> Bundle::LoadAsync(std::string_view name) {
    return LoadNamesAsync({std::string(name)});
}

std::shared_ptr<BundleRequest> Bundle::LoadAllAsync() {
    return LoadNamesAsync(names_);
}

// Works in three stages. The caller's thread reads the image files, a worker decodes them, and
// `finish` creates the objects on the main thread. Assets of other kinds gain nothing from the
// worker: they are loaded completely in `finish`.
std::shared_ptr<BundleRequest> Bundle::LoadNamesAsync(std::vector<std::string> names) {
    struct ImageJob {
        std::size_t index;
        std::vector<uint8_t> file;
        Image image;
    };
    // An image that cannot be read or decoded here is tried again by `Load`, which reports the failure.
    auto jobs = std::make_shared<std::vector<ImageJob>>();
    for (const std::string& name : names) {
        const auto found = indices_.find(text::ToLower(name));
        if (found == indices_.end() || slots_[found->second].object) {
            continue;
        }
        const BundleFile::Entry& entry = file_->Entries()[found->second];
        if (entry.kind == AssetKind::Image || entry.kind == AssetKind::TilingImage) {
            try {
                // The job gets its own copy of the bytes, so the worker needs neither the bundle
                // nor its file, and the bundle may be unloaded while the images are decoded.
                jobs->push_back({found->second, file_->Content(entry), {}});
            } catch (const Error&) {
            }
        }
    }

    auto request = std::make_shared<BundleRequest>();
    request->bundle_ = this;
    auto finish = [jobs, names = std::move(names), weak = std::weak_ptr(request)] {
        // The locked pointer also keeps the request alive while the assets are being loaded below.
        const auto waiting = weak.lock();
        if (waiting == nullptr) {
            return;
        }
        // Set before the bundle is checked, so a request whose bundle was unloaded meanwhile still
        // finishes, with no assets, instead of leaving a routine waiting.
        waiting->done_ = true;
        Bundle* bundle = waiting->GetBundle();
        if (bundle == nullptr || !bundle->IsOpen()) {
            return;
        }
        // The decoded images go first. The loads by name below, and trees that refer to these
        // images, then find the slots filled and do not decode again. The indices still fit,
        // because a bundle is given its file only once.
        for (ImageJob& job : *jobs) {
            bundle->LoadIndex(job.index, job.image.pixels.empty() ? nullptr : &job.image);
        }
        for (const std::string& name : names) {
            // A missing or damaged asset is stored as null here and skipped by `Assets`.
            waiting->assets_.emplace_back(bundle->Load(name));
        }
    };
    ThreadPool::Queue([jobs, finish = std::move(finish)] {
        for (ImageJob& job : *jobs) {
            try {
                job.image = DecodeImage(job.file);
            } catch (const std::exception&) {
            }
        }
        // Queued only after the loop, so the worker is done with the jobs when the main thread
        // starts to use them.
        ThreadPool::QueueMain(finish);
    });
    return request;
}

// Builds the asset on first use and returns the same object afterwards. If that object has been
// destroyed since, the slot counts as empty and the asset is built again. An exception ends at
// this level: when a tree refers to a damaged sprite, the sprite is logged and marked, and the
// tree gets null from its finder.
Object* Bundle::LoadIndex(std::size_t index, Image* decoded) {
    Slot& slot = slots_[index];
    if (!slot.object && !slot.damaged) {
        const BundleFile::Entry& entry = file_->Entries()[index];
        try {
            // The slot itself is passed, not a local variable. A nested load of the same name then
            // finds the unfinished object instead of building it again without end, and the
            // handler below can destroy whatever was made before the failure.
            CreateAsset(entry, decoded, slot.object);
        } catch (const std::exception& error) {
            Log::Error("The asset " + entry.name + " of the bundle " + name_ + " cannot be loaded: " + error.what());
            Destroy(slot.object.Get());
            slot.damaged = true;
        }
    }
    return slot.object.Get();
}

void Bundle::CreateAsset(const BundleFile::Entry& entry, Image* decoded, Ref<Object>& asset) {
    switch (entry.kind) {
        case AssetKind::Shader:
            // Shaders are shared by all bundles, so they keep their names and outlive `Unload`.
            asset = Shader::Register(ContentAsString(*file_, entry));
            return;
        case AssetKind::Image:
        case AssetKind::TilingImage: {
            Texture2D* texture =
                Texture2D::From(decoded != nullptr ? std::move(*decoded) : DecodeImage(file_->Content(entry)));
            texture->SetRepeat(entry.kind == AssetKind::TilingImage);
            asset = texture;
            break;
        }
        case AssetKind::Font: {
            const std::string family = ContentAsString(*file_, entry);
            if (family.find_first_of("/\\") != std::string::npos) {
                throw ParseError("A font family cannot be a path");
            }
            asset = Font::Load(family);
            break;
        }
        case AssetKind::Bytes: {
            auto* bytes = Make<BytesAsset>();
            // Stored before the content is read. If reading throws, `LoadIndex` finds the object
            // in the slot and destroys it; the mesh below follows the same rule.
            asset = bytes;
            bytes->bytes = file_->Content(entry);
            break;
        }
        case AssetKind::Audio: asset = AudioClip::FromFile(file_->Content(entry)); break;
        case AssetKind::Video: asset = VideoClip::FromFile(file_->Content(entry)); break;
        // This and the next kinds start out empty. Their content is read further down, once the
        // object is stored and named, because it may refer to other assets.
        case AssetKind::Clip: asset = Make<AnimationClip>(); break;
        case AssetKind::Controller: asset = Make<AnimatorController>(); break;
        case AssetKind::OverrideController: asset = Make<AnimatorOverrideController>(); break;
        case AssetKind::Timeline: asset = Make<Timeline>(); break;
        case AssetKind::Sprite: asset = Make<Sprite>(); break;
        case AssetKind::Mesh: {
            auto* mesh = Make<Mesh>();
            asset = mesh;
            ReadMesh(file_->Content(entry), *mesh);
            break;
        }
        case AssetKind::Tree:
        case AssetKind::Scene: asset = Node::CreateTemplate(); break;
    }
    asset->SetName(ShortAssetName(entry.name));
    // Shaders have returned before this point, so `Unload` does not destroy them.
    created_.push_back(asset);
    // The object is already stored as the asset, so assets can refer to each other in a cycle.
    const AssetFinder findAsset = std::bind_front(&Bundle::FindInOpenBundles, this);
    if (auto* root = dynamic_cast<Node*>(asset.Get())) {
        BuildTree(entry, *root);
    } else if (auto* clip = dynamic_cast<AnimationClip*>(asset.Get())) {
        // Only the kinds whose content can load further assets count as a level; `BuildTree`
        // counts its own. An image or a sound ends the chain.
        const AssetNesting nesting;
        ReadClip(ContentAsString(*file_, entry), *clip, findAsset);
    } else if (auto* sprite = dynamic_cast<Sprite*>(asset.Get())) {
        const AssetNesting nesting;
        ReadSprite(ContentAsString(*file_, entry), *sprite, findAsset);
    } else if (auto* overrides = dynamic_cast<AnimatorOverrideController*>(asset.Get())) {
        const AssetNesting nesting;
        ReadOverrideController(ContentAsString(*file_, entry), *overrides, findAsset);
    } else if (auto* controller = dynamic_cast<AnimatorController*>(asset.Get())) {
        const AssetNesting nesting;
        ReadController(ContentAsString(*file_, entry), *controller, findAsset, created_);
    } else if (auto* timeline = dynamic_cast<Timeline*>(asset.Get())) {
        const AssetNesting nesting;
        ReadTimeline(ContentAsString(*file_, entry), *timeline, findAsset, created_);
    }
}

void Bundle::BuildTree(const BundleFile::Entry& entry, Node& root) {
    const AssetNesting nesting;
    const AssetFinder findAsset = std::bind_front(&Bundle::FindInOpenBundles, this);
    // The root gets its active state only after the whole tree is built. Materials of the tree are
    // added to `created_`, so `Unload(true)` destroys them even when the tree is a scene, whose
    // nodes are not in that list.
    root.SetActive(BuildNodeTree(ContentAsString(*file_, entry), root, findAsset, created_));
}

void Bundle::BuildScene(std::size_t index) {
    const std::shared_ptr<const BundleFile> file = file_;  // A hook of the scene may unload the bundle.
    const BundleFile::Entry& entry = file->Entries()[index];
    Node* root = Node::Create(ShortAssetName(entry.name));
    // Keeps the nodes inactive until `BuildTree` sets the state that the file asks for.
    root->SetActive(false);
    try {
        BuildTree(entry, *root);
    } catch (...) {
        // A scene has no slot to mark as damaged, so the partial tree is removed and the error
        // goes on to the caller.
        Destroy(root);
        throw;
    }
}

// The bundle's own assets come first, then those of the others in the order of opening. If two
// bundles each have a "skin", a tree gets the one from its own bundle. An asset found elsewhere
// resolves its own references starting from its own bundle.
Object* Bundle::FindInOpenBundles(const std::string& name) {
    Object* asset = Load(name);
    for (std::size_t i = 0; asset == nullptr && i < OpenBundles().size(); ++i) {
        asset = OpenBundles()[i]->Load(name);
    }
    return asset;
}

// BundleRequest -------------------------------------------------------------------------------------------------

std::vector<Object*> BundleRequest::Assets() const {
    std::vector<Object*> assets;
    for (const Ref<Object>& asset : assets_) {
        // Skips the assets that could not be loaded and those destroyed since, so the result can
        // be shorter than the list of names.
        if (asset) {
            assets.push_back(asset.Get());
        }
    }
    return assets;
}

Wait UntilDone(const std::shared_ptr<BundleRequest>& request) {
    // The condition holds the request, so a waiting routine keeps it from being cancelled even if
    // the caller has dropped it.
    return {Wait::Until::Ready, [request] { return request->Done(); }};
}

}  // namespace runtime
