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

    using Slides = std::deque<UIGridPostionTween>;
    /// Slides the items into their present positions one after the other. The new slides replace those in `slides`.
    static void PlayChain(std::span<runtime::Transform* const> items, bool isRight2Left, Slides& slides);
    /// Moves the sliding items to their places and removes the slides.
    static void EndAll(Slides& slides);
    /// Moves the sliding items to their places, or back on their way.
    static void SetAtRest(Slides& slides, bool isAtRest);
    /// Lets the items slide on after a layout of the list, which began with them at rest and gave them new places.
    static void Resume(Slides& slides);

private:
    void OnFrame();

    /// Moves the item to `m_endPos`, shifted sideways by `offset`.
    void PlaceItem(float offset);

    runtime::Ref<runtime::Transform> m_tran;
    UIGridPostionTween* m_nextTween;
    /// The item's local position at the end of the slide.
    runtime::Vec3 m_endPos;
    /// The signed distances from there to the start of the slide and to the item.
    float m_startX, m_offsetX;
    int32_t m_frameIndex = 0;
    int32_t m_timerId = 0;
};

/// Cuts the fractions off x and y.
runtime::Vec3 TruncatePosition(runtime::Vec3 position);
void TruncatePositions(std::span<runtime::Transform* const> items);

}  // namespace LightQz
