#pragma once

#include <string_view>

#include "runtime/scene/Component.h"

namespace runtime {
class Renderer;
}

namespace luaBridge {

/// Lets Lua fade a renderer of a UI template.
class MyRenderItem : public runtime::Behaviour {
public:
    static constexpr std::string_view COLOR = "_TintColor";

    /// Changes "_Color" and `COLOR`, where the renderer's own material has them. Throws NullReferenceError without a
    /// renderer.
    void SetAlpha(float alpha);
    static void Describe(runtime::TypeInfo<MyRenderItem>& type);

    runtime::Ref<runtime::Renderer> render;
};

}  // namespace luaBridge
