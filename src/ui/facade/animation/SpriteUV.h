#pragma once

#include <string>

#include "runtime/scene/Component.h"

namespace LightQz {
class UIAtlas;
}

namespace ZUroz {

/// Scrolls the atlas entry that its node's sprite shows at the start. The entry belongs to the atlas, so all sprites
/// that show it scroll. Templates carry it.
class SpriteUV : public runtime::Behaviour {
public:
    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<SpriteUV>& type);

    /// In pixels of the atlas per frame.
    int32_t V_XMoveSpeed = 1, V_YMoveSpeed = 1;

private:
    runtime::Ref<LightQz::UIAtlas> m_atlas;
    std::string m_spriteName;
};

}  // namespace ZUroz
