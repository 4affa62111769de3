#pragma once

#include <string>

#include "runtime/core/Value.h"
#include "runtime/scene/Component.h"

namespace LightQz {

/// Base of the engine's components that the runtime switches but does not drive, such as colliders and rigid bodies.
class RuvoComponent : public runtime::Switchable {
public:
    int type() const { return m_typeValue; }

    virtual void SetSceneNode(runtime::Node* /*value*/, int /*eType*/, const std::string& /*name*/,
                              const runtime::Value& /*exr*/) {}
    virtual int GetCompoentType() const { return m_typeValue; }
    /// Copies this component's state; `other` is a RuvoComponent, too. Subclasses call the base first.
    virtual void CloneTo(runtime::Component* other) const;
    /// Null for classes that cannot be copied this way.
    virtual runtime::Component* NewEmpty() const { return nullptr; }
    /// Releases what the component holds; the component itself stays on its node.
    virtual void Destroy() {}
    /// For owners who want to step it; nobody else does.
    virtual void Update() {}

    static void Describe(runtime::TypeInfo<RuvoComponent>& type);

protected:
    int m_typeValue = -2;
    bool m_bClone = false;
};

}  // namespace LightQz
