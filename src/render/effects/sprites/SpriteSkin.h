#pragma once

#include <string>

#include "render/effects/control/BaseEffect.h"
#include "render/effects/sprites/SpriteFrames.h"

namespace runtime {
class Material;
}

namespace LightQz {

/// Shows a rectangle of a sprite sheet through the scale and offset of one named texture of a material. It is a base
/// of the two components below, which effect templates configure.
class SpriteSkinTexture {
public:
    static void Describe(runtime::TypeInfo<SpriteSkinTexture>& type);

    std::string v_TexName;  // Empty means "_MainTex".
    runtime::Ref<runtime::Material> m_Mat;

protected:
    /// Takes the material of the node's renderer; without one, the configured material stays. Logs if there is none.
    void BindMaterial(runtime::Node& node);
    void ShowRect(runtime::Vec4 rect) const;

private:
    int32_t m_propertyId = -1;
};

/// Shows a fixed area of the sheet. Later changes to its fields need another `F_Init`.
class SpriteSkinArea_o final : public runtime::Behaviour, public SpriteSkinTexture, public SpriteCornerArea {
public:
    void F_Init();
    static void Describe(runtime::TypeInfo<SpriteSkinArea_o>& type);

protected:
    void Wake() override { F_Init(); }
};

/// Plays a list of frames.
class SpriteSkinAni_o final : public BaseEffect, public SpriteSkinTexture, public SpriteListAnimation {
public:
    /// Goes back to the first frame. A stopped animation stays stopped.
    void F_Init();

    void Start() override;
    void OnEnable() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<SpriteSkinAni_o>& type);
};

}  // namespace LightQz
