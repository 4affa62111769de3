#include "ui/controls/scroll/UIDragScrollView.h"

#include "ui/controls/scroll/UIScrollView.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIDragScrollView>();

namespace LightQz {

static const runtime::Described<UIDragScrollView> describedUIDragScrollView;

void UIDragScrollView::Describe(runtime::TypeInfo<UIDragScrollView>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIDragScrollView").Base<ScrollViewForwarder>();
}

void UIDragScrollView::OnEnable() {
    UpgradeSettings();
    if (mStarted && (mAutoFind || !mScroll)) {
        FindScrollView();
    }
}

}  // namespace LightQz
