/*
 * Sends colours to the body and a scaled copy to the meshes on its bone nodes. The body applies
 * its own scale, so `m_scale` is kept here for the bone meshes alone.
 */
#include "objects/display/features/ColorfulFeature.h"

#include "components/option/SceneNodeOption.h"
#include "objects/engine/DynamicObject.h"

namespace LightQz {

void ColorfulFeature::CloneTo(LeakTracker* other, bool bShallowCopy) const {
    Feature::CloneTo(other, bShallowCopy);
    if (auto* copy = dynamic_cast<ColorfulFeature*>(other)) {
        copy->m_scale = m_scale;
    }
}

void ColorfulFeature::SetColor(uint32_t color) {
    // Bits above the lowest 24 are ignored: 0xFF8000 gives 1, about 0.5, and 0.
    const auto channel = [color](int shift) { return static_cast<float>((color >> shift) & 0xFF) / 255; };
    SetVecColor(channel(16), channel(8), channel(0));
}

void ColorfulFeature::SetVecColor(float r, float g, float b) {
    if (m_object) {
        m_object->SetVecColor(r, g, b);
        SetBoneColors(runtime::Scale({r, g, b}, m_scale));
    }
}

runtime::Vec4 ColorfulFeature::GetColorScale() const {
    return m_object ? m_object->GetColorScale() : runtime::Vec4{};
}

bool ColorfulFeature::SetVecColorScale(runtime::Vec4 scale) {
    if (m_object) {
        m_object->SetVecColorScale(scale.x, scale.y, scale.z, scale.w);
    }
    if (!IsInited()) {
        return false;
    }
    // The bone meshes take the scale with the next `SetVecColor`; the fourth component reaches
    // only the body.
    m_scale = {scale.x, scale.y, scale.z};
    return true;
}

void ColorfulFeature::UseDefaultColorScale() {
    if (m_object) {
        m_object->UseDefaultColorScale();
        SetBoneColors({1, 1, 1});
    }
}

void ColorfulFeature::SetBoneColors(runtime::Vec3 color) {
    if (!IsInited()) {
        return;
    }
    for (const runtime::Ref<SceneNodeOption>& option : m_object->GetBoneMapVOZ()) {
        // Pure nodes are skipped, and no alpha is passed.
        if (option && !option->_bPureNode) {
            option->SetColorV3(color.x, color.y, color.z, std::nullopt);
        }
    }
}

}  // namespace LightQz
