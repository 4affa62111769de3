/*
 * Registers the UI enumerations with the runtime's type information and converts integers to their
 * values. Each UI_ENUM line produces a Describe function, a converter and a static object for the
 * registration. The converter accepts a number only if the type information has a name for it, so
 * the member lists below decide which numbers are valid.
 */
#include "ui/core/UIEnum.h"

#include <algorithm>
#include <initializer_list>

#include "runtime/core/Types.h"
#include "runtime/text/Font.h"

namespace LightQz::UIEnum {
namespace {

/// `names` lists the names of the values, separated by a comma and a space.
template <class Enum>
void DescribeEnum(runtime::TypeInfo<Enum>& type, const char* name, std::string_view names,
                  std::initializer_list<Enum> values) {
    // The prefix is part of the registered name, so the enumeration is known by this full name and
    // not by its C++ name.
    type.Name(std::string("LightQz.CommonSystem.UICommon.UIEnum.") + name);
    for (const Enum value : values) {
        // Names and values are paired by position. For "ePressAndClick, eSelect, eAll" the first
        // comma is at 14, which yields "ePressAndClick"; removing 16 characters then leaves
        // "eSelect, eAll". The last name has no comma, so the whole rest is taken.
        const std::string_view first = names.substr(0, names.find(','));
        type.Value(first, value);
        // The last name has no separator after it: for "eAll" the step would be 6 with only 4
        // characters left, and removing more than the view holds is undefined behaviour.
        names.remove_prefix(std::min(names.size(), first.size() + 2));
    }
}

}  // namespace

// The definition is visible only in this source file, so other files depend on the explicit
// instantiation that UI_ENUM adds for each enumeration.
template <class Enum>
Enum Converter<Enum>::IntToType(int value) {
    // Checks the number before the cast, because a cast alone would also accept numbers that
    // belong to no member.
    if (runtime::TypeOf<Enum>().FindValueName(value) != nullptr) {
        return static_cast<Enum>(value);
    }
    // This has to be `if constexpr`: for the other enumerations the return statement would not
    // compile, since its type differs from theirs.
    if constexpr (std::is_same_v<Enum, eDisableCondition>) {
        return eDisableCondition::eDisableAfterForward;
    }
    // An unknown number becomes the value 0, which is the first member in the lists below.
    return Enum{};
}

runtime::FontStyle FontStyleFunc::IntToStyle(int value) {
    // Both bounds are inclusive: 3 is converted, while -1 and 4 give Normal.
    return value >= 0 && value <= 3 ? static_cast<runtime::FontStyle>(value) : runtime::FontStyle::Normal;
}

// Registers an enumeration by name and instantiates its converter. The other arguments are its members. The one with
// the value 0 comes first, because the runtime takes the first member as the default.
#define UI_ENUM(Enum, ...)                                      \
    void Describe(runtime::TypeInfo<Enum>& type) {              \
        using enum Enum;                                        \
        DescribeEnum(type, #Enum, #__VA_ARGS__, {__VA_ARGS__}); \
    }                                                           \
    template struct Converter<Enum>;                            \
    static const runtime::Described<Enum> described_##Enum

// A new enumerator has to be added to its line here too, or IntToType treats its number as
// unknown. Members such as eNone can recur, because `using enum` makes them visible only within
// the Describe function of their own enumeration.
UI_ENUM(eAction, ePressAndClick, eSelect, eAll);
UI_ENUM(eAdvancedType, eAT_Invisible, eAT_Sliced, eAT_Tiled);
UI_ENUM(eAlignment, eA_Automatic, eA_Left, eA_Center, eA_Right, eA_Justified);
UI_ENUM(eAnchorUpdate, eOnEnable, eOnUpdate, eOnStart);
UI_ENUM(eAnimationLetterOrder, eALO_Forward, eALO_Reverse, eALO_Random);
UI_ENUM(eArrangement, eHorizontal, eVertical, eCellSnap);
UI_ENUM(eAspectRatioSource, eFree, eBasedOnWidth, eBasedOnHeight);
UI_ENUM(eClickNotification, eNone, eAlways, eBasedOnDelta);
// CornerBounds treats every value except eNone as clipping, so a panel with eConstrainButDontClip
// also stands in for its content there.
UI_ENUM(eClipping, eNone, eTextureMask, eSoftClip, eConstrainButDontClip);
UI_ENUM(eConstraint, eNone, eVertical, eHorizontal, eExplicit);
UI_ENUM(eControlScheme, eMouse, eTouch, eController);
UI_ENUM(eCoordinates, ePixels, eTexCoords);
UI_ENUM(eCrispness, eNever, eOnDesktop, eAlways);
UI_ENUM(eDirection, eToggle, eReverse, eForward);
// This enumeration has two fallbacks: the runtime's default is the first member, eDoNotDisable,
// but IntToType returns eDisableAfterForward for an unknown number.
UI_ENUM(eDisableCondition, eDoNotDisable, eDisableAfterReverse, eDisableAfterForward);
UI_ENUM(eDragEffect, eNone, eMomentum, eMomentumAndSpring);
UI_ENUM(eEffect, eNone, eShadow, eOutline, eOutline8, eOutlight);
UI_ENUM(eEnableCondition, eDoNothing, eEnableThenPlay, eIgnoreDisabledState);
UI_ENUM(eFillDirection, eLeftToRight, eRightToLeft, eBottomToTop, eTopToBottom);
UI_ENUM(eInputType, eStandard, eAutoCorrect, ePassword);
// The preprocessor turns the line break between arguments into one space, so the separator is
// still two characters long when the names are split.
UI_ENUM(eKeyboardType, eDefault, eASCIICapable, eNumbersAndPunctuation, eURL, eNumberPad, ePhonePad, eNamePhonePad,
        eEmailAddress);
UI_ENUM(eLabelModifier, eNone, eToUppercase, eToLowercase, eCustom);
// The default here is eAny; eNone is an ordinary member at the end of the list.
UI_ENUM(eModifier, eAny, eShift, eControl, eAlt, eNone);
UI_ENUM(eMovement, eHorizontal, eVertical, eUnrestricted, eCustom);
UI_ENUM(eOnReturnKey, eDefault, eSubmit, eNewLine);
UI_ENUM(eOpenOn, eClickOrTap, eRightClick, eDoubleClick, eManual);
UI_ENUM(eOverflow, eShrinkContent, eClampContent, eResizeFreely, eResizeHeight);
UI_ENUM(ePivot, eTopLeft, eTop, eTopRight, eLeft, eCenter, eRight, eBottomLeft, eBottom, eBottomRight);
UI_ENUM(ePositionType, eAuto, eAbove, eBelow);
UI_ENUM(eProcessEventsIn, eUpdate, eLateUpdate);
UI_ENUM(ePropertyBindingDirection, eSourceUpdatesTarget, eTargetUpdatesSource, eBiDirectional);
UI_ENUM(eRestriction, eNone, eHorizontal, eVertical, ePressAndHold);
UI_ENUM(eRootConstraint, eFit, eFill, eFitWidth, eFitHeight);
UI_ENUM(eScaling, eFlexible, eConstrained, eConstrainedOnMobiles);
UI_ENUM(eShadowMode, eNone, eReceive, eCastAndReceive);
UI_ENUM(eShowCondition, eAlways, eOnlyIfNeeded, eWhenDragging);
UI_ENUM(eSide, eBottomLeft, eLeft, eTopLeft, eTop, eTopRight, eRight, eBottomRight, eBottom, eCenter);
UI_ENUM(eSorting, eNone, eAlphabetic, eHorizontal, eVertical, eCustom);
UI_ENUM(eState, eNormal, eHover, ePressed, eDisabled);
UI_ENUM(eSymbolStyle, eNone, eNormal, eColored);
UI_ENUM(eTrigger, eOnClick, eOnHover, eOnPress, eOnHoverTrue, eOnHoverFalse, eOnPressTrue, eOnPressFalse, eOnActivate,
        eOnActivateTrue, eOnActivateFalse, eOnDoubleClick, eOnSelect, eOnSelectTrue, eOnSelectFalse, eNonAuto);
UI_ENUM(eUIButtonMessageTrigger, eOnClick, eOnMouseOver, eOnMouseOut, eOnPress, eOnRelease, eOnDoubleClick);
UI_ENUM(eUICameraEventType, eWorld_3D, eUI_3D, eWorld_2D, eUI_2D);
UI_ENUM(eUIPanelRenderQueue, eAutomatic, eStartAt, eExplicit);
UI_ENUM(eUIPlaySoundTrigger, eOnClick, eOnMouseOver, eOnMouseOut, eOnPress, eOnRelease, eCustom, eOnEnable, eOnDisable);
UI_ENUM(eUIScrollBarDirection, eHorizontal, eVertical, eUpgraded);
UI_ENUM(eUISliderDirection, eHorizontal, eVertical, eUpgraded);
UI_ENUM(eUISpriteFillDirection, eHorizontal, eVertical, eRadial90, eRadial180, eRadial360);
UI_ENUM(eUISpriteFlip, eNothing, eHorizontally, eVertically, eBoth);
UI_ENUM(eUISpriteType, eSimple, eSliced, eTiled, eFilled, eAdvanced, eMirror);
UI_ENUM(eUIStretchStyle, eNone, eHorizontal, eVertical, eBoth, eBasedOnHeight, eFillKeepingRatio,
        eFitInternalKeepingRatio);
UI_ENUM(eUITableDirection, eDown, eUp);
UI_ENUM(eUITextListStyle, eText, eChat);
// UITweener starts with eLinear and eOnce, the first members of this line and the next, so its
// initial values agree with the defaults of the runtime.
UI_ENUM(eUITweenerMethod, eLinear, eEaseIn, eEaseOut, eEaseInOut, eBounceIn, eBounceOut);
UI_ENUM(eUITweenerStyle, eOnce, eLoop, ePingPong);
UI_ENUM(eUpdateCondition, eOnStart, eOnUpdate, eOnLateUpdate, eOnFixedUpdate);
UI_ENUM(eValidation, eNone, eInteger, eFloat, eAlphanumeric, eUsername, eName, eFilename);

#undef UI_ENUM

}  // namespace LightQz::UIEnum
