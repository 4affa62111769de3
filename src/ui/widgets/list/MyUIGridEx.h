#pragma once

#include "ui/widgets/list/MyUIGrid.h"

namespace LightQz {

class UIScrollView;

/// A template grid for long lists. It makes its items in batches, the next one whenever the user drags the scroll view
/// near the last item, and reports the whole list after each batch.
class MyUIGridEx : public MyUIGrid {
public:
    /// Sets the size of a batch in lines, and starts to follow the drags of the scroll view.
    void SetOnceInitCount(int32_t count);
    void OnResDestroy() override;
    static void Describe(runtime::TypeInfo<MyUIGridEx>& type);

    /// The number of items in a batch. With 0 or less, all items are made at once.
    int32_t onceInitMaxCount = 0;
    runtime::Ref<UIScrollView> m_scrollView;

protected:
    /// Keeps the batches that have been made, so that the user stays where he has scrolled to.
    int32_t RefreshedSize(int32_t shown) const override;

private:
    void ShowNextOnDrag(int32_t userID);
    bool IsNearEnd() const;

    bool isRegistDrag = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::MyUIGridEx>();
