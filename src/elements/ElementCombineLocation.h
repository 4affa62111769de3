#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "elements/records/ElementGlobalData.h"
#include "elements/records/ElementType.h"
#include "kernel/data/WorldType.h"
#include "kernel/pool/PoolManager.h"
#include "objects/animevent/UseEventData.h"
#include "objects/engine/ObjectTypes.h"
#include "runtime/core/Delegate.h"
#include "runtime/core/Value.h"
#include "runtime/math/Vectors.h"
#include "script/callbacks/CallbackId.h"

namespace LightQz {

class ElementCombineLocation;
class EngineBridge;
struct ElementCombineConsole;
struct ELEMENTGROUPDATA;
struct ELEMENTITEMLIMITDATA;

/// Receives the combine's handle, its request, and the index and type of the track that hit. Returning false ends the
/// children of that track.
using OnElementHitTarget = runtime::Delegate<bool(uint32_t, ElementCombineLocation&, int32_t, eElementType)>;
using OnElementConfigTime = OnElementHitTarget;
/// Receives the index of a track that has ended, the request and the track's type.
using OnElementItemTrackEnd = runtime::Delegate<void(int32_t, ElementCombineLocation&, eElementType)>;
using OnPlayCombineCom = runtime::Delegate<void(ElementCombineLocation&)>;
using OnSetPosition = runtime::Delegate<void(runtime::Vec3)>;

/// The fields of a play request that the pool resets and `CloneTo` copies.
struct ElementPlayOptions {
    static constexpr int32_t kNoSortingOrder = -32768;

    int32_t _uElementCombineID = 0;
    uint32_t _uHandleSrc = 0, _uHandleDest = 0;       // display handles, 0 for none
    float _fYSrcPosRotate = 0, _fYDestPosRotate = 0;  // degrees
    runtime::Vec3 _vSrcPos, _vDestPos;
    /// Whether linear flights follow `_FlightDir` instead of heading for the target.
    bool _UseCustomFlightDir = false;
    /// The seconds after which the combine completes at the latest.
    float _fOutterLifeTime = ELEMENT_GLOBAL_DATA::s_EngineElementLimitTime;
    eWorldType _WorldType = eWorldType::eTrueWorld;

    // Callbacks, each with the id under which a script receives it. They run inside the service's update, inside the
    // calls that create and delete the combine, and when a display object of the request is destroyed.
    OnPlayCombineCom _ElementCombineEnd;
    luaBridge::CallbackId _useCallIDCombineEnd;
    OnElementItemTrackEnd _ElementItemTrackEnd;
    luaBridge::CallbackId _useCallIDItemTrackEnd;
    OnElementHitTarget _ElementHitTarget;
    luaBridge::CallbackId _useCallIDHitTarget;
    OnElementConfigTime _ElementConfigTimeHitTarget;
    luaBridge::CallbackId _useCallIDConfigTimeHitTarget;
    /// Called when the caster's skill animation ends or is interrupted, which may be after the combine has ended.
    OnAEventEnd _SrcSkillAnimEventEnd;
    OnAEventInterrupt _SrcSkillAnimEventInterrupt;
    luaBridge::CallbackId _useCallIDSkillAnimEvent;

    // The effect objects. Their scale is multiplied by `_fMultiScale`, and then `_fAddScale` is added.
    /// Whether they take the model scale of the bound display object even if their record does not ask for it.
    bool _bInnerScale = true;
    float _fAddScale = 0, _fMultiScale = 1;
    int32_t _sortingOrder = kNoSortingOrder;
    uint32_t _uROVMask = 0;

    // Names in the feature table that replace the resources of the records of one kind.
    std::string _s2DFlyResName, _s3DFlyResName, _sSplineFlyResName, _sSpecialFlyResName, _sLinkResName;
    std::string _sLightingBoltResName, _sBindPosResName, _sBindBoneResName, _sWeaponRotResName;
    bool NamesReplacement() const;

    // The display objects that the drop tracks move.
    uint32_t _uDropItemHandleID = 0, _uItemFlyHandleID = 0;
    runtime::Vec3 _vDropItemPos;

    // The time scale of the tracks, and the animation rates of the two display objects.
    float _fElementUpdateScaleFactor = 1, _fSrcUpdateScaleFactor = 1, _fDestUpdateScaleFactor = 1;

    /// Whether tracks read what they need when the combine is created rather than when they start.
    bool _bPreload = false;
    /// An important combine is exempt from the play limits.
    bool _ImportElementCombine = false;
    /// Whether sounds play even if the player's character is neither source nor destination.
    bool _bForcePlaySound = false;

    // For the caller's own use.
    runtime::Value _oExr1;
    EngineBridge* _Engine = nullptr;
    std::shared_ptr<ElementCombineConsole> _oConsoles;
};

/// What the service notes in a request while it plays.
struct ElementPlayState {
    bool _bIsLimitState = false;
    std::shared_ptr<ELEMENTITEMLIMITDATA> _oAddToItemData;
    std::shared_ptr<ELEMENTGROUPDATA> _oAddToGroupData;
    uint32_t _uHandleID = 0;
};

/// The request to play a combine. Get one with `Take<ElementCombineLocation>()`, fill it and pass it to the element
/// service.
class ElementCombineLocation : public PoolObject, public ElementPlayOptions, public ElementPlayState {
public:
    static constexpr ePoolObjectType kPoolType = ePoolObjectType::eElementLocation;

    ElementCombineLocation() : PoolObject(kPoolType) {}
    void Initialize() override;
    std::unique_ptr<LeakTracker> NewEmpty() const override;
    /// Copies the options and `_FlightDir`, and appends the further targets.
    void CloneTo(LeakTracker* other, bool bShallowCopy) const override;

    /// Moves the position effects of the playing combine. They listen only in game type 4.
    void SetPosition(float x, float y, float z) { _SetPostition({x, y, z}); }

    // Further targets, which a through flight passes in order.
    std::vector<uint32_t> _uOthers;
    std::vector<runtime::Vec3> _uOthersPos;
    std::vector<float> _uOthersPosYRotate;

    // The pool does not reset these, so a caller that depends on one must set it on every request.
    runtime::Vec3 _FlightDir;
    runtime::Value _userData;
    eSortingLayer _eSortingLayer = eSortingLayer::eDefault;
    float _fReduceBlankTime = 0;  // seconds by which all tracks begin and end earlier
    bool _bUnitizationTime = false;
    runtime::Vec3 _vLine3DTargetPosOffet;

    /// The tracks that `SetPosition` moves.
    runtime::DelegateList<void(runtime::Vec3)> _SetPostition;
};

using ElementLocationInfoPool = PoolOf<ElementCombineLocation>;

struct ElementCombineUtil {
    /// Looks the name up in the feature table, which logs an error and gives 0 for an unknown name.
    static int32_t GetResId(const std::string& resName);
};

}  // namespace LightQz
