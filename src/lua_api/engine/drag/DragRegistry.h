#pragma once

#include <memory>

#include "kernel/app/IntervalTimer.h"
#include "lua_api/engine/drag/DragRecords.h"
#include "runtime/core/OrderedMap.h"
#include "runtime/lua/Module.h"
#include "ui/input/UICamera.h"

namespace luaBridge {

/// The position of a pointer in whole screen pixels.
struct PointerPixel {
    /// The position of the finger. One that was lifted stays where it was. For null, this is the position of the first
    /// touch, or else of the mouse.
    static PointerPixel Of(const LightQz::PointerRecord& finger);

    int32_t x = 0, y = 0;
};

/// Returns the finger that presses the node, or null.
LightQz::PointerRecord FindFingerOn(const runtime::Node& node);

/// The static state that each of the three drag bridges has: its registrations, and the one drag that is in progress.
/// A drag follows the finger that pressed the trigger in a frame loop. It does not end with the release, but when a
/// script ends it or the trigger is destroyed.
template <class Record>
class DragRegistry {
public:
    using Records = runtime::OrderedMap<int32_t, std::shared_ptr<Record>>;

    /// The registrations by index, in the order in which they were made.
    static Records& dragDic() {
        static Records records;
        return records;
    }
    /// Stores the record under the index. Throws NullReferenceError for null.
    static void UpdateDragDic(int32_t index, std::shared_ptr<Record> record) {
        if (record == nullptr) {
            throw runtime::NullReferenceError("A drag registration must not be nil.");
        }
        dragDic().Set(index, std::move(record));
    }

    /// The last index that was given out.
    static inline int32_t idx = 0;
    /// The index of the registration that is being dragged, or 0.
    static inline int32_t currentDragIdx = 0;
    /// The key of the frame loop, or 0.
    static inline int32_t loopId = 0;
    // The pointer at the start of the drag and at its last step.
    static inline int32_t beginX = 0, beginY = 0, lastMouseX = 0, lastMouseY = 0;

protected:
    /// Declares the bridge's Lua module with the state above as properties.
    static runtime::lua::Module DeclareModule(std::string_view path) {
        constexpr auto records = []() -> Records { return dragDic(); };
        return runtime::lua::Module(path)
            .Property("DragDic", records, nullptr)
            .Property("dragDic", records, [](Records value) { dragDic() = std::move(value); })
            .Property("idx", &idx)
            .Property("currentDragIdx", &currentDragIdx)
            .Property("loopId", &loopId)
            .Property("beginX", &beginX)
            .Property("beginY", &beginY)
            .Property("lastMouseX", &lastMouseX)
            .Property("lastMouseY", &lastMouseY);
    }

    static int32_t NextIndex() { return idx = static_cast<int32_t>(static_cast<uint32_t>(idx) + 1); }
    /// Makes the first registration with this trigger the current one, and returns whether there is one.
    static bool SelectTrigger(const runtime::Node* node) {
        for (const auto& [index, record] : dragDic()) {
            if (node != nullptr && record->traggle == node) {
                currentDragIdx = index;
                s_finger = nullptr;  // `Pointer` finds it.
                return true;
            }
        }
        return false;
    }
    /// Returns the registration that is being dragged, or null.
    static Record* Current() {
        const std::shared_ptr<Record>* found = dragDic().Find(currentDragIdx);
        return found != nullptr ? found->get() : nullptr;
    }
    static bool HasLostTrigger() { return Current() == nullptr || !Current()->traggle; }

    /// A script may leave the drag on after the release. It then follows the next finger that presses the trigger.
    static PointerPixel Pointer() {
        if (const auto finger = HasLostTrigger() ? nullptr : FindFingerOn(*Current()->traggle)) {
            s_finger = finger;
        }
        return PointerPixel::Of(s_finger);
    }
    /// Records the pointer as the start of the drag, and replaces the frame loop with one that calls `step`.
    static void StartLoop(void (*step)()) {
        const PointerPixel pointer = Pointer();
        beginX = pointer.x;
        beginY = pointer.y;
        ZUroz::IntervalTimer::Inst()->ClearLoop(loopId);
        loopId = ZUroz::IntervalTimer::Inst()->SetFrameLoop(step, 1, -1);
    }
    static void StopDrag() {
        ZUroz::IntervalTimer::Inst()->ClearLoop(loopId);
        loopId = currentDragIdx = lastMouseX = lastMouseY = 0;
    }
    /// Records the pointer as the last position, and returns its movement since the one before.
    static runtime::Vec2 FollowPointer() {
        const PointerPixel pointer = Pointer();
        const auto x = static_cast<float>(std::exchange(lastMouseX, pointer.x));
        const auto y = static_cast<float>(std::exchange(lastMouseY, pointer.y));
        return {static_cast<float>(pointer.x) - x, static_cast<float>(pointer.y) - y};
    }

private:
    /// The finger that the drag follows. It is null for a mouse button, and if a script began the drag without a press.
    static inline LightQz::PointerRecord s_finger;
};

}  // namespace luaBridge
