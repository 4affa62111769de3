#pragma once

#include "resources/loaders/templates/IEngineObjectConstructor.h"
#include "runtime/graphics/Camera.h"

namespace LightQz {

/// Reads the settings of a UI's camera and adds the camera.
class ForUICameraConstructor final : public IOutterConstructor {
public:
    bool LoadData(RuvoStream& stream) override;
    runtime::Object* Instantiate(runtime::Node& node, eCullLayerDefine layer,
                                 const InstantiatedObjects& master) override;

private:
    bool m_enabled = true;
    float m_farClip = 0, m_nearClip = 0;
    bool m_hdr = false, m_multisampling = false;
    runtime::ClearFlags m_clearFlags{};
    runtime::Color m_background;  // Stored only for `ClearFlags::Color`.
    float m_depth = 0;
    bool m_orthographic = true;
    float m_projectionValue = 0;  // The orthographic size, or else the field of view.
    runtime::Rect m_viewport;
    uint32_t m_cullingMask = 0;
};

}  // namespace LightQz
