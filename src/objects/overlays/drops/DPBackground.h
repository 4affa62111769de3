#pragma once

#include <memory>
#include <vector>

#include "objects/overlays/drops/DPGrounp.h"

namespace LightQz {

/// All items that lie on the ground. They are copies of one model, not engine objects, and are drawn in groups. A group
/// is added when all are full, and none is ever removed.
class DPBackground {
public:
    /// `model` is an instance of the drop model.
    explicit DPBackground(runtime::Node& model);

    /// Returns an item at the origin, which carries the caller's id.
    DPItem* CreateItem(int32_t id);
    void Update();
    /// The rotation of every item.
    runtime::Quat Rotation() const { return m_rotation; }
    void SetRotation(runtime::Quat rotation);
    DPRefrence& refrence() { return m_refrence; }

private:
    friend class DPGrounp;
    /// Makes a group that was full the next one to receive items.
    void ReactiveOpenNode(DPGrounp& group);
    void AddGroup();

    DPRefrence m_refrence;
    runtime::Quat m_rotation = runtime::kNoRotation;
    std::vector<std::unique_ptr<DPGrounp>> m_groups;  // by instance id
    std::vector<DPGrounp*> m_withRoom;                // The last one receives the next item.
};

}  // namespace LightQz
