/*
 * Holds the accompanying-effect tables and reads and writes single records. One map leads from a
 * model and a state to lists indexed by animation, the other from a record id to the record;
 * EffectOf gives the id that links the first to the second. LoadData and SaveData have to agree
 * field by field, since the stream carries no field names.
 */
#include "objects/animevent/ConcomitantEffectData.h"

#include <utility>

#include "data/stream/RuvoStream.h"
#include "kernel/core/LDebug.h"

namespace LightQz {

// An animation beyond the end of the row gives 0, the id for no effect: with five entries,
// animation 5 gives 0.
int32_t ConDataExt::EffectOf(int32_t animation) const {
    return animation >= 0 && std::cmp_less(animation, Anim.size()) ? Anim[animation] : 0;
}

runtime::Vec3 ConDataExt::PositionOf(int32_t animation) const {
    return animation >= 0 && std::cmp_less(animation, Pos.size()) ? Pos[animation] : runtime::Vec3{};
}

std::unordered_map<int32_t, ConcomitantEffectData::States>& ConcomitantEffectData::s_AllAnimConcomitant() {
    // A local static is built at the first call, so the map is ready for a caller that runs during
    // static initialization.
    static std::unordered_map<int32_t, States> tables;
    return tables;
}

std::unordered_map<int32_t, std::shared_ptr<const ConcomitantEffectData>>&
ConcomitantEffectData::s_AlldicConcomitant() {
    static std::unordered_map<int32_t, std::shared_ptr<const ConcomitantEffectData>> records;
    return records;
}

std::shared_ptr<const ConDataExt> ConcomitantEffectData::FindTable(int32_t modelId, int32_t state) {
    const auto model = s_AllAnimConcomitant().find(modelId);
    if (model == s_AllAnimConcomitant().end()) {
        return nullptr;
    }
    const auto table = model->second.find(state);
    return table != model->second.end() ? table->second : nullptr;
}

void ConcomitantEffectData::SetResourceName(std::string& field, const std::string& value, int32_t resourceId) {
    // An unchanged name returns early and does not repeat the warning.
    if (value == field) {
        return;
    }
    field = value;
    if (!value.empty() && resourceId == 0) {
        LDebug::Warning("无效的资源名字，无法找到", value, {}, 2);
    }
}

void ConcomitantEffectData::SetMaterialName(const std::string& value) {
    if (!value.empty()) {
        SetResourceName(m_strMaterialName, value, m_uMatID);
    }
}

void ConcomitantEffectData::LoadData(RuvoStream& lf) {
    auto data = std::make_shared<ConcomitantEffectData>();
    data->m_cedID = lf.ReadInt();
    data->m_strName = lf.ReadString();
    data->m_strAudioName = lf.ReadString();
    data->m_strEffectName = lf.ReadString();
    data->m_strMaterialName = lf.ReadString();
    // An id is in the stream only if its name is not empty. A record that names just a sound has
    // one id here, not three, so a wrong test would shift the fields after it.
    data->m_AudioID = data->m_strAudioName.empty() ? 0 : lf.ReadInt();
    data->m_uEffectID = data->m_strEffectName.empty() ? 0 : lf.ReadInt();
    data->m_uMatID = data->m_strMaterialName.empty() ? 0 : lf.ReadInt();
    data->m_fEffectDelayTime = lf.ReadFloat();
    data->m_fAudioDelayTime = lf.ReadFloat();
    data->m_fEDestroyTime = lf.ReadFloat();
    data->m_fADestroyTime = lf.ReadFloat();
    data->m_fMaterialDelayDestroyTime = lf.ReadFloat();
    data->m_bDependObject = lf.ReadBool();
    data->m_uShake = lf.ReadBool() ? 1 : 0;
    data->m_fShakeEndTime = lf.ReadFloat();
    // The format has a flag here whose value is not used. It must still be read to keep the
    // position, and SaveData writes false in its place.
    lf.ReadBool();
    data->m_bFollower = lf.ReadBool();
    // A record with an id already in the map replaces the earlier one. Effects that run keep the
    // record they were given.
    s_AlldicConcomitant()[data->m_cedID] = data;
}

void ConcomitantEffectData::SaveData(RuvoStream& lf) const {
    lf.WriteInt(m_cedID);
    lf.WriteString(m_strName);
    lf.WriteString(m_strAudioName);
    lf.WriteString(m_strEffectName);
    lf.WriteString(m_strMaterialName);
    if (!m_strAudioName.empty()) {
        lf.WriteInt(m_AudioID);
    }
    if (!m_strEffectName.empty()) {
        lf.WriteInt(m_uEffectID);
    }
    if (!m_strMaterialName.empty()) {
        lf.WriteInt(m_uMatID);
    }
    lf.WriteFloat(m_fEffectDelayTime);
    lf.WriteFloat(m_fAudioDelayTime);
    lf.WriteFloat(m_fEDestroyTime);
    lf.WriteFloat(m_fADestroyTime);
    lf.WriteFloat(m_fMaterialDelayDestroyTime);
    lf.WriteBool(m_bDependObject);
    // Only the value 1 is saved as a shake; another number comes back as 0.
    lf.WriteBool(m_uShake == 1);
    lf.WriteFloat(m_fShakeEndTime);
    lf.WriteBool(false);
    lf.WriteBool(m_bFollower);
}

}  // namespace LightQz
