#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "runtime/math/Vectors.h"

namespace LightQz {

class RuvoStream;

/// The accompanying effects of one model in one game state. Both lists are indexed by animation id, and they end where
/// the file's row ends.
struct ConDataExt {
    /// The id of the animation's effect record, or 0.
    int32_t EffectOf(int32_t animation) const;
    runtime::Vec3 PositionOf(int32_t animation) const;

    std::vector<int32_t> Anim;
    std::vector<runtime::Vec3> Pos;
};

/// The record of one accompanying effect: an effect object, a sound, a material and a camera shake, each with its own
/// timing in seconds. The class also holds the tables of the file "ccevent".
class ConcomitantEffectData {
public:
    using States = std::unordered_map<int32_t, std::shared_ptr<const ConDataExt>>;

    /// The tables by model resource id and game state.
    static std::unordered_map<int32_t, States>& s_AllAnimConcomitant();
    /// The records by id.
    static std::unordered_map<int32_t, std::shared_ptr<const ConcomitantEffectData>>& s_AlldicConcomitant();
    /// Returns null if the model has no table for the state.
    static std::shared_ptr<const ConDataExt> FindTable(int32_t modelId, int32_t state);

    /// Reads a record and registers it.
    static void LoadData(RuvoStream& lf);
    void SaveData(RuvoStream& lf) const;

    // Setting a name warns while the resource id that belongs to it is 0.
    const std::string& EffectName() const { return m_strEffectName; }
    void SetEffectName(const std::string& value) { SetResourceName(m_strEffectName, value, m_uEffectID); }
    const std::string& AudioName() const { return m_strAudioName; }
    void SetAudioName(const std::string& value) { SetResourceName(m_strAudioName, value, m_AudioID); }
    const std::string& MaterialName() const { return m_strMaterialName; }
    /// An empty name is ignored.
    void SetMaterialName(const std::string& value);

    int32_t m_cedID = 0;
    std::string m_strName = "伴随事件";
    int32_t m_uEffectID = 0;
    float m_fEffectDelayTime = 0;
    float m_fEDestroyTime = 50;  // after the delay
    int32_t m_AudioID = 0;
    float m_fAudioDelayTime = 0;
    float m_fADestroyTime = 2;  // after the delay
    int32_t m_uMatID = 0;
    float m_fMaterialDelayDestroyTime = 5;
    int32_t m_uShake = 0;  // 1 shakes the camera
    float m_fShakeEndTime = 1;
    bool m_bFollower = false;      // The effect object follows its owner.
    bool m_bDependObject = false;  // The effect ends when its owner is destroyed.

private:
    static void SetResourceName(std::string& field, const std::string& value, int32_t resourceId);

    std::string m_strEffectName;
    std::string m_strAudioName;
    std::string m_strMaterialName;
};

}  // namespace LightQz
