#include "render/effects/sprites/SpriteSkin.h"

#include "render/effects/control/EffectCommon.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/graphics/Material.h"

namespace LightQz {

static const runtime::Described<SpriteSkinArea_o> describedSpriteSkinArea_o;
static const runtime::Described<SpriteSkinAni_o> describedSpriteSkinAni_o;

void SpriteSkinTexture::Describe(runtime::TypeInfo<SpriteSkinTexture>& type) {
    type.Field("v_TexName", &SpriteSkinTexture::v_TexName).Field("m_Mat", &SpriteSkinTexture::m_Mat);
}

void SpriteSkinTexture::BindMaterial(runtime::Node& node) {
    if (runtime::Material* own = EffectCommon::FindOwnMaterial(node)) {
        m_Mat = own;
    }
    if (!m_Mat) {
        runtime::Log::Error("SpriteAni: the material not find!");
    }
    m_propertyId = runtime::Shader::Id(v_TexName.empty() ? "_MainTex" : v_TexName);
}

void SpriteSkinTexture::ShowRect(runtime::Vec4 rect) const {
    if (m_Mat) {
        m_Mat->Values().SetTextureScale(m_propertyId, {rect.z, rect.w});
        m_Mat->Values().SetTextureOffset(m_propertyId, {rect.x, rect.y});
    }
}

// SpriteSkinArea_o

void SpriteSkinArea_o::Describe(runtime::TypeInfo<SpriteSkinArea_o>& type) {
    type.Name("Talo.EffectMake.SpriteSkinArea_o")
        .Base<runtime::Behaviour>()
        .Base<SpriteSkinTexture>()
        .Base<SpriteCornerArea>();
}

void SpriteSkinArea_o::F_Init() {
    BindMaterial(GetNode());
    ShowRect(AreaUv());
}

// SpriteSkinAni_o

void SpriteSkinAni_o::Describe(runtime::TypeInfo<SpriteSkinAni_o>& type) {
    type.Name("Talo.EffectMake.SpriteSkinAni_o")
        .Base<BaseEffect>()
        .Base<SpriteSkinTexture>()
        .Base<SpriteListAnimation>();
}

void SpriteSkinAni_o::F_Init() {
    BindMaterial(GetNode());
    if (const auto first = StartFrames()) {
        ShowRect(*first);
    }
}

void SpriteSkinAni_o::Start() {
    F_Init();
    F_Stop(false);
}

void SpriteSkinAni_o::OnEnable() {
    if (MustReplay()) {
        Start();
    }
}

void SpriteSkinAni_o::Update() {
    if (!m_Mat) {
        return;
    }
    if (const auto frame = StepFrames(runtime::Time::Delta() * m_fSpeedZoom)) {
        ShowRect(*frame);
    }
}

}  // namespace LightQz
