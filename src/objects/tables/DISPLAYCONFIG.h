#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "objects/engine/BoneName.h"
#include "runtime/core/OrderedMap.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

struct DISPLAYCAMERADATA;

/// One row of the display table: the model of a character, its measurements, and its default attachments and suit. All
/// displays of one id share the row, so a setter changes them all.
struct DISPLAYCONFIG {
    /// The position offset, the scale offset and the rotation offset in Euler degrees.
    using Offsets = std::array<runtime::Vec3, 3>;
    template <class T>
    using ByBone = runtime::OrderedMap<eBoneName, T>;

    // The items of a bone cell.
    static constexpr std::string_view SIGN_SORTINGORDER = "SO", SIGN_ATTACHID = "AID";
    static constexpr std::string_view s_strDefaultShow = "DFTSHOW", s_strDefaultHide = "DFTHIDE";
    static constexpr std::string_view s_strDefaultSyn = "DFTSYN", s_strDefaultIndepend = "DFTIND";

    int32_t _uID = 0;
    int32_t _uResID = 0;  // of the body
    std::string _sResName;
    float _fSize = 1;  // the body's initial logic size
    float _fR = 1;     // the radius, which scales attachments that follow the display's size
    float _fOffHeight = 0;
    int32_t _nLightType = 0;
    std::string _strInfo, _strClass;
    float _fNameHeight = 2;
    bool _bNeedShadow = false;
    int32_t _nAnimTree = 0;  // The body uses an animation-event tree if this is above 0.

    // The visible box and the physical box. A radius is half of the extent along x.
    std::string _strBoundingBox;
    runtime::Vec3 _vBoundMin, _vBoundMax;
    float _fBoundRadius = 0.5f;
    runtime::Vec3 _vBoundCenter;
    runtime::Vec3 _vPhysicBoundMin, _vPhysicBoundMax;
    float _fPhysicBoundRadius = 0.5f;
    runtime::Vec3 _vPhysicBoundCenter;

    int32_t _uBodyMaterial = 0;
    // The default suit. An empty name or "0" means none.
    std::string _strBody, _strHelmet, _strHand, _strLeg, _strShoes;
    int32_t _idxBody = 0, _idxHelmet = 0, _idxHand = 0, _idxLeg = 0, _idxShoes = 0;
    float _fShadowSize = 1;  // of the ground shadow

    ByBone<std::vector<int32_t>> _mapDefaultDisplay;  // the resource ids of the default attachments
    ByBone<Offsets> _mapOffsets;
    ByBone<std::vector<bool>> _mapDefaultShow, _mapDefaultSyn;  // by the index of the attachment
    ByBone<std::vector<int32_t>> _mapSortingOrders;             // of 2D attachments, by direction

    /// Reads a bone cell: items separated by "|", of which the first may be the offsets, as in
    /// "0_1_0#1_1_1#0_90_0|AID123|DFTSYN|SO_1_2". An offset that is not three numbers keeps its default.
    void MakeShow(eBoneName bone, std::string_view cell);

    /// True unless a flag hides the attachment.
    bool GetAttachShow(eBoneName bone, int32_t index) const;
    /// False for a slot without flags, and true for an index outside the slot's flags.
    bool GetAttachSyn(eBoneName bone, int32_t index) const;
    // The index -1 appends the flag.
    void SetAttachShow(eBoneName bone, bool value, int32_t index);
    void SetAttachSyn(eBoneName bone, bool value, int32_t index);
    /// Null if the slot has none.
    const std::vector<int32_t>* GetSortingOrders(eBoneName bone) const { return _mapSortingOrders.Find(bone); }
    /// Logs an error and returns false if `dir` is outside the animation table.
    bool SetSortingOrderByDir(int32_t dir, const std::map<eBoneName, int32_t>& orders);

    /// Reads both boxes from `_strBoundingBox`. A missing or invalid box becomes the unit cube around the origin.
    void UpdateBoundingBox();
    bool IsValidBoundingBox() const;
    bool IsValidPhysicBoundingBox() const;
    void UseDefaultBoundingBox();
    void UseDefaultPhysicBoundingBox();
    void SetColliderSize(runtime::Vec3 center, runtime::Vec3 size);
    void SetColliderMinMax(runtime::Vec3 min, runtime::Vec3 max);
    void SetVisibleSize(runtime::Vec3 center, runtime::Vec3 size);

    /// The table has no columns for a camera setting, so the row does not store it.
    void SetCameraSetting(const DISPLAYCAMERADATA& /*setting*/) {}

    /// The ids of the default suit, from the body to the shoes.
    std::array<int32_t, 5> SuitIDs() const { return {_idxBody, _idxHelmet, _idxHand, _idxLeg, _idxShoes}; }
    /// The distinct resource ids of the body, the default attachments and the default suit.
    std::vector<int32_t> GetResUsedByDisplay() const;

    // These write cells, for tools.
    /// The counterpart of `MakeShow`.
    std::string BoneCellToString(eBoneName bone) const;
    static std::string ListToString(const std::vector<int32_t>& list);
    static std::string toStringEx(const std::vector<int32_t>& ids, const std::vector<bool>* flags);
    static std::string _Vector3ToString(runtime::Vec3 v);
    static std::string _OffsetToString(const Offsets& offsets);
    std::string _SortingOrderToString(eBoneName bone) const;
    /// Looks the id up in the resource catalogue.
    static std::string EquipToString(const std::string& name);
    /// Writes both boxes into `_strBoundingBox`.
    void BoundingDataToString();

private:
    void ReadBoneItem(eBoneName bone, std::string_view item);
    void UpdateVisibleCenter();
    void UpdatePhysicCenter();
};

}  // namespace LightQz
