#pragma once

#include <cstdint>

#include "runtime/scene/Component.h"

namespace runtime {
class ScreenImage;
class ScreenPart;
}  // namespace runtime

namespace ZUroz {

/// Fits a part of a start-up screen to the safe area and scales its background to cover large screens. It is meant for
/// templates that are laid out in pixels; the built-in loading screen scales with its canvas and does not need it.
class SafeAreaPanel : public runtime::Behaviour {
public:
    static constexpr int32_t bgBaseWidth = 1440, bgBaseHeight = 720;

    /// On iOS, gives the image the background of the build's split pack, if the build has one.
    static void ShowSplitPackBackground(runtime::ScreenImage& image);

    void ApplySafeArea();
    /// Applies the safe area whenever the size of the screen has changed.
    void Update() override;

    static void Describe(runtime::TypeInfo<SafeAreaPanel>& type);

    runtime::Ref<runtime::ScreenPart> target;  // by default the part on the panel's own node
    runtime::Ref<runtime::ScreenImage> bg;

private:
    void Wake() override;

    int32_t preScreenWidth = -1, preScreenHeight = -1;
};

}  // namespace ZUroz
