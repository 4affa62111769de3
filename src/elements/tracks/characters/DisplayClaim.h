#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "objects/display/DisplayObjectQz.h"

namespace LightQz {

/// Records that a track of the class `Track` is acting on a display object, so that other tracks of that class can see
/// it. The claim ends with `Release` or with the track.
template <class Track>
class DisplayClaim {
public:
    DisplayClaim() = default;
    DisplayClaim(const DisplayClaim&) = delete;
    DisplayClaim& operator=(const DisplayClaim&) = delete;
    ~DisplayClaim() { Release(); }

    static bool IsClaimed(const DisplayObjectQz& display) { return std::ranges::count(Claimed(), display.Id()) > 0; }

    /// Several tracks may claim one display object.
    void Claim(const DisplayObjectQz& display) {
        Release();
        Claimed().push_back(m_id = display.Id());
    }
    /// Returns whether there was a claim.
    bool Release() {
        if (m_id == 0) {
            return false;
        }
        Claimed().erase(std::ranges::find(Claimed(), m_id));
        m_id = 0;
        return true;
    }
    explicit operator bool() const { return m_id != 0; }

private:
    /// Instance ids, which unlike handles are never reused.
    static std::vector<int32_t>& Claimed() {
        static std::vector<int32_t> ids;
        return ids;
    }

    int32_t m_id = 0;
};

}  // namespace LightQz
