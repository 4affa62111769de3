/*
 * Keeps the effects of one world by type and decides whether each is switched on. Adding creates
 * and loads an effect once, then applies the forbidden flags; changing a flag reaches the effect
 * at once if it exists. Pass records are stored apart from the effects, under a position and a
 * pass number, and can be written out as text.
 */
#include "render/post/PostEffectGroup.h"

#include "kernel/core/LDebug.h"
#include "runtime/core/Numbers.h"

namespace LightQz {

std::string POSTEFFECTINFO::ToString() const {
    using runtime::ToText;
    const std::string pass = ToText(uPassId);
    std::string text;
    for (std::size_t i = 0; i < vTexInfo.size(); ++i) {
        // For pass 2 whose first texture value is 7, the text begins "2^tex^0^7&".
        text += pass + "^tex^" + ToText(i) + "^" + ToText(vTexInfo[i]) + "&";
    }
    text += pass + "^target^" + ToText(uTargetW) + "^" + ToText(uTargetH) + "&";
    const auto append = [&](const Constants& constants, const char* stage) {
        for (const auto& [name, values] : constants) {
            // The stage follows the name, so a vertex constant reads "pass^float4^name^v" and then
            // its values.
            text += pass + "^float4^" + name + stage;
            for (const float value : values) {
                text += "^" + ToText(value);
            }
            text += "&";
        }
    };
    append(vertexConstants, "^v");
    append(fragmentConstants, "^f");
    return text;
}

void PostEffectGroup::AddPostEffect(ePostEffectType type, bool temporary) {
    // The effect is built inside the map because it cannot be copied. If the type is already
    // there, nothing is built and the existing effect is used.
    const auto [entry, isNew] = m_mapPostEffect.try_emplace(type, type, m_cameraWorld);
    if (isNew) {
        entry->second.LoadPostEffect();
    }
    // Enabling comes after loading, since it acts on the component that loading adds. It also runs
    // for an effect that was already there.
    entry->second.SetEnable(IsAllowed(type));
    // Once set, the mark stays: a later temporary user cannot clear it.
    entry->second.isKept = entry->second.isKept || !temporary;
}

void PostEffectGroup::RemovePostEffect(ePostEffectType type, bool temporary) {
    if (PostEffect* effect = GetPostEffect(type); effect != nullptr && !(temporary && effect->isKept)) {
        // This has to come before the erase, because destroying a `PostEffect` does not take its
        // component off the camera.
        effect->RemoveEffectScript();
        m_mapPostEffect.erase(type);
    }
}

PostEffect* PostEffectGroup::GetPostEffect(ePostEffectType type) {
    const auto found = m_mapPostEffect.find(type);
    return found != m_mapPostEffect.end() ? &found->second : nullptr;
}

bool PostEffectGroup::IsAllowed(ePostEffectType type) const {
    const auto index = static_cast<std::size_t>(type);
    // A negative type becomes a huge index in the cast and so counts as out of range. The size
    // test also protects the bitset access, which is unchecked.
    return index >= m_forbidden.size() || !m_forbidden[index];
}

void PostEffectGroup::SetPostEffectAllow(ePostEffectType type, bool allow) {
    const auto index = static_cast<std::size_t>(type);
    if (index >= m_forbidden.size() || IsAllowed(type) == allow) {
        return;
    }
    // The bits are stored inverted, so a new group with all bits at zero allows every type.
    m_forbidden[index] = !allow;
    if (PostEffect* effect = GetPostEffect(type)) {
        effect->SetEnable(allow);
    }
}

void PostEffectGroup::SetPostEffectConst(ePostEffectType type, int32_t passId, const std::string& name,
                                         std::span<const float> data, bool bFrag) {
    const auto found = m_mapPostEffect.find(type);
    if (found == m_mapPostEffect.end()) {
        return;
    }
    // The map is sorted by type, so among the types 1, 4 and 9, type 4 has position 1.
    const auto position = static_cast<int32_t>(std::distance(m_mapPostEffect.begin(), found));
    if (POSTEFFECTINFO* info = GetPostEffectInfo(position, passId)) {
        (bFrag ? info->fragmentConstants : info->vertexConstants)[name].assign(data.begin(), data.end());
    }
}

POSTEFFECTINFO* PostEffectGroup::GetPostEffectInfo(int32_t peIndex, int32_t passId) {
    if (peIndex < 0 || peIndex >= MAX_POSTEFFECTNUM) {
        LDebug::Error("PostEffect数据下标太大:" + runtime::ToText(peIndex));
        return nullptr;
    }
    if (passId < 0 || passId >= MAX_PASSNUM) {
        LDebug::Error("PostEffect Pass数据下标太大:" + runtime::ToText(passId));
        return nullptr;
    }
    // A missing record is created with default values. The returned pointer stays valid when
    // further records are added, since map entries do not move.
    POSTEFFECTINFO& info = m_passRecords[{peIndex, passId}];
    info.uPassId = passId;
    return &info;
}

}  // namespace LightQz
