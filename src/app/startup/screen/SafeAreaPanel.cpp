/*
 * Keeps a part of the screen inside the safe area and enlarges the background on large screens.
 * Wake settles the target and the background's sprite, and Update calls ApplySafeArea when the
 * screen's size differs from the one last applied. FirstLoadingView uses only the static
 * ShowSplitPackBackground.
 */
#include "app/startup/screen/SafeAreaPanel.h"

#include <algorithm>

#include "host/config/BuildConfig.h"
#include "host/platform/SafeAreaUtils.h"
#include "runtime/bundle/BuiltIn.h"
#include "runtime/graphics/Texture.h"
#include "runtime/platform/Device.h"
#include "runtime/scene/Node.h"
#include "runtime/screen/ScreenImage.h"

namespace ZUroz {

using runtime::Screen;

static const runtime::Described<SafeAreaPanel> describedSafeAreaPanel;

void SafeAreaPanel::ShowSplitPackBackground(runtime::ScreenImage& image) {
    if (BuildConfig::IsIos() && !BuildConfig::splitePackKey.empty()) {
        image.sprite = runtime::BuiltIn::LoadSprite("split_pack/loadingbg-" + BuildConfig::splitePackKey);
    }
}

void SafeAreaPanel::Wake() {
    if (!target) {
        target = GetNode().Get<runtime::ScreenPart>();
    }
    ShowSplitPackBackground(*bg);
}

void SafeAreaPanel::Update() {
    // The stored size starts at -1, so the first Update with a target applies the area.
    if (target && (Screen::Width() != preScreenWidth || Screen::Height() != preScreenHeight)) {
        ApplySafeArea();
    }
}

void SafeAreaPanel::ApplySafeArea() {
    preScreenWidth = Screen::Width();
    preScreenHeight = Screen::Height();
    const auto width = static_cast<float>(preScreenWidth), height = static_cast<float>(preScreenHeight);

    const runtime::Rect area = SafeAreaUtils::Get();
    target->stretch = {area.width / width, area.height / height};
    // The anchor is where the pivot lands. On a 2000-wide screen with an area from 100 to 2000,
    // the stretch is 0.95, and a pivot of 0.5 gives 0.05 + 0.475 = 0.525.
    target->anchor = runtime::Vec2{area.x / width, area.y / height} + Scale(target->stretch, target->pivot);

    // The larger ratio covers both sides: 1920x1080 gives 1.33 and 1.5, so the scale is 1.5.
    // Smaller screens keep 1.
    const float scale = std::max({1.0f, width / bgBaseWidth, height / bgBaseHeight});
    bg->Transform().SetLocalScale({scale, scale, scale});
}

void SafeAreaPanel::Describe(runtime::TypeInfo<SafeAreaPanel>& type) {
    type.Name("ZUroz.Main.SafeAreaPanel")
        .Base<runtime::Behaviour>()
        .Field("target", &SafeAreaPanel::target)
        .Field("bg", &SafeAreaPanel::bg);
}

}  // namespace ZUroz
