#pragma once

#include <vector>

#include "elements/records/BindRecords.h"
#include "elements/tracks/ResourceTrack.h"

namespace LightQz {

/// Attaches an effect to a bone of the bound display object. A bone holds an effect only once, so tracks that attach
/// the same one share it: it is shown while one of them is visible, and the last one detaches it. It stays if a script
/// has requested it too.
class AttachBoneElementTrack : public ResourceTrack {
public:
    explicit AttachBoneElementTrack(const TrackContext& context);
    ~AttachBoneElementTrack() override { std::erase(s_attached, this); }

protected:
    void OnPrepareStart() override { AddDependSrcObjectDestory(); }
    bool TryEffectLocation() override;
    void OnVisibleChange() override;
    void OnDestroy(bool toTargetState) override;

private:
    /// Whether a track has the same effect on the same bone.
    bool IsAttached(bool mustBeVisible) const;

    /// The tracks whose effects are attached.
    static inline std::vector<AttachBoneElementTrack*> s_attached;

    const BIND_OBJECT_ELEMENTDATA& m_data;
    int32_t m_attachedResID = 0;  // 0 while nothing is attached
};

}  // namespace LightQz
