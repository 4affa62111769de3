/*
 * Forwards world queries and focus changes to delegates held in static slots, so callers need no
 * reference to the object that answers. The queries share one helper, which deals with an empty
 * slot, while the focus setters and the post effect test their slot themselves and drop the call.
 * Reset empties the world slots together with the record of reported ones, so both start afresh.
 */
#include "components/collision/world/PhysicsWorld.h"

#include <algorithm>
#include <vector>

#include "kernel/core/LDebug.h"

namespace LightQz {
namespace {

/// The addresses of the slots that have been reported as empty.
std::vector<const void*>& ReportedSlots() {
    // Allocated on first use and never deleted, so the list stays usable for calls made while
    // static objects are being destroyed.
    static auto& slots = *new std::vector<const void*>;
    return slots;
}

// The slot's address serves as the key, which works because the slots are static members and never
// move.
void ReportEmptySlot(const void* slot, const char* operation) {
    if (std::ranges::find(ReportedSlots(), slot) == ReportedSlots().end()) {
        ReportedSlots().push_back(slot);
        LDebug::Error(std::string("PhysicsWorld.") + operation + " was called, but no scene service provides it.");
    }
}

// The parameter types come from the slot and the argument types from the call, so the two may
// differ. Arguments are taken by reference so that an output such as a path reaches the slot as
// the caller's own object.
template <class Result, class... Parameters, class... Arguments>
Result CallSlot(const char* operation, const runtime::Delegate<Result(Parameters...)>& slot, Arguments&... arguments) {
    if (!slot) {
        ReportEmptySlot(&slot, operation);
        // This is also valid for void, so GetFocusLimit can share the helper.
        return Result();
    }
    return slot(arguments...);
}

}  // namespace

void PhysicsWorld::SetFocus2D(float x, float y) {
    if (s_SetFocus2D) {
        s_SetFocus2D(x, y);
    }
}

void PhysicsWorld::SetFocus3D(float x, float y, float z) {
    if (s_SetFocus3D) {
        s_SetFocus3D(x, y, z);
    }
}

void PhysicsWorld::SetWorldFocusOffset(float x, float y, float z) {
    if (s_SetFocusOffset) {
        s_SetFocusOffset(x, y, z);
    }
}

void PhysicsWorld::GetFocusLimit(float x, float y, runtime::Vec3& out) {
    CallSlot(__func__, s_GetFocusLimit, x, y, out);
}

bool PhysicsWorld::FindPath(float x0, float y0, float x1, float y1, Path& path) {
    return CallSlot(__func__, s_GetPath, x0, y0, x1, y1, path);
}

bool PhysicsWorld::FindRoadPath(float x0, float y0, float x1, float y1, Path& path) {
    return CallSlot(__func__, s_GetRoadPath, x0, y0, x1, y1, path);
}

bool PhysicsWorld::FindPathExtended(float x0, float y0, float x1, float y1, Path& path, const runtime::Value& sender) {
    return CallSlot(__func__, s_GetPathExtended, x0, y0, x1, y1, path, sender);
}

bool PhysicsWorld::FindLinePath(float x0, float y0, float x1, float y1, runtime::Vec3& destination) {
    return CallSlot(__func__, s_GetLinePath, x0, y0, x1, y1, destination);
}

bool PhysicsWorld::IsBlock2D(float x, float y) {
    return CallSlot(__func__, s_is2D, x, y);
}

bool PhysicsWorld::IsBlock3D(float x, float y, float z) {
    return CallSlot(__func__, s_is3D, x, y, z);
}

bool PhysicsWorld::RayMap(float x, float y, runtime::Vec3& worldPos, runtime::Rect& curWorldRect) {
    return CallSlot(__func__, s_RayMap, x, y, worldPos, curWorldRect);
}

runtime::Texture2D* PhysicsWorld::GetHeightMap() {
    return CallSlot(__func__, s_GetHeightMap);
}

float PhysicsWorld::TryGetHeight(eWorldType world, float x, float y) {
    return CallSlot(__func__, s_GetHeight, world, x, y);
}

bool PhysicsWorld::IsCurActiveSceneLoaded() {
    return CallSlot(__func__, s_IsActiveWorldInited);
}

void PhysicsWorld::Reset() {
    // The slots have different types, hence the generic pack. A slot added to the class must be
    // added to this call too, or it keeps its delegate after a reset.
    const auto clear = [](auto&... slots) { ((slots = nullptr), ...); };
    clear(s_is2D, s_is3D, s_GetHeight, s_GetPath, s_GetRoadPath, s_GetPathExtended, s_GetLinePath, s_GetFocusLimit,
          s_SetFocus2D, s_SetFocus3D, s_SetFocusOffset, s_IsActiveWorldInited, s_GetHeightMap, s_RayMap);
    // The addresses stay the same, so without this a slot reported earlier would stay silent after
    // the reset.
    ReportedSlots().clear();
}

void PostEffectProxy::SetPostEffect(int32_t worldType, int32_t effectType, const std::string& name, float value) {
    // A value set while the slot is empty is not kept for later.
    if (s_setPostEffect) {
        s_setPostEffect(worldType, effectType, name, value);
    }
}

}  // namespace LightQz
