#pragma once

#include <array>
#include <limits>
#include <optional>
#include <span>
#include <vector>

#include "data/stream/RecordArchive.h"
#include "runtime/math/Vectors.h"
#include "scene/core/VersionedSceneBlock.h"

namespace LightQz {

class SceneEntity;

/// The animation events that a trigger passes to an entity's object on entering and on leaving.
struct EventTriggerEvent {
    void Fields(RecordArchive& field) {
        field(m_in_tree, m_in_state, m_in_event, m_out_tree, m_out_state, m_out_event);
    }

    int32_t m_in_tree = 0, m_in_state = 0, m_in_event = 0;
    int32_t m_out_tree = 0, m_out_state = 0, m_out_event = 0;
};

/// What an area does to one entity.
struct EventTriggerObject {
    static constexpr uint32_t kMinSize = 13;
    // The values of `m_visibleState` that have an effect.
    static constexpr int32_t kHiddenInside = 1, kShownInside = 2;

    void Fields(RecordArchive& field);
    /// An index outside its list leaves the object unbound.
    void Binding(std::span<SceneEntity> nearEntities, std::span<SceneEntity> farEntities);
    void DoEnterEvent() const { React(true); }
    void DoLeaveEvent() const { React(false); }
    /// Shows or hides the entity as `m_visibleState` says.
    void ApplyVisibleState(bool inside) const;

    int32_t m_modelIndex = -1;
    int32_t m_farModelIndex = -1;  // It counts if `m_modelIndex` is -1.
    std::optional<EventTriggerEvent> m_event;
    int32_t m_visibleState = 0;
    SceneEntity* m_sceneObject = nullptr;

private:
    void React(bool inside) const;
};

/// A quadrilateral on the ground, made of the triangles of its corners 0, 1, 2 and 1, 2, 3.
struct EventTriggerArea {
    static constexpr uint32_t kMinSize = 52;
    void Fields(RecordArchive& field);
    /// Edges count as inside.
    bool CrashWith(float x, float z) const;
    /// Runs the objects' events if the position has entered or left the area. Returns whether it has left.
    bool Update(float x, float z);

    std::array<runtime::Vec2, 4> m_area;
    float m_left = 0, m_right = 0, m_top = 0, m_bottom = 0;  // The top is the smaller z.
    std::vector<EventTriggerObject> m_objects;
    int32_t m_index = 0;
    bool m_onTriggering = false;  // The position is inside.
};

/// The block "EventTrigger": areas that react when the map's focus enters or leaves them.
class EventTrigger final : public VersionedSceneBlock {
public:
    EventTrigger();

    /// Binds the areas to the entities, which must outlive the last `Update`.
    void LoadUpReferencePointer(std::span<SceneEntity> nearEntities, std::span<SceneEntity> farEntities);
    /// Tests the areas if the position has moved since the last call.
    void Update(runtime::Vec3 position);
    /// Marks the position as outside every area, and shows or hides the entities accordingly. It runs no events.
    void Reset();

    std::vector<EventTriggerArea> m_areas;

private:
    void Fields(RecordArchive& field) override { field.List(m_areas, EventTriggerArea::kMinSize); }
    /// Whether the position is in an area that does the same to the entity of an object whose area was left.
    bool IsAlsoKeptByAnotherArea(const EventTriggerObject& left) const;

    runtime::Vec2 m_last{std::numeric_limits<float>::lowest(), std::numeric_limits<float>::lowest()};
};

}  // namespace LightQz
