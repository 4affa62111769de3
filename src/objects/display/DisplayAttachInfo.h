#pragma once

#include <cstdint>
#include <string>

#include "kernel/data/WorldType.h"
#include "objects/engine/BoneName.h"
#include "objects/engine/ObjectTypes.h"
#include "runtime/core/Delegate.h"
#include "runtime/core/Value.h"
#include "runtime/math/Vectors.h"

namespace runtime {
class Node;
}

namespace LightQz {

// Both are called once, when an attachment is first placed on its bone.
/// Receives the handle of the attachment's engine object.
using OnObjectCreated = runtime::Delegate<void(uint32_t)>;
/// Receives the attachment's node and the request's `gobjCreatedData`.
using OnSceneNodeCreated = runtime::Delegate<void(runtime::Node*, const runtime::Value&)>;

/// The request to hang a resource or another display on a bone slot. Callers get one from `NewEmpty` or
/// `NewEmpty_Engine` and pass it to `DisplayObjectQz::AttachByInfo`, which returns it to the pool.
class DisplayAttachInfo {
public:
    /// A display is given by its display id `id`, and a resource by its `name` in the feature table.
    static DisplayAttachInfo* NewEmpty(eBoneName bone, const std::string& name, bool isDisplay, uint32_t mask,
                                       int32_t id);
    /// `id` is a display id or a resource id. The name stays empty.
    static DisplayAttachInfo* NewEmpty_Engine(eBoneName bone, int32_t id, bool isDisplay, uint32_t mask);
    /// Returns the request to the pool. A second call does nothing, provided that no request was taken in between.
    void Destroy();

    DisplayAttachInfo* Clone() const;
    /// Copies all fields except the bone, the resource, `bIsDisplay`, `fScaleDelta` and `bIsScaleOffset`.
    void CloneTo(DisplayAttachInfo& other) const;

    eBoneName ebone = eBoneName::eMax_Bone;
    int32_t uResID = 0;  // a display id if `bIsDisplay` is set
    std::string strResName;
    bool bIsDisplay = false;
    bool bIsSound = false;
    eObjectType eObject = eObjectType::eMaxObjectTypeNums;  // By default the kind follows from the resource.
    eWorldType world = eWorldType::eTrueWorld;              // of an attached display
    uint32_t uRov = 0;                                      // the visibility group
    int32_t iSortingOrder = 0;

    runtime::Vec3 vpos;  // the offset from the bone
    float fScale = 1;
    float fScaleDelta = 0;
    bool bUseDisplaySize = false;  // multiplies the scale by the radius in the display's row
    bool bIsScaleOffset = false;   // keeps a margin of `fScaleDelta` around the display's absolute size
    bool bFollowAbsoluteSize = true;
    bool bNeedRotation = false;

    bool bDefaultShow = true;
    bool bNeedFlash = false;
    float fPlaySpeed = 1;
    bool bAutoPlay = true;
    bool bSyncAnimation = false;  // plays the animations of the display's body
    bool bTemporary = false;      // The requester ends it with `AttachFeature::DetachTemporary`.

    OnObjectCreated onCreated;
    OnSceneNodeCreated onGobjCreated;
    runtime::Value gobjCreatedData = 0;

private:
    bool m_bDestroy = false;  // whether the request is in the pool
};

}  // namespace LightQz
