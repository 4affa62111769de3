/*
 * Turns stored clip bytes into a runtime clip in two steps, or in development mode takes a ready
 * clip through `SetSceneNode`. `_LoadByCustom` parses the stream into plain data, and `OnLoaded`
 * converts that data, so `IsLoaded` becomes true only after the second step. The static length
 * getters need just the catalogue value.
 */
#include "resources/core/AnimationResource.h"

#include "data/anim/AnimationDataParseUtil.h"
#include "data/anim/AnimationDataPools.h"
#include "data/stream/RuvoStream.h"
#include "kernel/config/GlobalConfig.h"
#include "resources/core/AnimationCsv.h"
#include "resources/core/ResourceSingleton.h"

namespace LightQz {
namespace {

// For 0x030005DC the index is 3. The shift is signed, so a top byte of 128 or more gives a
// negative index, which `IsLoop` answers with false.
int32_t AnimationIndexOf(int32_t extraValue) {
    return extraValue >> 24;
}

// For 0x030005DC the low bits are 1500, which gives 1.5 seconds.
float ClipSecondsOf(int32_t extraValue) {
    return static_cast<float>(extraValue & 0xFFFFFF) * 0.001f;
}

}  // namespace

AnimationResource::AnimationResource(std::shared_ptr<ResInfo> row) : Resource(std::move(row)) {}

AnimationResource::~AnimationResource() = default;

void AnimationResource::Init() {
    Resource::Init();
    m_nIndex = AnimationIndexOf(Row().m_ResExr);
    // An id added here also keeps `GetNeedResources` from asking the relation table, which it does
    // only while its list is empty.
    if (const auto* needed = Row().m_ResExrobj.If<int32_t>(); needed != nullptr && Row().m_ResExr != 0) {
        _DependResource.AddNeedResourceID(*needed);
    }
}

float AnimationResource::GetAnimationLife(int32_t resID) {
    // About 115 days in seconds.
    constexpr float kLoopingLife = 10000000;
    const int32_t extra = ResourceSingleton::Inst->GetResourceExr(resID);
    return AnimationCsv::IsLoop(AnimationIndexOf(extra)) ? kLoopingLife : ClipSecondsOf(extra);
}

float AnimationResource::GetAnimationClipLife(int32_t resID) {
    return ClipSecondsOf(ResourceSingleton::Inst->GetResourceExr(resID));
}

bool AnimationResource::IsLoadBytes() const {
    return !GlobalConfig::UseDevelop();
}

bool AnimationResource::IsLoaded() const {
    return static_cast<bool>(m_cAnimationClip);
}

void AnimationResource::SetSceneNode(runtime::Object* obj) {
    if (!m_cAnimationClip) {
        m_cAnimationClip = dynamic_cast<runtime::AnimationClip*>(obj);
    }
}

bool AnimationResource::_LoadByCustom() {
    if (!IsLoadBytes()) {
        // There are no bytes to parse, so success depends on whether a clip has already been set.
        return IsLoaded();
    }
    if (!HasData()) {
        LogDamaged();
        return false;
    }
    std::unique_ptr<AnimationClipData> data = AnimationDataPools::GetClipData();
    data->Read(*m_Streamdata, 1, 0);
    m_cAnimationClipData = std::move(data);
    return true;
}

void AnimationResource::OnLoaded(int32_t nUseData) {
    // Moving the data out frees it once it is converted. The base class runs afterwards, with the
    // clip in place.
    if (const std::unique_ptr<AnimationClipData> data = std::move(m_cAnimationClipData)) {
        m_cAnimationClip = AnimationDataParseUtil::TransToAnimationClip(data.get());
    }
    Resource::OnLoaded(nUseData);
}

runtime::Object* AnimationResource::InstantiateSceneNode(eCullLayerDefine /*layer*/) {
    return m_cAnimationClip.Get();
}

runtime::Object* AnimationResource::InstantiateSceneNodeAndCombine(eCullLayerDefine layer) {
    return InstantiateSceneNode(layer);
}

void AnimationResource::_DestoryRes() {
    // In development mode the clip came from outside, so only the reference is dropped.
    if (!GlobalConfig::UseDevelop()) {
        runtime::Destroy(m_cAnimationClip.Get());
    }
    m_cAnimationClip = nullptr;
}

AnimationResourceManager::AnimationResourceManager()
    : ResourceManagerOf(eResType::eAnim, "anim", AutoUnload::Yes,
                        GlobalConfig::s_CacheAnimation ? kDefaultCacheTime : 0) {}

}  // namespace LightQz
