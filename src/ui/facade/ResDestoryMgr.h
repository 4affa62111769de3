#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "ui/facade/UIResFacade.h"

namespace luaBridge {

/// The paths that `UIResFacade` has released. On every logic frame it unloads those that have waited long enough, so
/// that a view which is closed and soon opened again finds its template loaded.
class ResDestoryMgr {
public:
    static constexpr double kSecondsBeforeUnloading = 30;

    /// Unloaded paths are removed from `loadedPaths`.
    explicit ResDestoryMgr(UIResFacade::Cells& loadedPaths);
    ~ResDestoryMgr();
    ResDestoryMgr(const ResDestoryMgr&) = delete;
    ResDestoryMgr& operator=(const ResDestoryMgr&) = delete;

    /// Starts or restarts the wait of the cell's path.
    void Add(ResLoadCell& cell);
    void Remove(const std::string& path);

private:
    void UnloadExpired();

    UIResFacade::Cells& m_loadedPaths;
    std::vector<std::string> deleteList;
    int32_t m_timer;
};

}  // namespace luaBridge
