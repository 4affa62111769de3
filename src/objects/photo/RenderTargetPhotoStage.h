#pragma once

#include "objects/photo/PhotoStageBase.h"

namespace LightQz {

/// A stage that renders into a texture of its own size, which a texture widget shows. The texture exists while the
/// stage is active, and is transparent where nothing is drawn.
class RenderTargetPhotoStage final : public PhotoStageBase {
public:
    using PhotoStageBase::PhotoStageBase;

    runtime::RenderTexture* Target() const override;
    /// Takes the old stage's texture, so that the widgets that show it go on to show this stage.
    void SwitchStage(PhotoStageBase& old) override;

protected:
    void _Active() override;
    void _Deactive() override;
    void SetProjection(runtime::Camera& camera) const override;

private:
    runtime::RenderTexture* CreateTarget() const;

    runtime::Ref<runtime::RenderTexture> m_rTarget;
};

}  // namespace LightQz
