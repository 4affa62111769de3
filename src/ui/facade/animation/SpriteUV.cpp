#include "ui/facade/animation/SpriteUV.h"

#include "runtime/scene/Node.h"
#include "ui/core/image/UIAtlas.h"
#include "ui/core/image/UISprite.h"

namespace ZUroz {

static const runtime::Described<SpriteUV> describedSpriteUV;

void SpriteUV::Describe(runtime::TypeInfo<SpriteUV>& type) {
    type.Name("ZUroz.UI.SpriteUV")
        .Base<Behaviour>()
        .Field("V_XMoveSpeed", &SpriteUV::V_XMoveSpeed)
        .Field("V_YMoveSpeed", &SpriteUV::V_YMoveSpeed);
}

void SpriteUV::Start() {
    if (auto* sprite = GetNode().Get<LightQz::UISprite>(); sprite != nullptr && sprite->isValid()) {
        m_atlas = sprite->atlas();
        m_spriteName = sprite->spriteName();
    }
}

void SpriteUV::Update() {
    if (m_atlas) {
        m_atlas->MoveSprite(m_spriteName, V_XMoveSpeed, V_YMoveSpeed);
    }
}

}  // namespace ZUroz
