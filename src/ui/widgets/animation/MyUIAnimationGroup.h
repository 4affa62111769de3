#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "runtime/scene/Component.h"
#include "ui/widgets/animation/MyUIAnimationItemStruct.h"

namespace runtime {
class AnimationClip;
class Animator;
class AnimatorOverrideController;
}  // namespace runtime

namespace ZUroz {

/// One animator state of a `MyUIAnimation`, with the curves of its properties. New data for a property rebuilds all
/// curves into `clip`. The state keeps playing the clip that its controller has.
struct MyUIAnimationStruct {
    void SetItemScaleData(std::string_view path, std::string_view propertyName, const MyUIAnimationItemScaleData& data);
    void SetItemExtendData(std::string_view path, std::string_view propertyName,
                           const MyAnimationItemPartExtendData& data);
    /// Enables the animator and plays the state from its beginning.
    void Play() const;
    static void Describe(runtime::TypeInfo<MyUIAnimationStruct>& type);

    runtime::Ref<runtime::Animator> animator;
    /// The name of the state.
    std::string clipName;
    std::vector<MyUIAnimationItemStruct> items;
    // The first rebuild creates these two.
    runtime::Ref<runtime::AnimationClip> clip;
    runtime::Ref<runtime::AnimatorOverrideController> overrideControl;

private:
    MyUIAnimationItemStruct* FindItem(std::string_view path, std::string_view propertyName);
    void RefreshAnimatorCurves();
};

/// A named animation of a `MyUIAnimationGroup`: states of several animators that play together.
struct MyUIAnimation {
    void Play() const;
    static void Describe(runtime::TypeInfo<MyUIAnimation>& type);

    std::string animationName;
    std::vector<MyUIAnimationStruct> m_animator;
};

/// Holds the authored animations of a UI. Lua plays them by name and gives their properties other start and end values.
/// A name that matches nothing is ignored.
class MyUIAnimationGroup : public runtime::Behaviour {
public:
    void SetUIAnimScaleData(std::string_view animationName, std::string_view clipName, std::string_view path,
                            std::string_view propertyName, const MyUIAnimationItemScaleData& data);
    void SetUIAnimExtendData(std::string_view animationName, std::string_view clipName, std::string_view path,
                             std::string_view propertyName, const MyAnimationItemPartExtendData& data);
    void PlayUIAnim(std::string_view animationName);
    static void Describe(runtime::TypeInfo<MyUIAnimationGroup>& type);

    std::vector<MyUIAnimation> m_animations;
    // These are loaded but not used.
    MyUIAnimationItemScaleData testScale;
    MyAnimationItemPartExtendData testExtend;

private:
    MyUIAnimation* FindAnimation(std::string_view animationName);
    MyUIAnimationStruct* FindState(std::string_view animationName, std::string_view clipName);
};

}  // namespace ZUroz

extern template const runtime::Type& runtime::TypeOf<ZUroz::MyUIAnimationGroup>();
