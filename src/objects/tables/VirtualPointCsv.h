#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "data/csv/CsvTable.h"
#include "objects/engine/BoneName.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

/// The virtual points of one display. Each stands for a bone slot, and follows the display instead of its skeleton.
struct VIRTUALPOINT {
    static constexpr int32_t kCount = 6;
    /// What `BoneName2Index` returns for a slot without a point.
    static constexpr int32_t kNoPoint = 8;

    int32_t uID = 0;  // the display id
    std::array<runtime::Vec3, kCount> vOffset{}, vEuler{};
    std::array<bool, kCount> vRotationEnable{}, vPositionEnable{};
    std::array<bool, kCount> vValild{};  // whether the point is defined

    /// Reads a point from "x_y_z_eulerX_eulerY_eulerZ_mode". The mode is 1 for position, 2 for rotation and 3 for both.
    /// Any other string leaves the point undefined.
    void FromString(int32_t u, std::string_view str);
    std::string ToString(int32_t u) const;
    int32_t GetValidCount() const;

    /// Logs an error and returns `eBody` for an index without a point.
    static eBoneName Index2BoneName(int32_t u);
    static int32_t BoneName2Index(eBoneName u);

    // These return false or zero for a slot without a point.
    bool IsValid(eBoneName name) const { return OfSlot(vValild, name); }
    runtime::Vec3 GetOriginPosition(eBoneName name) const { return OfSlot(vOffset, name); }
    runtime::Vec3 GetOriginEuler(eBoneName name) const { return OfSlot(vEuler, name); }
    bool IsPositionEnabled(eBoneName name) const { return OfSlot(vPositionEnable, name); }
    bool IsRotationEnabled(eBoneName name) const { return OfSlot(vRotationEnable, name); }

private:
    template <class T>
    static T OfSlot(const std::array<T, kCount>& values, eBoneName name) {
        const int32_t index = BoneName2Index(name);
        return index < kCount ? values[index] : T();
    }
};

/// The table "virtualpoint", from which `VPFeature` builds the virtual points of a display.
class VirtualPointCsv : public CsvTable<&VIRTUALPOINT::uID> {
public:
    /// Null for a display without a row.
    Row GetVirtualPoint(int32_t uID) const { return Find(uID); }
    void AddVirtualPoint(Row obj) { Add(std::move(obj)); }
    void RemoveVirtualPoint(int32_t uID) { Remove(uID); }

protected:
    void Columns(CsvCells& cell, VIRTUALPOINT& points) override;
};

}  // namespace LightQz
