/*
 * Follows a position on the ground and reacts when it enters or leaves a four-cornered area, by
 * sending events to engine objects and by showing or hiding entities. LoadUpReferencePointer must
 * first bind the objects to their entities, or a crossing has no effect. Each area remembers
 * whether it was inside, so it reacts to a change and not in each frame. After a leave, an entity
 * that another entered area still holds in the same way gets that state back.
 */
#include "scene/world3d/blocks/EventTrigger.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "kernel/core/LDebug.h"
#include "objects/animevent/UseEventData.h"
#include "objects/engine/ObjectWrapper.h"
#include "scene/core/BlockLists.h"
#include "scene/world3d/SceneEntity.h"
#include "scene/world3d/blocks/SceneDBType3D.h"

namespace LightQz {

// Solves p = a + u(c - a) + v(b - a). The point is inside if u and v are not negative and their
// sum is at most 1, so the border counts. With a (0, 0), b (0, 2) and c (2, 0), the point (1, 1)
// gives u = v = 0.5 and is inside.
static bool IsInTriggerTriangle(runtime::Vec2 a, runtime::Vec2 b, runtime::Vec2 c, runtime::Vec2 p) {
    const runtime::Vec2 ac = c - a, ab = b - a, ap = p - a;
    const float cc = Dot(ac, ac), cb = Dot(ac, ab), cp = Dot(ac, ap), bb = Dot(ab, ab), bp = Dot(ab, ap);
    const float inverse = 1 / (cc * bb - cb * cb);
    const float u = inverse * (bb * cp - cb * bp), v = inverse * (cc * bp - cb * cp);
    return u >= 0 && v >= 0 && u + v <= 1;
}

void EventTriggerObject::Fields(RecordArchive& field) {
    bool hasEvent = m_event.has_value();
    field(m_modelIndex, m_farModelIndex, hasEvent);
    if (hasEvent) {
        (m_event ? *m_event : m_event.emplace()).Fields(field);
        if (m_event->m_in_tree == -1) {
            LDebug::Error("场景事件触发区动画 eventid 不能为-1");
        }
    }
    field(m_visibleState);
}

// A near index of -1 selects the far list: -1 with a far index of 3 binds far entity 3. The
// pointer goes into the caller's list, which must stay in place while the trigger is used.
void EventTriggerObject::Binding(std::span<SceneEntity> nearEntities, std::span<SceneEntity> farEntities) {
    m_sceneObject =
        m_modelIndex != -1 ? ElementOrNull(nearEntities, m_modelIndex) : ElementOrNull(farEntities, m_farModelIndex);
}

void EventTriggerObject::React(bool inside) const {
    if (m_sceneObject == nullptr) {
        return;
    }
    // Without an engine object the event is dropped, but the visible state below still applies,
    // since the entity remembers it.
    if (m_event && m_sceneObject->m_entity) {
        Pooled<UseEventData> event = Take<UseEventData>();
        event->nState = inside ? m_event->m_in_state : m_event->m_out_state;
        event->nEvent = inside ? m_event->m_in_event : m_event->m_out_event;
        m_sceneObject->m_entity->PassFullEvent(inside ? m_event->m_in_tree : m_event->m_out_tree, std::move(event));
    }
    ApplyVisibleState(inside);
}

void EventTriggerObject::ApplyVisibleState(bool inside) const {
    if (m_sceneObject != nullptr && (m_visibleState == kHiddenInside || m_visibleState == kShownInside)) {
        // The entity is shown when both sides agree. For kHiddenInside the right side is false, so
        // being outside shows it and being inside hides it.
        m_sceneObject->SetNeedShow(inside == (m_visibleState == kShownInside));
    }
}

void EventTriggerArea::Fields(RecordArchive& field) {
    field(m_area[0], m_area[1], m_area[2], m_area[3], m_left, m_right, m_top, m_bottom);
    field.List(m_objects, EventTriggerObject::kMinSize);
}

bool EventTriggerArea::CrashWith(float x, float z) const {
    // The box test is the cheap first step. The triangles share the edge from corner 1 to corner
    // 2, so a square needs its corners in an order such as (0, 0), (1, 0), (0, 1), (1, 1).
    return x >= m_left && x <= m_right && z >= m_top && z <= m_bottom &&
           (IsInTriggerTriangle(m_area[0], m_area[1], m_area[2], {x, z}) ||
            IsInTriggerTriangle(m_area[1], m_area[2], m_area[3], {x, z}));
}

bool EventTriggerArea::Update(float x, float z) {
    const bool inside = CrashWith(x, z);
    // The new state is stored before the objects react, and an unchanged state ends the call.
    if (inside == std::exchange(m_onTriggering, inside)) {
        return false;
    }
    for (const EventTriggerObject& object : m_objects) {
        inside ? object.DoEnterEvent() : object.DoLeaveEvent();
    }
    // True reports a leave, the one case in which the caller must look at the other areas.
    return !inside;
}

EventTrigger::EventTrigger()
    : VersionedSceneBlock(SceneDBType3D::Inst().s_EventTrigger, {.fallback = 1}, "触发器配置数据") {}

void EventTrigger::LoadUpReferencePointer(std::span<SceneEntity> nearEntities, std::span<SceneEntity> farEntities) {
    int32_t index = 0;
    for (EventTriggerArea& area : m_areas) {
        area.m_index = index++;
        for (EventTriggerObject& object : area.m_objects) {
            object.Binding(nearEntities, farEntities);
        }
    }
}

void EventTrigger::Update(runtime::Vec3 position) {
    constexpr float kNoMovement = 1e-5f;
    // The last position is replaced even if the step is too small, so movement is measured from
    // the preceding call.
    const runtime::Vec2 last = std::exchange(m_last, {position.x, position.z});
    if (!(std::abs(position.x - last.x) > kNoMovement || std::abs(position.z - last.y) > kNoMovement)) {
        return;
    }
    for (EventTriggerArea& area : m_areas) {
        if (!area.Update(position.x, position.z)) {
            continue;
        }
        // Areas that overlap or adjoin may hide the same entity, such as the roof of a house.
        for (const EventTriggerObject& object : area.m_objects) {
            // Suppose area 0 is entered and area 1 left in one step, and both hide the same roof.
            // Area 0 hides it, the leave of area 1 shows it, and this check hides it again.
            if (IsAlsoKeptByAnotherArea(object)) {
                object.ApplyVisibleState(true);
            }
        }
    }
}

bool EventTrigger::IsAlsoKeptByAnotherArea(const EventTriggerObject& left) const {
    const auto keepsIt = [&left](const EventTriggerObject& object) {
        return object.m_sceneObject == left.m_sceneObject && object.m_visibleState == left.m_visibleState;
    };
    return std::ranges::any_of(m_areas, [&](const EventTriggerArea& area) {
        // The area just left has already cleared its flag, so it cannot match itself.
        return area.m_onTriggering && std::ranges::any_of(area.m_objects, keepsIt);
    });
}

void EventTrigger::Reset() {
    for (EventTriggerArea& area : m_areas) {
        area.m_onTriggering = false;
        for (const EventTriggerObject& object : area.m_objects) {
            // This restores the outside state without sending leave events.
            object.ApplyVisibleState(false);
        }
    }
}

}  // namespace LightQz
