#include <optional>

#include "lua_api/ui/WidgetBridge.h"
#include "runtime/scene/Node.h"
#include "ui/controls/animation/UISpriteAnimation.h"
#include "ui/facade/UIResFacade.h"

namespace luaBridge {

namespace {

using LightQz::UISpriteAnimation;

/// Nil sorts before any name.
int32_t CompareSpriteNames(std::optional<std::string> a, std::optional<std::string> b) {
    return a && b ? UISpriteAnimation::StrCompAB(*a, *b) : a.has_value() - b.has_value();
}

/// Unlike the other functions, this one addresses a node.
void ResetSpriteAnimation(IdPair address) {
    const runtime::Node* node = UIResFacade::GetObjByFindIdAndComponentID(address.fatherId, address.componentId);
    if (auto* animation = node != nullptr ? node->Get<UISpriteAnimation>() : nullptr) {
        animation->ResetToBeginning();
    }
}

const auto kUISpriteAnimationBridge =
    WidgetBridge<UISpriteAnimation>("UISpriteAnimationBridge")
        .Property("frameIndex", &UISpriteAnimation::frameIndex)
        // With `useClientData`, the frames are not searched in the atlas. Their names are the prefix and the numbers
        // from the start index to the end index, padded with zeros to this number of digits.
        .Setter("useClientData", &UISpriteAnimation::useClientData)
        .Setter("clientSpritePrefix", &UISpriteAnimation::clientSpritePrefix)
        .Setter("clientLoopStartIndex", &UISpriteAnimation::clientLoopStartIndex)
        .Setter("clientLoopEndIndex", &UISpriteAnimation::clientLoopEndIndex)
        .Setter("clientLoopIndexDigit", &UISpriteAnimation::clientLoopIndexDigit)
        .Function("frames", &UISpriteAnimation::frames)
        .Property("framesPerSecond", &UISpriteAnimation::framesPerSecond, &UISpriteAnimation::SetframesPerSecond)
        .Property("namePrefix", &UISpriteAnimation::namePrefix, &UISpriteAnimation::SetnamePrefix)
        .Property("loop", &UISpriteAnimation::loop, &UISpriteAnimation::Setloop)
        // (value): whether the sprite takes the size of each frame.
        .Function("pixelSnapSet", &UISpriteAnimation::SetpixelSnap)
        .Function("isPlaying", &UISpriteAnimation::isPlaying)
        // Collects the frames again. A new prefix does so by itself.
        .Function("RebuildSpriteList", &UISpriteAnimation::RebuildSpriteList)
        .Function("Play", &UISpriteAnimation::Play)
        .Function("Pause", &UISpriteAnimation::Pause)
        .Static("StrCompAB", &CompareSpriteNames)
        .Static("ResetToBeginning", &ResetSpriteAnimation);

}  // namespace

}  // namespace luaBridge
