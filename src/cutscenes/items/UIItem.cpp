#include "cutscenes/items/UIItem.h"

#include <utility>

#include "cutscenes/player/CutScenes.h"
#include "runtime/core/Log.h"

namespace LightQz {

void UIItem::Start(float time) {
    CutSceneItem::Start(time);
    mContext = Timeline().Context();
    mPanel.Load(Data(), runtime::Bind<&UIItem::onUIResourceLoaded>(this));
}

void UIItem::onUIResourceLoaded() {
    mPanel.Instantiate(*mCut, Timeline().UILayer());
    // The callback may stop the cut, which deletes this item.
    const std::shared_ptr<const CutSceneContext> context = mContext;
    if (context->funUICreated && mPanel.Node() != nullptr) {
        context->funUICreated(context->mCallBackCutID, Data().UserDefID(), *mPanel.Node());
    }
}

void UIItem::Destroy() {
    CutSceneItem::Destroy();
    const std::shared_ptr<const CutSceneContext> context = std::move(mContext);
    if (context != nullptr && context->funUIDestroyed && Data().UserDefID() > 0 && mPanel.Node() != nullptr) {
        try {
            context->funUIDestroyed(context->mCallBackCutID, Data().UserDefID(), *mPanel.Node());
        } catch (...) {  // This item and those after it must still be released.
            runtime::Log::Caught("The UI callback of a cut scene");
        }
    }
    mPanel.Destroy();
}

}  // namespace LightQz
