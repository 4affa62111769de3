#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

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

    static bool IsClaimed(uint32_t handle) { return std::ranges::count(Claimed(), handle) > 0; }

    /// Several tracks may claim one display object. The handle must not be 0.
    void Claim(uint32_t handle) {
        Release();
        Claimed().push_back(m_handle = handle);
    }
    /// Returns whether there was a claim.
    bool Release() {
        if (m_handle == 0) {
            return false;
        }
        Claimed().erase(std::ranges::find(Claimed(), m_handle));
        m_handle = 0;
        return true;
    }
    explicit operator bool() const { return m_handle != 0; }

private:
    static std::vector<uint32_t>& Claimed() {
        static std::vector<uint32_t> handles;
        return handles;
    }

    uint32_t m_handle = 0;
};

}  // namespace LightQz
