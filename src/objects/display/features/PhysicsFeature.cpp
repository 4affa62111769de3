/*
 * Samples the ground height for a body whose position is marked dirty, and passes picking queries
 * and settings through to it. The forwarding methods accept a missing body: setters then do
 * nothing, and getters return false, 0, null or an empty value.
 */
#include "objects/display/features/PhysicsFeature.h"

#include "components/collision/world/PhysicsWorld.h"
#include "kernel/config/GlobalConfig.h"
#include "objects/engine/DynamicObject.h"

namespace LightQz {

void PhysicsFeature::Update(double /*fTime*/, float /*fDTime*/) {
    if (GlobalConfig::Is2DGame()) {  // The ground height would replace the y of the position.
        return;
    }
    // The flag is cleared only after a sample, so the request waits while the body is loading, has
    // a parent or has its automatic height switched off.
    if (m_bPosDirty && m_bNeedAutoCloseHeight && IsInited() && !m_object->HasParent()) {
        const runtime::Vec3 position = m_object->GetPos();
        m_object->UpdateHeight(PhysicsWorld::TryGetHeight(m_object->GetWorldType(), position.x, position.z));
        m_bPosDirty = false;
    }
}

const PickResult* PhysicsFeature::IsPick(const runtime::Ray& ray) const {
    // GetPick comes first because it also covers the missing body. The ray test has to succeed
    // before the pick result is handed out.
    return GetPick() && m_object->Ray(ray) ? &m_object->GetPickResult() : nullptr;
}

bool PhysicsFeature::GetPick() const {
    return m_object && m_object->GetPick();
}

void PhysicsFeature::SetPick(bool canPick) {
    if (m_object) {
        m_object->SetPick(canPick);
    }
}

void PhysicsFeature::SetCollider(bool need) {
    if (m_object) {
        m_object->SetCollider(need);
    }
}

int32_t PhysicsFeature::PickWeight() const {
    return m_object ? m_object->PickWeight() : 0;
}

void PhysicsFeature::SetPickWeight(int32_t weight) {
    if (m_object) {
        m_object->SetPickWeight(weight);
    }
}

runtime::Value PhysicsFeature::PickResultObj() const {
    return m_object ? m_object->PickResultObj() : runtime::Value();
}

void PhysicsFeature::SetPickResultObj(runtime::Value value) {
    if (m_object) {
        m_object->SetPickResultObj(std::move(value));
    }
}

void PhysicsFeature::SetPosDirty(bool dirty) {
    // Clearing the flag is accepted in every case, but setting it needs a body.
    if (!dirty || (m_object && !m_object->HasParent())) {
        m_bPosDirty = dirty;
    }
}

}  // namespace LightQz
