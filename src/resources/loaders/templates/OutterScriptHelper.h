#pragma once

#include <memory>
#include <type_traits>

#include "resources/loaders/templates/ReflectionConstructor.h"

namespace LightQz {

/// The table from a token to the constructor class that reads such a component. The template loader asks it for every
/// component that it does not read itself, so higher folders can add components that the loader cannot name.
class OutterScriptHelper {
public:
    /// Adds a class to the table. Define one constant in the source file of the class:
    ///
    ///     static const OutterScriptHelper::Entry<AnimatorConstructor> kAnimatorEntry(
    ///         ResourceToken::FLAG_SCENENODE_ANIMATOR_TOKEN);
    ///
    /// For a subclass of `ISpecialScriptConstructor`, the token is the kind that follows the special-script token.
    template <class T>
    struct Entry {
        explicit Entry(int32_t token) {
            using Base = std::conditional_t<std::is_base_of_v<ISpecialScriptConstructor, T>, ISpecialScriptConstructor,
                                            IOutterConstructor>;
            Register(
                token, +[]() -> std::unique_ptr<Base> { return std::make_unique<T>(); });
        }
    };

    /// Returns null if no class reads this component token.
    static std::unique_ptr<IOutterConstructor> GetConstructor(int32_t token);
    /// Logs and returns null for an unknown kind.
    static std::unique_ptr<ISpecialScriptConstructor> GetSpecialConstructor(int32_t kind);

private:
    static void Register(int32_t token, std::unique_ptr<IOutterConstructor> (*make)());
    static void Register(int32_t kind, std::unique_ptr<ISpecialScriptConstructor> (*make)());
};

}  // namespace LightQz
