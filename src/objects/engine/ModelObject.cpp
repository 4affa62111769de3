/*
 * Plays skeleton clips for models and creates the model objects. A request for one clip or for a
 * list is stored in m_play together with its fade, then handed to the clip player, and the start
 * is announced. _StopPlay and _StartPlay use the same stored state to halt and resume. Without a
 * clip player the play methods return before they store anything.
 */
#include "objects/engine/ModelObject.h"

#include "components/option/SceneNodeOption.h"
#include "kernel/config/GlobalConfig.h"
#include "resources/core/AnimationCsv.h"

namespace LightQz {

using runtime::ClipPlayer;

namespace {

constexpr float kShortestFade = 0.001f;
constexpr int32_t kModelDownloadWeight = 3;

float ClipSpeed(const ClipPlayer& player, const std::string& name) {
    const ClipPlayer::State* state = player.Find(name);
    return state != nullptr ? state->speed : 1;
}

}  // namespace

ModelObject::ModelObject(uint32_t handle, Pooled<ObjectBaseInfo> info, OnCreated notify)
    : AnimationObject(handle, std::move(info), std::move(notify)) {
    m_bHasBones = true;
}

bool ModelObject::Update(double fTime, float fDTime) {
    const bool awake = AnimationObject::Update(fTime, fDTime);
    // The base update may have just finished the load, so a colour that was set earlier can be
    // applied now. Until the object is ready, the flag stays set.
    if (m_use.colorIsPending && IsInited()) {
        m_use.colorIsPending = false;
        _SetColor();
    }
    return awake;
}

void ModelObject::__PlayAnim(int32_t nameid, float fFade, double offset) {
    if (!m_anim) {
        return;
    }
    m_play.playingFade = fFade;
    const std::string& name = AnimationCsv::GetAnimNameByIndex(nameid);
    // Asking for the clip that was requested last restarts it without a fade. Another clip fades
    // in, or cuts in if the fade is below kShortestFade.
    if (std::exchange(m_play.playing, nameid) == nameid) {
        m_anim->StopAll();
        m_anim->Play(name);
    } else if (fFade >= kShortestFade) {
        m_anim->CrossFade(name, fFade * ClipSpeed(*m_anim, name), ClipPlayer::Stop::All);
    } else {
        m_anim->Play(name, ClipPlayer::Stop::All);
    }
    if (ClipPlayer::State* state = m_anim->Find(name)) {
        // The offset wraps around the clip: 2.5 seconds into a clip of 1 second starts at 0.5. A
        // clip without length starts at 0, because fmod by zero gives NaN.
        state->time = state->Length() > 0 ? std::fmod(offset, state->Length()) : 0;
    }
    __NotityAnimStart(m_play.playing);
    m_play.isPlaying = true;
}

void ModelObject::__PlayAnimQueued(const AnimationList& names, float fFade) {
    if (!m_anim) {
        return;
    }
    m_play.playingFade = fFade;
    const bool restart = std::exchange(m_play.playingList, names) == names;
    if (restart) {
        m_anim->StopAll();
    }
    // After a restart everything has been stopped, so even the first clip can simply join the
    // queue. For a new list, the first clip replaces what is playing and the others wait their
    // turn.
    bool first = !restart;
    for (const int32_t index : *names) {
        const std::string& name = AnimationCsv::GetAnimNameByIndex(index);
        const auto queue = first ? ClipPlayer::Queue::Now : ClipPlayer::Queue::WhenOthersEnd;
        const auto stop = first ? ClipPlayer::Stop::All : ClipPlayer::Stop::SameLayer;
        if (!restart && fFade >= kShortestFade) {
            m_anim->CrossFadeQueued(name, fFade * ClipSpeed(*m_anim, name), queue, stop);
        } else {
            m_anim->PlayQueued(name, queue, stop);
        }
        first = false;
    }
    __NotityAnimStart(m_play.playing);
    m_play.isPlaying = true;
}

void ModelObject::_StartPlay() {
    // Resumes only after _StopPlay has cleared isPlaying, and neither seeks to an offset nor
    // announces a start.
    if (!m_play.isPlaying && m_play.isAutomatic && m_anim) {
        m_anim->CrossFade(AnimationCsv::GetAnimNameByIndex(m_play.playing), m_play.playingFade, ClipPlayer::Stop::All);
        m_play.isPlaying = true;
    }
}

void ModelObject::_StopPlay() {
    AnimationObject::_StopPlay();
    m_play.isPlaying = false;
}

ModelObjectFactory::ModelObjectFactory() : ObjectFactory(eObjectType::eModelObject, "skeletionobj") {
    SetcacheMax(GlobalConfig::s_CacheModel ? GlobalConfig::s_nModelCacheMax : 0);
}

ObjectWrapper* ModelObjectFactory::CreateObject(Pooled<ObjectBaseInfo>& info, OnCreated notify, uint32_t handle) {
    if (info == nullptr || handle == 0) {
        return nullptr;
    }
    // This overrides the weight in the record and must precede the move into the object, which
    // passes it on with its resource request.
    info->m_uDownWeigth = kModelDownloadWeight;
    return runtime::Make<ModelObject>(handle, std::move(info), std::move(notify));
}

}  // namespace LightQz
