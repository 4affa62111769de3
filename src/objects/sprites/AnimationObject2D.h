#pragma once

#include <vector>

#include "objects/sprites/PlanarObject.h"

namespace LightQz {

/// The base of the engine objects of 2D games: sprites, ball-game bodies, effects and scenery. It plays animations on
/// request and not from an event tree. An object that is attached to a body follows that body, which passes its turns
/// on. The links end when either object is parked or destroyed.
class AnimationObject2D : public PlanarObject {
public:
    using PlanarObject::PlanarObject;
    /// Clears the record's event-tree flag, which the object's display reads afterwards.
    void Init() override;
    void Destroy() override;

    /// Follows `leader` instead of the present one. A new follower takes its animation and heading at once.
    void SetManager(AnimationObject2D* leader);
    AnimationObject2D* GetManager() const { return m_group.leader.Get(); }
    void AddFollower(AnimationObject2D& other) { other.SetManager(this); }
    void RemoveFollower(AnimationObject2D& other);
    void RemoveAllFollower();

    /// Turns the object if it needs rotation, and otherwise only its followers.
    void RotateTo(float facing, float time) override;
    virtual bool NeedRotation() const { return m_group.needsRotation; }
    virtual void SetNeedRotation(bool need) { m_group.needsRotation = need; }
    /// Receives a sorting order for each source direction, or null. Only sprites use them.
    virtual void SetSortingOrders(const std::vector<int32_t>* /*orders*/) {}
    /// An attachment stays hidden until this is true.
    virtual bool IsPlaying() const { return true; }
    /// Ignores both arguments and makes standing the default animation. A pending request is kept.
    void SetUseAnimationEventTree(bool use, int32_t treeId) override;

protected:
    void __InnerSetRot() override;
    void __InnerSetEuler() override;
    void _SetSleep() override;

    /// `visit` may change the list of followers.
    template <class Visit>
    void ForEachFollower(Visit visit) {
        for (std::size_t i = 0; i < m_group.followers.size(); ++i) {
            if (AnimationObject2D* follower = m_group.followers[i].Get()) {
                visit(*follower);
            }
        }
    }

private:
    void LeaveGroup();

    /// The other objects with which this one plays and turns. It is reset when the object is parked.
    struct Group {
        runtime::Ref<AnimationObject2D> leader;
        std::vector<runtime::Ref<AnimationObject2D>> followers;
        bool needsRotation = false;
    };
    Group m_group;
};

}  // namespace LightQz
