#pragma once

#include <string>

#include "runtime/core/Types.h"

namespace LightQz {

/// Registers a component of this folder like `runtime::Described`. Templates name these components in two namespaces,
/// so besides its described name in "Talo.EffectMake" the type gets an alias in "Talo.Effect".
template <class T>
struct DescribedAnimation : runtime::Described<T> {
    explicit DescribedAnimation(const std::string& className) {
        runtime::Types::Alias("Talo.Effect." + className, runtime::TypeOf<T>());
    }
};

}  // namespace LightQz
