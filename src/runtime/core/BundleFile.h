#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

// The layout of a bundle file. Integers are unsigned and little-endian. Nothing is compressed or padded.
//
//     4 bytes   "BNDL"
//     1 byte    version, 1
//     4 bytes   number of assets
//     for each asset:
//         2 bytes   length of the name, at least 1
//         ...       name, UTF-8; unique in the bundle when case is ignored
//         1 byte    kind, see AssetKind
//         4 bytes   length of the content
//         ...       content
//
// The file ends with the content of the last asset.

namespace runtime {

/// What the content of an asset is, and which object `Bundle::Load` makes of it.
enum class AssetKind : uint8_t {
    Image = 1,                // a PNG or JPEG file; gives a Texture2D
    Shader = 2,               // the name of a shader; gives the Shader
    Font = 3,                 // the name of a font family; gives a Font
    Bytes = 4,                // anything; gives a BytesAsset
    Tree = 5,                 // JSON as described in NodeTree.h; gives the root Node of a template
    Scene = 6,                // the same JSON; gives no object, but a scene for `Scene::LoadAdditive`
    TilingImage = 7,          // like Image, but the texture repeats, as scrolling and tiled materials need
    Audio = 8,                // a WAV, Ogg or FLAC file; gives an AudioClip
    Video = 9,                // a movie file; gives a VideoClip
    Clip = 10,                // as described in AssetReaders.h, like the following; gives an AnimationClip
    Controller = 11,          // gives an AnimatorController
    Mesh = 12,                // gives a Mesh
    Sprite = 13,              // gives a Sprite
    OverrideController = 14,  // gives an AnimatorOverrideController
    Timeline = 15,            // gives a Timeline
};

/// Random access to the bytes of a bundle, for sources that transform what they read. One thread uses it at a time,
/// but not always the main thread. Failures throw IoError.
class BundleStream {
public:
    virtual ~BundleStream() = default;
    virtual int64_t Size() = 0;
    /// Fills all of `bytes`. The range always lies within `Size`.
    virtual void ReadAt(int64_t offset, std::span<uint8_t> bytes) = 0;
};

/// The directory of a bundle and access to the contents. It creates no runtime objects, so `Bundle` can open one on a
/// worker thread.
class BundleFile {
public:
    struct Entry {
        std::string name;
        AssetKind kind = AssetKind::Bytes;
        int64_t offset = 0;
        uint32_t size = 0;
    };

    /// Both throw ParseError unless the bytes are a complete bundle.
    explicit BundleFile(std::shared_ptr<BundleStream> stream);
    explicit BundleFile(std::vector<uint8_t> bytes);

    const std::vector<Entry>& Entries() const { return entries_; }
    std::vector<uint8_t> Content(const Entry& entry) const;

private:
    std::shared_ptr<BundleStream> stream_;
    std::vector<Entry> entries_;
};

}  // namespace runtime
