#pragma once

#include "elements/records/BindRecords.h"
#include "elements/tracks/ResourceTrack.h"

namespace LightQz {

/// Attaches an effect to a bone of the bound display object.
class AttachBoneElementTrack : public ResourceTrack {
public:
    explicit AttachBoneElementTrack(const TrackContext& context);

protected:
    void OnPrepareStart() override { AddDependSrcObjectDestory(); }
    bool TryEffectLocation() override;
    void OnVisibleChange() override;
    void OnDestroy(bool toTargetState) override;

private:
    /// The display object that carries the effect, or null.
    DisplayObjectQz* Carrier() const { return m_bAttach ? FindDisplay(BoundHandle()) : nullptr; }

    const BIND_OBJECT_ELEMENTDATA& m_data;
    bool m_bAttach = false;
    int32_t m_attachedResID = 0;
};

}  // namespace LightQz
