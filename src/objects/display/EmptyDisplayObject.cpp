/*
 * Keeps an empty scene node as an anchor for at most one display and a list of effects. Both can
 * arrive later than they are requested: the display's body is hung on the anchor in its init
 * callback, and an effect waits in m_effects until its resource has loaded. Effects that arrive
 * take the waiting placements in list order, whichever effect comes first. The owner ends the
 * anchor with Destroy, after which it must not be used.
 */
#include "objects/display/EmptyDisplayObject.h"

#include <algorithm>

#include "kernel/core/LDebug.h"
#include "kernel/pool/PoolManager.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/engine/SceneNodeHelper.h"
#include "objects/registry/ObjectSingleton.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Log.h"
#include "runtime/scene/Node.h"

namespace LightQz {

EmptyDisplayObject::EmptyDisplayObject(uint32_t handle, eWorldType world, runtime::Vec3 position,
                                       runtime::Vec3 direction, float size)
    : LeakTracker("emptydis"), m_emtpy(runtime::Node::Create("emptyObject")), m_nHandle(handle), m_world(world) {
    // The setters work on the anchor node, which the initialiser list has already created.
    SetPosition(position);
    SetDir(direction);
    SetSize(size);
}

void EmptyDisplayObject::Destroy() {
    // The display and the effects leave while the anchor still exists. The object itself goes
    // last, so no member may be used after that.
    RemoveAttachedDisplayObject();
    m_effects.clear();
    runtime::Destroy(m_emtpy.Get());
    LeakTracker::Destroy();
    runtime::Destroy(this);
}

runtime::Node* EmptyDisplayObject::GetNode() const {
    return m_emtpy.Get();
}

void EmptyDisplayObject::SetPosition(runtime::Vec3 position) {
    m_emtpy->Transform().SetLocalPosition(position);
}

void EmptyDisplayObject::SetDir(runtime::Vec3 direction) {
    m_emtpy->Transform().SetEuler(direction);
}

void EmptyDisplayObject::SetSize(float size) {
    m_emtpy->Transform().SetLocalScale({size, size, size});
}

void EmptyDisplayObject::SetShow(bool show) {
    m_bShow = show;
    m_emtpy->SetActive(show);
}

void EmptyDisplayObject::SetWorld(eWorldType world) {
    // Only a real change goes on to the effects. Those still loading need nothing here, because
    // PlaceEffect picks the layer from m_world when they arrive.
    if (std::exchange(m_world, world) == world) {
        return;
    }
    for (const Effect& effect : m_effects) {
        if (effect.instance) {
            SceneNodeHelper::SetSceneNodeToLayer(*effect.instance, CullLayerDefine::World2Layer(world));
        }
    }
}

// The display -------------------------------------------------------------------------------------------------------

uint32_t EmptyDisplayObject::AttachDisplayObject(int32_t displayID, runtime::Vec3 offset, runtime::Vec3 direction,
                                                 float size) {
    // A display has to be removed before another can be attached; until then the result is 0 and
    // the present one stays.
    if (m_attachedDisplay) {
        LDebug::Error("EmptyDisplayObject only can attach an displayobject---");
        return 0;
    }
    Pooled<DisplayObjectInfo> request = Take<DisplayObjectInfo>();
    // The request is filled in before the call below, which takes it over by move.
    request->_displayID = displayID;
    request->_fSize = size;
    request->_world = m_world;
    m_attachedDisplay = DisplayRef(ObjectSingleton::Inst->CreateDisplayObject(
        std::move(request), 0, {}, runtime::Bind<&EmptyDisplayObject::OnInitedDisplayObject>(this), {}, {}));
    // The reference can be empty, so the placement is set only if there is a display to take it.
    if (DisplayObjectQz* display = m_attachedDisplay.Get()) {
        display->SetDirectionXYZ(direction);
        display->SetPosXYZ(offset.x, offset.y, offset.z);
    }
    return m_attachedDisplay.Handle();
}

void EmptyDisplayObject::OnInitedDisplayObject(DisplayObjectQz& display, int32_t /*useID*/,
                                               const runtime::Value& /*userData*/) {
    // The body keeps its local placement, which from now on is relative to the anchor.
    display._GetInnerObject()->SetParent(m_emtpy.Get());
}

void EmptyDisplayObject::RemoveAttachedDisplayObject() {
    // A display takes its body off the anchor when it is deleted.
    ObjectSingleton::Inst->DeleteDisplayObject(std::exchange(m_attachedDisplay, {}).Handle());
}

// The effects -------------------------------------------------------------------------------------------------------

void EmptyDisplayObject::AttachObject(const std::string& name, runtime::Vec3 offset, runtime::Vec3 direction,
                                      float size) {
    ResourceSingleton& resources = *ResourceSingleton::Inst;
    const int32_t resID = resources.GetResIDByAttachName(name);
    // An unknown name is an error. A known name whose resource is not available gives only a
    // warning, and neither leaves an entry in the list.
    if (resID == 0) {
        LDebug::Error("EmptyDisplayObject Attach res is not exist---" + name);
        return;
    }
    if (!resources.HasResource(resID)) {
        LDebug::Warning("EmptyDisplayObject Attach res is not exist, skip play---", name, {}, 2);
        return;
    }
    // The entry is in the list before the request starts, so the callback finds it however early
    // it runs. The captured iterator stays valid while other entries come and go, and a failed
    // load erases just its own entry.
    const auto effect = m_effects.insert(m_effects.end(), {name, {offset, direction, size}, {}});
    effect->resource.Request(resID, [this, effect](bool loaded) {
        if (loaded) {
            OnAttResLoaded(*effect);
        } else {
            m_effects.erase(effect);
        }
    });
}

void EmptyDisplayObject::OnAttResLoaded(Effect& effect) {
    // Exceptions stop here and are logged with the resource ID, so they do not pass into the code
    // that reports the load.
    try {
        PlaceEffect(effect);
    } catch (...) {
        runtime::Log::Error("EmptyDisplayObject.OnAttResLoaded resid = " +
                            std::to_string(effect.resource.Get()->ResID()) + "\n" + runtime::Log::CaughtText());
    }
}

void EmptyDisplayObject::PlaceEffect(Effect& effect) {
    auto* instance = dynamic_cast<runtime::Node*>(effect.resource.Instantiate(CullLayerDefine::World2Layer(m_world)));
    if (instance == nullptr) {
        return;
    }
    // The placements are taken in the order in which the effects arrive.
    Effect& first = *std::ranges::find_if(m_effects, [](const Effect& other) { return !other.instance.WasSet(); });
    // With A and B requested in this order and B arriving first, B gets A's placement and A later
    // gets B's. The search finds at least this effect, because its instance is not set until the
    // next line; if it finds the effect itself, the swap changes nothing.
    std::swap(effect.placement, first.placement);
    effect.instance = instance;
    instance->SetParent(m_emtpy.Get(), runtime::Keep::Local);
    // Read after the swap, so this is the placement that the effect has just received.
    const Placement& placement = effect.placement;
    instance->Transform().SetLocalPosition(placement.offset);
    instance->Transform().SetLocalEuler(placement.direction);
    instance->Transform().SetLocalScale({placement.size, placement.size, placement.size});
}

void EmptyDisplayObject::DetachObject(const std::string& name) {
    // Removes all entries with this name, loaded or still waiting, so an effect attached twice
    // goes twice.
    m_effects.remove_if([&name](const Effect& effect) { return effect.name == name; });
}

void EmptyDisplayObject::SetFirstAttachTransform(runtime::Vec3 offset, runtime::Vec3 direction, float size) {
    // The front placement goes to whichever effect arrives first, so it can be replaced only while
    // none has arrived. Later calls, and calls on an empty list, have no effect.
    if (!m_effects.empty() &&
        std::ranges::none_of(m_effects, [](const Effect& effect) { return effect.instance.WasSet(); })) {
        m_effects.front().placement = {offset, direction, size};
    }
}

}  // namespace LightQz
