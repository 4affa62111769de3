/*
 * Draws a free texture and chooses between two ways to apply a change. If OwnDrawCall returns a
 * draw call, the setters write the new texture or shader straight into it; otherwise Rebuild takes
 * the widget out of its panel, stores the value and marks it as changed. GetPremultipliedAlpha
 * caches its answer in mPMA, which has to be reset whenever the shader or the material changes.
 */
#include "ui/core/image/UITexture.h"

#include "kernel/core/LDebug.h"
#include "ui/core/WgtHelper.h"
#include "ui/core/image/ShaderName.h"
#include "ui/core/panel/UIDrawCall.h"

template const runtime::Type& runtime::TypeOf<LightQz::UITexture>();

namespace LightQz {

static const runtime::Described<UITexture> describedUITexture;
static const runtime::Described<UIPhotoTexture> describedUIPhotoTexture;

// Textures, material and shader.

UIDrawCall* UITexture::OwnDrawCall() const {
    // A parked draw call may have been reused by another panel, and a merged one has textures of its own.
    UIDrawCall* call = drawCall.Get();
    // The test of panel keeps a widget and a draw call that both have no panel from counting as a
    // match. With more than one widget, a direct write would change the others too.
    const bool own =
        call != nullptr && panel && call->panel == panel && call->widgetCount == 1 && !call->SupportMergerState();
    return own && !mMat ? call : nullptr;
}

template <class T>
void UITexture::Rebuild(runtime::Ref<T>& field, T* value) {
    // The widget leaves the panel before the field changes, so it is still removed under its old
    // texture, shader or material.
    RemoveFromPanel();
    mPMA.reset();
    field = value;
    MarkAsChanged();
}

runtime::Texture* UITexture::GetMainTexture() {
    if (runtime::Texture* texture = mTexture.Get()) {
        return texture;
    }
    return mMat ? mMat->MainTexture() : nullptr;
}

void UITexture::SetMainTexture(runtime::Texture* texture) {
    if (mTexture == texture) {
        return;
    }
    if (UIDrawCall* call = OwnDrawCall()) {
        // The geometry depends only on whether there is a texture and on its size.
        if (texture == nullptr || !mTexture || SizeOf(*texture) != SizeOf(*mTexture)) {
            mChanged = true;
        }
        mTexture = texture;
        call->SetmainTexture(texture);
    } else {
        Rebuild(mTexture, texture);
    }
    // The cast gives null for a render texture, so such a target is never kept as the saved 2D
    // texture.
    msaveTexture2D = dynamic_cast<runtime::Texture2D*>(texture);
    UpdateLocationImg();
}

runtime::Texture* UITexture::GetAlphaTexture() {
    return mAlphaTexture.Get();
}

void UITexture::SetAlphaTexture(runtime::Texture* texture) {
    if (texture == nullptr) {
        LDebug::Error("set Alpha Texture Value  is Null");
    }
    if (mAlphaTexture == texture) {
        return;
    }
    // Unlike a new main texture, a new alpha texture does not set mChanged on this path, as the
    // geometry does not depend on it.
    if (UIDrawCall* call = OwnDrawCall()) {
        mAlphaTexture = texture;
        call->SetalphaTexture(texture);
    } else {
        Rebuild(mAlphaTexture, texture);
    }
    msaveAlphaTexture2D = dynamic_cast<runtime::Texture2D*>(texture);
}

void UITexture::SetTexture(runtime::Texture* main, runtime::Texture* alpha) {
    SetMainTexture(main);
    SetAlphaTexture(alpha);
}

void UITexture::SetPhotoTexture(runtime::RenderTexture* texture) {
    SetMainTexture(texture);
    // Without this test SetShader would take its rebuilding path and drop the material.
    if (!mMat) {
        SetShader(WgtHelper::DefaultPhotoShader());
    }
}

void UITexture::SetMaterial(runtime::Material* material) {
    if (mMat != material) {
        // GetShader reads the material's shader while there is one. Once the material is removed,
        // it starts again from the default shader, not from an earlier one.
        mShader = nullptr;
        Rebuild(mMat, material);
    }
}

runtime::Shader* UITexture::GetShader() {
    if (mMat) {
        return mMat->Shader();
    }
    if (!mShader) {
        mShader = WgtHelper::DefaultShader();
    }
    return mShader.Get();
}

void UITexture::SetShader(runtime::Shader* shader) {
    if (mShader == shader) {
        return;
    }
    if (UIDrawCall* call = OwnDrawCall()) {
        // The old answer has to be read before mShader changes, as it may not be cached yet. If
        // mChanged is already true, the second query is skipped and mPMA stays empty until someone
        // asks.
        const bool wasPremultiplied = GetPremultipliedAlpha();
        mShader = shader;
        mPMA.reset();
        mChanged = mChanged || GetPremultipliedAlpha() != wasPremultiplied;  // The vertex colours depend on it.
        call->Setshader(shader);
    } else {
        // OwnDrawCall returns null for a widget with a material, so this branch is the one that
        // gives it up in favour of the shader.
        mMat = nullptr;
        Rebuild(mShader, shader);
    }
}

bool UITexture::GetPremultipliedAlpha() {
    if (!mPMA) {
        mPMA = ShaderNameContains(GetShader(), kPremultipliedShaderWord);
    }
    return *mPMA;
}

void UITexture::Wake() {
    UIBasicSprite::Wake();
    const auto restore = [](runtime::Ref<runtime::Texture>& texture, runtime::Ref<runtime::Texture2D>& saved) {
        // The two references fill each other: a missing saved texture is taken from the current
        // one if that is 2D, and a missing current one comes from the saved one. If both are set,
        // neither changes.
        if (!saved) {
            saved = dynamic_cast<runtime::Texture2D*>(texture.Get());
        } else if (!texture) {
            texture = saved;
        }
    };
    restore(mTexture, msaveTexture2D);
    restore(mAlphaTexture, msaveAlphaTexture2D);
}

void UITexture::OnInit() {
    UIBasicSprite::OnInit();
    UpdateLocationImg();
}

// Geometry.

void UITexture::SetfixedAspect(bool value) {
    if (Change(mFixedAspect, value)) {
        // Switching in either direction starts from the whole widget; while the aspect is fixed,
        // OnUpdate fits the texture again on each update, which also follows changes of the
        // widget's size.
        mDrawRegion = {0, 0, 1, 1};
    }
}

void UITexture::OnUpdate() {
    if (mTexture.WasSet() && !mTexture) {
        Rebuild<runtime::Texture>(mTexture, nullptr);  // It was destroyed, and a white area would take its place.
    }
    UIBasicSprite::OnUpdate();
    if (const runtime::Texture* texture = mFixedAspect ? GetMainTexture() : nullptr) {
        const runtime::Vec2 size = SizeOf(*texture);
        FitAspect({float(RoundUpToEven(size.x)), float(RoundUpToEven(size.y))});
    }
}

runtime::Vec4 UITexture::GetDrawingDimensions() {
    const runtime::Texture* texture = GetMainTexture();
    return ApplyDrawRegion(texture != nullptr ? TrimmedRect(SizeOf(*texture), {}) : LocalEdges(),
                           mFixedAspect ? runtime::Vec4{} : GetBorder());
}

void UITexture::MakePixelPerfect() {
    UIBasicSprite::MakePixelPerfect();
    if (const runtime::Texture* texture = GetMainTexture()) {
        SnapToImage(SizeOf(*texture));
    }
}

void UITexture::OnFill(VertexList& verts, UvList& uvs, ColorList& cols) {
    if (const runtime::Texture* texture = GetMainTexture()) {
        const runtime::Vec2 size = SizeOf(*texture);
        // mRect holds fractions, and FillPixels gets pixels: 0.5, 0, 0.5, 1 on a texture of 256 by
        // 128 becomes 128, 0, 128, 128.
        FillPixels(verts, uvs, cols, *texture,
                   {mRect.x * size.x, mRect.y * size.y, mRect.width * size.x, mRect.height * size.y});
    }
}

void UITexture::Describe(runtime::TypeInfo<UITexture>& type) {
    type.Name("LightQz.CommonSystem.UICommon.UI.UITexture")
        .Base<UIBasicSprite>()
        .Field("mRect", &UITexture::mRect)
        .Field("mTexture", &UITexture::mTexture)
        .Field("msaveTexture2D", &UITexture::msaveTexture2D)
        .Field("mAlphaTexture", &UITexture::mAlphaTexture)
        .Field("msaveAlphaTexture2D", &UITexture::msaveAlphaTexture2D)
        .Field("mShader", &UITexture::mShader)
        .Field("mBorder", &UITexture::mBorder)
        .Field("mFixedAspect", &UITexture::mFixedAspect)
        .Computed("uvRect", &UITexture::uvRect, &UITexture::SetuvRect);
}

void UIPhotoTexture::Describe(runtime::TypeInfo<UIPhotoTexture>& type) {
    type.Name("LightQz.CommonSystem.UICommon.UI.UIPhotoTexture").Base<UITexture>();
}

}  // namespace LightQz
