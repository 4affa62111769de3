#pragma once

#include "ui/controls/tween/ValueTween.h"

namespace runtime {
class Light;
class Material;
class SpriteRenderer;
}  // namespace runtime

namespace LightQz {

class UIWidget;

/// Tints its node's widget, else its sprite renderer, else its renderer's material, else its light, else the first
/// widget below it. The target is looked up until one is found, since it may be hidden or not loaded yet.
class TweenColor : public ValueTween<TweenColor, runtime::Color> {
public:
    TweenColor() : ValueTween(runtime::kWhite) {}
    static TweenColor* Begin(runtime::Node& node, float duration, runtime::Color target);
    runtime::Color value();
    void Setvalue(runtime::Color value);
    static void Describe(runtime::TypeInfo<TweenColor>& type);

protected:
    void OnUpdate(float factor, bool /*isFinished*/) override { Setvalue(runtime::Lerp(from, to, factor)); }

private:
    void FindTarget();

    runtime::Ref<UIWidget> mWidget;
    runtime::Ref<runtime::SpriteRenderer> mSprite;
    runtime::Ref<runtime::Material> mMaterial;
    runtime::Ref<runtime::Light> mLight;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::TweenColor>();
