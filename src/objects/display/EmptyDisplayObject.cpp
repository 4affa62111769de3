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
    SetPosition(position);
    SetDir(direction);
    SetSize(size);
}

void EmptyDisplayObject::Destroy() {
    RemoveAttachedDisplayObject();
    for (Effect& effect : m_effects) {
        Release(effect);
    }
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
    if (m_attachedDisplay && !m_attachedDisplay->IsWillDestroy()) {
        LDebug::Error("EmptyDisplayObject only can attach an displayobject---");
        return 0;
    }
    DisplayObjectInfo* request = Take<DisplayObjectInfo>();
    request->_displayID = displayID;
    request->_fSize = size;
    request->_world = m_world;
    ObjectSingleton& registry = *ObjectSingleton::Inst;
    const uint32_t handle = registry.CreateDisplayObject(
        request, 0, {}, runtime::Bind<&EmptyDisplayObject::OnInitedDisplayObject>(this), {}, {});
    m_attachedDisplay = registry.GetDisplayObject(handle);
    if (!m_attachedDisplay) {
        return 0;
    }
    m_attachedDisplay->SetDirectionXYZ(direction);
    m_attachedDisplay->SetPosXYZ(offset.x, offset.y, offset.z);
    return handle;
}

void EmptyDisplayObject::OnInitedDisplayObject(DisplayObjectQz& display, int32_t /*useID*/,
                                               const runtime::Value& /*userData*/) {
    // The body keeps its local placement, which from now on is relative to the anchor.
    display._GetInnerObject()->SetParent(m_emtpy.Get());
}

void EmptyDisplayObject::RemoveAttachedDisplayObject() {
    DisplayObjectQz* display = std::exchange(m_attachedDisplay, nullptr).Get();
    // If a script has deleted the display, its handle may belong to another one by now. A display takes its body off
    // the anchor when it is deleted.
    if (display != nullptr && !display->IsWillDestroy()) {
        ObjectSingleton::Inst->DeleteDisplayObject(display->GetDisplayHandle());
    }
}

// The effects -------------------------------------------------------------------------------------------------------

void EmptyDisplayObject::AttachObject(const std::string& name, runtime::Vec3 offset, runtime::Vec3 direction,
                                      float size) {
    ResourceSingleton& resources = *ResourceSingleton::Inst;
    const int32_t resID = resources.GetResIDByAttachName(name);
    if (resID == 0) {
        LDebug::Error("EmptyDisplayObject Attach res is not exist---" + name);
        return;
    }
    if (!resources.HasResource(resID)) {
        LDebug::Warning("EmptyDisplayObject Attach res is not exist, skip play---", name, {}, 2);
        return;
    }
    const std::shared_ptr<Resource> resource =
        resources.LoadResourceByID(resID, runtime::Bind<&EmptyDisplayObject::OnAttResLoaded>(this));
    m_effects.push_back({name, {offset, direction, size}, resource});
    if (resource != nullptr && resource->IsLoaded()) {
        OnAttResLoaded(*resource);
    }
}

void EmptyDisplayObject::OnAttResLoaded(Resource& resource) {
    try {
        PlaceEffect(resource);
    } catch (...) {
        runtime::Log::Error("EmptyDisplayObject.OnAttResLoaded resid = " + std::to_string(resource.ResID()) + "\n" +
                            runtime::Log::CaughtText());
    }
}

void EmptyDisplayObject::PlaceEffect(Resource& resource) {
    const auto waits = [](const Effect& effect) { return effect.resource != nullptr && !effect.instance.WasSet(); };
    const auto first = std::find_if(m_effects.begin(), m_effects.end(), waits);
    const auto owner = std::find_if(first, m_effects.end(), [&](const Effect& effect) {
        return waits(effect) && effect.resource.get() == &resource;
    });
    if (owner == m_effects.end()) {
        return;
    }
    auto* instance =
        dynamic_cast<runtime::Node*>(resource.InstantiateSceneNodeAndCombine(CullLayerDefine::World2Layer(m_world)));
    if (instance == nullptr) {
        return;
    }
    // The effect takes the first free placement, but stays with its own name and resource, which release it.
    std::swap(first->name, owner->name);
    std::swap(first->resource, owner->resource);
    first->instance = instance;
    instance->SetParent(m_emtpy.Get(), runtime::Keep::Local);
    const Placement& placement = first->placement;
    instance->Transform().SetLocalPosition(placement.offset);
    instance->Transform().SetLocalEuler(placement.direction);
    instance->Transform().SetLocalScale({placement.size, placement.size, placement.size});
}

void EmptyDisplayObject::DetachObject(const std::string& name) {
    for (Effect& effect : m_effects) {
        if (effect.name == name) {
            Release(effect);
        }
    }
    std::erase_if(m_effects, [&name](const Effect& effect) { return effect.name == name; });
}

void EmptyDisplayObject::SetFirstAttachTransform(runtime::Vec3 offset, runtime::Vec3 direction, float size) {
    if (!m_effects.empty()) {
        m_effects.front().placement = {offset, direction, size};
    }
}

void EmptyDisplayObject::Release(Effect& effect) {
    if (effect.instance) {
        effect.resource->DestroySceneNode(effect.instance.Get());
    }
    ResourceSingleton::Inst->UnLoadResource(effect.resource, runtime::Bind<&EmptyDisplayObject::OnAttResLoaded>(this));
}

}  // namespace LightQz
