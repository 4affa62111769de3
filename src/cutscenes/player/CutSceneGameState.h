#pragma once

#include <array>

#include "kernel/data/SoundGroup.h"
#include "runtime/math/Rotation.h"

namespace LightQz {

/// What a chain of cuts changes in the game: picking, the main camera and the mute flags of the sound groups. The
/// cut-scene service backs it up before the first cut of a chain and restores it after the last.
class CutSceneGameState {
public:
    /// Also switches picking off.
    static CutSceneGameState BackupGameState();
    void ResetGameState() const;

    /// Mutes all groups but the one that cuts use for their own sounds.
    static void MuteGameSounds();
    void ResetSoundState() const;

private:
    static constexpr std::array kGameGroups = {
        eSoundGroup::eSG_Group0, eSoundGroup::eSG_Group1, eSoundGroup::eSG_Group2,
        eSoundGroup::eSG_Group3, eSoundGroup::eSG_Group4, eSoundGroup::eSG_Group5,
        eSoundGroup::eSG_Group6, eSoundGroup::eSG_Group7, eSoundGroup::eSG_UnGroup};

    void BackUpMainCamInfo();
    void ResetMainCamInfo() const;

    std::array<bool, kGameGroups.size()> mIsSoundGroupMute{};
    runtime::Vec3 mBakPos;
    runtime::Quat mBakRot;
    bool mBakOrthographic = false;
    float mBakFov = 0, mBakOrthSize = 0, mBakFarClip = 0, mBakNearClip = 0;
    runtime::Color mBakColor;
};

}  // namespace LightQz
