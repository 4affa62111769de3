#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

class UISprite;

/// Flips the `UISprite` of its node through a list of sprite names at a fixed rate, in unscaled time. UI data, chat
/// labels, timelines and Lua set it up and play it.
class UISpriteAnimation : public StreamDataBehaviour {
public:
    /// Collects the frame names. It runs at the start and for a new `namePrefix`; any other change needs a call.
    void RebuildSpriteList();
    /// Continues behind the current frame.
    void Play() { mActive = true; }
    void Pause() { mActive = false; }
    /// Shows the first frame and plays from there.
    void ResetToBeginning();
    /// Advances by the duration of the last frame, as Update does.
    void Preview();
    /// The order of an atlas's frames. It is alphabetical, so "run_10" comes before "run_2".
    static int32_t StrCompAB(std::string_view a, std::string_view b);

    int32_t frames() const { return static_cast<int32_t>(mSpriteNames.size()); }
    bool isPlaying() const { return mActive; }
    int32_t framesPerSecond() const { return mFPS; }
    void SetframesPerSecond(int32_t value) { mFPS = value; }
    /// The frames are the sprites of the atlas whose names start with it.
    const std::string& namePrefix() const { return mPrefix; }
    void SetnamePrefix(const std::string& value);
    bool loop() const { return mLoop; }
    void Setloop(bool value) { mLoop = value; }
    /// Whether the sprite takes the size of each frame.
    void SetpixelSnap(bool value) { mSnap = value; }

    void Start() override { RebuildSpriteList(); }
    void Update() override { Preview(); }
    static void Describe(runtime::TypeInfo<UISpriteAnimation>& type);

    int32_t frameIndex = 0;
    /// Compose the names instead of searching the atlas: the client prefix, followed by each number from the start
    /// index to the end index, padded with zeros to the number of digits.
    bool useClientData = false;
    std::string clientSpritePrefix;
    int32_t clientLoopStartIndex = 0, clientLoopEndIndex = 9, clientLoopIndexDigit = 4;

private:
    void CollectAtlasNames();
    void ComposeClientNames();
    void Advance(int64_t steps);
    void Show(int32_t index);

    int32_t mFPS = 30;
    std::string mPrefix;
    bool mLoop = true, mSnap = true, mActive = true;
    runtime::Ref<UISprite> mSprite;
    /// The seconds that have passed towards the next frame.
    float mDelta = 0;
    std::vector<std::string> mSpriteNames;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UISpriteAnimation>();
