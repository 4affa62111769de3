/*
 * Writes its two values to the flare effect of the main camera on each update, and keeps the
 * effect it found until that reference becomes empty.
 */
#include "lua_api/behaviours/SpreadCamera.h"

#include "render/post/image/BloomAndLensFlares.h"

namespace luaBridge {

static const runtime::Described<SpreadCamera> describedSpreadCamera;

void SpreadCamera::Describe(runtime::TypeInfo<SpreadCamera>& type) {
    type.Name("luaBridge.SpreadCamera")
        .Base<Behaviour>()
        .Field("V_R", &SpreadCamera::V_R)
        .Field("V_Delta", &SpreadCamera::V_Delta);
}

void SpreadCamera::Update() {
    if (!m_spread) {
        const runtime::Camera* camera = runtime::Camera::Main();
        // While there is no camera or no effect, the search is repeated at the next update.
        m_spread = camera != nullptr ? camera->GetNode().Get<LightQz::BloomAndLensFlares>() : nullptr;
    }
    if (m_spread) {
        m_spread->radius = V_R;
        m_spread->delta = V_Delta;
    }
}

}  // namespace luaBridge
