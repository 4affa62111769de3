/*
 * Cuts the UI data into one block of bytes per UI and builds the UIs in time slices. SetStream
 * fills the table, TryGetUIInstBundle queues requests, and _LoadByCustomByTimeOut works through
 * the two queues by calling Build, which takes a UI from Stored through Pending to Built or
 * Damaged. The two counters must agree with these final states, since they decide when the work is
 * done. Bundles point into the table entries, so an entry must stay in place while bundles are in
 * use.
 */
#include "ui/resources/UIDataResource.h"

#include <optional>

#include "data/stream/ReadCount.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/GF.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/loaders/templates/SplitTemplateLoader.h"
#include "resources/loaders/templates/TemplateMaster.h"
#include "runtime/core/Log.h"

namespace LightQz {

// One UI with its bytes and its building progress. The loader is given the address of blob, so the
// object must not move; the table therefore holds it by unique_ptr.
struct UIDataResource::StoredUI {
    enum class State { Stored, Pending, Built, Damaged };

    StoredUI(int32_t uiId, const std::string& resourceName, RuvoStream bytes)
        : id(uiId), blob(std::move(bytes)), loader(resourceName, &blob, false, true) {}
    ~StoredUI() {
        // The master was made from the loader's result, so it has to go before the loader is
        // destroyed.
        master.reset();
        loader.Destroy();
    }
    UIInstBundle Bundle() {
        return state == State::Built ? UIInstBundle{&*master, &loader.GetResult()} : UIInstBundle{};
    }

    int32_t id;
    State state = State::Stored;
    RuvoStream blob;
    SplitTemplateLoader loader;
    std::optional<TemplateMaster> master;
};

UIDataResource::UIDataResource(std::shared_ptr<ResInfo> row) : SceneNodeTreeResource(std::move(row)) {}

UIDataResource::~UIDataResource() = default;

void UIDataResource::SetStream(std::shared_ptr<RuvoStream> stream) {
    Resource::SetStream(std::move(stream));
    if (m_Streamdata == nullptr || m_bHasStream) {
        return;
    }
    if (!HasData()) {
        LDebug::Error("资源不存在 资源" + GetOrgName());
        return;
    }
    decltype(m_uis) uis;
    for (int32_t left = ReadCountOrZero(*m_Streamdata, 2 * RuvoStream::s_IntSize); left > 0; --left) {
        const int32_t uiId = m_Streamdata->ReadInt();
        // If an id occurs twice, the later block replaces the earlier one.
        uis[uiId] = std::make_unique<StoredUI>(uiId, GetOrgName(), m_Streamdata->ReadStream());
    }
    m_uis = std::move(uis);
    m_bHasStream = true;
}

void UIDataResource::_DestoryRes() {
    m_bHasStream = false;
    m_nLoadedUINum = m_damagedCount = 0;
    m_uis.clear();
}

auto UIDataResource::FindUI(int32_t uiId) const -> StoredUI* {
    const auto found = m_uis.find(uiId);
    if (found == m_uis.end()) {
        LDebug::Error("不存在的Id " + std::to_string(uiId) + "请检查打包报错log");
        return nullptr;
    }
    return found->second.get();
}

bool UIDataResource::TryGetUIInstBundle(int32_t uiId, UIInstBundle& bundle) {
    StoredUI* ui = m_bHasStream ? FindUI(uiId) : nullptr;
    if (ui == nullptr) {
        return false;
    }
    if (ui->state == StoredUI::State::Built) {
        bundle = ui->Bundle();
        return true;
    }
    // A Pending UI already waits in a queue and a Damaged one would not succeed, so just a Stored
    // one is added. When the queue is full the state stays Stored, which lets a later call try
    // again.
    if (ui->state == StoredUI::State::Stored && m_vFirstLoadUIs.size() < c_nMaxFirstLoadNum) {
        ui->state = StoredUI::State::Pending;
        m_vFirstLoadUIs.push_back(uiId);
    }
    return false;
}

std::vector<UIInstBundle> UIDataResource::GetAllBundles() const {
    std::vector<UIInstBundle> bundles(m_uis.size());
    for (const auto& [uiId, ui] : m_uis) {
        // Ids serve as indices, so one beyond the number of UIs has no place. With the ids 0, 1
        // and 7 there are three entries: 7 is left out and entry 2 stays empty.
        if (uiId >= 0 && uiId < std::ssize(bundles)) {
            bundles[uiId] = ui->Bundle();
        }
    }
    return bundles;
}

bool UIDataResource::LoadCustomByTimeOut(double lastFrameTime, float /*timeOut*/) {
    return SceneNodeTreeResource::LoadCustomByTimeOut(lastFrameTime, m_fLoadTimeOut);
}

bool UIDataResource::_LoadByCustomByTimeOut(double lastFrameTime, float timeOut) {
    while (!m_vFirstLoadUIs.empty() || !m_vPreBuildUIs.empty()) {
        // The queue is chosen anew in each round, so a request made between two slices goes ahead
        // of a half-finished pre-build.
        std::deque<int32_t>& queue = m_vFirstLoadUIs.empty() ? m_vPreBuildUIs : m_vFirstLoadUIs;
        // An unfinished UI stays at the front, and the next slice resumes it. An id that is not in
        // the table is dropped after FindUI has logged it.
        if (StoredUI* ui = FindUI(queue.front()); ui != nullptr && !Build(*ui, lastFrameTime, timeOut)) {
            return false;
        }
        queue.pop_front();
        // The time is checked after the work, so a slice attempts at least one queued UI even if
        // the budget is already spent.
        if (GF::RealTimer() - lastFrameTime >= timeOut) {
            break;
        }
    }
    // Damaged UIs count as finished: with 10 UIs, 9 built and 1 damaged end the work.
    return m_nLoadedUINum + m_damagedCount == m_uis.size();
}

bool UIDataResource::Build(StoredUI& ui, double lastFrameTime, float timeOut) {
    // An id can be queued more than once, and a finished UI must not be counted again.
    if (ui.state == StoredUI::State::Built || ui.state == StoredUI::State::Damaged) {
        return true;
    }
    ui.state = StoredUI::State::Pending;
    try {
        if (!ui.loader.ProceedParsing(lastFrameTime, timeOut)) {
            return false;
        }
        // The master is kept between slices, so a later call continues its instantiation instead
        // of starting over.
        if (!ui.master && ui.loader.IsVaild() && ui.loader.GetResult().IsTree()) {
            ui.master.emplace(GetOrgName(), ui.loader.GetResult());
        }
        if (ui.master && !ui.master->_TimeOutInstantiateTemplate(lastFrameTime, timeOut)) {
            return false;
        }
    } catch (const runtime::Error&) {
        runtime::Log::Caught("Building the UI " + std::to_string(ui.id));
        // Without a master the UI is marked as damaged below, so an error while parsing or
        // instantiating ends just this UI.
        ui.master.reset();
    }

    if (ui.master) {
        ui.state = StoredUI::State::Built;
        ++m_nLoadedUINum;
    } else {
        LDebug::Error("UI数据加载失败 第" + std::to_string(ui.id) + "个ui");
        ui.state = StoredUI::State::Damaged;
        ++m_damagedCount;
    }
    return true;
}

bool TryGetUIInstBundle(const ResourceSingleton& service, int32_t uiIndex, UIInstBundle& bundle) {
    // The cast turns a null pointer into null, so a missing resource and one of another class both
    // give false.
    auto* data = dynamic_cast<UIDataResource*>(service.GetUIDataResource().get());
    return data != nullptr && data->TryGetUIInstBundle(uiIndex, bundle);
}

}  // namespace LightQz
