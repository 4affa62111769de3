#pragma once

#include <memory>
#include <vector>

namespace LightQz {

class ResInfo;

/// The catalogue rows that the engine's own code refers to by fixed ids. Tools add them to a catalogue that they build.
class InnerResourceDefine {
public:
    /// Returns new rows. Outside development mode the list is empty unless `bForce` is set.
    static std::vector<std::shared_ptr<ResInfo>> GetAllInnerResourceInfo(bool bForce);
};

}  // namespace LightQz
