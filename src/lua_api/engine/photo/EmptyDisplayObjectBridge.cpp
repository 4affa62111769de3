// The Lua module through which scripts move anchors and attach things to them. An unknown handle does nothing.

#include <string>

#include "objects/display/EmptyDisplayObject.h"
#include "objects/registry/ObjectSingleton.h"
#include "runtime/core/Required.h"
#include "runtime/lua/Module.h"

namespace luaBridge {
namespace {

LightQz::EmptyDisplayObject* FindAnchor(uint32_t handle) {
    return runtime::Required(LightQz::ObjectSingleton::Inst).GetEmptyDisplayObject(handle);
}

void AttachToAnchor(uint32_t handle, const std::string& name, float x, float y, float z, float dirX, float dirY,
                    float dirZ, float size) {
    if (auto* anchor = FindAnchor(handle)) {
        anchor->AttachObject(name, {x, y, z}, {dirX, dirY, dirZ}, size);
    }
}

void DetachFromAnchor(uint32_t handle, const std::string& name) {
    if (auto* anchor = FindAnchor(handle)) {
        anchor->DetachObject(name);
    }
}

uint32_t AttachDisplayToAnchor(uint32_t handle, int32_t displayId, float x, float y, float z, float dirX, float dirY,
                               float dirZ, float size) {
    auto* anchor = FindAnchor(handle);
    return anchor != nullptr ? anchor->AttachDisplayObject(displayId, {x, y, z}, {dirX, dirY, dirZ}, size) : 0;
}

void RemoveAnchorDisplay(uint32_t handle) {
    if (auto* anchor = FindAnchor(handle)) {
        anchor->RemoveAttachedDisplayObject();
    }
}

void SetAnchorSize(uint32_t handle, float size) {
    if (auto* anchor = FindAnchor(handle)) {
        anchor->SetSize(size);
    }
}

void SetAnchorPosition(uint32_t handle, float x, float y, float z) {
    if (auto* anchor = FindAnchor(handle)) {
        anchor->SetPosition({x, y, z});
    }
}

const runtime::lua::Module kEmptyDisplayObjectBridge =
    runtime::lua::Module("luaBridge.manager.EmptyDisplayObjectBridge")
        // Loads an effect by its name in the table `featureinfo`. Positions are offsets from the anchor, and directions
        // are Euler angles in degrees.
        .Function("AttachObject", &AttachToAnchor)
        .Function("DetachObject", &DetachFromAnchor)
        // Returns the handle of the new display, or 0 if the anchor has one already.
        .Function("AttachDisplayObject", &AttachDisplayToAnchor)
        .Function("RemoveAttachedDisplayObject", &RemoveAnchorDisplay)
        .Function("SetSize", &SetAnchorSize)
        .Function("setPosXYZ", &SetAnchorPosition);

}  // namespace
}  // namespace luaBridge
