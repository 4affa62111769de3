#pragma once

#include "ui/controls/tween/ValueTween.h"

namespace runtime {
class Material;
class SpriteRenderer;
}  // namespace runtime

namespace LightQz {

class UIRect;

/// Fades its node's rectangle, else its sprite renderer, else its renderer's material, else the first rectangle below
/// it. The target is looked up until one is found, since it may be hidden or not loaded yet.
class TweenAlpha : public ValueTween<TweenAlpha, float> {
public:
    TweenAlpha() : ValueTween(1) {}
    static TweenAlpha* Begin(runtime::Node& node, float duration, float target, float delay = 0);
    float value();
    void Setvalue(float value);
    static void Describe(runtime::TypeInfo<TweenAlpha>& type);

private:
    void FindTarget();

    runtime::Ref<UIRect> mRect;
    runtime::Ref<runtime::SpriteRenderer> mSprite;
    runtime::Ref<runtime::Material> mMaterial;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::TweenAlpha>();
