#include "lua_api/ui/EventHandlers.h"
#include "lua_api/ui/WidgetBridge.h"
#include "ui/controls/tween/TweenAlpha.h"
#include "ui/controls/tween/TweenColor.h"
#include "ui/controls/tween/TweenHeight.h"
#include "ui/controls/tween/TweenPosition.h"
#include "ui/controls/tween/TweenRotation.h"
#include "ui/controls/tween/TweenScale.h"

namespace luaBridge {

namespace {

using LightQz::TweenAlpha;
using LightQz::TweenColor;
using LightQz::TweenHeight;
using LightQz::TweenPosition;
using LightQz::TweenRotation;
using LightQz::TweenScale;
using LightQz::UITweener;

const auto kUITweenerBridge =
    WidgetBridge<UITweener>("UITweenerBridge")
        // In seconds.
        .Property("delay", &UITweener::delay)
        .Property("duration", &UITweener::duration)
        // The number by which play triggers select tweens.
        .Property("tweenGroup", &UITweener::tweenGroup)
        // (style): an `eUITweenerStyle`, such as once or in a loop.
        .Setter("tweenStyleSet", &UITweener::style)
        // Jumps to the end from which the current direction starts.
        .Function("ResetToBeginning", &UITweener::ResetToBeginning)
        // (forward)
        .Function("Play", &UITweener::Play)
        .Function("PlayForward", &UITweener::PlayForward)
        .Function("PlayReverse", &UITweener::PlayReverse)
        // (callbackId): called when a tween that runs once has ended.
        .Function("AddEventHandler", &AddEventHandler<&UITweener::onFinished, UITweener>)
        .Function("RemoveEventHandler", &RemoveEventHandler<&UITweener::onFinished, UITweener>)
        .Function("SetStartToCurrentValue", &UITweener::SetStartToCurrentValue)
        .Function("SetEndToCurrentValue", &UITweener::SetEndToCurrentValue);

/// Starts a bridge with the functions that all tweens of one value have.
template <class Tween>
WidgetBridge<Tween> ValueTweenBridge(std::string_view name, std::string_view from = "From",
                                     std::string_view to = "To") {
    return WidgetBridge<Tween>(name)
        .GetSet(from, &Tween::from)
        .GetSet(to, &Tween::to)
        .GetSet("Value", &Tween::value, &Tween::Setvalue)
        .Function("SetStartToCurrentValue", &UITweener::SetStartToCurrentValue)
        .Function("SetEndToCurrentValue", &UITweener::SetEndToCurrentValue);
}

const auto kTweenAlphaBridge =
    ValueTweenBridge<TweenAlpha>("TweenAlphaBridge").GetSet("Alpha", &TweenAlpha::value, &TweenAlpha::Setvalue);

const auto kTweenColorBridge = ValueTweenBridge<TweenColor>("TweenColorBridge", "ColorFrom", "ColorTo")
                                   .GetSet("SelfColor", &TweenColor::value, &TweenColor::Setvalue);

// `UpdateTable`: whether the list above the node is laid out after each step.
const auto kTweenHeightBridge =
    ValueTweenBridge<TweenHeight>("TweenHeightBridge").GetSet("UpdateTable", &TweenHeight::updateTable);

const auto kTweenPositionBridge = ValueTweenBridge<TweenPosition>("TweenPositionBridge")
                                      .GetSet("WorldSpace", &TweenPosition::worldSpace)
                                      .GetSet("Position", &TweenPosition::value, &TweenPosition::Setvalue)
                                      .Function("awake", &TweenPosition::Wake);

const auto kTweenRotationBridge = WidgetBridge<TweenRotation>("TweenRotationBridge")
                                      .GetSet("From", &TweenRotation::from)
                                      .GetSet("To", &TweenRotation::to);

const auto kTweenScaleBridge = ValueTweenBridge<TweenScale>("TweenScaleBridge")
                                   // Whether the list above the node is laid out after each step.
                                   .GetSet("UpdateTableState", &TweenScale::updateTable)
                                   .GetSet("Scale", &TweenScale::value, &TweenScale::Setvalue)
                                   // (factor): from 0 at the start to 1 at the end.
                                   .Function("SetTweenFactor", &UITweener::SettweenFactor);

}  // namespace

}  // namespace luaBridge
