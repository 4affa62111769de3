#include <map>

#include "lua_api/ui/WidgetBridge.h"
#include "script/callbacks/CallBackManager.h"
#include "script/calls/CsCallLuaMgr.h"
#include "ui/widgets/page/PageComponent.h"

namespace luaBridge {
namespace {

using LightQz::PageComponent;

/// The address of the pager for each registered callback id.
std::map<CallbackId, IdPair>& pageHandlerDic() {
    static std::map<CallbackId, IdPair> handlers;
    return handlers;
}

void QueuePageHandlers(const PageComponent* pager) {
    for (const auto& [callbackId, address] : pageHandlerDic()) {
        if (address.Find<PageComponent>(Checked::Fully) == pager) {
            CallBackManager::CallPagehandler(callbackId);
        }
    }
}

/// From now on, each page change queues the callback id. It does not fail without a pager.
void SetPageHandler(IdPair address, CallbackId callbackId) {
    pageHandlerDic()[callbackId] = address;
    if (auto* pager = address.Find<PageComponent>(Checked::Fully)) {
        pager->SetHandler([pager] { QueuePageHandlers(pager); });
    }
}

const auto kPageComponentBridge =
    WidgetBridge<PageComponent>("PageComponentBridge")
        .GetSet("CurrentPage", &PageComponent::CurrentPage, &PageComponent::SetCurrentPage)
        .GetSet("TotalPage", &PageComponent::TotalPage, &PageComponent::SetTotalPage)
        // The page before the last change.
        .GetSet("FrontPage", &PageComponent::frontPage)
        .GetSet("IsPageLoop", &PageComponent::isPageLoop)
        // Whether the buttons turn grey at the first and at the last page.
        .GetSet("IsBorderGray", &PageComponent::IsBorderGray, &PageComponent::SetIsBorderGray)
        // (current, total, isLoop)
        .Function("PageSetting", &PageComponent::PageSetting)
        .Function("Start", &PageComponent::Start)
        // (callbackId): called after each change of the page.
        .Static("SetHandler", &SetPageHandler)
        .Static("RemoveHandler", [](IdPair, CallbackId callbackId) { pageHandlerDic().erase(callbackId); })
        .Static("CallonHandler",
                [](IdPair, int32_t callbackId) { ZUroz::CsCallLuaMgr::LuaCallBackMgrCallPagehandler(callbackId); });

}  // namespace
}  // namespace luaBridge
