#pragma once

#include <optional>

#include "ui/core/image/UIBasicSprite.h"

namespace runtime {
class Sprite;
}

namespace LightQz {

/// The widget that draws one of the runtime's 2D sprites, or the texture of its material while it has no sprite. UI
/// templates and sprite animations set the sprite.
class UI2DSprite : public UIBasicSprite {
public:
    runtime::Sprite* sprite2D() const;
    void Setsprite2D(runtime::Sprite* value);
    /// Whether the sprite keeps its proportions inside the widget.
    bool fixedAspect() const { return mFixedAspect; }
    void SetfixedAspect(bool value);

    runtime::Texture* GetMainTexture() override;
    void SetMaterial(runtime::Material* material) override;
    runtime::Shader* GetShader() override;
    void SetShader(runtime::Shader* shader) override;
    bool GetPremultipliedAlpha() override;
    float GetPixelSize() override { return mPixelSize; }
    runtime::Vec4 GetBorder() override { return mBorder; }
    void SetBorder(runtime::Vec4 border) override { Change(mBorder, border); }
    runtime::Vec4 GetDrawingDimensions() override;
    void MakePixelPerfect() override;
    void OnFill(VertexList& verts, UvList& uvs, ColorList& cols) override;

    static void Describe(runtime::TypeInfo<UI2DSprite>& type);

    /// The widget switches to this sprite at its next update.
    runtime::Ref<runtime::Sprite> nextSprite;

protected:
    void OnUpdate() override;

private:
    /// Returns the sprite's size before it was trimmed. Without a sprite there must be a texture, whose size it
    /// returns.
    runtime::Vec2 ImageSize();
    runtime::Vec2 RoundedImageSize();
    runtime::Vec4 RoundedPadding() const;

    runtime::Ref<runtime::Sprite> mSprite;
    runtime::Ref<runtime::Shader> mShader;
    runtime::Vec4 mBorder;
    float mPixelSize = 1;
    bool mFixedAspect = false;
    /// Whether the shader uses premultiplied alpha; none until it is first asked for.
    std::optional<bool> mPMA;
};

}  // namespace LightQz
