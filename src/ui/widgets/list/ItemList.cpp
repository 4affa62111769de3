/*
 * Ties the item count, the template and the slide animations of a list widget together. Data or a
 * path can come first: the path is loaded once a count is known, and the loaded template triggers
 * `Refresh`. Slides are put at rest before positions are changed, and resumed or restarted
 * afterwards.
 */
#include "ui/widgets/list/ItemList.h"

#include "ui/core/ListCount.h"

namespace LightQz {

template <class Layout>
void ItemList<Layout>::SetData(luaBridge::CallbackId callBackId, int32_t refresNum) {
    CheckListCount(refresNum);
    m_callBackId = callBackId;
    m_refresNum = refresNum;
    Refresh();
}

template <class Layout>
void ItemList<Layout>::SetitemLoadPath(const std::string& path) {
    if (path != m_template.Path()) {
        m_template.SetPath(path);
        // Before `SetData` the count is -1, and the path is only stored.
        if (m_refresNum >= 0) {
            LoadTemplate();
        }
    }
}

template <class Layout>
void ItemList<Layout>::LoadTemplate() {
    if (m_template.NeedsLoad()) {
        Clear();
        m_template.Load();
    }
}

template <class Layout>
void ItemList<Layout>::OnTemplateLoaded() {
    ItemPool::SetInitParams(*this);
    Refresh();
}

template <class Layout>
void ItemList<Layout>::SetPosInteger() {
    const Children children = this->GetChildList();
    // Ends the slides' displacement first, so that the items' final places are cut to whole units,
    // not points on the way.
    UIGridPostionTween::SetAtRest(_tweenList, true);
    TruncatePositions(children);
    if (isMoveTween) {
        UIGridPostionTween::PlayChain(children, isRight2Left, _tweenList);
    } else {
        UIGridPostionTween::Resume(_tweenList);
    }
}

template <class Layout>
void ItemList<Layout>::Clear() {
    m_pool.ClearItems();
    m_template.Release();
}

template <class Layout>
void ItemList<Layout>::OnResDestroy() {
    Clear();
    // Back to -1, so that a path set later does not start a load before there is new data.
    m_refresNum = -1;
    _tweenList.clear();
    m_pool = ItemPool();
    m_template.DestroyItems();
}

template <class Layout>
void ItemList<Layout>::SetAtRest(bool isAtRest) {
    Layout::SetAtRest(isAtRest);
    // `LayOutSliding` has put the slides at rest itself and resumes them afterwards, so the
    // layout's own calls must not touch them.
    if (!m_isLayingOut) {
        UIGridPostionTween::SetAtRest(_tweenList, isAtRest);
    }
}

template class ItemList<UIGrid>;
template class ItemList<UITable>;

}  // namespace LightQz
