#pragma once

#include <optional>

#include "ui/core/image/UIBasicSprite.h"

namespace runtime {
class RenderTexture;
class Texture2D;
}  // namespace runtime

namespace LightQz {

/// The widget that draws a texture, or a rectangle of it, that is not part of an atlas. Lua gives it loaded textures
/// and the render targets of photo stages. While it is alone in its draw call and has no material, a new texture or
/// shader is written into that draw call without rebuilding the panel.
class UITexture : public UIBasicSprite {
public:
    runtime::Texture* GetMainTexture() override;
    void SetMainTexture(runtime::Texture* texture) override;
    runtime::Texture* GetAlphaTexture() override;
    /// Null is logged as an error, and applied.
    void SetAlphaTexture(runtime::Texture* texture) override;
    void SetTexture(runtime::Texture* main, runtime::Texture* alpha);
    /// Shows the texture with the photo shader, unless the widget has a material.
    void SetPhotoTexture(runtime::RenderTexture* texture);
    void SetMaterial(runtime::Material* material) override;
    runtime::Shader* GetShader() override;
    void SetShader(runtime::Shader* shader) override;
    bool GetPremultipliedAlpha() override;

    /// The part of the texture that is shown, in texture coordinates.
    runtime::Rect uvRect() const { return mRect; }
    void SetuvRect(runtime::Rect value) { Change(mRect, value); }
    /// Whether the texture keeps its proportions inside the widget.
    bool fixedAspect() const { return mFixedAspect; }
    void SetfixedAspect(bool value);
    runtime::Vec4 GetBorder() override { return mBorder; }
    void SetBorder(runtime::Vec4 border) override { Change(mBorder, border); }
    runtime::Vec4 GetDrawingDimensions() override;
    void MakePixelPerfect() override;
    void OnFill(VertexList& verts, UvList& uvs, ColorList& cols) override;

    static void Describe(runtime::TypeInfo<UITexture>& type);

protected:
    void Wake() override;
    void OnInit() override;
    void OnUpdate() override;

private:
    /// Returns the draw call into which a change may be written directly, or null.
    UIDrawCall* OwnDrawCall() const;
    /// Stores the value and lets the panel sort the widget into a draw call again.
    template <class T>
    void Rebuild(runtime::Ref<T>& field, T* value);

    runtime::Rect mRect{0, 0, 1, 1};
    runtime::Ref<runtime::Texture> mTexture, mAlphaTexture;
    /// The same textures if they are plain 2D textures. Stored data may have only these.
    runtime::Ref<runtime::Texture2D> msaveTexture2D, msaveAlphaTexture2D;
    runtime::Ref<runtime::Shader> mShader;
    runtime::Vec4 mBorder;
    bool mFixedAspect = false;
    /// Whether the shader uses premultiplied alpha; none until it is first asked for.
    std::optional<bool> mPMA;
};

/// The component type by which UI templates mark the textures that show a photo stage.
class UIPhotoTexture : public UITexture {
public:
    static void Describe(runtime::TypeInfo<UIPhotoTexture>& type);
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UITexture>();
