#include "ui/controls/scroll/UIWrapContent.h"

#include <algorithm>

#include "runtime/core/Numbers.h"
#include "ui/controls/grid/UIGrid.h"
#include "ui/controls/scroll/UIScrollView.h"
#include "ui/core/WgtTools.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/input/UICamera.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIWrapContent>();

namespace LightQz {

using namespace runtime;

static const Described<UIWrapContent> describedUIWrapContent;

void UIWrapContent::Describe(TypeInfo<UIWrapContent>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIWrapContent")
        .Base<StreamDataBehaviour>()
        .Field("itemSize", &UIWrapContent::itemSize)
        .Field("cullContent", &UIWrapContent::cullContent)
        .Field("minIndex", &UIWrapContent::minIndex)
        .Field("maxIndex", &UIWrapContent::maxIndex)
        .Field("hideInactive", &UIWrapContent::hideInactive)
        .Message("SortBasedOnScrollMovement", &UIWrapContent::SortBasedOnScrollMovement)
        .Message("SortAlphabetically", &UIWrapContent::SortAlphabetically)
        .Message("ResetChildPositions", &UIWrapContent::ResetChildPositions)
        .Message("WrapContent", &UIWrapContent::WrapContent);
}

void UIWrapContent::Start() {
    SortBasedOnScrollMovement();
    WrapContent();
    if (mScroll && mPanel) {
        mPanel->onClipMove.Clear();
        mPanel->onClipMove.Add(Bind<&UIWrapContent::OnMove>(this));
    }
    mFirstTime = false;
}

bool UIWrapContent::CacheScrollView() {
    mPanel = GetNode().GetAbove<UIPanel>(true);
    mScroll = mPanel ? mPanel->GetNode().Get<UIScrollView>() : nullptr;
    if (!mScroll) {
        return false;
    }
    mHorizontal = mScroll->movement == UIEnum::eMovement::eHorizontal;
    return mHorizontal || mScroll->movement == UIEnum::eMovement::eVertical;
}

void UIWrapContent::SortBasedOnScrollMovement() {
    if (CacheScrollView()) {
        LayOutChildren(mHorizontal ? UIGrid::SortHorizontal : UIGrid::SortVertical);
    }
}

void UIWrapContent::SortAlphabetically() {
    if (CacheScrollView()) {
        LayOutChildren(UIGrid::SortByName);
    }
}

void UIWrapContent::LayOutChildren(int (*compare)(const runtime::Transform&, const runtime::Transform&)) {
    mChildren.clear();
    for (const Node* child : GetNode().Children()) {
        if (!hideInactive || child->ActiveInTree()) {
            mChildren.emplace_back(&child->Transform());
        }
    }
    std::stable_sort(mChildren.begin(), mChildren.end(),
                     [compare](const auto& a, const auto& b) { return compare(*a, *b) < 0; });
    ResetChildPositions();
}

// The item handler may destroy items or sort the list again, so the loops go by index and skip destroyed items.

void UIWrapContent::ResetChildPositions() {
    for (std::size_t i = 0; i < mChildren.size(); ++i) {
        if (runtime::Transform* item = mChildren[i].Get()) {
            const float offset = static_cast<float>(i) * static_cast<float>(itemSize);
            item->SetLocalPosition(mHorizontal ? Vec3{offset, 0, 0} : Vec3{0, -offset, 0});
            UpdateItem(*item, static_cast<int32_t>(i));
        }
    }
}

void UIWrapContent::WrapContent() {
    if (!mScroll || !mPanel) {
        return;
    }
    const auto pitch = static_cast<float>(itemSize);
    const float length = static_cast<float>(mChildren.size()) * pitch;
    const Quad corners = mPanel->GetWorldCorners();
    const float viewMin = Along(Transform().ToLocal(corners[0])), viewMax = Along(Transform().ToLocal(corners[2]));
    const float center = (viewMin + viewMax) * 0.5f;
    const float cullOffset =
        Along(Vec3{mPanel->clipOffset().x, mPanel->clipOffset().y, 0} - Transform().LocalPosition());
    bool allWithinRange = true;
    for (std::size_t i = 0; i < mChildren.size(); ++i) {
        const Ref<runtime::Transform> item = mChildren[i];
        if (!item) {
            continue;
        }
        Vec3 position = item->LocalPosition();
        if (const float distance = Along(position) - center; std::abs(distance) > length * 0.5f) {
            (mHorizontal ? position.x : position.y) += distance < 0 ? length : -length;
            if (minIndex == maxIndex || (minIndex <= RealIndex(position) && RealIndex(position) <= maxIndex)) {
                item->SetLocalPosition(position);
                UpdateItem(*item, static_cast<int32_t>(i));
            } else {
                allWithinRange = false;
            }
        } else if (mFirstTime) {
            UpdateItem(*item, static_cast<int32_t>(i));
        }
        if (cullContent && item && !UICamera::IsPressedWithin(item->GetNode())) {
            const float distance = Along(position) - center + cullOffset;
            const bool isInView = viewMin - pitch < distance && distance < viewMax + pitch;
            // Activating collects all widgets of the item, which is too slow to repeat for every scroll step.
            if (isInView != item->GetNode().Active()) {
                WgtTools::SetActiveCompatiblity(&item->GetNode(), isInView, false);
            }
        }
    }
    if (cullContent && !allWithinRange) {
        ActivateItemsIfAllAreCulled();
    }
    if (mScroll) {
        mScroll->restrictWithinPanel = !allWithinRange;
        mScroll->InvalidateBounds();
    }
}

void UIWrapContent::ActivateItemsIfAllAreCulled() {
    if (std::ranges::none_of(mChildren, [](const auto& item) { return item && item->GetNode().Active(); })) {
        for (std::size_t i = 0; i < mChildren.size(); ++i) {
            if (mChildren[i]) {
                mChildren[i]->GetNode().SetActive(true);
            }
        }
    }
}

int32_t UIWrapContent::RealIndex(Vec3 position) const {
    return RoundToInt(Along(position) / static_cast<float>(itemSize));
}

void UIWrapContent::UpdateItem(runtime::Transform& item, int32_t index) {
    if (onInitializeItem) {
        onInitializeItem(&item.GetNode(), index, RealIndex(item.LocalPosition()));
    }
}

}  // namespace LightQz
