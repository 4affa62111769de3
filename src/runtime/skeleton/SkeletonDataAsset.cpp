/*
 * Loads the source of a skeleton on demand and turns it into data that its users share. Skel2DData
 * holds the source as text or bytes and falls back to its file while the requested form is empty.
 * SkeletonDataAsset passes that source with the first atlas to SkeletonData::Read and keeps the
 * result.
 */
#include "runtime/skeleton/SkeletonDataAsset.h"

#include <algorithm>

#include "runtime/core/Log.h"
#include "runtime/platform/Files.h"

namespace runtime {

static const Described<SkeletonAtlasAsset> describedSkeletonAtlasAsset;
static const Described<SkeletonDataAsset> describedSkeletonDataAsset;

const std::string& Skel2DData::text() {
    if (m_text.empty() && !path.empty()) {
        m_text = Files::ReadText(path);
    }
    return m_text;
}

void Skel2DData::Settext(std::string value) {
    m_text = std::move(value);
    // The flag decides which form Data reads; the other form keeps its old content.
    isBytes = false;
}

const std::vector<uint8_t>& Skel2DData::bytes() {
    if (m_bytes.empty() && !path.empty()) {
        m_bytes = Files::Read(path);
    }
    return m_bytes;
}

void Skel2DData::Setbytes(std::vector<uint8_t> value) {
    m_bytes = std::move(value);
    isBytes = true;
}

void SkeletonAtlasAsset::Describe(TypeInfo<SkeletonAtlasAsset>& type) {
    type.Name("NativeEngine.SkeletonAtlasAsset");
}

void SkeletonDataAsset::Describe(TypeInfo<SkeletonDataAsset>& type) {
    type.Name("NativeEngine.SkeletonDataAsset");
}

// The result is cached, so changing the source, atlas or scale after the first call has no effect
// on it.
const std::shared_ptr<const SkeletonData>& SkeletonDataAsset::Data() {
    if (data_ != nullptr) {
        return data_;
    }
    try {
        const std::string source = skeletonJSON.isBytes
                                       ? std::string(skeletonJSON.bytes().begin(), skeletonJSON.bytes().end())
                                       : skeletonJSON.text();
        const std::string_view atlas = Atlas() != nullptr ? Atlas()->text : std::string_view();
        data_ = std::make_shared<const SkeletonData>(SkeletonData::Read(source, atlas, scale));
    } catch (const Error& error) {
        Log::Error("The 2D skeleton " + Name() + " cannot be read: " + error.what());
        // Caching empty data after a failure keeps later calls from reading and logging again.
        data_ = std::make_shared<const SkeletonData>();
    }
    return data_;
}

Material* SkeletonDataAsset::GetMaterial() const {
    return Atlas() != nullptr && !Atlas()->materials.empty() ? Atlas()->materials.front().Get() : nullptr;
}

float SkeletonDataAsset::MixDuration(std::string_view from, std::string_view to) const {
    // The shortest list bounds the search, so incomplete entries are ignored. Direction matters: a
    // duration for "walk" to "run" does not apply to "run" to "walk". The first matching entry
    // wins.
    for (std::size_t i = 0; i < std::min({fromAnimation.size(), toAnimation.size(), duration.size()}); ++i) {
        if (fromAnimation[i] == from && toAnimation[i] == to) {
            return duration[i];
        }
    }
    return defaultMix;
}

}  // namespace runtime
