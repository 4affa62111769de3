#pragma once

#include "cutscenes/items/CutSceneItem.h"

namespace LightQz {

/// Plays one element combine between two roles or fixed points, and ends it at the end of its time window.
class ElementItem final : public CutSceneItem {
public:
    using CutSceneItem::CutSceneItem;

    void Destroy() override;

private:
    void Start(float time) override;
    /// Fills one side of the request. Returns false for a role that is not on stage.
    bool Locate(int32_t roleID, runtime::Vec3 fixedPosition, uint32_t& handle, runtime::Vec3& position,
                float& yRotation) const;

    uint32_t mHandle = 0;
    uint64_t mSerial = 0;  // A combine that has ended gives its handle to another one.
};

}  // namespace LightQz
