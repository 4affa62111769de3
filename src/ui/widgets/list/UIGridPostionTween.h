#pragma once

#include <deque>
#include <span>

#include "runtime/scene/Transform.h"

namespace LightQz {

/// Slides one list item sideways into its place, by its own width and in ten logic frames. It starts the next item's
/// slide on its second step. `MyUIGrid` and `MyUITable` own one for each item.
class UIGridPostionTween {
public:
    static constexpr int32_t MAX_COUNT = 10;

    /// Moves the item to the start of a slide that ends at `endPos`. Throws IndexError if the item has no widget.
    UIGridPostionTween(runtime::Transform& item, UIGridPostionTween* nextTween, runtime::Vec3 endPos,
                       bool isRight2Left);
    UIGridPostionTween(const UIGridPostionTween&) = delete;
    UIGridPostionTween& operator=(const UIGridPostionTween&) = delete;
    ~UIGridPostionTween() { Dispose(); }

    /// Runs the first step at once.
    void Play();
    /// Stops the slide and leaves the item where it is.
    void Dispose();

    /// Slides the items into their present positions one after the other, and appends the slides to `slides`.
    static void PlayChain(std::span<runtime::Transform* const> items, bool isRight2Left,
                          std::deque<UIGridPostionTween>& slides);

private:
    void OnFrame();

    runtime::Ref<runtime::Transform> m_tran;
    UIGridPostionTween* m_nextTween;
    float m_startX = 0;
    float m_endX;
    /// The item's present local position.
    runtime::Vec3 m_moveVec;
    int32_t m_frameIndex = 0;
    int32_t m_timerId = 0;
};

/// Cuts the fractions off x and y.
runtime::Vec3 TruncatePosition(runtime::Vec3 position);
void TruncatePositions(std::span<runtime::Transform* const> items);

}  // namespace LightQz
