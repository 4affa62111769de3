#pragma once

#include <vector>

#include "runtime/scene/Component.h"

namespace runtime {
class Material;
class Renderer;
}  // namespace runtime

namespace LightQz {

class UIBasicSprite;

/// Makes an effect draw directly after one UI sprite, so that the later draw calls of the sprite's panel cover it.
class UILayer : public runtime::Behaviour {
public:
    /// Collects the renderers at and below the node, including inactive ones, and queues their materials behind the UI.
    void F_InitMatList();
    void F_SetBackUI(UIBasicSprite* sprite);
    /// The sprite's draw call calls it with its material before each render.
    void UpdateDepth(runtime::Material* material);

    void Start() override;
    static void Describe(runtime::TypeInfo<UILayer>& type);

private:
    static constexpr int32_t kInitialQueue = 3500;

    std::vector<runtime::Ref<runtime::Renderer>> m_renderers;
    /// By default it is the nearest sprite above the node.
    runtime::Ref<UIBasicSprite> m_BackUI;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UILayer>();
