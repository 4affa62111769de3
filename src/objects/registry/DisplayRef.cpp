/*
 * Resolves a remembered display afresh on each use. Get tests both that the object still exists
 * and that the registry still returns it for its handle. The arrow operator, Handle and the
 * header's bool and equality tests go through Get, so they agree on when the reference is null.
 */
#include "objects/registry/DisplayRef.h"

#include "objects/display/DisplayObjectQz.h"
#include "objects/registry/ObjectSingleton.h"
#include "runtime/core/Required.h"

namespace LightQz {

DisplayRef::DisplayRef(DisplayObjectQz* display) : m_display(display), m_wasSet(display != nullptr) {}

DisplayRef::DisplayRef(uint32_t handle)
    : m_display(ObjectSingleton::Inst->GetDisplayObject(handle)), m_wasSet(handle != 0) {}

DisplayObjectQz* DisplayRef::Get() const {
    DisplayObjectQz* display = m_display.Get();
    // A deleted display exists until its destruction is due, but the registry no longer has it.
    const bool registered =
        display != nullptr && ObjectSingleton::Inst->GetDisplayObject(display->GetDisplayHandle()) == display;
    return registered ? display : nullptr;
}

DisplayObjectQz* DisplayRef::operator->() const {
    return &runtime::Required(Get());
}

uint32_t DisplayRef::Handle() const {
    const DisplayObjectQz* display = Get();
    return display != nullptr ? display->GetDisplayHandle() : 0;
}

}  // namespace LightQz
