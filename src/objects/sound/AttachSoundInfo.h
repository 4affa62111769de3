#pragma once

#include "objects/display/attach/AttachInfo.h"

namespace LightQz {

/// A 3D sound on a bone slot of a display. Its resource name is the name of the sound event. It asks to be detached
/// when the sound has ended, or if there is no such event.
class AttachSoundInfo final : public AttachInfo {
public:
    using AttachInfo::AttachInfo;

    void CreateAttach() override;
    /// A hidden sound is silent.
    void UpdateAttachVisible() override;
    void SetWorldType(eWorldType world) override;

private:
    void OnObjectDestroyed(EngineObject& /*object*/) { m_bNeedDettach = true; }
};

}  // namespace LightQz
