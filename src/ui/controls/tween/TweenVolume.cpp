/*
 * Fades the volume of the AudioSource on the tween's node and switches the source on and off with
 * its audibility. All access goes through audioSource, so even reading the value disables the
 * tween if the source is missing.
 */
#include "ui/controls/tween/TweenVolume.h"

#include "runtime/core/Log.h"
#include "runtime/sound/AudioSource.h"

template const runtime::Type& runtime::TypeOf<LightQz::TweenVolume>();

namespace LightQz {

static const runtime::Described<TweenVolume> describedTweenVolume;

void TweenVolume::Describe(runtime::TypeInfo<TweenVolume>& type) {
    DescribeEnds(type).Name("LightQz.CommonSystem.UICommon.Tweening.TweenVolume");
}

TweenVolume* TweenVolume::Begin(runtime::Node& node, float duration, float target) {
    TweenVolume* tween = AimAt(UITweener::Begin<TweenVolume>(node, duration), target);
    // An earlier fade-out may have left the source disabled, so a fade to an audible target has to
    // enable and start it again. A target of 0 leaves its state alone.
    if (auto* source = node.Get<runtime::AudioSource>(); tween != nullptr && source != nullptr && target > 0) {
        source->SetEnabled(true);
        source->Play();
    }
    return tween;
}

runtime::AudioSource* TweenVolume::audioSource() {
    auto* source = GetNode().Get<runtime::AudioSource>();
    if (source == nullptr) {
        runtime::Log::Error("TweenVolume needs an AudioSource to work with" + GetNode().Name());
        SetEnabled(false);
    }
    return source;
}

float TweenVolume::value() {
    const runtime::AudioSource* source = audioSource();
    return source != nullptr ? source->volume : 0;
}

void TweenVolume::Setvalue(float value) {
    if (runtime::AudioSource* source = audioSource()) {
        source->volume = value;
    }
}

void TweenVolume::OnUpdate(float factor, bool /*isFinished*/) {
    constexpr float kMinAudibleVolume = 0.01f;
    if (runtime::AudioSource* source = audioSource()) {
        source->volume = ValueAt(factor);
        // A volume of exactly 0.01 already disables the source. Setvalue changes the volume
        // without this check.
        source->SetEnabled(source->volume > kMinAudibleVolume);
    }
}

}  // namespace LightQz
