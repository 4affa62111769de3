#pragma once

#include <optional>
#include <string>
#include <vector>

#include "runtime/scene/Node.h"
#include "runtime/scene/Routine.h"
#include "ui/core/UIEnum.h"
#include "ui/core/UIWidgetContainer.h"
#include "ui/input/EventDelegate.h"

namespace runtime {
struct Bounds;
class Font;
enum class FontStyle : int32_t;
class Sprite;
}  // namespace runtime

namespace LightQz {

class UIAtlas;
class UIBasicSprite;
class UIFont;
class UILabel;
class UIPanel;
class UIWidget;

using LegacyEvent = runtime::Delegate<void(const std::string& item)>;

/// A drop-down list. A click or a call from Lua (`UIPopupListBridge`) opens it: it then builds a node with a
/// background, a highlight and one label for each item, which it destroys again when it closes. Only one list is open
/// at a time.
class UIPopupList : public UIWidgetContainer {
public:
    using Selection = std::optional<std::string>;
    /// The depth of an open list's panel. All views are below it.
    static constexpr int kPanelDepth = 1000000;

    // The items.
    virtual void Clear();
    virtual void AddItem(const std::string& text) { AddItemData(text, {}); }
    virtual void AddItemData(const std::string& text, const runtime::Value& value);
    // These remove the first match.
    virtual void RemoveItem(const std::string& text);
    virtual void RemoveItemByData(const runtime::Value& value);
    /// Returns the text that a label shows for the item.
    std::string DisplayText(const std::string& item) const;

    // The selection. Without `keepValue` there is one only while the change callbacks run.
    const Selection& Value() const { return mSelectedItem; }
    void SetValue(Selection value) { Set(std::move(value), true); }
    const Selection& selection() const { return Value(); }
    void Setselection(Selection value) { SetValue(std::move(value)); }
    void Set(Selection value, bool notify);
    /// The data of the selected item, or none.
    runtime::Value data() const;
    const LegacyEvent& onSelectionChange() const { return mLegacyEvent; }
    void SetonSelectionChange(LegacyEvent value) { mLegacyEvent = std::move(value); }

    // The font. A list without one does not open.
    bool isValid() const;
    runtime::Object* ambigiousFont() const;
    void SetambigiousFont(runtime::Object* value);
    int32_t activeFontSize() const;
    float activeFontScale() const;
    /// Leaves only one of the two fonts set.
    virtual void OnValidate();

    // Opening and closing.
    /// Whether any list is open.
    static bool isOpen();
    bool isColliderEnabled() const;
    /// Opens the list. If it is open already, it closes.
    virtual void Show();
    virtual void CloseSelf();
    static void Close();
    virtual void Highlight(UILabel* label, bool instant);
    void Select(UILabel* label, bool instant) { Highlight(label, instant); }

    // Messages.
    virtual void OnClick();
    virtual void OnDoubleClick();
    virtual void OnSelect(bool isSelected);
    virtual void OnNavigate(int32_t key);
    virtual void OnKey(int32_t key);
    virtual void OnLocalize();

    void Start() override;
    static void Describe(runtime::TypeInfo<UIPopupList>& type);

    /// The list whose callbacks are running, or else the open one.
    static inline runtime::Ref<UIPopupList> current;

    std::vector<std::string> items;
    /// It has the same indexes as `items`, but may be shorter.
    std::vector<runtime::Value> itemData;
    /// The items are translation keys.
    bool isLocalized = false;
    bool keepValue = false;
    UIEnum::eOpenOn openOn = UIEnum::eOpenOn::eClickOrTap;
    EventDelegateList onChange;

