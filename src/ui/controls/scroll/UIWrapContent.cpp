#include "ui/controls/scroll/UIWrapContent.h"

#include <algorithm>

#include "runtime/core/Numbers.h"
#include "ui/controls/grid/UIGrid.h"
#include "ui/controls/scroll/UIScrollView.h"
#include "ui/core/UISpace.h"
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
    for (std::size_t i = 0; i < mChildren.size(); ++i) {
        if (mChildren[i].isCulled) {
            SetCulled(mChildren[i], false);  // It belongs to the list, and the view must measure it.
        }
    }
    mChildren.clear();
    for (const Node* child : GetNode().Children()) {
        if (!hideInactive || child->ActiveInTree()) {
            mChildren.push_back({&child->Transform()});
        }
    }
    std::stable_sort(mChildren.begin(), mChildren.end(),
                     [compare](const Item& a, const Item& b) { return compare(*a.transform, *b.transform) < 0; });
    ResetChildPositions();
    mMustWrap = true;
}

void UIWrapContent::LateUpdate() {
    // A script that lays the items out again mostly scrolls to the start next, so this waits for the end of the frame.
    if (mMustWrap) {
        WrapContent();
    }
}

// The item handler may destroy items or sort the list again, so the loops go by index and skip destroyed items.

void UIWrapContent::ResetChildPositions() {
    for (std::size_t i = 0; i < mChildren.size(); ++i) {
        if (runtime::Transform* item = mChildren[i].transform.Get()) {
            const float offset = static_cast<float>(i) * static_cast<float>(itemSize);
            item->SetLocalPosition(mHorizontal ? Vec3{offset, 0, 0} : Vec3{0, -offset, 0});
            UpdateItem(*item, static_cast<int32_t>(i));
        }
    }
}

void UIWrapContent::WrapContent() {
    mMustWrap = false;
    if (!mScroll || !mPanel) {
        return;
    }
    const auto pitch = static_cast<float>(itemSize);
    const float length = static_cast<float>(mChildren.size()) * pitch;
    const Quad corners = UISpace::Convert(mPanel->GetLocalCorners(), &mPanel->Transform(), &Transform());
    const float viewMin = Along(corners[0]), viewMax = Along(corners[2]);
    const float center = (viewMin + viewMax) * 0.5f;
    const float cullOffset =
        Along(Vec3{mPanel->clipOffset().x, mPanel->clipOffset().y, 0} - Transform().LocalPosition());
    bool allWithinRange = true;
    for (std::size_t i = 0; i < mChildren.size(); ++i) {
        const Ref<runtime::Transform> item = mChildren[i].transform;
        if (!item) {
            continue;
        }
        Vec3 position = item->LocalPosition();
        if (const float distance = Along(position) - center; std::abs(distance) > length * 0.5f) {
            // The list may have been sorted while it was scrolled by many lengths.
            const int32_t wanted = RoundToInt(-distance / length);
            const int32_t allowed = AllowedLengths(RealIndex(position), wanted);
            const auto moveBy = [&](int32_t lengths) {
                (mHorizontal ? position.x : position.y) += static_cast<float>(lengths) * length;
            };
            moveBy(allowed);
            if (allowed != 0) {
                item->SetLocalPosition(position);
                UpdateItem(*item, static_cast<int32_t>(i));
            }
            moveBy(wanted - allowed);
            allWithinRange = allWithinRange && allowed == wanted;
        } else if (mFirstTime) {
            UpdateItem(*item, static_cast<int32_t>(i));
        }
        if (cullContent && item && !UICamera::IsPressedWithin(item->GetNode())) {
            const float distance = Along(position) - center + cullOffset;
            SetCulled(mChildren[i], !(viewMin - pitch < distance && distance < viewMax + pitch));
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

void UIWrapContent::SetCulled(Item& item, bool isCulled) {
    // Activating collects all widgets of the item, which is too slow to repeat for every scroll step.
    if (item.transform && item.transform->GetNode().Active() == isCulled) {
        item.isCulled = isCulled;
        WgtTools::SetActiveCompatiblity(&item.transform->GetNode(), !isCulled, false);
    }
}

void UIWrapContent::ActivateItemsIfAllAreCulled() {
    if (std::ranges::none_of(mChildren, [](const Item& i) { return i.transform && i.transform->GetNode().Active(); })) {
        for (std::size_t i = 0; i < mChildren.size(); ++i) {
            SetCulled(mChildren[i], false);
        }
    }
}

int32_t UIWrapContent::AllowedLengths(int32_t realIndex, int32_t wanted) const {
    if (minIndex == maxIndex) {
        return wanted;
    }
    const auto count = static_cast<int64_t>(mChildren.size());
    const int64_t room = wanted > 0 ? int64_t{maxIndex} - realIndex : int64_t{realIndex} - minIndex;
    const auto allowed = static_cast<int32_t>(std::clamp<int64_t>(room / count, 0, std::abs(int64_t{wanted})));
    return wanted > 0 ? allowed : -allowed;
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
