#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>

namespace LightQz {

/// Base class of most engine classes. It provides a name and the virtual operations for cloning and releasing. The
/// owner calls `Destroy` before deleting the object; `Destroy` may be called twice and never frees the object itself.
///
/// A subclass operation that must not be reached through this base gets a name of its own, like `MeshEx::DestroyMesh`.
class LeakTracker {
public:
    LeakTracker() = default;
    explicit LeakTracker(std::optional<std::string> strName) : m_name(std::move(strName)) {}
    virtual ~LeakTracker() = default;
    LeakTracker(const LeakTracker&) = delete;
    LeakTracker& operator=(const LeakTracker&) = delete;

    /// Returns "none" for an object without a name.
    virtual std::string name() const { return m_name.value_or("none"); }
    virtual void Setname(std::optional<std::string> value) { m_name = std::move(value); }

    /// Returns a new, empty object of the same class. Classes that can be cloned override it.
    virtual std::unique_ptr<LeakTracker> NewEmpty() const;
    virtual void Destroy() {}
    /// Copies this object's state. Subclasses call the base first; each decides what a shallow copy shares.
    virtual void CloneTo(LeakTracker* other, bool bShallowCopy) const;
    virtual std::unique_ptr<LeakTracker> Clone(bool bShallowCopy) const;

    bool bClone() const { return m_bClone; }
    int32_t hideFlags() const { return m_hideFlags; }
    void SethideFlags(int32_t value) { m_hideFlags = value; }

    /// Per class name, the number of objects created and the number still alive. The engine does not fill it: to hunt a
    /// leak, update it in the constructor and destructor of the suspect classes.
    static inline std::map<std::string, std::array<int32_t, 2>> s_mapObjectNums;
    static std::string PrintDebugInfo();

protected:
    std::optional<std::string> m_name;
    bool m_bClone = false;
    int32_t m_hideFlags = 0;
};

}  // namespace LightQz