    // The look. A 2D sprite takes precedence over the atlas sprite.
    runtime::Ref<UIAtlas> atlas;
    std::string backgroundSprite, highlightSprite;
    runtime::Ref<runtime::Sprite> background2DSprite, highlight2DSprite;
    runtime::Ref<UIFont> bitmapFont;
    runtime::Ref<runtime::Font> trueTypeFont;
    int32_t fontSize = 16;
    runtime::FontStyle fontStyle{};
    UIEnum::eAlignment alignment = UIEnum::eAlignment::eA_Left;
    runtime::Color textColor = runtime::kWhite, backgroundColor = runtime::kWhite;
    runtime::Color highlightColor{225 / 255.0f, 200 / 255.0f, 150 / 255.0f, 1};
    bool isAnimated = true;

    // The layout.
    UIEnum::ePositionType position = UIEnum::ePositionType::eAuto;
    /// The space around and between the items.
    runtime::Vec2 padding{4, 4};
    /// The number of pixels by which the list covers its own node.
    int32_t overlap = 0;
    /// The open list gets a panel above all others.
    bool separatePanel = true;

    // Settings of older data. The receiver gets the message `functionName` unless `onChange` has an entry.
    runtime::Ref<runtime::Node> evenReceiver;
    std::string functionName = "OnSelectionChange";
    float textScale = 0;
    runtime::Ref<UIFont> font;
    /// Start adds a callback that shows the selection in this label.
    runtime::Ref<UILabel> textLabel;

    /// The node from which, and the world position at which, the list was last opened.
    runtime::Ref<runtime::Node> source;
    runtime::Vec3 startingPosition;

protected:
    void OnEnable() override;
    void OnDisable() override { CloseSelf(); }
    virtual void OnItemHover(runtime::Node* node, bool isOver, int32_t userID);
    virtual void OnItemPress(runtime::Node* node, bool isPressed, int32_t userID);
    virtual runtime::Vec3 GetHighlightPosition() const;
    /// Keeps the highlight's tween aimed at its label, which may still be sliding in.
    virtual runtime::Steps UpdateTweenPosition();

    // The opening animation. `bottom` is the y from which the widgets of a list above its node slide in.
    virtual void AnimateColor(UIWidget& widget);
    virtual void AnimatePosition(UIWidget& widget, bool placeAbove, float bottom);
    virtual void AnimateScale(UIWidget& widget, bool placeAbove);
    void Animate(UIWidget& widget, bool placeAbove, float bottom);

private:
    void RemoveAt(std::size_t index);
    void TriggerCallbacks();
    runtime::Steps CloseIfUnselected();
    /// The list that has a "Drop-down List" node, or null.
    static UIPopupList* OpenList();

    // Building the open list, in UIPopupListView.cpp.
    float LabelHeight() const { return static_cast<float>(activeFontSize()) * activeFontScale(); }
    float AtlasPixelSize() const;
    /// Returns the area, in the panel's space, next to which the list opens.
    runtime::Bounds FindOrigin() const;
    void BuildList();
    bool OpensAbove() const;
    UIBasicSprite* AddListSprite(runtime::Sprite* sprite2D, const std::string& spriteName, runtime::Color color,
                                 int depth) const;
    UILabel& AddItemLabel(const std::string& item, float x, float y);
    void FitItemLabel(UILabel& label, float width) const;
    void PlaceList(const runtime::Bounds& origin, bool placeAbove) const;
    void FadeOut(runtime::Node& list) const;

    static inline runtime::Ref<UIPopupList> mLastOpened;
    static inline double mFadeOutComplete = 0;

    Selection mSelectedItem;
    LegacyEvent mLegacyEvent;
    bool mStarted = false, mExecuting = false, mUseDynamicFont = false;

    runtime::Ref<UIPanel> mPanel;
    runtime::Ref<runtime::Node> mChild;
    runtime::Ref<UIBasicSprite> mBackground, mHighlight;
    std::vector<runtime::Ref<UILabel>> mLabelList;
    runtime::Ref<UILabel> mHighlightedLabel;
    /// The bottom border of the background sprite.
    float mBgBorder = 0;
    /// The list closes when this node loses the selection.
    runtime::Ref<runtime::Node> mSelection;
    int32_t mOpenFrame = 0;
    runtime::Routine mUnselectWatcher, mHighlightFollower;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIPopupList>();
