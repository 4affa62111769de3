#pragma once

#include "objects/engine/ObjectWrapper.h"

namespace LightQz {

/// The base of scenery. It is instantiated as soon as its resource has loaded, outside the instantiation budget, and is
/// activated in its first update after that, unless `SetDelay` has given it a delay.
class StaticObject : public ObjectWrapper {
public:
    using ObjectWrapper::ObjectWrapper;

    /// Returns the sleep flag.
    bool Update(double fTime, float fDTime) override;
};

}  // namespace LightQz
