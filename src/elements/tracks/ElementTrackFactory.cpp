#include "elements/tracks/ElementTrackFactory.h"

#include <algorithm>
#include <typeinfo>

#include "elements/tracks/ScreenTracks.h"
#include "elements/tracks/SoundElementTrack.h"
#include "elements/tracks/characters/AppearanceTracks.h"
#include "elements/tracks/characters/DropTracks.h"
#include "elements/tracks/characters/MotionTracks.h"
#include "elements/tracks/effects/CurvedFlights.h"
#include "elements/tracks/effects/DissolveTrack.h"
#include "elements/tracks/effects/LinkTracks.h"
#include "elements/tracks/effects/RandomFlyElementTrack.h"

namespace LightQz {
namespace {

struct ElementKind {
    eElementType type;
    std::unique_ptr<ELEMENTDATA> (*createRecord)();
    std::unique_ptr<ElementTrack> (*createTrack)(const TrackContext&);
};

template <class Record>
std::unique_ptr<ELEMENTDATA> CreateRecord() {
    return std::make_unique<Record>();
}

template <class Record, class Track>
std::unique_ptr<ElementTrack> CreateTrack(const TrackContext& context) {
    if (typeid(context.data) != typeid(Record)) [[unlikely]] {
        throw runtime::ArgumentError("The record's class does not match its element type.");
    }
    return std::make_unique<Track>(context);
}

template <class Record, class Track>
constexpr ElementKind Kind(eElementType type) {
    return {type, &CreateRecord<Record>, &CreateTrack<Record, Track>};
}

const ElementKind* FindKind(eElementType type) {
    using enum eElementType;
    static constexpr ElementKind kKinds[] = {
        Kind<BIND_OBJECT_ELEMENTDATA, AttachBoneElementTrack>(eAttachBone),
        Kind<BIND_POSITION_ELEMENTDATA, PositionElementTrack>(eAttachPos),
        Kind<SOUND_ELEMENTDATA, SoundElementTrack>(eSound),
        Kind<FLIGHT_LINER_ELEMENTDATA, LinerFlightElementTrack>(eFly),
        Kind<LINK_OBJECT_ELEMENTDATA, LinkElementTrack>(eLinkObject),
        Kind<KNOCK_BACK_ELEMENTDATA, KnockBackTrack>(eKnockBack),
        Kind<ANIMATION_ELEMENTDATA, AnimationElementTrack>(eAniamtion),
        Kind<SLOWMOTION_ELEMENTDATA, SlowMotionElementTrack>(eSlowMotion),
        Kind<COLOR_ELEMENTDATA, ColorElementTrack>(eColorEx),
        Kind<AFTERIMAGE_ELEMENTDATA, AfterImageElementTrack>(eAfterImage),
        Kind<VISIBLE_ELEMENTDATA, ShowObjectElementTrack>(eHide),
        Kind<CAMERA_EFFECT_ELEMENTDATA, CameraEffectElement>(eCameraEffect),
        Kind<FLIGHT_SPLINE_ELEMLENTDATA, SplineFlightElementTrack>(eSplineFly),
        Kind<MOVE_ELEMENTDATA, MoveElementTrack>(eMove),
        Kind<SPIRAL_ELEMENTDATA, SpiralElementTrack>(eSpiral),
        Kind<POST_EFFECT_ELEMENTDATA, PostEffectElementTrack>(eBlur),
        Kind<POST_EFFECT_ELEMENTDATA, PostEffectElementTrack>(eDistortion),
        Kind<FOOT_PRINT_ELEMENTDATA, FootPrintElementTrack>(eFootPrint),
        Kind<SPRITE_ELEMENTDATA, SpriteElementTrack>(ePostSprite),
        Kind<SCENE_LIGHTING_ELEMENTDATA, SceneLightingElementTrack>(eSceneLight),
        Kind<HEAD_TITLE_ELEMENTDATA, HeadTitleElementTrack>(eHeadTitle),
        Kind<FLIGHT_LINER3D_ELEMENTDATA, Liner3DFlightElementTrack>(eLinerFly3D),
        Kind<INVERSE_VISIBLE_ELEMENTDATA, InverseVisibleElementTrack>(eInverseVisible),
        Kind<OBJECT_ROTATE_ELEMENTDATA, ObjectRotateElementTrack>(eObjectRotate),
        Kind<RANDOM_FLY_ELEMENTDATA, RandomFlyElementTrack>(eRandomFly),
        Kind<CHARGE_ELEMENTDATA, ChargeElementTrack>(eCharge),
        Kind<TELEPORT_ELEMENTDATA, TeleportElementTrack>(eTeleport),
        Kind<LIGHTING_BLOT_ELEMENTDATA, LightingBlotElementTrack>(eLightingBolt),
        Kind<DISPLAY_DEAD_ELEMENTDATA, DisplayDeadElementTrack>(eDisplayDead),
        Kind<DROP_FLY_ELEMENTDATA, DropFlyElementTrack>(eDropFly),
        Kind<WEAPON_ROTATE_ELEMENTDATA, WeaponRotateElementTrack>(eWeaponRot),
        Kind<FLIGHT_SPECIAL_ELEMENTDATA, SpecialFlightElementTrack>(eSpecialFly),
        Kind<ATTACKED_SHAKE_ELEMENTDATA, AttackedShakeElementTrack>(eAttackedShake),
        Kind<DROP_ITEM_ELEMENTDATA, DropItemElementTrack>(eDropItem),
        Kind<OBJECT_SCALE_ELEMENTDATA, ObjectScaleElementTrack>(eObjectScale),
        Kind<FLIGHT_THROUGH_ELEMENTDATA, ThroughFlightElementTrack>(eThroughFly),
        Kind<KNOCK_BACK_ELEMENTDATA, KnockBackTrack2D>(eKnockBack2D),
        Kind<RANDOM_FLY_ELEMENTDATA, RandomFlyElementTrack2D>(eRandomFly2D),
        Kind<POST_EFFECT_ELEMENTDATA, PostEffectElementTrack>(ePostEffect),
        Kind<FOLLOW_OBJECT_ELEMENTDATA, FollowObjectElementTrack>(eFollowObject),
        Kind<FLIGHT_LINER_VARY_SPEED_ELEMENTDATA, LinerFlightVarySpeedElementTrack>(eFlyVarySpeed),
        Kind<DISSOLVE_BIND_OBJECT_ELEMENTDATA, DissolveAttachBoneElementTrack>(eDissolveAttachBone),
        Kind<DISSOLVE_BIND_POSTION_ELEMENTDATA, DissolveAttachPostionElementTrack>(eDissolveAttachPostion),
        Kind<FLIGHT_SPLINE3D_ELEMLENTDATA, Spline3DFlightElementTrack>(eSplineFly3D),
    };
    static_assert(std::size(kKinds) == ElementType::kCount - 1 &&
                  std::ranges::is_sorted(kKinds, {}, &ElementKind::type));
    const std::size_t index = static_cast<std::size_t>(type) - 1;
    return index < std::size(kKinds) ? &kKinds[index] : nullptr;
}

}  // namespace

std::unique_ptr<ELEMENTDATA> ElementTrackFactory::CreateElementData(eElementType type) {
    const ElementKind* kind = FindKind(type);
    if (kind == nullptr) {
        return nullptr;
    }
    std::unique_ptr<ELEMENTDATA> record = kind->createRecord();
    record->_eType = type;
    return record;
}

std::unique_ptr<ElementTrack> ElementTrackFactory::CreateElementTrack(const TrackContext& context) {
    const ElementKind* kind = FindKind(context.data._eType);
    return kind != nullptr ? kind->createTrack(context) : nullptr;
}

int32_t ElementTrackFactory::GetElementDataType(const ELEMENTDATA& data) {
    return static_cast<int32_t>(data._eType);
}

}  // namespace LightQz
