#include "ui/controls/tween/TweenAlpha.h"

#include "runtime/graphics/Renderer.h"
#include "ui/core/UIRect.h"

template const runtime::Type& runtime::TypeOf<LightQz::TweenAlpha>();

namespace LightQz {

static const runtime::Described<TweenAlpha> describedTweenAlpha;

void TweenAlpha::Describe(runtime::TypeInfo<TweenAlpha>& type) {
    DescribeEnds(type).Name("LightQz.CommonSystem.UICommon.Tweening.TweenAlpha");
}

TweenAlpha* TweenAlpha::Begin(runtime::Node& node, float duration, float target, float delay) {
    return AimAt(UITweener::Begin<TweenAlpha>(node, duration, delay), target);
}

float TweenAlpha::value() {
    FindTarget();
    if (mRect) {
        return mRect->GetAlpha();
    }
    if (mSprite) {
        return mSprite->Color().a;
    }
    return mMaterial ? mMaterial->Color().a : 1;
}

void TweenAlpha::Setvalue(float value) {
    FindTarget();
    const auto withAlpha = [value](runtime::Color color) { return runtime::Color{color.r, color.g, color.b, value}; };
    if (mRect) {
        mRect->SetAlpha(value);
    } else if (mSprite) {
        mSprite->SetColor(withAlpha(mSprite->Color()));
    } else if (mMaterial) {
        mMaterial->SetColor(withAlpha(mMaterial->Color()));
    }
}

void TweenAlpha::FindTarget() {
    if (mRect || mSprite || mMaterial) {
        return;
    }
    const runtime::Node& node = GetNode();
    mRect = node.Get<UIRect>();
    mSprite = node.Get<runtime::SpriteRenderer>();
    if (mRect || mSprite) {
        return;
    }
    if (auto* renderer = node.Get<runtime::Renderer>()) {
        mMaterial = renderer->OwnMaterial();
    }
    if (!mMaterial) {
        mRect = node.GetBelow<UIRect>();
    }
}

}  // namespace LightQz
