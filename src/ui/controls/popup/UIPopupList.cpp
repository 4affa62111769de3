// The items, the selection and the events of a popup list.

#include "ui/controls/popup/UIPopupList.h"

#include <algorithm>

#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Scope.h"
#include "runtime/graphics/Texture.h"
#include "runtime/text/Font.h"
#include "ui/core/image/UIAtlas.h"
#include "ui/core/image/UIBasicSprite.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/input/UICamera.h"
#include "ui/input/UIEventListener.h"
#include "ui/language/table/Localization.h"
#include "ui/text/UILabel.h"
#include "ui/text/font/UIFont.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIPopupList>();

namespace LightQz {

static const runtime::Described<UIPopupList> describedUIPopupList;

void UIPopupList::Describe(runtime::TypeInfo<UIPopupList>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIPopupList")
        .Base<UIWidgetContainer>()
        .Field("atlas", &UIPopupList::atlas)
        .Field("bitmapFont", &UIPopupList::bitmapFont)
        .Field("trueTypeFont", &UIPopupList::trueTypeFont)
        .Field("fontSize", &UIPopupList::fontSize)
        .Field("fontStyle", &UIPopupList::fontStyle)
        .Field("backgroundSprite", &UIPopupList::backgroundSprite)
        .Field("highlightSprite", &UIPopupList::highlightSprite)
        .Field("background2DSprite", &UIPopupList::background2DSprite)
        .Field("highlight2DSprite", &UIPopupList::highlight2DSprite)
        .Field("position", &UIPopupList::position)
        .Field("alignment", &UIPopupList::alignment)
        .Field("items", &UIPopupList::items)
        .Field("padding", &UIPopupList::padding)
        .Field("textColor", &UIPopupList::textColor)
        .Field("backgroundColor", &UIPopupList::backgroundColor)
        .Field("highlightColor", &UIPopupList::highlightColor)
        .Field("isAnimated", &UIPopupList::isAnimated)
        .Field("isLocalized", &UIPopupList::isLocalized)
        .Field("separatePanel", &UIPopupList::separatePanel)
        .Field("overlap", &UIPopupList::overlap)
        .Field("openOn", &UIPopupList::openOn)
        .Field("onChange", &UIPopupList::onChange)
        .Field("keepValue", &UIPopupList::keepValue)
        .Field("evenReceiver", &UIPopupList::evenReceiver)
        .Field("functionName", &UIPopupList::functionName)
        .Field("textScale", &UIPopupList::textScale)
        .Field("font", &UIPopupList::font)
        .Field("textLabel", &UIPopupList::textLabel)
        .Field("startingPosition", &UIPopupList::startingPosition)
        // Stored data has an empty text for no selection.
        .Property(
            "mSelectedItem", [](const UIPopupList& list) { return list.mSelectedItem.value_or(""); },
            [](UIPopupList& list, const std::string& item) { list.mSelectedItem = item.empty() ? Selection() : item; })
        .Message("OnClick", &UIPopupList::OnClick)
        .Message("OnDoubleClick", &UIPopupList::OnDoubleClick)
        .Message("OnSelect", &UIPopupList::OnSelect)
        .Message("OnNavigate", &UIPopupList::OnNavigate)
        .Message("OnKey", &UIPopupList::OnKey)
        .Message("OnLocalize", &UIPopupList::OnLocalize)
        .Message("Show", &UIPopupList::Show)
        .Message("CloseSelf", &UIPopupList::CloseSelf);
    type.Message("Clear", &UIPopupList::Clear).Message("OnValidate", &UIPopupList::OnValidate);
}

// Moves the settings of older data into the current fields. Each old field is emptied as it is
// read, so enabling the list again does not overwrite values that were set in the meantime.
void UIPopupList::OnEnable() {
    if (EventDelegate::IsValid(onChange)) {
        evenReceiver = nullptr;
        functionName.clear();
    }
    if (const runtime::Ref<UIFont> legacy = std::exchange(font, nullptr)) {
        // A dynamic old font replaces trueTypeFont, whereas a bitmap one only fills an empty
        // bitmapFont.
        if (legacy->isDynamic()) {
            trueTypeFont = legacy->dynamicFont();
            fontStyle = legacy->dynamicFontStyle();
            mUseDynamicFont = true;
        } else if (!bitmapFont) {
            bitmapFont = legacy;
            mUseDynamicFont = false;
        }
    }
    // This has to follow the font step, which may have just supplied bitmapFont. A scale of 0.5
    // with a default size of 32 gives a fontSize of 16; without a bitmap font the result is 16
    // whatever the scale.
    if (const float scale = std::exchange(textScale, 0); scale != 0) {
        fontSize = bitmapFont ? runtime::RoundToInt(scale * static_cast<float>(bitmapFont->defaultSize())) : 16;
    }
    if (!trueTypeFont && bitmapFont && bitmapFont->isDynamic()) {
        trueTypeFont = std::exchange(bitmapFont, nullptr)->dynamicFont();
    }
}

void UIPopupList::Start() {
    // A second call would otherwise drop the current selection when keepValue is off.
    if (std::exchange(mStarted, true)) {
        return;
    }
    if (const runtime::Ref<UILabel> label = std::exchange(textLabel, nullptr)) {
        EventDelegate::AddCallShot(onChange, runtime::Bind<&UILabel::SetCurrentSelection>(label.Get()),
                                   SelectCallbackId(s_DicTextLabelChange, &label->GetNode()), false);
    }
    // The selection is emptied first because Set ignores a value equal to the current one, and the
    // callbacks would then not run for the stored item. Without keepValue the stored item is
    // dropped.
    Selection stored = std::exchange(mSelectedItem, std::nullopt);
    if (keepValue) {
        SetValue(std::move(stored));  // The label must already listen, to show it.
    }
}

// The font.

bool UIPopupList::isValid() const {
    return bitmapFont || trueTypeFont;
}

// The true type font comes first, then the bitmap font, then the font of older data that OnEnable
// has not moved yet. The result is null if there is none.
runtime::Object* UIPopupList::ambigiousFont() const {
    if (trueTypeFont) {
        return trueTypeFont.Get();
    }
    return bitmapFont ? bitmapFont.Get() : font.Get();
}

// Setting one kind of font clears the other. Null or an object of another type changes nothing,
// since both casts then give null.
void UIPopupList::SetambigiousFont(runtime::Object* value) {
    auto* dynamic = dynamic_cast<runtime::Font*>(value);
    auto* bitmap = dynamic_cast<UIFont*>(value);
    if (dynamic != nullptr || bitmap != nullptr) {
        trueTypeFont = dynamic;
        bitmapFont = bitmap;
        font = nullptr;
    }
}

int32_t UIPopupList::activeFontSize() const {
    return trueTypeFont || !bitmapFont ? fontSize : bitmapFont->defaultSize();
}

// The size and the scale multiply to the label height. A bitmap font with default size 32 and
// fontSize 16 gives 32 and 0.5, so 16; a true type font gives fontSize and 1. A size of 0 yields 1
// to avoid the division.
float UIPopupList::activeFontScale() const {
    const int32_t size = activeFontSize();
    return size != 0 ? static_cast<float>(fontSize) / static_cast<float>(size) : 1;
}

void UIPopupList::OnValidate() {
    const runtime::Ref<UIFont> bitmap = std::exchange(bitmapFont, nullptr);
    // mUseDynamicFont tells that trueTypeFont was taken from a bitmap font. If it is false, a true
    // type font that is set stays in force and the bitmap font is dropped.
    if (!bitmap || (trueTypeFont && !mUseDynamicFont)) {
        return;
    }
    trueTypeFont = bitmap->dynamicFont();
    mUseDynamicFont = bitmap->isDynamic();
    if (mUseDynamicFont) {
        fontStyle = bitmap->dynamicFontStyle();
        fontSize = bitmap->defaultSize();
    } else {
        bitmapFont = bitmap;
    }
}

// The items and the selection.

void UIPopupList::Clear() {
    items.clear();
    itemData.clear();
}

// The resize pads missing data with empty values and cuts surplus data, so both additions land at
// the same index.
void UIPopupList::AddItemData(const std::string& text, const runtime::Value& value) {
    // UI data and Lua can replace the items without their data.
    itemData.resize(items.size());
    items.push_back(text);
    itemData.push_back(value);
}

// If nothing matches, the index equals the number of items, which RemoveAt ignores.
void UIPopupList::RemoveItem(const std::string& text) {
    RemoveAt(std::ranges::find(items, text) - items.begin());
}

void UIPopupList::RemoveItemByData(const runtime::Value& value) {
    if (const auto found = std::ranges::find(itemData, value); found != itemData.end()) {
        RemoveAt(found - itemData.begin());
    }
}

void UIPopupList::RemoveAt(std::size_t index) {
    if (index < items.size()) {
        items.erase(items.begin() + index);
        // The data may end before this item, in which case there is nothing to erase.
        if (index < itemData.size()) {
            itemData.erase(itemData.begin() + index);
        }
    }
}

// A key without a translation shows as an empty text, not as the key.
std::string UIPopupList::DisplayText(const std::string& item) const {
    return isLocalized ? Localization::Get(item).value_or("") : item;
}

// The item is looked up by its text, so with duplicates the data of the first one is returned.
runtime::Value UIPopupList::data() const {
    const std::size_t index = mSelectedItem ? std::ranges::find(items, *mSelectedItem) - items.begin() : items.size();
    return index < items.size() && index < itemData.size() ? itemData[index] : runtime::Value();
}

// Clearing the selection runs no callbacks. Without keepValue the selection is emptied after they
// have run, so picking the same item twice notifies twice; with keepValue the second pick is
// ignored.
void UIPopupList::Set(Selection value, bool notify) {
    if (value == mSelectedItem) {
        return;
    }
    mSelectedItem = std::move(value);
    if (mSelectedItem && notify) {
        TriggerCallbacks();
    }
    if (!keepValue) {
        mSelectedItem.reset();
    }
}

void UIPopupList::TriggerCallbacks() {
    // A callback may set another value. The new selection is stored, but the callbacks do not run
    // again for it.
    if (mExecuting) {
        return;
    }
    // A callback may close or open a list.
    const runtime::ScopeExit restoreCurrent([previous = std::exchange(current, this)] {
        // Callbacks can nest across lists. If a callback of list A selects an item in list B, then
        // A becomes current again when B is done, because A is still executing.
        current = previous && previous->mExecuting ? previous.Get() : OpenList();
    });
    // It is declared after the exit action and so ends first. If this list was already current, it
    // no longer counts as executing when the next current is chosen.
    const runtime::ScopedAssign executing(mExecuting, true);
    // A copy, so that both kinds of receiver get the same text even if the first one changes the
    // selection.
    const std::string item = mSelectedItem.value_or("");
    if (mLegacyEvent) {
        mLegacyEvent(item);
    }
    if (EventDelegate::IsValid(onChange)) {
        EventDelegate::Execute(onChange);
    } else if (evenReceiver && !functionName.empty()) {
        evenReceiver->Send(functionName, item);
    }
}

// Opening and closing.

UIPopupList* UIPopupList::OpenList() {
    // CloseSelf empties mChild before the fade starts, so a list that is fading out does not count
    // as open and does not block another one.
    return mLastOpened && mLastOpened->mChild ? mLastOpened.Get() : nullptr;
}

bool UIPopupList::isOpen() {
    return current && (OpenList() != nullptr || RealTime::time() < mFadeOutComplete);
}

bool UIPopupList::isColliderEnabled() const {
    return UICamera::HasCollider(&GetNode());
}

void UIPopupList::Show() {
    const auto canOpen = [this] { return ActiveAndEnabled() && OpenList() == nullptr && isValid() && !items.empty(); };
    // An open list of any kind fails this test. Then this list closes itself if it is the open
    // one, while another open list stays.
    if (!canOpen()) {
        OnSelect(false);
        return;
    }
    // A finger does not move the hover, which may still be on an input field that was used before.
    const bool byFinger =
        UICamera::currentTouch != nullptr && UICamera::currentScheme() == UIEnum::eControlScheme::eTouch;
    runtime::Node* hovered = byFinger ? UICamera::currentTouch->current.Get() : UICamera::hoveredObject();
    UICamera::SetselectedObject(hovered != nullptr ? hovered : &GetNode());
    // Both take what the camera has really selected, which may differ from the node passed in.
    // CloseSelf resets mSelection, but source stays readable after closing.
    source = mSelection = UICamera::selectedObject();
    if (!source) {
        runtime::Log::Error("Popup list needs a source System.Object...");
        return;
    }
    // The receivers of the selection may have changed or destroyed this list.
    if (!canOpen()) {
        return;
    }
    // OnClick compares this frame, so a click that arrives in the frame of the opening does not at
    // once choose the highlighted item.
    mOpenFrame = runtime::Time::FrameNumber();
    if (!mPanel) {
        mPanel = UIPanel::Find(&Transform(), false, GetNode().Layer());
    }
    if (mPanel) {
        // BuildList comes last because it needs mPanel and mSelection, and because the list counts
        // as open only once it has set mChild.
        current = mLastOpened = this;
        mUnselectWatcher.Stop();
        mUnselectWatcher = runtime::StartRoutine(this, CloseIfUnselected());
        BuildList();
    }
}

runtime::Steps UIPopupList::CloseIfUnselected() {
    // The first comparison waits for a frame to pass after opening.
    do {
        co_yield runtime::NextFrame();
    } while (mSelection && mSelection == UICamera::selectedObject());
    // This must stay the last step, as CloseSelf stops the routine that is running here.
    CloseSelf();
}

void UIPopupList::Close() {
    if (UIPopupList* list = OpenList()) {
        list->CloseSelf();
    }
}

// It may be called in any state: without an open node it only resets fields. Taking mChild out
// before fading also keeps a repeated call from fading the same node twice.
void UIPopupList::CloseSelf() {
    mUnselectWatcher.Stop();
    mHighlightFollower.Stop();
    mLabelList.clear();
    mSelection = nullptr;
    mBackground = mHighlight = nullptr;
    mHighlightedLabel = nullptr;
    // During the callbacks current stays set for them to read, and TriggerCallbacks picks the next
    // one afterwards.
    if (current == this && !mExecuting) {
        current = nullptr;
    }
    if (const runtime::Ref<runtime::Node> list = std::exchange(mChild, nullptr)) {
        FadeOut(*list);
    }
}

// Events.

void UIPopupList::OnClick() {
    using enum UIEnum::eOpenOn;
    if (mOpenFrame == runtime::Time::FrameNumber()) {
        return;
    }
    if (OpenList() == nullptr) {
        if (openOn == eClickOrTap || (openOn == eRightClick && UICamera::currentTouchID == UICamera::kRightButton)) {
            Show();
        }
    } else if (mHighlightedLabel) {
        OnItemPress(&mHighlightedLabel->GetNode(), true, 0);
    }
}

void UIPopupList::OnDoubleClick() {
    if (openOn == UIEnum::eOpenOn::eDoubleClick) {
        Show();
    }
}

void UIPopupList::OnSelect(bool isSelected) {
    if (!isSelected) {
        CloseSelf();
    }
}

void UIPopupList::OnNavigate(int32_t key) {
    if (!Enabled() || current != this) {
        return;
    }
    // An unknown or missing highlight counts as index 0, so Down then moves to the second label.
    // The ends do not wrap: with three labels, Down at index 2 fails because 3 is not below 3.
    const auto found = std::ranges::find(mLabelList, mHighlightedLabel);
    const std::size_t index = found != mLabelList.end() ? found - mLabelList.begin() : 0;
    if (key == runtime::Key::Down && index + 1 < mLabelList.size()) {
        Highlight(mLabelList[index + 1].Get(), false);
    } else if (key == runtime::Key::Up && index > 0) {
        Highlight(mLabelList[index - 1].Get(), false);
    }
}

void UIPopupList::OnKey(int32_t key) {
    const UICamera* events = UICamera::current ? UICamera::current.Get() : UICamera::eventHandler();
    if (Enabled() && current == this && events != nullptr && (key == events->cancelKey0 || key == events->cancelKey1)) {
        OnSelect(false);
    }
}

// The selection is the same, but its translation has changed, so the listeners must run again.
// Without a selection the receivers of a text get an empty one.
void UIPopupList::OnLocalize() {
    if (isLocalized) {
        TriggerCallbacks();
    }
}

void UIPopupList::OnItemHover(runtime::Node* node, bool isOver, int32_t /*userID*/) {
    // Leaving a label keeps its highlight, so a click on the list's node or the arrow keys can go
    // on from there.
    if (isOver) {
        Highlight(node->Get<UILabel>(), false);
    }
}

// The value is the raw item kept by the listener, not the displayed text, which may be translated.
// The callbacks run while the list is still open. With keepValue, pressing the selected item runs
// none of them but still closes the list.
void UIPopupList::OnItemPress(runtime::Node* node, bool isPressed, int32_t /*userID*/) {
    if (isPressed) {
        Highlight(node->Get<UILabel>(), true);
        SetValue(UIEventListener::Get(node)->parameter);
        CloseSelf();
    }
}

}  // namespace LightQz
