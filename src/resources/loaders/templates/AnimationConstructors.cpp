/*
 * Builds clip players and merged effect controllers from template data. `TemplateClips` holds the
 * clips for both kinds of player and hands all of them to each player it adds, so the clips must
 * outlive the players. The two player constructors differ in their source: one has public fields
 * that are filled from outside, and the other reads its own record in `LoadData`. Merged effects
 * get only a bare controller on the master copy, and their data follows on each instance.
 */
#include "resources/loaders/templates/AnimationConstructors.h"

#include "components/effects/CustomAnimationController.h"
#include "components/option/SceneNodeOption.h"
#include "data/anim/AnimationDataParseUtil.h"
#include "data/stream/ReadCount.h"
#include "resources/loaders/templates/InstantiatedObjects.h"
#include "resources/loaders/templates/OutterScriptHelper.h"

namespace LightQz {

static const OutterScriptHelper::Entry<AnimatorConstructor> kAnimatorEntry(
    ResourceToken::FLAG_SCENENODE_ANIMATOR_TOKEN);

runtime::AnimationClip& TemplateClips::Read(RuvoStream& stream) {
    return *m_stored.emplace_back(AnimationDataParseUtil::LoadAnimationToClipByStream(stream, 1));
}

// Only the stored clips are destroyed, since the shared ones belong to animation resources.
// Resetting the object afterwards drops both lists, so a second call finds nothing left to
// destroy.
void TemplateClips::Destroy() {
    for (const runtime::Ref<runtime::AnimationClip>& clip : m_stored) {
        runtime::Destroy(clip.Get());
    }
    *this = {};
}

runtime::ClipPlayer& TemplateClips::AddPlayer(runtime::Node& node) const {
    runtime::ClipPlayer& player = *node.Add<runtime::ClipPlayer>();
    for (const auto* clips : {&m_stored, &m_shared}) {
        for (const runtime::Ref<runtime::AnimationClip>& clip : *clips) {
            // `AddShared` may have stored a null, which has no name to register.
            if (clip) {
                player.AddClip(clip.Get(), clip->Name());
            }
        }
    }
    return player;
}

// Animation records.

runtime::Object* AnimationConstructor::Instantiate(runtime::Node& node, eCullLayerDefine /*layer*/,
                                                   const InstantiatedObjects& /*master*/) {
    runtime::ClipPlayer& player = vAnimationClips.AddPlayer(node);
    player.playAutomatically = bPlayAutomatically;
    player.cullingType = tCullingType;
    return &player;
}

void AnimationConstructor::FillOption(const OptionTarget& target) const {
    target.record._ani = target.node.Get<runtime::ClipPlayer>();
}

// Animator records.

bool AnimatorConstructor::LoadData(RuvoStream& stream) {
    // These three values are read only to move the stream on to the culling mode, so none of the
    // reads can be dropped.
    stream.ReadInt();
    stream.ReadBool();  // The enabled flag and the speed have no effect.
    stream.ReadFloat();
    cullMode = stream.ReadInt();
    for (int32_t left = ReadCountOrZero(stream, 1); left > 0; --left) {
        m_vClip.Read(stream).legacy = true;
    }
    return true;
}

runtime::Object* AnimatorConstructor::Instantiate(runtime::Node& node, eCullLayerDefine /*layer*/,
                                                  const InstantiatedObjects& /*master*/) {
    runtime::ClipPlayer& player = m_vClip.AddPlayer(node);
    // A record may hold no clips. There is no first state to take a clip from then, and the player
    // is left without a default clip.
    if (!player.States().empty()) {
        player.clip = player.States().front()->clip;
    }
    player.playAutomatically = true;
    // Only a stored 0 keeps the animation running while nothing is visible. Other values, such as
    // 1 or 2, tie it to the renderers.
    player.cullingType = cullMode != 0 ? AnimationCullingType::BasedOnRenderers : AnimationCullingType::AlwaysAnimate;
    return &player;
}

void AnimatorConstructor::FillOption(const OptionTarget& target) const {
    target.record._ani = target.node.Get<runtime::ClipPlayer>();
}

// Merged effects.

runtime::Object* MergeEffectConstructor::Instantiate(runtime::Node& node, eCullLayerDefine /*layer*/,
                                                     const InstantiatedObjects& /*master*/) {
    return node.Add<CustomAnimationController>();
}

void MergeEffectConstructor::SetDataToInstantiate(const InstantiatedObjects& instance) {
    if (const runtime::Node* node = instance.FindNode(nParentId)) {
        // Each controller receives the same shared pointer, so the instances work from one copy of
        // the effect data.
        node->Get<CustomAnimationController>()->InitCombineData(dMergeEffectData);
    }
}

void MergeEffectConstructor::FillOption(const OptionTarget& target) const {
    // The controller is entered twice, in the node's record and in the option itself. The option
    // has a single slot, so a later merged effect in the same template replaces an earlier one
    // there.
    target.record._cusAtor = target.option._ctrl = target.node.Get<CustomAnimationController>();
}

}  // namespace LightQz
