/*
 * Reads the float-string resource into animation clips. LoadCustom parses the loaded bytes through
 * FloatStringClipData, whose Fields hands each clip the same archive in turn.
 */
#include "objects/overlays/floating/FloatStringResource.h"

#include "data/stream/RecordArchive.h"
#include "kernel/core/LDebug.h"
#include "runtime/core/Log.h"

namespace LightQz {

void FloatStringClipData::Fields(RecordArchive& field) {
    constexpr uint32_t kMinClipSize = 21;
    field(m_version);
    const std::size_t count = field.StrictCount(m_ListData.size(), kMinClipSize);
    for (std::size_t i = 0; i < count; ++i) {
        // When reading, each pass appends a new clip, so the list must start empty; otherwise clip
        // i already exists.
        auto& clip = field.Reading() ? m_ListData.emplace_back(std::make_shared<AnimationClipData>()) : m_ListData[i];
        clip->Fields(field);
    }
}

bool FloatStringResource::LoadCustom() {
    if (!HasData()) {
        return false;
    }
    m_aAnimationClipData = nullptr;
    try {
        auto clips = std::make_unique<FloatStringClipData>();
        clips->Read(*m_Streamdata, 1, 0);
        // The clips are stored only after the whole read succeeded, so an exception leaves
        // IsLoaded false.
        m_aAnimationClipData = std::move(clips);
    } catch (...) {
        runtime::Log::Caught("Parsing " + name());
    }
    return IsLoaded();
}

void FloatStringResource::DestroySceneNode(runtime::Object* /*obj*/) {
    LDebug::Warning("调用错误，不应该有这个调用", {}, {}, 2);
}

}  // namespace LightQz
