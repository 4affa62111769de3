/*
 * Builds runtime clips, curves, states and player settings from stored records. `TransToAnimation`
 * copies the component's settings and passes the first clip of each state to
 * `TransToAnimationClip`, which resolves component types through `FindType` and converts the
 * curves one by one. It takes just the clip from a state; the state's own settings are converted
 * by `TransToAnimationState`. The type cache is shared by all calls and has no lock.
 */
#include "data/anim/AnimationDataParseUtil.h"

#include <map>
#include <string>

#include "data/anim/AnimationData.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/GF.h"

namespace LightQz {

/// Caches the types by name: clips use only a few of them, and the lookup that ignores case is slow. Null for an
/// unknown name.
static const runtime::Type* FindType(const std::string& name) {
    static std::map<std::string, const runtime::Type*> known;
    // The reference points into the map, so the assignment below also fills the cache. An unknown
    // name leaves a null entry and is looked up again on the next call.
    const runtime::Type*& type = known[name];
    if (type == nullptr) {
        type = GF::GetType(name, false, true);
    }
    return type;
}

runtime::AnimationClip* AnimationDataParseUtil::LoadAnimationToClipByStream(RuvoStream& stream, int32_t version) {
    AnimationClipData data;
    data.Read(stream, version, 0);
    return TransToAnimationClip(&data);
}

runtime::AnimationClip* AnimationDataParseUtil::TransToAnimationClip(const AnimationClipData* clipData) {
    if (clipData == nullptr) {
        return nullptr;
    }
    std::vector<runtime::AnimationClip::Binding> curves;
    curves.reserve(clipData->_curves.size());
    for (const auto& curve : clipData->_curves) {
        if (const runtime::Type* type = FindType(curve->_mainName)) {
            curves.push_back({curve->_path, type, curve->_propertyName, TransToAnimationCurve(*curve)});
        } else {
            LDebug::Error("The clip " + clipData->_name + " animates an unknown type: ", curve->_mainName);
        }
    }
    auto* clip = runtime::Make<runtime::AnimationClip>();
    clip->legacy = clipData->_legacy;
    clip->frameRate = clipData->_frameRate;
    clip->wrapMode = clipData->_isLooping ? runtime::WrapMode::Loop : clipData->_wrapMode;
    clip->SetName(clipData->_name);
    clip->SetCurves(std::move(curves));
    return clip;
}

runtime::AnimationCurve AnimationDataParseUtil::TransToAnimationCurve(const AnimationCurveData& curveData) {
    runtime::AnimationCurve curve(curveData._keyFrame);
    // The post mode governs times after the last key, the pre mode times before the first.
    curve.after = curveData._postWrapMode;
    curve.before = curveData._preWrapMode;
    return curve;
}

std::unique_ptr<runtime::ClipPlayer::State> AnimationDataParseUtil::TransToAnimationState(
    const AnimationStateData* stateData) {
    if (stateData == nullptr) {
        return nullptr;
    }
    auto state = std::make_unique<runtime::ClipPlayer::State>();
    state->blendMode = stateData->_blendMode;
    state->enabled = stateData->_enabled;
    state->layer = stateData->_layer;
    state->SetNormalizedSpeed(stateData->_normalizedSpeed);
    // The stored `_time` is not passed on; the position is given by the normalized time.
    state->SetNormalizedTime(stateData->_normalizedTime);
    state->weight = stateData->_weight;
    state->speed = stateData->_speed;
    state->wrapMode = stateData->_wrapMode;
    state->name = stateData->_name;
    return state;
}

runtime::ClipPlayer& AnimationDataParseUtil::TransToAnimation(runtime::ClipPlayer& anim, const AnimationData& anmData) {
    anim.animatePhysics = anmData._animatePhysics;
    anim.cullingType = anmData._cullingType;
    anim.SetName(anmData._name);
    anim.playAutomatically = anmData._playAutomatically;
    anim.wrapMode = anmData._wrapMode;
    for (const auto& state : anmData._states) {
        // `front` needs a non-empty list, so a state without clips adds nothing.
        if (state->_clip.empty()) {
            continue;
        }
        runtime::AnimationClip* clip = TransToAnimationClip(state->_clip.front().get());
        anim.AddClip(clip, clip->Name());
        // If several clips have the selected name, the last one wins. If none has it, `anim.clip`
        // stays as it was.
        if (clip->Name() == anmData._selectClipName) {
            anim.clip = clip;
        }
    }
    return anim;
}

}  // namespace LightQz
