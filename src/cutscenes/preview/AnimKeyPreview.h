#pragma once

#include "cutscenes/CutSceneMount.h"
#include "cutscenes/preview/KeyPreview.h"

namespace LightQz {

/// Freezes the role's animation at the shown time, and shows the mount that the role rides then.
class AnimKeyPreview final : public KeyPreview {
public:
    using KeyPreview::KeyPreview;

    eCutScenePreviewKeyType PreviewKeyType() const override { return eCutScenePreviewKeyType::eAnimKeyPreview; }
    void MainpulateKey(float currentTime) override;
    /// Returns the role to its default animation.
    void AnalyseKeyData() override;
    void DestroyData() override { mMount.UnRide(); }

    /// Gives the mount the pose and the active state of the role's node.
    void FollowRider();

private:
    CutSceneMount mMount{"_FakeHorse "};
    bool isPlayingDefault = true;
};

}  // namespace LightQz
