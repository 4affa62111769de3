#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "runtime/graphics/Material.h"
#include "runtime/skeleton/SkeletonData.h"

namespace runtime {

/// The source of a skeleton, as a string or as bytes. While it is empty, it is read from the file at its path.
class Skel2DData {
public:
    Skel2DData() = default;
    explicit Skel2DData(std::string file) : path(std::move(file)) {}

    const std::string& text();
    void Settext(std::string value);
    const std::vector<uint8_t>& bytes();
    void Setbytes(std::vector<uint8_t> value);

    std::string path;
    std::string name;
    bool isBytes = true;  // which of the two was set last

private:
    std::string m_text;
    std::vector<uint8_t> m_bytes;
};

/// The regions of a skeleton's texture, as SkeletonData.h describes them, and the material that draws them.
class SkeletonAtlasAsset final : public Object {
public:
    std::string text;
    std::vector<Ref<Material>> materials;

    static void Describe(TypeInfo<SkeletonAtlasAsset>& type);
};

/// Everything from which a kind of skeleton is built. All its `SkeletonAnimation` components share it. A skeleton is
/// drawn as one mesh, so only the first atlas and the first material of that are used.
class SkeletonDataAsset final : public Object {
public:
    Skel2DData& SeletonJSON() { return skeletonJSON; }
    void SetSeletonJSON(Skel2DData source) { skeletonJSON = std::move(source); }
    static Skel2DData GetSkeletonJSON(std::string path) { return Skel2DData(std::move(path)); }

    /// Reads the source at the first call. A source that cannot be read is logged once and gives data without bones.
    const std::shared_ptr<const SkeletonData>& Data();
    Material* GetMaterial() const;
    /// The seconds over which one animation blends into another.
    float MixDuration(std::string_view from, std::string_view to) const;

    std::vector<Ref<SkeletonAtlasAsset>> atlasAssets;
    float scale = 0.01f;  // world units for each unit of the source
    // Equal indexes give the mix duration of a pair of animations. All other pairs have the default.
    std::vector<std::string> fromAnimation, toAnimation;
    std::vector<float> duration;
    float defaultMix = 0;

    static void Describe(TypeInfo<SkeletonDataAsset>& type);

private:
    SkeletonAtlasAsset* Atlas() const { return atlasAssets.empty() ? nullptr : atlasAssets.front().Get(); }

    Skel2DData skeletonJSON;
    std::shared_ptr<const SkeletonData> data_;
};

}  // namespace runtime
