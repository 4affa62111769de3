#pragma once

#include <cstdint>
#include <memory>

#include "kernel/data/WorldType.h"
#include "kernel/pool/PoolManager.h"
#include "objects/engine/BoneName.h"
#include "runtime/core/Delegate.h"
#include "runtime/core/Value.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

class DisplayAttachInfo;
class DisplayObjectQz;
struct DISPLAYCONFIG;

/// Called when the body of a display is ready, with the use id and the user data that its creator passed.
using OnInitedDisplayObject = runtime::Delegate<void(DisplayObjectQz&, int32_t, const runtime::Value&)>;
using OnDestroyDisplayObject = runtime::Delegate<void(DisplayObjectQz&)>;

/// The fields of `DisplayObjectInfo`, with their defaults.
struct DisplayObjectFields {
    uint32_t _uROVMask = 0;  // the visibility group
    int32_t _displayID = 0;
    bool _bDefaultShow = true;
    eWorldType _world = eWorldType::eTrueWorld;
    runtime::Vec2 _vPos;  // on the ground plane
    float _fDir = 0;
    float _fSize = 1;
    int32_t _ShaderID = 6;
    runtime::Value _PickResulf;  // what a pick of the display reports
    int32_t _uMatId = 0;
    bool _bAutoStart = true;
    bool _ImportDisplayer = false;  // The visible quota never hides an important display.
    bool _bNeedWaitAnim = false;    // The display stays hidden until its first animation plays.

    // These are used while an attach feature keeps the record.
    uint32_t _handle = 0;  // of the attached display; 0 until it is created
    eBoneName _bone = eBoneName::eBack;
    runtime::Ref<runtime::Object> _otherParent;  // the attach feature, once it has placed the display
    bool _bNeedFlash = true;
};

/// The request to create a display, which callers get with `Take` and pass to `ObjectSingleton::CreateDisplayObject`.
/// The attach feature also keeps one for each display that hangs on a bone slot.
class DisplayObjectInfo final : public PoolObject, public DisplayObjectFields {
public:
    static constexpr ePoolObjectType kPoolType = ePoolObjectType::eDisplayInfo;

    DisplayObjectInfo() : PoolObject(kPoolType) {}

    void Initialize() override { static_cast<DisplayObjectFields&>(*this) = {}; }
    void Destroy() override;
    /// Copies what describes the display's look and placement, and clears the other record's pick object.
    void CloneTo(LeakTracker* other, bool bShallowCopy) const override;
    /// Copies all fields except the shader id, the flash flag and the wait flag.
    void _CloneTo(DisplayObjectInfo* other) const;
    void CopyFrom(const DisplayAttachInfo& request);

    /// The layer on which the body is shown in the record's world.
    eCullLayerDefine GetCullLayer(const DISPLAYCONFIG& row) const;
};

/// The pool of the requests. The object registry registers it with the pool manager.
class DisplayObjectInfoPool final : public PoolBase {
public:
    DisplayObjectInfoPool() : PoolBase(64) {}

private:
    std::unique_ptr<PoolObject> _Create() override { return std::make_unique<DisplayObjectInfo>(); }
};

}  // namespace LightQz
