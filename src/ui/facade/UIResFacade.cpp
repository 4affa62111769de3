#include "ui/facade/UIResFacade.h"

#include <algorithm>

#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Log.h"
#include "runtime/core/Required.h"
#include "runtime/core/Text.h"
#include "runtime/graphics/Texture.h"
#include "runtime/scene/Node.h"
#include "script/callbacks/CallBackManager.h"
#include "script/calls/CsCallLuaMgr.h"
#include "ui/controls/scroll/UIScrollView.h"
#include "ui/facade/ResDestoryMgr.h"
#include "ui/facade/ResLoadCell.h"
#include "ui/facade/TemplateBinder.h"
#include "ui/facade/UIShowFacade.h"
#include "ui/facade/icon/UIIconLoadUtils.h"
#include "ui/language/UIFontGlobalUtil.h"
#include "ui/resources/UIObjectSingleton.h"
#include "ui/resources/UIResource.h"

namespace luaBridge {

using LightQz::UIObjectSingleton;
using runtime::text::ToLower;

namespace {

/// It is never destroyed, because the facade must not touch runtime objects while the process exits.
constinit std::shared_ptr<UIResFacade>* resFacade = nullptr;

}  // namespace

const std::shared_ptr<UIResFacade>& UIResFacade::inst() {
    if (resFacade == nullptr) [[unlikely]] {
        resFacade = new std::shared_ptr<UIResFacade>(std::make_shared<UIResFacade>());
    }
    return *resFacade;
}

void UIResFacade::Reset() {
    UIIconLoadUtils::Reset();
    delete std::exchange(resFacade, nullptr);
}

UIResFacade::UIResFacade() : m_destroyer(std::make_unique<ResDestoryMgr>(m_pathDic)) {}

UIResFacade::~UIResFacade() = default;

// Requests ---------------------------------------------------------------------------------------------------------

void UIResFacade::LoadByPath(CallbackId callId, CallbackId allResCallId, bool isOpen, const Paths& paths,
                             bool isTexture, int32_t uid) {
    UIResFacade& facade = *inst();
    if (uid != 0) {
        facade.CreateGroup(facade.uIdDic, uid, paths);
    }
    facade.LoadForScript(callId, allResCallId, isOpen, paths, isTexture);
}

int32_t UIResFacade::LoadByPathWithAutoUid(CallbackId callId, CallbackId allResCallId, bool isOpen, const Paths& paths,
                                           bool isTexture) {
    const int32_t uid = ++m_dynUid;
    CreateGroup(dynUIdDic, uid, paths);
    LoadForScript(callId, allResCallId, isOpen, paths, isTexture);
    return uid;
}

void UIResFacade::LoadForScript(CallbackId callId, CallbackId allResCallId, bool isOpen, const Paths& paths,
                                bool isTexture) {
    const auto request = std::make_shared<ResLoadComponent>();
    request->allPaths = paths;
    request->isTexture = isTexture;
    request->callId = callId;
    request->allResCallId = allResCallId;
    for (const std::string& path : paths) {
        std::shared_ptr<int32_t>& claims = m_claims[path];
        if (claims == nullptr) {
            claims = std::make_shared<int32_t>(0);
        }
        ++*claims;
        request->claims.push_back(claims);
    }
    const Paths missing = ClaimPaths(paths);
    if (!missing.empty()) {
        StartRequest(request, missing);
        return;
    }
    if (isOpen) {
        Answer(*request, callId);
    }
    Answer(*request, allResCallId);
}

void UIResFacade::Unload(int32_t callId) {
    inst()->m_unloadDic.insert(callId);
    ZUroz::CsCallLuaMgr::LuaCallBackMgrRemoveCallBackLoadComplete(callId);
}

void UIResFacade::ShapeLoad(const Paths& paths, const LoadCallBack& loadBack, bool isTexture) {
    const auto request = std::make_shared<ResLoadComponent>();
    for (const std::string& path : paths) {
        request->allPaths.push_back(ToLower(path));
    }
    request->isTexture = isTexture;
    request->dynUid = ++m_dynUid;
    request->loadBack = loadBack;
    CreateGroup(dynUIdDic, request->dynUid, request->allPaths);
    const Paths missing = ClaimPaths(request->allPaths);
    if (missing.empty()) {
        FinishShapeLoad(request);
        return;
    }
    m_shapeLoads.push_back(request);
    StartRequest(request, missing);
}

void UIResFacade::UnloadShapeLoad(const LoadCallBack& loadBack) {
    std::erase_if(m_shapeLoads, [&](const Request& request) {
        if (request->loadBack != loadBack) {
            return false;
        }
        request->loadBack = nullptr;
        return true;
    });
}

void UIResFacade::CreateGroup(Groups& groups, int32_t uid, const Paths& paths) {
    if (groups.try_emplace(uid, paths).second) {
        for (const std::string& path : paths) {
            ++uIdsDic[path];
        }
    }
}

UIResFacade::Paths UIResFacade::ClaimPaths(const Paths& paths) {
    Paths missing;
    for (const std::string& path : paths) {
        m_destroyer->Remove(path);
        if (!m_pathDic.contains(path)) {
            missing.push_back(path);
        }
    }
    return missing;
}

void UIResFacade::StartRequest(const Request& request, const Paths& missing) {
    UIObjectSingleton& objects = UIObjectSingleton::Require();
    request->mainPanelPath = missing.front();
    request->m_count = missing.size();
    for (const std::string& path : missing) {
        const auto [loading, isNew] = m_nowLoads.try_emplace(path);
        if (isNew) {
            loading->second = std::make_shared<ResLoadCell>(path);
        }
        loading->second->m_components.push_back(request);
        if (!isNew) {
            continue;
        }
        const auto onEnded = [path](runtime::Object*, int32_t, const runtime::Value&) { inst()->OnPathEnded(path); };
        if (request->isTexture ? objects.PreloadUITextureByName(path, onEnded, 0)
                               : objects.PreLoadUIResByName(path, onEnded, 0)) {
            OnPathEnded(path);
        } else if (objects.GetUIResourece(path) == nullptr) {
            m_nowLoads.erase(path);  // The name is unknown. An update may bring it, so later requests try again.
        }
    }
}

void UIResFacade::OnPathEnded(const std::string& path) {
    const auto ended = m_nowLoads.extract(path);
    if (ended.empty()) {
        return;
    }
    const bool isLoaded = UIObjectSingleton::Require().GetUIResourece(path) != nullptr;
    const std::shared_ptr<ResLoadCell> cell = isLoaded ? ended.mapped() : nullptr;
    for (const Request& request : std::exchange(ended.mapped()->m_components, {})) {
        if (isLoaded) {
            request->cellList.push_back(cell);
        }
        if (path == request->mainPanelPath && (request->callId != 0 || request->IsCShapeLoad())) {
            MainPanelLoaded(*request, cell);
        }
        if (--request->m_count == 0) {
            try {
                AllResLoadComplete(request);
            } catch (...) {  // A widget's failure must not leave the other requests waiting.
                runtime::Log::Caught("Load callback of " + path);
            }
        }
    }
}

const runtime::Type& ResLoadComponent::ExactType() const {
    return runtime::TypeOf<ResLoadComponent>();
}

void UIResFacade::MainPanelLoaded(ResLoadComponent& request, const std::shared_ptr<ResLoadCell>& cell) {
    if (cell != nullptr) {
        StoreResCell(cell);
    }
    if (!request.IsCShapeLoad() && IsAwaited(request.callId)) {
        Answer(request, request.callId);
    }
}

void UIResFacade::AllResLoadComplete(const std::shared_ptr<ResLoadComponent>& request) {
    for (const std::shared_ptr<ResLoadCell>& cell : runtime::Required(request.get()).cellList) {
        StoreResCell(cell);
    }
    if (request->IsCShapeLoad()) {
        FinishShapeLoad(request);
    } else if (IsAwaited(request->allResCallId)) {
        Answer(*request, request->allResCallId);
    } else {
        // The script has given up on these paths, and releasing them while they loaded had no effect. Other requests
        // may still rely on some of them.
        for (std::size_t i = 0; i < request->claims.size(); ++i) {
            const std::string& path = request->allPaths[i];
            --*request->claims[i];
            const auto others = m_claims.find(path);
            if (others == m_claims.end() || *others->second == 0) {
                DestroyResource(path);
            }
        }
    }
}

bool UIResFacade::IsAwaited(CallbackId callId) {
    return callId.IsCurrent() && m_unloadDic.erase(callId) == 0;
}

void UIResFacade::FinishShapeLoad(const Request& request) {
    std::erase(m_shapeLoads, request);
    if (const LoadCallBack loadBack = std::exchange(request->loadBack, nullptr)) {
        loadBack(request->dynUid);
    } else {  // The load was cancelled or its widget is gone, so nobody will learn the uid.
        ExeDestroyResourcesByUid(request->dynUid, true);
    }
}

void UIResFacade::Answer(ResLoadComponent& request, CallbackId callId) {
    const std::size_t paths = request.allPaths.size();
    request.findIds.resize(request.isTexture ? paths : std::min<std::size_t>(paths, 1), -1);
    for (std::size_t i = 0; i < request.findIds.size(); ++i) {
        if (request.findIds[i] == -1) {  // A texture that was missing at the first answer gets its id at the second.
            request.findIds[i] = GetNewFindId(request.allPaths[i]);
        }
    }
    CallBackManager::CallOnLoadComplete(callId, {.value0 = request.findIds});
}

// Instances --------------------------------------------------------------------------------------------------------

int32_t UIResFacade::GetNewFindId(const std::string& path) {
    const std::shared_ptr<ResLoadCell> cell = inst()->GetResCell(ToLower(path));
    return cell != nullptr ? inst()->AddInstance(cell) : -1;
}

int32_t UIResFacade::CreateInstance(const std::string& path) {
    const int32_t findId = GetNewFindId(path);
    if (GetObjByFindId(findId) != nullptr) {
        return findId;
    }
    DestroyObject(findId);  // A registered instance would keep the path loaded.
    return -1;
}

int32_t UIResFacade::CreateCellBySceneNode(runtime::Node& node) {
    const auto cell = std::make_shared<ResLoadCell>();
    const int32_t findId = AddInstance(cell);
    cell->path = std::to_string(findId);
    StoreResCell(cell);
    ResInstance& instance = *FindInstance(findId);
    instance.m_obj = &node;
    instance.m_binder = node.Get<ZUroz::TemplateBinder>();
    return findId;
}

int32_t UIResFacade::AddInstance(const std::shared_ptr<ResLoadCell>& cell) {
    m_instances.emplace(++m_key, ResInstance{cell});
    ++cell->m_useCount;
    return m_key;
}

UIResFacade::ResInstance* UIResFacade::FindInstance(int32_t findId) {
    const auto found = m_instances.find(findId);
    return found != m_instances.end() ? &found->second : nullptr;
}

UIResFacade::ResInstance* UIResFacade::FindInstantiated(int32_t findId) {
    ResInstance* instance = FindInstance(findId);
    if (instance == nullptr || instance->m_obj) {
        return instance;
    }
    runtime::Node* node = UIObjectSingleton::Require().CreateUIByName(instance->m_cell->path);
    instance = FindInstance(findId);
    if (instance == nullptr || node == nullptr) {
        return instance;
    }
    instance->m_obj = node;
    instance->m_binder = node->Get<ZUroz::TemplateBinder>();
    node->SetActive(true);
    return FindInstance(findId);  // A hook of the new components may have destroyed the instance.
}

runtime::Node* UIResFacade::GetObjByFindId(int32_t findId) {
    const ResInstance* instance = inst()->FindInstantiated(findId);
    return instance != nullptr ? instance->m_obj.Get() : nullptr;
}

ZUroz::TemplateBinder* UIResFacade::GetBinderByFindId(int32_t findId) {
    const CachedBinder& cached = inst()->CacheSlot(findId);
    return cached.findId == findId && cached.binder ? cached.binder.Get() : inst()->FindAndCacheBinder(findId);
}

[[gnu::noinline]] ZUroz::TemplateBinder* UIResFacade::FindAndCacheBinder(int32_t findId) {
    const ResInstance* instance = FindInstantiated(findId);
    if (instance == nullptr) {
        return nullptr;
    }
    CacheSlot(findId) = {instance->m_binder, findId};
    return instance->m_binder.Get();
}

runtime::Node* UIResFacade::GetObjByFindIdAndComponentID(int32_t fatherId, int32_t componentId) {
    if (componentId == 0 || componentId == -1) {
        return GetObjByFindId(fatherId);
    }
    ZUroz::TemplateBinder* binder = GetBinderByFindId(fatherId);
    if (binder == nullptr) {
        runtime::Log::Error("can not find TemplateBinder by fatherId = " + std::to_string(fatherId));
        return nullptr;
    }
    return binder->GetSceneNode(componentId);
}

runtime::Texture* UIResFacade::GetTextureByFindId(int32_t findId) {
    ResInstance* instance = inst()->FindInstance(findId);
    if (instance == nullptr) {
        return nullptr;
    }
    if (!instance->m_texture) {
        instance->m_texture = UIObjectSingleton::Require().CreateUITextureByName(instance->m_cell->path, 0, {}, {}, 1);
    }
    return instance->m_texture.Get();
}

// Releasing --------------------------------------------------------------------------------------------------------

void UIResFacade::DestroyObject(int32_t findId) {
    UIResFacade& facade = *inst();
    const auto removed = facade.m_instances.extract(findId);
    if (removed.empty()) {
        return;
    }
    facade.CacheSlot(findId) = {};
    const ResInstance& instance = removed.mapped();
    const std::string& path = instance.m_cell->path;
    if (instance.m_binder) {
        instance.m_binder->Destory();
    }
    UIShowFacade::inst()->DestoryComp(findId);
    if (UIObjectSingleton* objects = UIObjectSingleton::Inst) {
        if (instance.m_obj) {
            LightQz::UIScrollView::KeepDragWithout(*instance.m_obj);
            objects->DestroyUIByName(path, instance.m_obj.Get(), false);
        }
        if (instance.m_texture) {
            objects->DestroyUIByName(path, instance.m_texture.Get(), false);
        }
    }
    --instance.m_cell->m_useCount;
    DestroyResource(path);
}

void UIResFacade::DestoryStoryObject(int32_t findId) {
    DestroyObject(findId);
    inst()->m_pathDic.erase(std::to_string(findId));
}

void UIResFacade::DestroyResource(const std::string& path) {
    UIResFacade& facade = *inst();
    const std::shared_ptr<ResLoadCell> cell = facade.GetResCell(path);
    if (cell != nullptr && cell->m_useCount == 0 && !facade.uIdsDic.contains(path)) {
        facade.m_destroyer->Add(*cell);
        facade.m_claims.erase(path);
    }
}

void UIResFacade::DestroyUIByName(const std::string& path, bool unloadResource) {
    if (!inst()->m_nowLoads.contains(path) && !IsResLoaded(path)) {
        UIObjectSingleton::Require().DestroyUIByName(path, nullptr, unloadResource);
    } else if (unloadResource) {
        DestroyResource(path);
    }
}

void UIResFacade::ExeDestroyResourcesByUid(int32_t uid, bool isDynUid) {
    const auto group = (isDynUid ? dynUIdDic : uIdDic).extract(uid);
    if (group.empty()) {
        return;
    }
    for (const std::string& path : group.mapped()) {
        if (--uIdsDic.at(path) == 0) {
            uIdsDic.erase(path);
        }
        DestroyResource(path);
    }
}

void UIResFacade::DestroyAllObject() {
    std::vector<int32_t> findIds;
    for (const auto& [findId, instance] : inst()->m_instances) {
        findIds.push_back(findId);
    }
    std::ranges::sort(findIds);
    std::ranges::for_each(findIds, &DestroyObject);
    UIIconLoadUtils::inst().Clear();
    LightQz::UIFontGlobalUtil::DestroyGlobalFont();

    UIObjectSingleton& objects = UIObjectSingleton::Require();
    if (const auto root = std::exchange(LightQz::UIResource::uiroot(), nullptr)) {
        objects.DestroyUIByName(UIShowFacade::kRootName, &root->GetNode(), true);
    }
    runtime::Log::Information("m_nUIObjectNums" + std::to_string(objects.GetUIObjectNums()));
    inst()->m_unloadDic.clear();
}

// Paths ------------------------------------------------------------------------------------------------------------

bool UIResFacade::HasResByPath(const std::string& path) {
    return UIObjectSingleton::Require().UIResourceIsExit(path);
}

int32_t UIResFacade::GetResId(const std::string& path) {
    const LightQz::ResourceSingleton* resources = LightQz::ResourceSingleton::Inst;
    return resources != nullptr ? resources->GetResourceID(ToLower(path)) : 0;
}

std::shared_ptr<ResLoadCell> UIResFacade::GetResCell(const std::string& path) const {
    const auto found = m_pathDic.find(path);
    return found != m_pathDic.end() ? found->second : nullptr;
}

void UIResFacade::StoreResCell(const std::shared_ptr<ResLoadCell>& cell) {
    if (cell == nullptr) {
        throw runtime::NullReferenceError();
    }
    m_pathDic.try_emplace(cell->path, cell);
}

const runtime::Type& UIResFacade::ExactType() const {
    return runtime::TypeOf<UIResFacade>();
}

void UIResFacade::Describe(runtime::TypeInfo<UIResFacade>& type) {
    type.Name("luaBridge.load.UIResFacade");
}

const runtime::Type& ResLoadCell::ExactType() const {
    return runtime::TypeOf<ResLoadCell>();
}

void ResLoadCell::Describe(runtime::TypeInfo<ResLoadCell>& type) {
    type.Name("luaBridge.load.ResLoadCell")
        .Property(
            "path", [](const ResLoadCell& cell) { return cell.path; }, nullptr)
        .Property(
            "m_useCount", [](const ResLoadCell& cell) { return cell.m_useCount; }, nullptr)
        .Property(
            "destoryTime", [](const ResLoadCell& cell) { return cell.destoryTime; }, nullptr);
}

}  // namespace luaBridge
