/*
 * Turns the packed text cells of a display row into usable data and back. MakeShow splits a bone
 * cell and hands its items to ReadBoneItem, which fills the maps by bone; BoneCellToString builds
 * the cell again from those maps. The bounding boxes follow the same pattern between
 * UpdateBoundingBox and BoundingDataToString. Corners are the source for radius, centre and text,
 * so code that changes a corner has to refresh all three, as the size setters do.
 */
#include "objects/tables/DISPLAYCONFIG.h"

#include <algorithm>

#include "data/csv/CsvEx.h"
#include "kernel/core/LDebug.h"
#include "objects/tables/CellNumbers.h"
#include "resources/core/AnimationCsv.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Text.h"

namespace LightQz {

using runtime::Vec3;

namespace {

constexpr Vec3 kDefaultBoxCorner{0.5f, 0.5f, 0.5f};

// The comparisons are strict, so a box that is flat or reversed along one axis counts as invalid.
bool HasVolume(Vec3 min, Vec3 max) {
    return max.x > min.x && max.y > min.y && max.z > min.z;
}

bool FlagAt(const std::vector<bool>& flags, int32_t index) {
    // The cast turns a negative index into a huge one, so -1 also counts as outside the list and
    // gives true.
    return static_cast<uint32_t>(index) >= flags.size() || flags[index];
}

void SetFlagAt(std::vector<bool>& flags, int32_t index, bool value, bool padding) {
    if (index == -1) {
        flags.push_back(value);
        return;
    }
    if (index < 0) {
        throw runtime::IndexError();
    }
    // The max keeps the list from shrinking when the index is already inside it. With {false},
    // index 3 and padding true, the list becomes {false, true, true, value}.
    flags.resize(std::max(flags.size(), static_cast<std::size_t>(index) + 1), padding);
    flags[index] = value;
}

}  // namespace

// An empty cell or "0" leaves the bone without entries; any other cell stores offsets, if only the
// defaults. Offsets and sorting orders replace earlier ones, but attachments and flags are
// appended, so reading a second cell for the same bone adds to the first.
void DISPLAYCONFIG::MakeShow(eBoneName bone, std::string_view cell) {
    if (cell.empty() || cell == "0") {
        return;
    }
    const std::vector<std::string> items = runtime::text::Split(cell, "|");
    Offsets offsets = {Vec3{}, Vec3{1, 1, 1}, Vec3{}};
    // Only the first item can hold offsets. Without a "#" it is an ordinary item, and the loop
    // below starts at 0 instead of 1.
    const bool hasOffsets = items[0].find('#') != std::string::npos;
    if (hasOffsets) {
        const std::vector<std::string> vectors = runtime::text::Split(items[0], "#");
        for (std::size_t i = 0; i < std::min(vectors.size(), offsets.size()); ++i) {
            if (const std::vector<float> v = cell_numbers::ParseFloats(vectors[i]); v.size() >= 3) {
                offsets[i] = {v[0], v[1], v[2]};
            }
        }
    }
    _mapOffsets[bone] = offsets;
    for (std::size_t i = hasOffsets ? 1 : 0; i < items.size(); ++i) {
        ReadBoneItem(bone, items[i]);
    }
}

void DISPLAYCONFIG::ReadBoneItem(eBoneName bone, std::string_view item) {
    if (item.starts_with(SIGN_SORTINGORDER)) {
        // "SO_1_2" parses to {0, 1, 2}, because the prefix is not a number. Erasing the first
        // entry leaves {1, 2}, and a bare "SO" leaves an empty list.
        std::vector<int32_t> orders = cell_numbers::ParseInts(item);
        orders.erase(orders.begin());  // the prefix
        _mapSortingOrders[bone] = std::move(orders);
    } else if (item.starts_with(s_strDefaultShow) || item.starts_with(s_strDefaultHide)) {
        // Index -1 appends, so the n-th show or hide item belongs to the n-th attachment, wherever
        // it stands in the cell.
        SetAttachShow(bone, item.starts_with(s_strDefaultShow), -1);
    } else if (item.starts_with(s_strDefaultSyn) || item.starts_with(s_strDefaultIndepend)) {
        SetAttachSyn(bone, item.starts_with(s_strDefaultSyn), -1);
    } else if (item.starts_with(SIGN_ATTACHID)) {
        // "AID123" gives 123. An id of 0, which is also what text that is not a number gives, adds
        // no attachment.
        if (const int32_t id = CsvEx::TextToInt(item.substr(SIGN_ATTACHID.size())); id != 0) {
            _mapDefaultDisplay[bone].push_back(id);
        }
    }
}

bool DISPLAYCONFIG::GetAttachShow(eBoneName bone, int32_t index) const {
    const std::vector<bool>* flags = _mapDefaultShow.Find(bone);
    return flags == nullptr || FlagAt(*flags, index);
}

bool DISPLAYCONFIG::GetAttachSyn(eBoneName bone, int32_t index) const {
    const std::vector<bool>* flags = _mapDefaultSyn.Find(bone);
    return flags != nullptr && FlagAt(*flags, index);
}

void DISPLAYCONFIG::SetAttachShow(eBoneName bone, bool value, int32_t index) {
    // Slots skipped to reach the index are padded with true, so they stay visible.
    SetFlagAt(_mapDefaultShow[bone], index, value, true);
}

void DISPLAYCONFIG::SetAttachSyn(eBoneName bone, bool value, int32_t index) {
    // Here skipped slots are padded with false, so they become independent.
    SetFlagAt(_mapDefaultSyn[bone], index, value, false);
}

bool DISPLAYCONFIG::SetSortingOrderByDir(int32_t dir, const std::map<eBoneName, int32_t>& orders) {
    // The check comes before the loop, so a rejected direction changes no list.
    if (dir < 0 || dir > AnimationCsv::MaxAnimationNums()) {
        LDebug::Error("动作ID超出最大允许值!!");
        return false;
    }
    for (const auto& [bone, order] : orders) {
        std::vector<int32_t>& list = _mapSortingOrders[bone];
        // Directions skipped on the way get order 0: direction 3 on {5} gives {5, 0, 0, order}.
        // Bones that are not in the argument keep their lists.
        list.resize(std::max(list.size(), static_cast<std::size_t>(dir) + 1));
        list[dir] = order;
    }
    return true;
}

// The text holds visible min, visible max, physical min and physical max, three numbers each. For
// "-1_0_-1_1_2_1" the visible box gets radius 1 and centre (0, 1, 0), while the physical box falls
// back to the default cube. The text itself is not rewritten.
void DISPLAYCONFIG::UpdateBoundingBox() {
    const std::vector<float> n = cell_numbers::ParseFloats(_strBoundingBox);
    if (n.size() >= 6) {
        _vBoundMin = {n[0], n[1], n[2]};
        _vBoundMax = {n[3], n[4], n[5]};
    }
    if (n.size() >= 12) {
        _vPhysicBoundMin = {n[6], n[7], n[8]};
        _vPhysicBoundMax = {n[9], n[10], n[11]};
    }
    // The count is tested as well as the box, because corners left from an earlier call could
    // still form a valid box.
    if (n.size() < 6 || !IsValidBoundingBox()) {
        UseDefaultBoundingBox();
    }
    if (n.size() < 12 || !IsValidPhysicBoundingBox()) {
        UseDefaultPhysicBoundingBox();
    }
    // The centres come last, since a fallback may just have replaced the corners.
    UpdateVisibleCenter();
    UpdatePhysicCenter();
}

bool DISPLAYCONFIG::IsValidBoundingBox() const {
    return HasVolume(_vBoundMin, _vBoundMax);
}

bool DISPLAYCONFIG::IsValidPhysicBoundingBox() const {
    return HasVolume(_vPhysicBoundMin, _vPhysicBoundMax);
}

void DISPLAYCONFIG::UseDefaultBoundingBox() {
    _vBoundMin = -kDefaultBoxCorner;
    _vBoundMax = kDefaultBoxCorner;
}

void DISPLAYCONFIG::UseDefaultPhysicBoundingBox() {
    _vPhysicBoundMin = -kDefaultBoxCorner;
    _vPhysicBoundMax = kDefaultBoxCorner;
}

void DISPLAYCONFIG::UpdateVisibleCenter() {
    _fBoundRadius = (_vBoundMax.x - _vBoundMin.x) * 0.5f;
    _vBoundCenter = (_vBoundMin + _vBoundMax) * 0.5f;
}

void DISPLAYCONFIG::UpdatePhysicCenter() {
    _fPhysicBoundRadius = (_vPhysicBoundMax.x - _vPhysicBoundMin.x) * 0.5f;
    _vPhysicBoundCenter = (_vPhysicBoundMin + _vPhysicBoundMax) * 0.5f;
}

// Centre (0, 1, 0) with size (2, 2, 2) gives the corners (-1, 0, -1) and (1, 2, 1).
void DISPLAYCONFIG::SetColliderSize(Vec3 center, Vec3 size) {
    SetColliderMinMax(center - size * 0.5f, center + size * 0.5f);
}

// The corners are stored unchecked; a box without volume would become the default cube once
// UpdateBoundingBox reads the text again.
void DISPLAYCONFIG::SetColliderMinMax(Vec3 min, Vec3 max) {
    _vPhysicBoundMin = min;
    _vPhysicBoundMax = max;
    UpdatePhysicCenter();
    BoundingDataToString();
}

void DISPLAYCONFIG::SetVisibleSize(Vec3 center, Vec3 size) {
    _vBoundMin = center - size * 0.5f;
    _vBoundMax = center + size * 0.5f;
    UpdateVisibleCenter();
    BoundingDataToString();
}

// Ids keep the order of their first appearance, with the body first. Body 10, attachments 20 and
// 10 and a suit with only 30 give {10, 20, 30}.
std::vector<int32_t> DISPLAYCONFIG::GetResUsedByDisplay() const {
    std::vector<int32_t> ids;
    const auto add = [&ids](int32_t id) {
        if (id != 0 && std::find(ids.begin(), ids.end(), id) == ids.end()) {
            ids.push_back(id);
        }
    };
    add(_uResID);
    for (const auto& [bone, attachments] : _mapDefaultDisplay) {
        std::for_each(attachments.begin(), attachments.end(), add);
    }
    for (const int32_t id : SuitIDs()) {
        add(id);
    }
    return ids;
}

std::string DISPLAYCONFIG::BoneCellToString(eBoneName bone) const {
    std::string cell;
    const auto append = [&cell](std::string_view item) { cell.append(cell.empty() ? "" : "|").append(item); };
    const auto appendFlags = [&](const std::vector<bool>* flags, std::string_view on, std::string_view off) {
        for (std::size_t i = 0; flags != nullptr && i < flags->size(); ++i) {
            append((*flags)[i] ? on : off);
        }
    };
    // Offsets have to come first, because MakeShow looks for them only in the first item.
    if (const Offsets* offsets = _mapOffsets.Find(bone)) {
        append(_OffsetToString(*offsets));
    }
    if (const std::vector<int32_t>* attachments = _mapDefaultDisplay.Find(bone)) {
        for (const int32_t id : *attachments) {
            append(std::string(SIGN_ATTACHID) + std::to_string(id));
        }
    }
    // Flags are written in index order, and MakeShow appends them in that order, so each returns
    // to its slot.
    appendFlags(_mapDefaultShow.Find(bone), s_strDefaultShow, s_strDefaultHide);
    appendFlags(_mapDefaultSyn.Find(bone), s_strDefaultSyn, s_strDefaultIndepend);
    if (_mapSortingOrders.Contains(bone)) {
        append(_SortingOrderToString(bone));
    }
    return cell.empty() ? "0" : cell;
}

std::string DISPLAYCONFIG::ListToString(const std::vector<int32_t>& list) {
    return list.empty() ? "0" : cell_numbers::Join(list);
}

std::string DISPLAYCONFIG::toStringEx(const std::vector<int32_t>& ids, const std::vector<bool>* flags) {
    if (flags == nullptr || ids.empty()) {
        return ListToString(ids);
    }
    std::string text;
    for (std::size_t i = 0; i < ids.size(); ++i) {
        // An id beyond the flags is written as "TRUE", in capitals: ids {5, 6} with flags {true}
        // give "5_True_6_TRUE".
        const char* flag = i >= flags->size() ? "TRUE" : (*flags)[i] ? "True" : "False";
        text += (i > 0 ? "_" : "") + std::to_string(ids[i]) + "_" + flag;
    }
    return text;
}

std::string DISPLAYCONFIG::_Vector3ToString(Vec3 v) {
    return cell_numbers::Join(v);
}

std::string DISPLAYCONFIG::_OffsetToString(const Offsets& offsets) {
    return _Vector3ToString(offsets[0]) + "#" + _Vector3ToString(offsets[1]) + "#" + _Vector3ToString(offsets[2]);
}

std::string DISPLAYCONFIG::_SortingOrderToString(eBoneName bone) const {
    const std::vector<int32_t>* orders = GetSortingOrders(bone);
    if (orders == nullptr) {
        return "";
    }
    // An empty list gives just "SO", which ReadBoneItem reads back as an empty list.
    return std::string(SIGN_SORTINGORDER) + (orders->empty() ? "" : "_") + cell_numbers::Join(*orders);
}

std::string DISPLAYCONFIG::EquipToString(const std::string& name) {
    if (name.empty() || name == "0") {
        return "0|0";
    }
    return name + "|" + std::to_string(ResourceSingleton::Inst->GetResourceID(name));
}

void DISPLAYCONFIG::BoundingDataToString() {
    // This order must match the indexes that UpdateBoundingBox reads.
    _strBoundingBox = _Vector3ToString(_vBoundMin) + "_" + _Vector3ToString(_vBoundMax) + "_" +
                      _Vector3ToString(_vPhysicBoundMin) + "_" + _Vector3ToString(_vPhysicBoundMax);
}

}  // namespace LightQz
