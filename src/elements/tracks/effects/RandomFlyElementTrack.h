#pragma once

#include <vector>

#include "elements/records/FlightRecords.h"
#include "elements/tracks/EffectSlot.h"
#include "elements/tracks/ElementTrack.h"

namespace LightQz {

/// One effect of a random flight. It flies straight out, then takes random turns, and heads home whenever it finds
/// itself outside its circle.
class RandomFlyObject {
public:
    /// The plane is x and z, or with `is2D`, x and y. The heading is in degrees from +x.
    RandomFlyObject(EffectSlot object, bool is2D, runtime::Vec3 start, float heading, float life, float speed,
                    float radius);

    void Update(float fDTime);
    bool IsDead() const { return m_isDead; }

private:
    void DecideTurn();

    EffectSlot m_obj;
    bool m_is2D;
    bool m_isDead = false;
    bool m_isStart = true;  // It is on its straight start.
    runtime::Vec2 m_startPos, m_curPos;
    float m_dirAngle, m_rotateSpeed = 0;  // radians
    float m_speed, m_maxRoundRange;
    float m_maxTime, m_runTime = 0;
    float m_startTime, m_randomInterTime, m_preRandomTime = 0;  // the times of the turn decisions
};

/// Releases a ring of effects at a bone of the bound display object, on the ground plane.
class RandomFlyElementTrack : public ElementTrack {
public:
    /// A damaged record could otherwise ask for billions of effects.
    static constexpr uint32_t kMaxFlyers = 256;

    explicit RandomFlyElementTrack(const TrackContext& context, bool is2D = false);

protected:
    bool TryEffectLocation() override;
    bool UpdateCustom(float fDTime) override;
    void OnDestroy(bool toTargetState) override;

private:
    bool CreatObject(runtime::Vec3 position, runtime::Vec3 scale, float heading);

    const RANDOM_FLY_ELEMENTDATA& m_data;
    const bool m_is2D;
    bool m_released = false;
    std::vector<RandomFlyObject> m_Objs;
};

/// The same in the x-y plane.
class RandomFlyElementTrack2D final : public RandomFlyElementTrack {
public:
    explicit RandomFlyElementTrack2D(const TrackContext& context) : RandomFlyElementTrack(context, true) {}
};

}  // namespace LightQz
