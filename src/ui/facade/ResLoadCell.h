#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "runtime/core/Delegate.h"
#include "runtime/lua/Userdata.h"
#include "script/callbacks/CallbackId.h"

namespace luaBridge {

struct ResLoadComponent;

/// The record that `UIResFacade` keeps for a path that is loading or loaded. Scripts can inspect it.
class ResLoadCell : public runtime::lua::Shared {
public:
    explicit ResLoadCell(std::string path = {}) : path(std::move(path)) {}

    const runtime::Type& ExactType() const override;
    static void Describe(runtime::TypeInfo<ResLoadCell>& type);

    std::string path;
    /// The requests that wait for the path, oldest first.
    std::vector<std::shared_ptr<ResLoadComponent>> m_components;
    /// The number of registered instances.
    int32_t m_useCount = 0;
    /// The scaled time in seconds at which the path was last released.
    double destoryTime = 0;
};

/// One load request to `UIResFacade`, from a script or, as a shape load, from a widget.
struct ResLoadComponent : runtime::lua::Shared {
    const runtime::Type& ExactType() const override;

    std::vector<std::string> allPaths;
    bool isTexture = false;
    /// The first of the paths that had to be loaded, and the number of those that are still loading.
    std::string mainPanelPath;
    std::size_t m_count = 0;
    /// The cells that have loaded so far.
    std::vector<std::shared_ptr<ResLoadCell>> cellList;

    // A script's request.
    CallbackId callId, allResCallId;
    std::vector<int32_t> findIds;
    /// For each path, the counter in which the facade has counted this request.
    std::vector<std::shared_ptr<int32_t>> claims;

    // A shape load. Its callback is empty once it is cancelled.
    bool IsCShapeLoad() const { return dynUid != 0; }
    int32_t dynUid = 0;
    runtime::Delegate<void(int32_t)> loadBack;
};

}  // namespace luaBridge
