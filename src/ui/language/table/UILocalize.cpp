/*
 * Translates a key and puts the result on the label or sprite of the node. Start does it first,
 * OnEnable repeats it after later activations, and the "OnLocalize" message repeats it on a
 * language change; all of them end in SetValue.
 */
#include "ui/language/table/UILocalize.h"

#include "runtime/scene/Node.h"
#include "ui/controls/button/UIButton.h"
#include "ui/controls/field/UIInput.h"
#include "ui/core/image/UISprite.h"
#include "ui/language/table/Localization.h"
#include "ui/text/UILabel.h"

namespace LightQz {

static const runtime::Described<UILocalize> describedUILocalize;

void UILocalize::Describe(runtime::TypeInfo<UILocalize>& type) {
    type.Name("LightQz.CommonSystem.UICommon.UI.UILocalize")
        .Base<StreamDataBehaviour>()
        .Field("key", &UILocalize::key)
        .Message("OnLocalize", &UILocalize::OnLocalize);
}

void UILocalize::Start() {
    mStarted = true;
    OnLocalize();
}

void UILocalize::OnEnable() {
    // Before Start has run, this leaves the first translation to Start.
    if (mStarted) {
        OnLocalize();
    }
}

void UILocalize::OnLocalize() {
    // The text has to be taken as the key before SetValue overwrites it. Once the key is filled,
    // later calls do not take a translation for a key.
    if (const auto* label = GetNode().Get<UILabel>(); label != nullptr && key.empty()) {
        key = label->text();
    }
    SetValue(Localization::Get(key).value_or(""));
}

void UILocalize::SetValue(const std::string& value) {
    if (value.empty()) {
        return;
    }
    runtime::Node& node = GetNode();
    if (auto* label = node.Get<UILabel>()) {
        // Only the label that the input itself uses gets the default text; other labels below the
        // input are set directly.
        if (auto* input = node.GetAbove<UIInput>(true); input != nullptr && input->label == label) {
            input->SetdefaultText(value);
        } else {
            label->Settext(value);
        }
    } else if (auto* sprite = node.Get<UISprite>()) {
        if (auto* button = node.GetAbove<UIButton>(true); button != nullptr && button->tweenTarget == &node) {
            button->SetnormalSprite(value);
        }
        sprite->SetspriteName(value);
        sprite->MakePixelPerfect();
    }
}

}  // namespace LightQz
