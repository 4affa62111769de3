#pragma once

#include <bitset>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "render/post/PostEffect.h"
#include "runtime/core/OrderedMap.h"

namespace LightQz {

/// The settings of one shader pass of an effect, as editing tools store them. The components do not read them.
struct POSTEFFECTINFO {
    using Constants = runtime::OrderedMap<std::string, std::vector<float>>;

    int32_t uPassId = 0;
    std::vector<int32_t> vTexInfo;
    float uTargetW = 1, uTargetH = 1;
    Constants vertexConstants, fragmentConstants;

    /// The form "pass^kind^values&" for each texture, the target and each constant.
    std::string ToString() const;
};

/// The post effects of one world, at most one of each type, and the types that the quality level forbids there. The
/// post-effect service owns the groups. Destroying a group leaves the components on the camera.
class PostEffectGroup {
public:
    static constexpr int32_t MAX_POSTEFFECTNUM = 100;
    static constexpr int32_t MAX_PASSNUM = 20;

    /// It applies to the effects that are added from now on.
    void SetCameraWorld(std::shared_ptr<CameraWorld> camera) { m_cameraWorld = std::move(camera); }
    const std::shared_ptr<CameraWorld>& GetCameraWorld() const { return m_cameraWorld; }

    void AddPostEffect(ePostEffectType type, bool temporary = false);
    /// A temporary user leaves an effect that the game has added, but removes that of another temporary user.
    void RemovePostEffect(ePostEffectType type, bool temporary = false);
    /// Returns null for a type that was not added.
    PostEffect* GetPostEffect(ePostEffectType type);
    /// The flag also applies to an effect that is added later. Types outside 0 to 99 are always allowed.
    void SetPostEffectAllow(ePostEffectType type, bool allow);

    /// Stores a constant in the pass record of the effect.
    void SetPostEffectConst(ePostEffectType type, int32_t passId, const std::string& name, std::span<const float> data,
                            bool bFrag);
    /// Returns a pass record, which is created if necessary. `peIndex` is the position of an effect among the group's
    /// effects in ascending order of type; records do not move when effects are added or removed. Logs and returns null
    /// for an index out of range.
    POSTEFFECTINFO* GetPostEffectInfo(int32_t peIndex, int32_t passId);

private:
    bool IsAllowed(ePostEffectType type) const;

    std::map<ePostEffectType, PostEffect> m_mapPostEffect;
    std::bitset<MAX_POSTEFFECTNUM> m_forbidden;
    std::shared_ptr<CameraWorld> m_cameraWorld;
    std::map<std::pair<int32_t, int32_t>, POSTEFFECTINFO> m_passRecords;  // By position and pass.
};

}  // namespace LightQz
