#include "objects/overlays/floating/FloatStringResource.h"

#include "data/stream/ReadCount.h"
#include "kernel/core/LDebug.h"
#include "runtime/core/Log.h"

namespace LightQz {

void FloatStringClipData::Read(RuvoStream& lf, int32_t /*version*/, int32_t /*readType*/) {
    constexpr uint32_t kMinClipSize = 21;
    m_version = lf.ReadUInt();
    for (int32_t count = ReadCount(lf, kMinClipSize); count > 0; --count) {
        m_ListData.emplace_back(std::make_shared<AnimationClipData>())->Read(lf, 1, 0);
    }
}

void FloatStringClipData::Save(RuvoStream& lf, int32_t /*version*/, int32_t /*readType*/) const {
    lf.WriteUInt(m_version);
    lf.WriteUInt(static_cast<uint32_t>(m_ListData.size()));
    for (const auto& clip : m_ListData) {
        clip->Save(lf, 1, 0);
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
