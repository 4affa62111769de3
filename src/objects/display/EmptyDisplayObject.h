#pragma once

#include <cstdint>
#include <list>
#include <string>

#include "kernel/core/LeakTracker.h"
#include "kernel/data/WorldType.h"
#include "objects/registry/DisplayRef.h"
#include "resources/core/ResourceUse.h"
#include "runtime/core/Value.h"
#include "runtime/math/Vectors.h"

namespace runtime {
class Node;
}

namespace LightQz {

/// An anchor: a bare node in a world, to which scripts attach one display and any number of effects. The object
/// registry creates it with `runtime::Make`. Directions are Euler angles in degrees.
class EmptyDisplayObject final : public runtime::Object, public LeakTracker {
public:
    EmptyDisplayObject(uint32_t handle, eWorldType world, runtime::Vec3 position, runtime::Vec3 direction, float size);
    void Destroy() override;

    uint32_t GetHandle() const { return m_nHandle; }
    /// Null after `Destroy`.
    runtime::Node* GetNode() const;
    void SetPosition(runtime::Vec3 position);
    void SetDir(runtime::Vec3 direction);
    void SetSize(float size);
    bool IsShow() const { return m_bShow; }
    void SetShow(bool show);
    /// Moves the effects to the world's layer. The attached display stays in its world.
    void SetWorld(eWorldType world);

    /// Creates a display and returns its handle. Returns 0 if there is one already or it cannot be created.
    uint32_t AttachDisplayObject(int32_t displayID, runtime::Vec3 offset, runtime::Vec3 direction, float size);
    /// Deletes the attached display.
    void RemoveAttachedDisplayObject();

    /// Loads an effect of the feature table. Effects take the requested placements in the order in which they arrive.
    void AttachObject(const std::string& name, runtime::Vec3 offset, runtime::Vec3 direction, float size);
    /// Removes every effect of that name.
    void DetachObject(const std::string& name);
    /// Changes the first placement, until an effect has taken it.
    void SetFirstAttachTransform(runtime::Vec3 offset, runtime::Vec3 direction, float size);

private:
    struct Placement {
        runtime::Vec3 offset, direction;
        float size;
    };
    struct Effect {
        std::string name;
        Placement placement;  // While the effect loads, another one may take it and leave its own.
        ResourceUse resource;
        runtime::Ref<runtime::Node> instance = nullptr;
    };

    bool IsAsset() const override { return false; }
    void OnInitedDisplayObject(DisplayObjectQz& display, int32_t useID, const runtime::Value& userData);
    void OnAttResLoaded(Effect& effect);
    void PlaceEffect(Effect& effect);

    runtime::Ref<runtime::Node> m_emtpy;
    uint32_t m_nHandle;
    eWorldType m_world;
    bool m_bShow = true;
    DisplayRef m_attachedDisplay;
    std::list<Effect> m_effects;  // The callbacks of the resources refer to the entries.
};

}  // namespace LightQz
