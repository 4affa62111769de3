#include "ui/controls/tween/TweenColor.h"

#include "runtime/graphics/Light.h"
#include "runtime/graphics/Renderer.h"
#include "ui/core/UIWidget.h"

template const runtime::Type& runtime::TypeOf<LightQz::TweenColor>();

namespace LightQz {

static const runtime::Described<TweenColor> describedTweenColor;

void TweenColor::Describe(runtime::TypeInfo<TweenColor>& type) {
    DescribeEnds(type).Name("LightQz.CommonSystem.UICommon.Tweening.TweenColor");
}

TweenColor* TweenColor::Begin(runtime::Node& node, float duration, runtime::Color target) {
    return AimAt(UITweener::Begin<TweenColor>(node, duration), target);
}

runtime::Color TweenColor::value() {
    FindTarget();
    if (mWidget) {
        return mWidget->color();
    }
    if (mSprite) {
        return mSprite->Color();
    }
    if (mMaterial) {
        return mMaterial->Color();
    }
    return mLight ? mLight->color : runtime::kBlack;
}

void TweenColor::Setvalue(runtime::Color value) {
    FindTarget();
    if (mWidget) {
        mWidget->Setcolor(value);
    } else if (mSprite) {
        mSprite->SetColor(value);
    } else if (mMaterial) {
        mMaterial->SetColor(value);
    } else if (mLight) {
        mLight->color = value;
        mLight->SetEnabled(value.r + value.g + value.b > 0.01f);
    }
}

void TweenColor::FindTarget() {
    if (mWidget || mSprite || mMaterial || mLight) {
        return;
    }
    const runtime::Node& node = GetNode();
    mWidget = node.Get<UIWidget>();
    mSprite = node.Get<runtime::SpriteRenderer>();
    if (mWidget || mSprite) {
        return;
    }
    if (auto* renderer = node.Get<runtime::Renderer>()) {
        mMaterial = renderer->OwnMaterial();
    }
    mLight = node.Get<runtime::Light>();
    if (!mMaterial && !mLight) {
        mWidget = node.GetBelow<UIWidget>();
    }
}

}  // namespace LightQz
