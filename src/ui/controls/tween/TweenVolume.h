#pragma once

#include "ui/controls/tween/ValueTween.h"

namespace runtime {
class AudioSource;
}

namespace LightQz {

/// Changes the volume of its node's audio source, and disables the source while it is inaudible.
class TweenVolume : public ValueTween<TweenVolume, float> {
public:
    TweenVolume() : ValueTween(1) {}
    /// A target above 0 also enables and starts the source.
    static TweenVolume* Begin(runtime::Node& node, float duration, float target);
    /// Without a source it logs an error, disables the tween and returns null.
    runtime::AudioSource* audioSource();
    float value();
    void Setvalue(float value);
    static void Describe(runtime::TypeInfo<TweenVolume>& type);

protected:
    void OnUpdate(float factor, bool isFinished) override;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::TweenVolume>();
