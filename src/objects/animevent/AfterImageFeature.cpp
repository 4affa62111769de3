/*
 * Ties a set of ghosts to a display's body: once the body is ready, each update advances the
 * ghosts, or removes them while the body is shielded.
 */
#include "objects/animevent/AfterImageFeature.h"

#include "objects/engine/DynamicObject.h"

namespace LightQz {

void AfterImageFeature::OnDisplayBaseInited() {
    m_initialization = true;
    m_handler.Initialization(m_object ? m_object->GetObject() : nullptr);
}

void AfterImageFeature::Update(double /*fTime*/, float /*fDTime*/) {
    if (!m_initialization || !m_handler.m_enable) {
        return;
    }
    if (m_object->IsShield()) {
        m_handler.Clear();
    } else {
        m_handler.Update();
    }
}

void AfterImageFeature::Destroy() {
    m_handler.Destroy();
    m_initialization = false;
    Feature::Destroy();
}

void AfterImageFeature::CloneTo(LeakTracker* other, bool bShallowCopy) const {
    Feature::CloneTo(other, bShallowCopy);
    // The flag travels with the handler, so a copy taken after the body arrived can update
    // straight away.
    if (auto* copy = dynamic_cast<AfterImageFeature*>(other)) {
        m_handler.CloneTo(copy->m_handler);
        copy->m_initialization = m_initialization;
    }
}

}  // namespace LightQz
