/*
 * Keeps two separate tables, one for each constructor base class, from a token to a function that
 * makes a new constructor. The type of that function selects the `Register` overload and so the
 * table, which lets the same number stand in both.
 */
#include "resources/loaders/templates/OutterScriptHelper.h"

#include <unordered_map>

#include "kernel/core/LDebug.h"

namespace LightQz {
namespace {

template <class Base>
auto& ConstructorMakers() {
    // A local static is created on first use, so entries defined as constants in other source
    // files can register during static initialisation, in whatever order that runs.
    static std::unordered_map<int32_t, std::unique_ptr<Base> (*)()> makers;
    return makers;
}

template <class Base>
std::unique_ptr<Base> MakeConstructor(int32_t token) {
    const auto& makers = ConstructorMakers<Base>();
    const auto found = makers.find(token);
    return found != makers.end() ? found->second() : nullptr;
}

}  // namespace

void OutterScriptHelper::Register(int32_t token, std::unique_ptr<IOutterConstructor> (*make)()) {
    // Registering a token again replaces its earlier maker.
    ConstructorMakers<IOutterConstructor>()[token] = make;
}

void OutterScriptHelper::Register(int32_t kind, std::unique_ptr<ISpecialScriptConstructor> (*make)()) {
    ConstructorMakers<ISpecialScriptConstructor>()[kind] = make;
}

std::unique_ptr<IOutterConstructor> OutterScriptHelper::GetConstructor(int32_t token) {
    return MakeConstructor<IOutterConstructor>(token);
}

std::unique_ptr<ISpecialScriptConstructor> OutterScriptHelper::GetSpecialConstructor(int32_t kind) {
    auto constructor = MakeConstructor<ISpecialScriptConstructor>(kind);
    if (constructor == nullptr) {
        LDebug::Error("Unkonw Token" + std::to_string(kind));
    }
    return constructor;
}

}  // namespace LightQz
