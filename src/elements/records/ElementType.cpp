/*
 * Turns stored integers into enum values and translates element types to and from their names. One
 * table, indexed by type number, supplies the names, display names and descriptions, and the
 * public arrays are columns copied out of it. The integer conversions accept whatever number a
 * file holds and replace unknown values with a fixed fallback, so that callers get a listed value;
 * just two of them log this.
 */
#include "elements/records/ElementType.h"

#include <algorithm>

#include "kernel/core/LDebug.h"

namespace LightQz {
namespace {

// `parsedName` is the spelling that `StringToInt` accepts. It equals `name` unless a row gives a
// fourth string, as the row "Inserve" does with "eInverseVisible".
struct ElementTypeNames {
    std::string_view name, displayName, description;
    std::string_view parsedName = name;
};

// A row's position is its type number, so "Sound" is 3 and "Inserve" is 23. Inserting or moving a
// row would rename every type after it; a new type belongs at the end, together with a larger
// `kCount`.
constexpr ElementTypeNames kElementTypeNames[ElementType::kCount] = {
    {"nullres", "未知", "未知"},
    {"AttachBone", "绑定骨骼", "绑定到角色骨骼，并播放动画"},
    {"AttachPos", "绑定位置", "绑定到场景坐标，并播放动画"},
    {"Sound", "声音", "播放音效"},
    {"Fly", "2D飞行轨迹", "2D飞行轨迹，不计算Y，到目标角色骨骼处"},
    {"LinkObject", "链接", "从角色骨骼，链接到目标角色骨骼处"},
    {"eKnockBack", "击退", "击退角色"},
    {"Aniamtion", "动作", "播放角色的动作"},
    {"SlowMotion", "减速", "慢动作"},
    {"ColorEx", "闪白", "形象闪白"},
    {"AfterImage", "残影", "残影效果"},
    {"Hide", "隐藏", "隐藏角色"},
    {"CameraEffect", "震屏",
     "抖动摄像机焦点或者抖动摄像机位置，产生抖屏效果，勾选抖动焦点参数，则使用抖动摄像机焦点，否则，使用抖动摄像机位"
     "置"},
    {"SplineFly", "曲线飞行", "sin曲线飞行到目标处，不计算Y高度偏移"},
    {"Move", "移动", "移动角色"},
    {"Spiral", "螺旋轨迹", "物件进行螺旋运动"},
    {"Blur", "模糊", "全局模糊"},
    {"Distortion", "扭曲", "全局扭曲"},
    {"FootPrint", "足迹", "显示足迹"},
    {"PostSprite", "屏幕精灵", "全屏图片序列效果"},
    {"SceneLight", "场景高亮", "让场景的指定区域变亮"},
    {"HeadTitle", "头顶跳字", "头顶文字"},
    {"LinerFly3D", "3D飞行轨迹", "3D飞行轨迹"},
    {"Inserve", "反转可见性", "反转对象身上挂点名称包含 ‘_open’ 的可见性", "eInverseVisible"},
    {"ObjectRotate", "旋转角色", "旋转角色", "eObjectRotate"},
    {"eRandomFly", "随机飞行", "随机飞行特效轨迹"},
    {"eCharge", "冲锋", "冲锋到指定目的地"},
    {"eTeleport", "瞬移", "瞬间移动到指定目的地（扩展碰撞范围只有瞬移到对象才有效）"},
    {"eLightingBolt", "闪电链", "抖动闪电链"},
    {"eDisplayDead", "死亡下沉", "尸体渐渐下沉，透明度降低，然后再消失"},
    {"eDropFly", "掉落物飞行", "掉落物飞行到目标身上"},
    {"eWeaponRot", "武器旋转", "武器围绕角色进行自传和公转"},
    {"eSpecialFly", "特殊飞行轨迹", "特殊飞行轨迹"},
    {"eAttackedShake", "受击抖动", "受击后抖动"},
    {"eDropItem", "物品掉落", "从NPC身上掉落道具到地面"},
    {"eObjectScale", "缩放角色", "缩放角色,将模型放大缩小"},
    {"eThroughFly", "链接飞行轨迹", "飞行轨迹，依次穿透多个指定的目标"},
    {"eKnockBack2D", "击退(2D)", "击退角色(2D)"},
    {"eRandomFly2D", "随机飞行(2D)", "随机飞行特效轨迹(2D)"},
    {"PostEffect", "后期效果", "后期效果，目前支持扭曲, 支持k关键帧", "ePostEffect"},
    {"eFollowObject", "跟随角色", "特效跟随某个角色骨骼移动"},
    {"eFlyVarySpeed", "变速飞行轨迹", "2D飞行轨迹，速度可以使用关键帧定义", "FlyVarySpeed"},
    {"eDissolveAttachBone", "溶解绑定骨骼", "溶解绑定骨骼特效"},
    {"eDissolveAttachPostion", "溶解绑定位置", "溶解绑定位置特效"},
    {"SplineFly3D", "3D曲线飞行", "抛物线曲线飞行到目标处，计算Y高度偏移"},
};

// The member pointer selects which column to copy, so the three arrays share the table's order and
// cannot drift apart.
constexpr ElementType::Names NameColumn(std::string_view ElementTypeNames::*column) {
    ElementType::Names names;
    for (std::size_t i = 0; i < names.size(); ++i) {
        names[i] = kElementTypeNames[i].*column;
    }
    return names;
}

template <class List>
bool ListsType(const List& list, eElementType type) {
    return std::ranges::count(list, static_cast<int32_t>(type)) > 0;
}

// Both ends are included. The test relies on the enum having no gaps between `first` and `last`,
// since a number in a gap would pass.
template <class Enum>
bool IsBetween(int32_t value, Enum first, Enum last) {
    return value >= static_cast<int32_t>(first) && value <= static_cast<int32_t>(last);
}

}  // namespace

const ElementType::Names ElementType::VALUE_STRING_ARR = NameColumn(&ElementTypeNames::name);
const ElementType::Names ElementType::VALUE_CN_STRING_ARR = NameColumn(&ElementTypeNames::displayName);
const ElementType::Names ElementType::VALUE_DESC_STRING_ARR = NameColumn(&ElementTypeNames::description);

// Zero, negative numbers and numbers from `kCount` upwards all give `eNone`.
eElementType ElementType::IntToType(int32_t val) {
    return val > 0 && val < kCount ? static_cast<eElementType>(val) : eElementType::eNone;
}

std::string_view ElementType::Type2String(eElementType val) {
    // Going through `IntToType` keeps the index inside the array even for an enum value cast from
    // a bad number, which then gets the name of `eNone`.
    return VALUE_STRING_ARR[static_cast<std::size_t>(IntToType(static_cast<int32_t>(val)))];
}

// The match is exact and case-sensitive, and the search starts at 1, so "nullres" gives -1 like an
// unknown name. Four types are parsed under another spelling than `Type2String` returns:
// "ePostEffect" gives 39, but "PostEffect" gives -1.
int32_t ElementType::StringToInt(std::string_view str) {
    for (int32_t type = 1; type < kCount; ++type) {
        if (kElementTypeNames[type].parsedName == str) {
            return type;
        }
    }
    return -1;
}

std::string ElementType::GetAllTypeString() {
    std::string names;
    for (int32_t type = 1; type < kCount; ++type) {
        // A comma follows each name, including the last, so splitting the result at commas leaves
        // an empty final item.
        names.append(kElementTypeNames[type].name).push_back(',');
    }
    return names;
}

// The development list takes precedence: a type in both lists is reported as a development action
// and not as a 3D one. `Action2DContains` follows the same rule.
bool ElementType::Action3DContains(eElementType typeId) {
    return !DevelopActionContains(typeId) && ListsType(ACTION3D, typeId);
}

bool ElementType::Action2DContains(eElementType typeId) {
    return !DevelopActionContains(typeId) && ListsType(ACTION2D, typeId);
}

bool ElementType::DevelopActionContains(eElementType typeId) {
    return ListsType(DEVELOP_ACTION, typeId);
}

eEleDataLinkType EleDataLinkType::IntToType(int32_t val) {
    using enum eEleDataLinkType;
    // An unknown number becomes `eLinkStart`, not `eNone`, although `eNone` itself is accepted.
    return IsBetween(val, eNone, eLinkEnd) ? static_cast<eEleDataLinkType>(val) : eLinkStart;
}

eFlightType FlightType::IntToType(int32_t val) {
    if (IsBetween(val, eFlightType::ePos2Pos, eFlightType::eDest2Dest)) {
        return static_cast<eFlightType>(val);
    }
    // An unknown flight type is logged, and the track then flies from source to destination.
    LDebug::Error("未知的飞行轨迹枚举类型！" + std::to_string(val));
    return eFlightType::eSrc2Dest;
}

eLinkTargetType LinkTargetType::IntToType(int32_t val) {
    // Only 0 means a position; any other number, even -1, means an object.
    return val == 0 ? eLinkTargetType::eLink2Pos : eLinkTargetType::eLink2Obj;
}

eLinkExtType LinkExtType::IntToType(int32_t val) {
    using enum eLinkExtType;
    // Unknown numbers fall back to `eOneScale` without a log entry.
    return IsBetween(val, eOneScale, eGridRepeat) ? static_cast<eLinkExtType>(val) : eOneScale;
}

eSpecialFlyType SpecialFlyType::IntToType(int32_t val) {
    // Only 1 selects `eLinerToSin`; everything else gives `eSinToLiner`.
    return val == 1 ? eSpecialFlyType::eLinerToSin : eSpecialFlyType::eSinToLiner;
}

eElementKeyType ElementKeyType::IntToType(int32_t val) {
    using enum eElementKeyType;
    // The accepted range ends at `eOffset`, so a key type added after it would be read as `eNone`
    // until this bound is moved.
    return IsBetween(val, eNone, eOffset) ? static_cast<eElementKeyType>(val) : eNone;
}

eElementKeyValueType ElementKeyValueType::IntToType(int32_t val) {
    if (IsBetween(val, eElementKeyValueType::eFloat, eElementKeyValueType::eVector4)) {
        return static_cast<eElementKeyValueType>(val);
    }
    // The fallback to `eFloat` is logged, unlike the one for key types above.
    LDebug::Error("未知关键帧类型");
    return eElementKeyValueType::eFloat;
}

}  // namespace LightQz
