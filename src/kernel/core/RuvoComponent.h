#pragma once

#include <string>

#include "runtime/core/Value.h"
#include "runtime/scene/Component.h"

namespace LightQz {

/// Base class of the engine's components that can be enabled and disabled but get no per-frame callbacks, such as
/// colliders and rigid bodies.
class RuvoComponent : public runtime::Switchable {
public:
    int type() const { return m_typeValue; }

    virtual void SetSceneNode(runtime::Node* /*value*/, int /*eType*/, const std::string& /*name*/,
                              const runtime::Value& /*exr*/) {}
    virtual int GetCompoentType() const { return m_typeValue; }
    /// Copies this component's state to `other`, which must be a RuvoComponent. Subclasses call the base first.
    virtual void CloneTo(runtime::Component* other) const;
    /// Returns null for classes that cannot be cloned this way.
    virtual runtime::Component* NewEmpty() const { return nullptr; }
    /// Releases what the component holds; the component itself stays on its node.
    virtual void Destroy() {}
    /// The runtime never calls this; an owner may call it to update the component.
    virtual void Update() {}

    static void Describe(runtime::TypeInfo<RuvoComponent>& type);

protected:
    int m_typeValue = -2;
    bool m_bClone = false;
};

}  // namespace LightQz
