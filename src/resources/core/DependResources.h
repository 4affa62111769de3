#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace LightQz {

class Resource;

/// The resources that one resource needs, and their ids. Every `Resource` has one such list, and through it holds one
/// reference on each dependency until it is destroyed.
class DependResources {
public:
    /// The ids come from `AddNeedResourceID` or, if there are none, from the relation table.
    const std::vector<int32_t>& GetNeedResources(int32_t nResID);
    void AddNeedResourceID(int32_t id) { m_listNeedResourceID.push_back(id); }
    /// Whether `GetNeedResources` found a row in the relation table.
    bool IsNeedCombine() const { return m_bHasRelationship; }

    /// Takes over the reference of a load request. A null resource is logged and stored too, and counts as failed.
    void OnAddNeedResLoaded(std::shared_ptr<Resource> res, const std::string& ownerName);
    std::shared_ptr<Resource> GetNeedResource(int32_t uID) const;
    int32_t Count() const { return static_cast<int32_t>(m_listNeedResource.size()); }
    bool IsNeedOtherResourceLoaded() const { return !m_listNeedResource.empty(); }
    /// Whether there is nothing to wait for: every dependency has loaded or failed.
    bool HasNeedResourceLoaded() const;
    /// Logs and releases the dependencies that have failed. Others can then fetch them again.
    void DropFailed(const std::string& ownerName);
    bool HasDroppedAny() const { return m_hasDroppedAny; }

    void SetLock(bool bLock);
    /// Releases every dependency through the resource service.
    void Unload();

private:
    std::vector<std::shared_ptr<Resource>> m_listNeedResource;
    std::vector<int32_t> m_listNeedResourceID;
    bool m_bHasRelationship = false;
    bool m_hasDroppedAny = false;
};

}  // namespace LightQz
