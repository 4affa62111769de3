#include "ui/facade/ResDestoryMgr.h"

#include <algorithm>

#include "kernel/app/IntervalTimer.h"
#include "runtime/core/Clock.h"
#include "ui/facade/ResLoadCell.h"
#include "ui/resources/UIObjectSingleton.h"

namespace luaBridge {

ResDestoryMgr::ResDestoryMgr(UIResFacade::Cells& loadedPaths)
    : m_loadedPaths(loadedPaths),
      m_timer(ZUroz::IntervalTimer::Inst()->SetFrameLoop(runtime::Bind<&ResDestoryMgr::UnloadExpired>(this), 1, -1)) {}

ResDestoryMgr::~ResDestoryMgr() {
    ZUroz::IntervalTimer::Inst()->ClearLoop(m_timer);
}

void ResDestoryMgr::Add(ResLoadCell& cell) {
    cell.destoryTime = runtime::Time::Now();
    if (std::ranges::find(deleteList, cell.path) == deleteList.end()) {
        deleteList.push_back(cell.path);
    }
}

void ResDestoryMgr::Remove(const std::string& path) {
    std::erase(deleteList, path);
}

void ResDestoryMgr::UnloadExpired() {
    std::erase_if(deleteList, [this](const std::string& path) {
        const auto found = m_loadedPaths.find(path);
        if (found == m_loadedPaths.end()) {
            return true;
        }
        if (runtime::Time::Now() - found->second->destoryTime <= kSecondsBeforeUnloading) {
            return false;
        }
        // A path that has gained an instance meanwhile stays. Destroying that instance releases it again.
        if (found->second->m_useCount == 0) {
            LightQz::UIObjectSingleton::Require().DestroyUIByName(path, nullptr, true);
            m_loadedPaths.erase(found);
        }
        return true;
    });
}

}  // namespace luaBridge
