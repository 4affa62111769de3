#pragma once

#include "runtime/core/Delegate.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

class UIButton;
class UILabel;

using Pagehandler = runtime::Delegate<void()>;

/// A pager: a previous and a next button, and a label such as "2/5". Scripts turn its pages through
/// `PageComponentBridge`, and UI data can bind the buttons to its two messages. Pages count from 1.
class PageComponent : public StreamDataBehaviour {
public:
    int32_t CurrentPage() const { return currentPage; }
    /// Clamps the page, or wraps it with `isPageLoop`. Then it updates the label, calls the handler and updates the
    /// buttons.
    void SetCurrentPage(int32_t page);
    int32_t TotalPage() const { return totalPage; }
    /// There is at least one page. The current page and the label follow at the next page change.
    void SetTotalPage(int32_t total) { totalPage = total < 2 ? 1 : total; }
    void PageSetting(int32_t current, int32_t total, bool isLoop);
    /// Whether the button that leads beyond the first or last page is disabled and grey.
    bool IsBorderGray() const { return isBorderGray; }
    void SetIsBorderGray(bool value);
    /// The handler runs when the page differs from `frontPage`, or on every page change with `isPageLoop`.
    void SetHandler(Pagehandler handler) { pageHandler = std::move(handler); }

    void FrontButtonEvent() { SetCurrentPage(currentPage - 1); }
    void NextButtonEvent();

    static void Describe(runtime::TypeInfo<PageComponent>& type);

    runtime::Ref<UIButton> frontButton, nextButton;
    runtime::Ref<UILabel> pageShowLabel;
    /// The page that was last reported without `isPageLoop`.
    int32_t frontPage = 0;
    bool isPageLoop = false;

private:
    void SetBorderGray();

    int32_t currentPage = 0;
    int32_t totalPage = 1;
    bool isBorderGray = false;
    Pagehandler pageHandler;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::PageComponent>();
