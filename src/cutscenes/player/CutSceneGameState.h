#pragma once

#include <array>

#include "kernel/data/SoundGroup.h"

namespace LightQz {

/// What a chain of cuts changes in the game: picking, the main camera and the mute flags of the sound groups. The
/// cut-scene service takes them over before the first cut of a chain and gives them back after the last.
class CutSceneGameState {
public:
    /// Also switches picking off.
    static CutSceneGameState BackupGameState();
    void ResetGameState() const;

    /// Mutes all groups but the one that cuts use for their own sounds.
    static void MuteGameSounds();
    /// A group that was muted before, but that the game has switched on since, stays on.
    void ResetSoundState() const;

private:
    static constexpr std::array kGameGroups = {
        eSoundGroup::eSG_Group0, eSoundGroup::eSG_Group1, eSoundGroup::eSG_Group2,
        eSoundGroup::eSG_Group3, eSoundGroup::eSG_Group4, eSoundGroup::eSG_Group5,
        eSoundGroup::eSG_Group6, eSoundGroup::eSG_Group7, eSoundGroup::eSG_UnGroup};

    static void SetGroupMute(eSoundGroup group, bool mute);

    std::array<bool, kGameGroups.size()> mIsSoundGroupMute{};
};

}  // namespace LightQz
