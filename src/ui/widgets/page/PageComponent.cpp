/*
 * Keeps the current page, its label and the state of the two buttons in step. The button messages
 * and `PageSetting` all go through `SetCurrentPage`, which limits the page, writes the label,
 * calls the handler and updates the buttons, in that order. The handler therefore sees the new
 * page and label, but the old button state.
 */
#include "ui/widgets/page/PageComponent.h"

#include <algorithm>

#include "runtime/core/Numbers.h"
#include "ui/controls/button/UIButton.h"
#include "ui/facade/UIUtilsFacade.h"
#include "ui/text/UILabel.h"

template const runtime::Type& runtime::TypeOf<LightQz::PageComponent>();

namespace LightQz {

static const runtime::Described<PageComponent> describedPageComponent;

void PageComponent::Describe(runtime::TypeInfo<PageComponent>& type) {
    type.Name("WgtExtend.PagePackage.PageComponent")
        .Base<StreamDataBehaviour>()
        .Field("frontButton", &PageComponent::frontButton)
        .Field("nextButton", &PageComponent::nextButton)
        .Field("pageShowLabel", &PageComponent::pageShowLabel)
        .Field("currentPage", &PageComponent::currentPage)
        .Field("totalPage", &PageComponent::totalPage)
        .Field("frontPage", &PageComponent::frontPage)
        .Field("isBorderGray", &PageComponent::isBorderGray)
        .Field("isPageLoop", &PageComponent::isPageLoop)
        .Message("FrontButtonEvent", &PageComponent::FrontButtonEvent)
        .Message("NextButtonEvent", &PageComponent::NextButtonEvent);
}

void PageComponent::SetCurrentPage(int32_t page) {
    if (isPageLoop) {
        // With 5 pages, page 0 becomes 5 and page 6 becomes 1.
        currentPage = page < 1 ? totalPage : page > totalPage ? 1 : page;
    } else {
        currentPage = std::max(1, std::min(page, totalPage));
    }
    pageShowLabel->Settext(std::to_string(currentPage) + "/" + std::to_string(totalPage));

    // Without a loop, a page that equals `frontPage` is not reported again. While `frontPage` is
    // still 0, even page 1 counts as a change.
    if (pageHandler && (isPageLoop || currentPage != frontPage)) {
        // The handler may destroy this component. The reference shows that, and no member may be
        // touched afterwards.
        const runtime::Ref<PageComponent> self = this;
        pageHandler();
        if (!self) {
            return;
        }
    }
    if (!isPageLoop) {
        // Stored after the handler, which can still read the page that the user comes from.
        frontPage = currentPage;
    }
    SetBorderGray();
}

void PageComponent::NextButtonEvent() {
    // The sum is made in floating point, where it cannot overflow an integer.
    SetCurrentPage(runtime::ToInt(currentPage + 1.0));
}

void PageComponent::PageSetting(int32_t current, int32_t total, bool isLoop) {
    // The total and the loop flag come first, because `SetCurrentPage` limits the page by them.
    // Going from 3 to 10 pages at page 7 would otherwise stop at 3.
    SetTotalPage(total);
    isPageLoop = isLoop;
    SetCurrentPage(current);
}

void PageComponent::SetIsBorderGray(bool value) {
    isBorderGray = value;
    SetBorderGray();
}

void PageComponent::SetBorderGray() {
    if (!isBorderGray) {
        frontButton->SetEnabled(true);
        nextButton->SetEnabled(true);
    } else if (currentPage >= 1 && currentPage <= totalPage) {
        const auto setAtEnd = [](UIButton& button, bool atEnd) {
            button.SetEnabled(!atEnd);
            luaBridge::UIUtilsFacade::makeGoGrayByGO(&button.GetNode(), atEnd, true, false);
        };
        // With a single page both conditions hold, and both buttons are disabled.
        setAtEnd(*frontButton, currentPage == 1);
        setAtEnd(*nextButton, currentPage == totalPage);
    }
}

}  // namespace LightQz
