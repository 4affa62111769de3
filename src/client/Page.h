#pragma once

#include <string>

#include "runtime/graphics/Camera.h"
#include "runtime/text/Font.h"

/// Lays the picture of the world and a line of text on the screen, pixel by pixel. What the backdrop's camera sees
/// never moves, so it is drawn once for each size of the screen, and the world in front of it every frame. The first
/// scene makes the page and gives it both cameras.
class Page final : public runtime::Behaviour {
public:
    runtime::Ref<runtime::Camera> backdrop, world;  // the first one switched off
    std::string line;

    void Update() override;

    static void Describe(runtime::TypeInfo<Page>& type);

private:
    void Wake() override;
    void OnNodeDestroyed() override;

    void OnFontRebuilt(runtime::Font& font);
    void PutBackdrop(runtime::Camera& world);
    void Lay();
    void LayLine();

    runtime::Vec2 size_;
    runtime::Ref<runtime::Camera> camera_;
    runtime::Ref<runtime::Font> font_;
    runtime::Ref<runtime::Node> picture_, text_;
    runtime::Ref<runtime::RenderTexture> finePicture_, fineBackdrop_;
};
