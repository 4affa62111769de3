/*
 * Finds authored animations by name, plays their states and rebuilds a state's curves when one of
 * its properties gets new data. A change passes from the group through the animation and its state
 * to one item, found by path and property name. The state then recalculates all its items, because
 * one of them may supply the key times for others. Playing takes the same way down but changes no
 * curves.
 */
#include "ui/widgets/animation/MyUIAnimationGroup.h"

#include <algorithm>
#include <optional>

#include "runtime/animation/Animator.h"

// The header declares this instantiation `extern`, so this is the definition that other sources
// link to.
template const runtime::Type& runtime::TypeOf<ZUroz::MyUIAnimationGroup>();

namespace ZUroz {

static const runtime::Described<MyUIAnimationGroup> describedMyUIAnimationGroup;
static const runtime::Described<MyUIAnimation> describedMyUIAnimation;
static const runtime::Described<MyUIAnimationStruct> describedMyUIAnimationStruct;

// A state.

void MyUIAnimationStruct::Describe(runtime::TypeInfo<MyUIAnimationStruct>& type) {
    type.Name("WgtExtend.Tween.MyUIAnimationStruct")
        .Field("animator", &MyUIAnimationStruct::animator)
        .Field("clipName", &MyUIAnimationStruct::clipName)
        .Field("items", &MyUIAnimationStruct::items);
}

// Both parts must match, since one path can have several animated properties. The pointer leads
// into `items` and becomes invalid if the vector reallocates.
MyUIAnimationItemStruct* MyUIAnimationStruct::FindItem(std::string_view path, std::string_view propertyName) {
    const auto found = std::ranges::find_if(items, [&](const MyUIAnimationItemStruct& item) {
        return item.path == path && item.propertyName == propertyName;
    });
    return found != items.end() ? &*found : nullptr;
}

void MyUIAnimationStruct::SetItemScaleData(std::string_view path, std::string_view propertyName,
                                           const MyUIAnimationItemScaleData& data) {
    // A property that is not found triggers no rebuild.
    if (MyUIAnimationItemStruct* item = FindItem(path, propertyName)) {
        item->scaleData = data;
        RefreshAnimatorCurves();
    }
}

void MyUIAnimationStruct::SetItemExtendData(std::string_view path, std::string_view propertyName,
                                            const MyAnimationItemPartExtendData& data) {
    if (MyUIAnimationItemStruct* item = FindItem(path, propertyName)) {
        item->partExtendData = data;
        RefreshAnimatorCurves();
    }
}

void MyUIAnimationStruct::RefreshAnimatorCurves() {
    // The new data is already stored in its item at this point, so a later rebuild with an
    // animator still picks it up.
    if (!animator) {
        return;
    }
    if (!overrideControl) {
        overrideControl = runtime::Make<runtime::AnimatorOverrideController>();
        // The animator's own controller is read before `SetController` replaces it below. In the
        // other order, the override would get itself as its base.
        if (const runtime::AnimatorController* base = animator->Controller()) {
            overrideControl->SetBase(*base);
        }
        clip = runtime::Make<runtime::AnimationClip>();
        clip->legacy = true;
        animator->SetController(overrideControl.Get());
    }
    // The clip is reused, so curves of the previous rebuild have to go first.
    clip->Clear();
    std::optional<runtime::AnimationCurve> standardCurve;
    // The first standard item sets the timing; further ones are not consulted. Its curve is
    // computed before the loop, so the standard item may stand anywhere in the list.
    if (const auto standard = std::ranges::find_if(items, &MyUIAnimationItemStruct::isStandard);
        standard != items.end()) {
        standardCurve = standard->GetStandardExtendCurve();
    }
    for (MyUIAnimationItemStruct& item : items) {
        // Without a standard item this passes null, and items that extend in parts get no new
        // keys.
        item.ReCalcTargetCurve(standardCurve ? &*standardCurve : nullptr);
        // An item whose type cannot be found is still recalculated, but it gets no curve in the
        // clip.
        if (const runtime::Type* type = item.GetType()) {
            clip->SetCurve(item.path, *type, item.propertyName, item.GetTargetCurve());
        }
    }
}

void MyUIAnimationStruct::Play() const {
    if (animator) {
        animator->SetEnabled(true);
        animator->Play(clipName, 0, 0.0f);
    }
}

// An animation.

void MyUIAnimation::Describe(runtime::TypeInfo<MyUIAnimation>& type) {
    type.Name("WgtExtend.Tween.MyUIAnimation")
        .Field("animationName", &MyUIAnimation::animationName)
        .Field("m_animator", &MyUIAnimation::m_animator);
}

void MyUIAnimation::Play() const {
    // All states start within the same call. One without an animator is skipped and does not hold
    // up the rest.
    std::ranges::for_each(m_animator, &MyUIAnimationStruct::Play);
}

// The group.

void MyUIAnimationGroup::Describe(runtime::TypeInfo<MyUIAnimationGroup>& type) {
    type.Name("WgtExtend.Tween.MyUIAnimationGroup")
        .Base<Behaviour>()
        .Field("testScale", &MyUIAnimationGroup::testScale)
        .Field("testExtend", &MyUIAnimationGroup::testExtend)
        .Field("m_animations", &MyUIAnimationGroup::m_animations);
}

MyUIAnimation* MyUIAnimationGroup::FindAnimation(std::string_view animationName) {
    // Names must match exactly. Of several animations with the same name, the first is used.
    const auto found = std::ranges::find(m_animations, animationName, &MyUIAnimation::animationName);
    return found != m_animations.end() ? &*found : nullptr;
}

MyUIAnimationStruct* MyUIAnimationGroup::FindState(std::string_view animationName, std::string_view clipName) {
    MyUIAnimation* animation = FindAnimation(animationName);
    if (animation == nullptr) {
        return nullptr;
    }
    // Only the states of the named animation are searched, so different animations can use the
    // same state name.
    const auto found = std::ranges::find(animation->m_animator, clipName, &MyUIAnimationStruct::clipName);
    return found != animation->m_animator.end() ? &*found : nullptr;
}

void MyUIAnimationGroup::SetUIAnimScaleData(std::string_view animationName, std::string_view clipName,
                                            std::string_view path, std::string_view propertyName,
                                            const MyUIAnimationItemScaleData& data) {
    // Each successful call rebuilds the whole state, so setting five properties of one state
    // rebuilds its curves five times.
    if (MyUIAnimationStruct* state = FindState(animationName, clipName)) {
        state->SetItemScaleData(path, propertyName, data);
    }
}

void MyUIAnimationGroup::SetUIAnimExtendData(std::string_view animationName, std::string_view clipName,
                                             std::string_view path, std::string_view propertyName,
                                             const MyAnimationItemPartExtendData& data) {
    if (MyUIAnimationStruct* state = FindState(animationName, clipName)) {
        state->SetItemExtendData(path, propertyName, data);
    }
}

void MyUIAnimationGroup::PlayUIAnim(std::string_view animationName) {
    if (const MyUIAnimation* animation = FindAnimation(animationName)) {
        animation->Play();
    }
}

}  // namespace ZUroz
