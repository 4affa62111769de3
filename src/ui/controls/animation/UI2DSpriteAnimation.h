#pragma once

#include <vector>

#include "ui/core/StreamDataBehaviour.h"

namespace runtime {
class Sprite;
class SpriteRenderer;
}  // namespace runtime

namespace LightQz {

class UI2DSprite;

/// Steps the sprite renderer and the `UI2DSprite` of its node through a list of sprites, by at most one per frame. UI
/// data sets it up. It plays while it is enabled, and disables itself when it has nothing more to show.
class UI2DSpriteAnimation : public StreamDataBehaviour {
public:
    /// Continues, or starts again if the animation has stopped at its end.
    void Play();
    void Pause() { SetEnabled(false); }
    /// Shows the frame from which the current direction starts.
    void ResetToBeginning();

    bool isPlaying() const { return Enabled(); }
    /// A negative rate plays backward.
    int32_t framesPerSecond() const { return framerate; }
    void SetframesPerSecond(int32_t value) { framerate = value; }

    void Start() override { Play(); }
    void Update() override;
    static void Describe(runtime::TypeInfo<UI2DSpriteAnimation>& type);

    int32_t frameIndex = 0;
    bool ignoreTimeScale = true;
    bool loop = true;
    std::vector<runtime::Ref<runtime::Sprite>> frames;

private:
    int32_t FrameCount() const { return static_cast<int32_t>(frames.size()); }
    int32_t FirstIndex() const { return framerate < 0 ? FrameCount() - 1 : 0; }
    int32_t Step() const { return framerate > 0 ? 1 : -1; }
    /// Whether the animation does not loop and has no further frame in its direction.
    bool IsAtEnd() const;
    double Now() const;
    void UpdateSprite();

    int32_t framerate = 20;
    runtime::Ref<runtime::SpriteRenderer> mNativeSprite;
    runtime::Ref<UI2DSprite> mWgtSprite;
    /// The time at which the next frame is due.
    double mUpdate = 0;
};

}  // namespace LightQz
