/*
 * Decides whether the display has a shadow and of which kind, and rebuilds it when a setting
 * changes. ApplySetting is the centre: it settles the state, removes both kinds of shadow and
 * creates the chosen one. It does nothing before OnDisplayBaseInited, which fetches the node
 * option that projected shadows are opened and closed through. A ground quad is known by its id
 * and has to be moved by Update.
 */
#include "objects/display/features/ShadowFeature.h"

#include "components/option/SceneNodeOption.h"
#include "kernel/config/EngineQualitySet.h"
#include "kernel/config/RenderConfig.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/overlays/quads/UIObjectFactory.h"
#include "objects/tables/DISPLAYCONFIG.h"

namespace LightQz {

bool ShadowFeature::InitSelf() {
    Disable();
    m_softShadow = true;
    return true;
}

void ShadowFeature::OnDisplayBaseInited() {
    m_inited = true;
    // This is only a starting value, since ApplySetting below may replace it.
    m_enable = m_object->GetCastShadow();
    m_optionPointer = m_object->m_voz;
    if (m_optionPointer) {
        m_optionPointer->_bCreateShadow = m_display->_bNeedShadow;
    }
    ApplySetting();
}

void ShadowFeature::Update(double /*fTime*/, float /*fDTime*/) {
    if (m_fakeShadowID != 0) {
        const runtime::Vec3 position = m_object->GetPosInWorld();
        // The size is worked out anew here, so a body that is hidden or fully transparent shrinks
        // its quad to 0 while the quad itself stays.
        UIObjectFactory::Inst->SetVertex(m_fakeShadowID, position.x, position.z, FakeShadowSize(), FakeShadowSize());
    }
}

void ShadowFeature::SetShow(bool bShow) {
    if (bShow) {
        Enable(m_softShadow);
    } else {
        Disable();
    }
}

void ShadowFeature::WillDestroy() {
    RemoveFakeShadow();
    m_enable = false;
    // Makes ApplySetting return early from now on, so it creates no shadow for a display that is
    // waiting for Destroy.
    m_inited = false;
}

void ShadowFeature::Destroy() {
    // Must run before the option is dropped, because the projected shadow is closed through it.
    RemoveShadows();
    m_optionPointer = nullptr;
    Feature::Destroy();
}

void ShadowFeature::CloneTo(LeakTracker* other, bool bShallowCopy) const {
    Feature::CloneTo(other, bShallowCopy);
    if (auto* copy = dynamic_cast<ShadowFeature*>(other)) {
        copy->m_enable = m_enable;
        copy->m_fakeShadowSize = m_fakeShadowSize;
    }
}

void ShadowFeature::Enable(bool soft) {
    if (m_display->_bNeedShadow) {
        m_softShadow = soft;
        m_enable = true;
        ApplySetting();
    }
}

void ShadowFeature::Disable() {
    RemoveShadows();
    m_enable = false;
}

void ShadowFeature::ApplySetting() {
    if (!m_inited) {
        return;
    }
    // The state is settled first and may change the kind. The old shadow can then be of either
    // kind, which is why both are removed.
    _UpdateShadowState();
    RemoveShadows();
    if (m_enable && m_optionPointer) {
        CreateShadow();
    }
}

void ShadowFeature::OnShieldChanged() {
    RemoveFakeShadow();
    if (m_enable && !m_softShadow && m_optionPointer) {
        // CreateShadow tests the shield itself, so a shielded display ends without a quad and an
        // unshielded one gets a new one.
        CreateShadow();
    }
}

void ShadowFeature::SetShadowHeight(float height) {
    if (m_enable && m_softShadow) {
        m_shadowHeight = height;
        ApplySetting();
    }
}

// A row without a shadow switches it off. Outside the true world the kind is always the projected
// one and m_enable is kept. In the true world the global switch replaces m_enable, and the quality
// level picks the kind: level 1 gives the ground quad, level 2 the projected shadow.
void ShadowFeature::_UpdateShadowState() {
    if (!m_display->_bNeedShadow) {
        m_enable = false;
    } else if (displayObject()->worldType() != eWorldType::eTrueWorld) {
        m_softShadow = true;
    } else {
        m_enable = s_allowCreateTrueworldShadow;
        if (m_enable) {
            m_softShadow = EngineQualitySet::QLevel() > 1;
        }
    }
}

void ShadowFeature::CreateShadow() {
    if (m_softShadow) {
        runtime::Vec4 direction = s_panelShadowDirection.val;
        // Changes a local copy, so the height of this display does not reach the shared direction.
        direction.w = m_shadowHeight.value_or(direction.w);
        m_optionPointer->SetOpenShadow(direction);
    } else if (UIObjectFactory::Inst != nullptr && !m_object->IsShield()) {
        const runtime::Vec3 position = m_object->GetPosInWorld();
        const int32_t id = UIObjectFactory::Inst->CreateCombineObject(
            eCombineType::eCT_Shadow, position.x * RenderConfig::ValildVisibleWidthtScale,
            position.z * RenderConfig::ValildVisibleHeightScale, FakeShadowSize(), FakeShadowSize());
        // The factory's -1 is stored as 0, so that Update and RemoveFakeShadow treat it as no
        // quad.
        m_fakeShadowID = id != -1 ? id : 0;
    }
}

void ShadowFeature::RemoveShadows() {
    RemoveFakeShadow();
    if (m_optionPointer) {
        m_optionPointer->SetCloseShadow();
    }
}

void ShadowFeature::RemoveFakeShadow() {
    // At shutdown the quads' service may have gone first.
    if (m_fakeShadowID != 0 && UIObjectFactory::Inst != nullptr) {
        UIObjectFactory::Inst->RemoveObject(m_fakeShadowID);
    }
    // The id is forgotten even if the service is gone, so that it is not used again.
    m_fakeShadowID = 0;
}

float ShadowFeature::FakeShadowSize() const {
    const bool isSeen = m_object->IsShow() && m_object->GetObjectBaseInfo()->m_fAlpha > 0;
    return isSeen ? m_fakeShadowSize.value_or(m_display->_fShadowSize) : 0;
}

}  // namespace LightQz
