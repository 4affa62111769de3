#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "kernel/pool/PoolManager.h"
#include "runtime/core/Delegate.h"
#include "runtime/core/Value.h"
#include "script/callbacks/CallbackId.h"

namespace LightQz {

/// Called with the event's end parameter and use id when the event's life is over.
using OnAEventEnd = runtime::Delegate<void(const runtime::Value&, luaBridge::CallbackId)>;
/// Called with the same arguments when another event is passed or the state machine returns to its root.
using OnAEventInterrupt = runtime::Delegate<void(const runtime::Value&, luaBridge::CallbackId)>;

/// A game event on its way to an animation-event state machine. The caller takes one with `Take<UseEventData>()`, fills
/// it and passes it on.
class UseEventData final : public PoolObject {
public:
    static constexpr ePoolObjectType kPoolType = ePoolObjectType::eEventData;

    explicit UseEventData(std::string strname = "eventdata") : PoolObject(kPoolType, std::move(strname)) {}

    void Initialize() override;
    /// Returns a record from the pool. The owner deletes it, or releases it to a `Pooled`, which returns it.
    std::unique_ptr<LeakTracker> NewEmpty() const override;
    /// Copies neither the callbacks nor the end parameter.
    void CloneTo(LeakTracker* other, bool bShallowCopy) const override;
    /// Copies everything but the interrupt callback. Null is ignored.
    void _CloneTo(UseEventData* other) const;
    /// Calls the interrupt callback without a use id and clears it.
    void OnInterrupt();

    int32_t nEvent = 0;          // 0 asks for a return to the root
    int32_t nState = 0;          // The animation object overwrites it with its game state.
    runtime::Value exr;          // for skill events, the animation id as an int32
    luaBridge::CallbackId exrn;  // the use id
    OnAEventEnd onAnimEnd;
    runtime::Value onEndPrm = -1;
    float fFadeTime = -1;
    float fEndTime = 0;
    OnAEventInterrupt onInterrupt;
};

/// The pool of the records. `RegisterAnimEventAssets` registers it.
class UseEventDataPool final : public PoolBase {
public:
    UseEventDataPool() : PoolBase(256) {}

    /// Clears the record, so that idle records keep no callback targets alive.
    void Delete(PoolObject* obj) override;

private:
    std::unique_ptr<PoolObject> _Create() override { return std::make_unique<UseEventData>(); }
};

}  // namespace LightQz
