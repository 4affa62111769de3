#pragma once

#include <string>

#include "runtime/scene/Component.h"

namespace LightQz {

/// Base class of the engine's behaviours on scene nodes. The runtime calls their life-cycle callbacks.
class RuvoBehaviour : public runtime::Behaviour {
public:
    const std::string& StringType() const { return m_strType; }
    int typevalue() const { return m_typeValue; }

    /// Returns the behaviour's type number, which each subclass defines.
    virtual int GetTrueType() const { return 0; }
    /// Copies this behaviour's state. Subclasses call the base first.
    virtual void CloneTo(RuvoBehaviour* other) const;
    /// Returns null for classes that cannot be cloned this way.
    virtual RuvoBehaviour* NewEmpty() const { return nullptr; }
    /// Releases what the behaviour holds; the component itself stays on its node.
    virtual void Destroy() {}

    static void Describe(runtime::TypeInfo<RuvoBehaviour>& type);

    int _nOrder = 0;

protected:
    void OnNodeDestroyed() override {}

    std::string m_strType;
    int m_typeValue = -1;
    bool m_bClone = false;
};

}  // namespace LightQz
