#pragma once

#include "objects/sprites/PlanarDisplay.h"

namespace LightQz {

class SpriteObject2D;

/// The display of the 2D game. Its body is an eight-direction sprite or an effect, and everything that is attached to a
/// sprite hangs under its foot node.
class DisplayObject2D final : public PlanarDisplay {
public:
    using PlanarDisplay::PlanarDisplay;

    /// The body if it is a sprite, or null.
    SpriteObject2D* GetSprite() const;

    /// Also outlines the attached displays and resources.
    void SetCastOutline(bool outline, runtime::Color color1, runtime::Color color2, float size) override;
    /// The sprite's foot node for every bone, or the root of another body.
    runtime::Node* _GetBoneObject(eBoneName bone) const override;
    runtime::Node* _GetAttachTransform(runtime::Node* bone) const override;
};

}  // namespace LightQz
