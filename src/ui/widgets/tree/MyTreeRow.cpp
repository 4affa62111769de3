/*
 * Keeps a row's own copy of its entry, shows the name in the label and hands the entry to the
 * click delegate. Rendering code reads the entry through Entry(), which throws if there is none,
 * while a click without an entry passes null.
 */
#include "ui/widgets/tree/MyTreeRow.h"

#include "runtime/scene/Node.h"
#include "ui/core/image/UISprite.h"
#include "ui/text/UILabel.h"

template const runtime::Type& runtime::TypeOf<LightQz::MyTreeRow>();

namespace LightQz {

static const runtime::Described<MyTreeRow> describedMyTreeRow;

void MyTreeRow::Describe(runtime::TypeInfo<MyTreeRow>& type) {
    type.Name("WgtExtend.Tree.MyTreeRow")
        .Base<StreamDataBehaviour>()
        .Field("bg", &MyTreeRow::bg)
        .Field("text", &MyTreeRow::text);
}

const MyTreeData& MyTreeRow::Entry() const {
    if (!treeData) {
        throw runtime::NullReferenceError("The tree row has no entry yet.");
    }
    return *treeData;
}

void MyTreeRow::OnClickHandler(runtime::Node* /*node*/, int32_t /*userID*/) {
    if (itemClick) {
        // The pointer leads to the row's copy, which the next ShowEntry overwrites.
        itemClick(treeData ? &*treeData : nullptr);
    }
}

void MyTreeRow::ShowEntry(MyTreeData data) {
    treeData = std::move(data);
    if (text) {
        // The name comes from treeData, because data has been moved from.
        text->Settext(treeData->name);
    }
}

void MyTreeRow::ShowSprite(const runtime::Ref<UISprite>& sprite, bool isShown) {
    if (sprite) {
        sprite->GetNode().SetActive(isShown);
    }
}

}  // namespace LightQz
