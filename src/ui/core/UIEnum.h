/*
 * Fixes the integer values of the UI modes and gives each enum the same two companions: a
 * Converter alias and a Describe overload. Integers from data or Lua enter through IntToType,
 * which replaces unknown ones with a fallback member, and leave through TypeToInt. The values
 * count up from 0 unless a member sets its own. Since data and Lua carry the bare numbers,
 * inserting or reordering members changes what existing numbers mean; a new member belongs at the
 * end with an unused value.
 */
#pragma once

#include <cstdint>

namespace runtime {
// A forward declaration is enough here, because the Describe functions take TypeInfo by reference
// only.
template <class T>
class TypeInfo;
// The fixed underlying type makes this a complete type, so IntToStyle can return it by value. It
// has to match the type in the full definition, or the two declarations conflict.
enum class FontStyle : int32_t;
}  // namespace runtime

/// The modes of the UI components. UI data stores their names or values, and Lua passes them as integers.
namespace LightQz::UIEnum {

/// Converts integers from data and from Lua. An integer that is no member gives the member with the value 0; only
/// DisableCondition gives eDisableAfterForward instead.
template <class Enum>
struct Converter {
    // Declared without a body, so an enum that is used with it needs a definition or an
    // instantiation in some source file, or linking fails.
    static Enum IntToType(int value);
    // The value passes through IntToType first, because an enum variable can hold a number that is
    // no member after a cast. A Clipping value of 2, for example, comes out as 0 instead of
    // leaking to Lua or data.
    static int TypeToInt(Enum value) { return static_cast<int>(IntToType(static_cast<int>(value))); }
};

/// Returns the normal style for an integer that is no font style.
struct FontStyleFunc {
    // FontStyle has no Converter, so this is the one direction offered; there is no checked way
    // back to an integer here.
    static runtime::FontStyle IntToStyle(int value);
};

// The overloads of Describe differ only in the enum inside TypeInfo. Argument-dependent lookup
// finds them through that enum, so they have to stay in the namespace of the enum.
enum class eAction : int32_t { ePressAndClick, eSelect, eAll };
using ActionFunc = Converter<eAction>;
void Describe(runtime::TypeInfo<eAction>& type);

// eAT_Sliced and eAT_Tiled have the same numbers as eSliced and eTiled in eUISpriteType, but the
// types do not convert to each other.
enum class eAdvancedType : int32_t { eAT_Invisible, eAT_Sliced, eAT_Tiled };
using AdvancedType = Converter<eAdvancedType>;
void Describe(runtime::TypeInfo<eAdvancedType>& type);

enum class eAlignment : int32_t { eA_Automatic, eA_Left, eA_Center, eA_Right, eA_Justified };
using Alignment = Converter<eAlignment>;
void Describe(runtime::TypeInfo<eAlignment>& type);

// UIRect evaluates its anchors again in each new frame for eOnUpdate, and once after enabling for
// eOnEnable. It does not test for eOnStart, so there the evaluation depends on a pending request,
// such as the one ResetAnchors leaves.
enum class eAnchorUpdate : int32_t { eOnEnable, eOnUpdate, eOnStart };
using AnchorUpdate = Converter<eAnchorUpdate>;
void Describe(runtime::TypeInfo<eAnchorUpdate>& type);

enum class eAnimationLetterOrder : int32_t { eALO_Forward, eALO_Reverse, eALO_Random };
using AnimationLetterOrder = Converter<eAnimationLetterOrder>;
void Describe(runtime::TypeInfo<eAnimationLetterOrder>& type);

// Horizontal is 0 and vertical 1 here, while eConstraint and eRestriction start with eNone and so
// number the axes from 1.
enum class eArrangement : int32_t { eHorizontal, eVertical, eCellSnap };
using Arrangement = Converter<eArrangement>;
void Describe(runtime::TypeInfo<eArrangement>& type);

enum class eAspectRatioSource : int32_t { eFree, eBasedOnWidth, eBasedOnHeight };
using AspectRatioSource = Converter<eAspectRatioSource>;
void Describe(runtime::TypeInfo<eAspectRatioSource>& type);

// eAlways is 1 here, 2 in eCrispness and 0 in eShowCondition, so a bare number must not be carried
// from one of these enums to another.
enum class eClickNotification : int32_t { eNone, eAlways, eBasedOnDelta };
using ClickNotification = Converter<eClickNotification>;
void Describe(runtime::TypeInfo<eClickNotification>& type);

// The value 2 is left out: eSoftClip is 3 and eConstrainButDontClip is 4. The integer 2 is
// therefore no member and converts to eNone. Closing the gap would shift the two last modes.
enum class eClipping : int32_t { eNone, eTextureMask, eSoftClip = 3, eConstrainButDontClip };
using Clipping = Converter<eClipping>;
void Describe(runtime::TypeInfo<eClipping>& type);

// The axes are in the opposite order to eRestriction: 1 is vertical here and horizontal there.
enum class eConstraint : int32_t { eNone, eVertical, eHorizontal, eExplicit };
using Constraint = Converter<eConstraint>;
void Describe(runtime::TypeInfo<eConstraint>& type);

enum class eControlScheme : int32_t { eMouse, eTouch, eController };
using ControlScheme = Converter<eControlScheme>;
void Describe(runtime::TypeInfo<eControlScheme>& type);

enum class eCoordinates : int32_t { ePixels, eTexCoords };
using Coordinates = Converter<eCoordinates>;
void Describe(runtime::TypeInfo<eCoordinates>& type);

enum class eCrispness : int32_t { eNever, eOnDesktop, eAlways };
using Crispness = Converter<eCrispness>;
void Describe(runtime::TypeInfo<eCrispness>& type);

// Counting goes on from -1, so eToggle is 0 and eForward is 1. An unknown integer such as 5
// becomes eToggle, not a fixed direction.
enum class eDirection : int32_t { eReverse = -1, eToggle, eForward };
using Direction = Converter<eDirection>;
void Describe(runtime::TypeInfo<eDirection>& type);

// Its numbers run from -1 to 1 as in eDirection, but an unknown integer such as 5 becomes
// eDisableAfterForward, which is 1, rather than the member with the value 0.
enum class eDisableCondition : int32_t { eDisableAfterReverse = -1, eDoNotDisable, eDisableAfterForward };
using DisableCondition = Converter<eDisableCondition>;
void Describe(runtime::TypeInfo<eDisableCondition>& type);

enum class eDragEffect : int32_t { eNone, eMomentum, eMomentumAndSpring };
using DragEffect = Converter<eDragEffect>;
void Describe(runtime::TypeInfo<eDragEffect>& type);

enum class eEffect : int32_t { eNone, eShadow, eOutline, eOutline8, eOutlight };
using Effect = Converter<eEffect>;
void Describe(runtime::TypeInfo<eEffect>& type);

enum class eEnableCondition : int32_t { eDoNothing, eEnableThenPlay, eIgnoreDisabledState };
using EnableCondition = Converter<eEnableCondition>;
void Describe(runtime::TypeInfo<eEnableCondition>& type);

// The horizontal directions are 0 and 1, the vertical ones 2 and 3.
enum class eFillDirection : int32_t { eLeftToRight, eRightToLeft, eBottomToTop, eTopToBottom };
using FillDirection = Converter<eFillDirection>;
void Describe(runtime::TypeInfo<eFillDirection>& type);

enum class eInputType : int32_t { eStandard, eAutoCorrect, ePassword };
using InputType = Converter<eInputType>;
void Describe(runtime::TypeInfo<eInputType>& type);

// The numbers run from 0 for eDefault to 7 for eEmailAddress. Anything outside that range converts
// to eDefault.
enum class eKeyboardType : int32_t {
    eDefault,
    eASCIICapable,
    eNumbersAndPunctuation,
    eURL,
    eNumberPad,
    ePhonePad,
    eNamePhonePad,
    eEmailAddress
};
using KeyboardTypeFunc = Converter<eKeyboardType>;
void Describe(runtime::TypeInfo<eKeyboardType>& type);

// The explicit 255 keeps eCustom apart from the built-in modifiers. The integers 3 to 254 are no
// members and convert to eNone.
enum class eLabelModifier : int32_t { eNone, eToUppercase, eToLowercase, eCustom = 255 };
using LabelModifier = Converter<eLabelModifier>;
void Describe(runtime::TypeInfo<eLabelModifier>& type);

// The member with the value 0 is eAny, and eNone is 4. An unknown integer therefore becomes eAny,
// unlike in the enums where eNone comes first.
enum class eModifier : int32_t { eAny, eShift, eControl, eAlt, eNone };
using Modifier = Converter<eModifier>;
void Describe(runtime::TypeInfo<eModifier>& type);

enum class eMovement : int32_t { eHorizontal, eVertical, eUnrestricted, eCustom };
using Movement = Converter<eMovement>;
void Describe(runtime::TypeInfo<eMovement>& type);

enum class eOnReturnKey : int32_t { eDefault, eSubmit, eNewLine };
using OnReturnKey = Converter<eOnReturnKey>;
void Describe(runtime::TypeInfo<eOnReturnKey>& type);

enum class eOpenOn : int32_t { eClickOrTap, eRightClick, eDoubleClick, eManual };
using OpenOn = Converter<eOpenOn>;
void Describe(runtime::TypeInfo<eOpenOn>& type);

enum class eOverflow : int32_t { eShrinkContent, eClampContent, eResizeFreely, eResizeHeight };
using Overflow = Converter<eOverflow>;
void Describe(runtime::TypeInfo<eOverflow>& type);

// Numbered row by row from the top left, three to a row, so the value is row * 3 + column: eRight
// is 1 * 3 + 2 = 5. eSide uses other numbers for most of the same names; eCenter is 4 here and 8
// there.
enum class ePivot : int32_t { eTopLeft, eTop, eTopRight, eLeft, eCenter, eRight, eBottomLeft, eBottom, eBottomRight };
using Pivot = Converter<ePivot>;
void Describe(runtime::TypeInfo<ePivot>& type);

enum class ePositionType : int32_t { eAuto, eAbove, eBelow };
using PositionType = Converter<ePositionType>;
void Describe(runtime::TypeInfo<ePositionType>& type);

enum class eProcessEventsIn : int32_t { eUpdate, eLateUpdate };
using ProcessEventsIn = Converter<eProcessEventsIn>;
void Describe(runtime::TypeInfo<eProcessEventsIn>& type);

enum class ePropertyBindingDirection : int32_t { eSourceUpdatesTarget, eTargetUpdatesSource, eBiDirectional };
using PropertyBindingDirection = Converter<ePropertyBindingDirection>;
void Describe(runtime::TypeInfo<ePropertyBindingDirection>& type);

// An unknown integer lifts the restriction, since it converts to eNone.
enum class eRestriction : int32_t { eNone, eHorizontal, eVertical, ePressAndHold };
using Restriction = Converter<eRestriction>;
void Describe(runtime::TypeInfo<eRestriction>& type);

enum class eRootConstraint : int32_t { eFit, eFill, eFitWidth, eFitHeight };
using RootConstraint = Converter<eRootConstraint>;
void Describe(runtime::TypeInfo<eRootConstraint>& type);

enum class eScaling : int32_t { eFlexible, eConstrained, eConstrainedOnMobiles };
using Scaling = Converter<eScaling>;
void Describe(runtime::TypeInfo<eScaling>& type);

enum class eShadowMode : int32_t { eNone, eReceive, eCastAndReceive };
using ShadowMode = Converter<eShadowMode>;
void Describe(runtime::TypeInfo<eShadowMode>& type);

enum class eShowCondition : int32_t { eAlways, eOnlyIfNeeded, eWhenDragging };
using ShowCondition = Converter<eShowCondition>;
void Describe(runtime::TypeInfo<eShowCondition>& type);

// Numbered clockwise around the edge from the bottom left, with the centre last. Only eRight (5)
// and eBottom (7) have the same numbers as in ePivot, so going from one enum to the other needs a
// mapping by name.
enum class eSide : int32_t { eBottomLeft, eLeft, eTopLeft, eTop, eTopRight, eRight, eBottomRight, eBottom, eCenter };
using Side = Converter<eSide>;
void Describe(runtime::TypeInfo<eSide>& type);

enum class eSorting : int32_t { eNone, eAlphabetic, eHorizontal, eVertical, eCustom };
using Sorting = Converter<eSorting>;
void Describe(runtime::TypeInfo<eSorting>& type);

enum class eState : int32_t { eNormal, eHover, ePressed, eDisabled };
using State = Converter<eState>;
void Describe(runtime::TypeInfo<eState>& type);

enum class eSymbolStyle : int32_t { eNone, eNormal, eColored };
using SymbolStyle = Converter<eSymbolStyle>;
void Describe(runtime::TypeInfo<eSymbolStyle>& type);

// The plain event comes before its True and False forms, but not always directly: eOnPress is 2
// and eOnPressTrue is 5, whereas eOnActivate is 7 and eOnActivateTrue is 8.
enum class eTrigger : int32_t {
    eOnClick,
    eOnHover,
    eOnPress,
    eOnHoverTrue,
    eOnHoverFalse,
    eOnPressTrue,
    eOnPressFalse,
    eOnActivate,
    eOnActivateTrue,
    eOnActivateFalse,
    eOnDoubleClick,
    eOnSelect,
    eOnSelectTrue,
    eOnSelectFalse,
    eNonAuto
};
using Trigger = Converter<eTrigger>;
void Describe(runtime::TypeInfo<eTrigger>& type);

// The numbers differ from eTrigger beyond eOnClick: eOnPress is 3 here and 2 there, eOnDoubleClick
// 5 here and 10 there.
enum class eUIButtonMessageTrigger : int32_t {
    eOnClick,
    eOnMouseOver,
    eOnMouseOut,
    eOnPress,
    eOnRelease,
    eOnDoubleClick
};
using UIButtonMessageTrigger = Converter<eUIButtonMessageTrigger>;
void Describe(runtime::TypeInfo<eUIButtonMessageTrigger>& type);

// By value the lowest bit separates UI from world and the next one 2D from 3D: eUI_2D is 1 + 2 =
// 3.
enum class eUICameraEventType : int32_t { eWorld_3D, eUI_3D, eWorld_2D, eUI_2D };
using UICameraEventType = Converter<eUICameraEventType>;
void Describe(runtime::TypeInfo<eUICameraEventType>& type);

enum class eUIPanelRenderQueue : int32_t { eAutomatic, eStartAt, eExplicit };
using UIPanelRenderQueue = Converter<eUIPanelRenderQueue>;
void Describe(runtime::TypeInfo<eUIPanelRenderQueue>& type);

// Values 0 to 4 match eUIButtonMessageTrigger, but 5 is eCustom here and eOnDoubleClick there.
enum class eUIPlaySoundTrigger : int32_t {
    eOnClick,
    eOnMouseOver,
    eOnMouseOut,
    eOnPress,
    eOnRelease,
    eCustom,
    eOnEnable,
    eOnDisable
};
using UIPlaySoundTrigger = Converter<eUIPlaySoundTrigger>;
void Describe(runtime::TypeInfo<eUIPlaySoundTrigger>& type);

enum class eUIScrollBarDirection : int32_t { eHorizontal, eVertical, eUpgraded };
using UIScrollBarDirection = Converter<eUIScrollBarDirection>;
void Describe(runtime::TypeInfo<eUIScrollBarDirection>& type);

enum class eUISliderDirection : int32_t { eHorizontal, eVertical, eUpgraded };
using UISliderDirection = Converter<eUISliderDirection>;
void Describe(runtime::TypeInfo<eUISliderDirection>& type);

enum class eUISpriteFillDirection : int32_t { eHorizontal, eVertical, eRadial90, eRadial180, eRadial360 };
using UISpriteFillDirection = Converter<eUISpriteFillDirection>;
void Describe(runtime::TypeInfo<eUISpriteFillDirection>& type);

// The values combine as bits: eHorizontally (1) and eVertically (2) together give eBoth (3). A new
// member would break this pattern.
enum class eUISpriteFlip : int32_t { eNothing, eHorizontally, eVertically, eBoth };
using UISpriteFlip = Converter<eUISpriteFlip>;
void Describe(runtime::TypeInfo<eUISpriteFlip>& type);

enum class eUISpriteType : int32_t { eSimple, eSliced, eTiled, eFilled, eAdvanced, eMirror };
using UISpriteType = Converter<eUISpriteType>;
void Describe(runtime::TypeInfo<eUISpriteType>& type);

enum class eUIStretchStyle : int32_t {
    eNone,
    eHorizontal,
    eVertical,
    eBoth,
    eBasedOnHeight,
    eFillKeepingRatio,
    eFitInternalKeepingRatio
};
using UIStretchStyle = Converter<eUIStretchStyle>;
void Describe(runtime::TypeInfo<eUIStretchStyle>& type);

enum class eUITableDirection : int32_t { eDown, eUp };
using UITableDirection = Converter<eUITableDirection>;
void Describe(runtime::TypeInfo<eUITableDirection>& type);

enum class eUITextListStyle : int32_t { eText, eChat };
using UITextListStyle = Converter<eUITextListStyle>;
void Describe(runtime::TypeInfo<eUITextListStyle>& type);

enum class eUITweenerMethod : int32_t { eLinear, eEaseIn, eEaseOut, eEaseInOut, eBounceIn, eBounceOut };
using UITweenerMethod = Converter<eUITweenerMethod>;
void Describe(runtime::TypeInfo<eUITweenerMethod>& type);

enum class eUITweenerStyle : int32_t { eOnce, eLoop, ePingPong };
using UITweenerStyle = Converter<eUITweenerStyle>;
void Describe(runtime::TypeInfo<eUITweenerStyle>& type);

enum class eUpdateCondition : int32_t { eOnStart, eOnUpdate, eOnLateUpdate, eOnFixedUpdate };
using UpdateCondition = Converter<eUpdateCondition>;
void Describe(runtime::TypeInfo<eUpdateCondition>& type);

// An unknown integer converts to eNone, the first member.
enum class eValidation : int32_t { eNone, eInteger, eFloat, eAlphanumeric, eUsername, eName, eFilename };
using Validation = Converter<eValidation>;
void Describe(runtime::TypeInfo<eValidation>& type);

}  // namespace LightQz::UIEnum
