#include "objects/photo/RenderTargetPhotoStage.h"

#include <utility>

#include "data/render/TextureManager.h"
#include "objects/photo/PhotoCameraWorld.h"
#include "runtime/graphics/Camera.h"

namespace LightQz {

runtime::RenderTexture* RenderTargetPhotoStage::Target() const {
    return m_rTarget.Get();
}

void RenderTargetPhotoStage::SwitchStage(PhotoStageBase& old) {
    if (auto* other = dynamic_cast<RenderTargetPhotoStage*>(&old)) {
        m_rTarget = std::exchange(other->m_rTarget, nullptr);
    }
}

void RenderTargetPhotoStage::_Active() {
    if (!m_rTarget) {
        m_rTarget = CreateTarget();
    }
    m_cCameraWorld->SetTarget(m_rTarget.Get());
}

runtime::RenderTexture* RenderTargetPhotoStage::CreateTarget() const {
    // The name is taken if two stages have the same one, or another stage has taken over this one's last texture.
    for (std::string name = m_data.name + "tar";; name += "'") {
        try {
            return static_cast<runtime::RenderTexture*>(
                TextureManager::Inst->CreateRenderTexture(m_data.width, m_data.height, 1, 0, 0, name));
        } catch (const runtime::KeyError&) {
            continue;
        }
    }
}

void RenderTargetPhotoStage::_Deactive() {
    if (TextureManager::Inst != nullptr) {
        TextureManager::Inst->RemoveInnerTexture(m_rTarget.Get());
    }
    m_rTarget = nullptr;
}

void RenderTargetPhotoStage::SetProjection(runtime::Camera& camera) const {
    const auto height = static_cast<float>(m_data.height);
    camera.orthographicSize = height / m_data.pixelsPerMetre;
    // A perspective camera takes the aspect of the texture.
    camera.SetAspect(m_data.useOrtho ? static_cast<float>(m_data.width) / height : 0);
}

}  // namespace LightQz
