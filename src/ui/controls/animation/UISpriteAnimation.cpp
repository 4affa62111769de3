/*
 * Builds a list of sprite names and flips a sprite through it by accumulated time.
 * RebuildSpriteList fills the list, either from the atlas or from a numbered pattern. Preview then
 * turns the elapsed time into whole steps, Advance applies them to the index, and Show hands the
 * name to the sprite. With fewer than two names nothing advances.
 */
#include "ui/controls/animation/UISpriteAnimation.h"

#include <algorithm>

#include "runtime/core/Log.h"
#include "runtime/core/Text.h"
#include "runtime/scene/Node.h"
#include "ui/core/ListCount.h"
#include "ui/core/image/UIAtlas.h"
#include "ui/core/image/UISprite.h"
#include "ui/core/panel/RealTime.h"

template const runtime::Type& runtime::TypeOf<LightQz::UISpriteAnimation>();

namespace LightQz {

static const runtime::Described<UISpriteAnimation> describedUISpriteAnimation;

void UISpriteAnimation::Describe(runtime::TypeInfo<UISpriteAnimation>& type) {
    type.Name("LightQz.CommonSystem.UICommon.UI.UISpriteAnimation")
        .Base<StreamDataBehaviour>()
        .Field("frameIndex", &UISpriteAnimation::frameIndex)
        .Field("useClientData", &UISpriteAnimation::useClientData)
        .Field("clientSpritePrefix", &UISpriteAnimation::clientSpritePrefix)
        .Field("clientLoopStartIndex", &UISpriteAnimation::clientLoopStartIndex)
        .Field("clientLoopEndIndex", &UISpriteAnimation::clientLoopEndIndex)
        .Field("clientLoopIndexDigit", &UISpriteAnimation::clientLoopIndexDigit)
        .Field("mFPS", &UISpriteAnimation::mFPS)
        .Field("mPrefix", &UISpriteAnimation::mPrefix)
        .Field("mLoop", &UISpriteAnimation::mLoop)
        .Field("mSnap", &UISpriteAnimation::mSnap)
        .Message("RebuildSpriteList", &UISpriteAnimation::RebuildSpriteList)
        .Message("Play", &UISpriteAnimation::Play)
        .Message("Pause", &UISpriteAnimation::Pause)
        .Message("ResetToBeginning", &UISpriteAnimation::ResetToBeginning)
        .Message("Preview", &UISpriteAnimation::Preview);
}

// The list of frames.

int32_t UISpriteAnimation::StrCompAB(std::string_view a, std::string_view b) {
    return runtime::text::Compare(a, b);
}

void UISpriteAnimation::SetnamePrefix(const std::string& value) {
    if (mPrefix != value) {
        mPrefix = value;
        RebuildSpriteList();
    }
}

// Replaces only the names. The frame index and the playing state are kept, and Advance brings an
// index that no longer fits back into range.
void UISpriteAnimation::RebuildSpriteList() {
    if (!mSprite) {
        mSprite = GetNode().Get<UISprite>();
    }
    if (mSprite) {
        mSprite->isSpriteAnimation = true;
    }
    mSpriteNames.clear();
    if (useClientData) {
        ComposeClientNames();
    } else {
        CollectAtlasNames();
    }
}

void UISpriteAnimation::CollectAtlasNames() {
    if (UIAtlas* atlas = mSprite ? mSprite->atlas() : nullptr) {
        mSpriteNames = atlas->GetListOfSprites();
        std::erase_if(mSpriteNames, [this](const std::string& name) { return !name.starts_with(mPrefix); });
        std::ranges::sort(mSpriteNames, [](std::string_view a, std::string_view b) { return StrCompAB(a, b) < 0; });
    }
}

void UISpriteAnimation::ComposeClientNames() {
    if (clientSpritePrefix.empty()) {
        runtime::Log::Error("UISpriteAnimation使用自定义设置图集，没有设置图集前缀名称，播放效果可能异常！！");
        return;
    }
    // Both ends are included, so 0 to 9 gives 10 names. The 64-bit type keeps the difference of
    // two extreme indices from overflowing.
    const int64_t count = int64_t{clientLoopEndIndex} - clientLoopStartIndex + 1;
    CheckListCount(count);
    // The padding is counted as well, because a large digit count makes even a few names long.
    CheckListCount(count * clientLoopIndexDigit);
    for (int64_t i = clientLoopStartIndex; i <= clientLoopEndIndex; ++i) {
        const std::string number = std::to_string(i);
        // With 4 digits, 7 becomes "0007", while 12345 stays as it is. Without the lower limit of
        // 0, the negative difference would turn into a huge string length.
        const int64_t zeros = std::max<int64_t>(0, clientLoopIndexDigit - std::ssize(number));
        mSpriteNames.push_back(clientSpritePrefix + std::string(zeros, '0') + number);
    }
}

// Playing.

void UISpriteAnimation::ResetToBeginning() {
    mActive = true;
    frameIndex = 0;
    // Show indexes the list without a check, so an empty list must not reach it.
    if (!mSpriteNames.empty()) {
        Show(0);
    }
}

void UISpriteAnimation::Preview() {
    if (!mActive || frames() <= 1 || mFPS <= 0) {
        return;
    }
    // After a long pause, at most one second is added.
    mDelta += std::min(1.0f, RealTime::deltaTime());
    // The periods are counted by division, because a very short one could not be subtracted from a float.
    const double periods = static_cast<double>(mDelta) * mFPS;
    if (const auto steps = static_cast<int64_t>(periods); steps > 0) {
        // Keeps the unused part of a period. At 30 frames per second, 0.11 seconds are 3.3
        // periods: 3 steps are taken and 0.01 seconds remain.
        mDelta = static_cast<float>((periods - static_cast<double>(steps)) / mFPS);
        Advance(steps);
    }
}

void UISpriteAnimation::Advance(int64_t steps) {
    const int32_t last = frames() - 1;
    // Data and Lua can set any index. One step from outside the list leads to its first frame.
    const int32_t start = std::clamp(frameIndex, -1, last);
    // The index wraps even if the animation does not loop. With 5 frames, 2 steps from index 3
    // give 0, and a looping animation shows that frame. Otherwise it stops, and the last frame is
    // shown unless it was already reached before.
    frameIndex = static_cast<int32_t>((start + steps) % frames());
    mActive = mLoop || start + steps <= last;
    if (mActive) {
        Show(frameIndex);
    } else if (start < last) {
        Show(last);
    }
}

void UISpriteAnimation::Show(int32_t index) {
    if (mSprite) {
        mSprite->SetspriteName(mSpriteNames[index]);
        // The size is adjusted after the name is set, because it depends on the new sprite.
        if (mSnap) {
            mSprite->MakePixelPerfect();
        }
    }
}

}  // namespace LightQz
