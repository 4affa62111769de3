/*
 * Turns names from the UI table into resources and instances. Creating and preloading both go
 * through `Request`, which keeps one entry per name in `m_dicAllCreatedUI` and starts a load only
 * if the name has no live resource. `Create` instantiates a loaded resource directly, while a load
 * that ends later comes back through `OnLoadEnded`, which answers the waiting callbacks. Callbacks
 * run in the middle of these methods and may change the map, so entries are looked up again or
 * copied. The table has to be fetched before the first request.
 */
#include "ui/resources/UIObjectSingleton.h"

#include "data/csv/CsvWrapperManager.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/core/SingletonDeclare.h"
#include "kernel/data/WorldType.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/tables/UIInfoCsv.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/graphics/Texture.h"
#include "runtime/scene/Node.h"
#include "ui/core/UIBlankWidget.h"
#include "ui/core/panel/UIDrawCall.h"

namespace LightQz {

namespace {

constexpr const char* kNoCallbackText = "没有设置ui资源加载完成后的处理函数";
constexpr const char* kUnknownNameText = "ui对象名字无法查找到资源";

void AddBlankWidget(runtime::Node& effect) {
    if (effect.Get<UIBlankWidget>() == nullptr) {
        UIBlankWidget* widget = effect.Add<UIBlankWidget>();
        widget->Setwidth(1);
        widget->Setheight(1);
    }
    effect.GetOrAdd<runtime::SortingGroup>()->SetEnabled(true);
}

}  // namespace

UIObjectSingleton& UIObjectSingleton::Require() {
    if (Inst == nullptr) {
        throw runtime::NullReferenceError("The UI object service is not running.");
    }
    return *Inst;
}

UIObjectSingleton::UIObjectSingleton()
    : Singleton(true, eSingletonInitDeclare::eUIResourceSingleton, eSingletonDeclare::eUIResourceSingleton) {}

UIObjectSingleton::~UIObjectSingleton() = default;

void UIObjectSingleton::InitSingleton() {
    if (GlobalConfig::s_EngineMode == 0) {
        CsvWrapperManager::Inst->AddCSVCreate<UIInfoCsv>(eAllCSV::eUIInfo);
    }
}

void UIObjectSingleton::UnInitSingleton() {
    // Erasing the entries also drops their waiting callbacks. A later `DestroyUIByName` finds no
    // resource and returns before it would lower the count below 0.
    m_dicAllCreatedUI.clear();
    m_nUIObjectNums = 0;
}

void UIObjectSingleton::OnLowMemoryCallback() {
    UIDrawCall::ReleaseInactive();
}

void UIObjectSingleton::OnEngineInitedAndProLoadResLoaded() {
    if (m_uiCsv == nullptr) {
        m_uiCsv = CsvWrapperManager::Inst->GetCsv<UIInfoCsv>(eAllCSV::eUIInfo);
    }
}

// Requests.

runtime::Node* UIObjectSingleton::CreateUIByName(const std::string& uiName, int32_t useID,
                                                 const runtime::Value& userData, OnUIResourceLoaded uiloaded,
                                                 int32_t uLoadWeigth, int32_t nReplaceExr,
                                                 const runtime::Value& objExr) {
    // `Instantiate` has already checked the type against the kind, so this cast meets a node or
    // null.
    return static_cast<runtime::Node*>(
        Create(Kind::Template, uiName, {useID, userData}, uiloaded, uLoadWeigth, nReplaceExr, objExr));
}

runtime::Node* UIObjectSingleton::CreateUIEffectByName(const std::string& uiName, int32_t useID,
                                                       const runtime::Value& userData, OnUIResourceLoaded uiloaded,
                                                       int32_t uLoadWeigth, int32_t nReplaceExr,
                                                       const runtime::Value& objExr) {
    return static_cast<runtime::Node*>(
        Create(Kind::Effect, uiName, {useID, userData}, uiloaded, uLoadWeigth, nReplaceExr, objExr));
}

runtime::Texture* UIObjectSingleton::CreateUITextureByName(const std::string& uiName, int32_t useID,
                                                           const runtime::Value& userData, OnUIResourceLoaded uiloaded,
                                                           int32_t uLoadWeigth, int32_t nReplaceExr,
                                                           const runtime::Value& objExr) {
    return static_cast<runtime::Texture*>(
        Create(Kind::Texture, uiName, {useID, userData}, uiloaded, uLoadWeigth, nReplaceExr, objExr));
}

runtime::Object* UIObjectSingleton::Create(Kind kind, const std::string& uiName, const Arguments& arguments,
                                           const OnUIResourceLoaded& uiloaded, int32_t weight, int32_t nReplaceExr,
                                           const runtime::Value& objExr) {
    // This has to be asked before `Request`, which enters the name into the map.
    const bool isFirst = GetUIResourece(uiName) == nullptr;
    const std::shared_ptr<Resource> res = Request(kind, uiName, arguments, uiloaded, weight, nReplaceExr, objExr);
    const runtime::Ref<runtime::Object> instance = res != nullptr ? Instantiate(kind, *res) : nullptr;
    // If the first request finds the resource in the cache, the callback and the caller get the
    // same instance. A later request for a loaded name gets its instance from the return value
    // alone.
    if (res != nullptr && isFirst) {
        uiloaded(instance.Get(), arguments.useID, arguments.userData);
    }
    return instance.Get();
}

bool UIObjectSingleton::PreLoadUIResByName(const std::string& uiName, OnUIResourceLoaded uiResloaded,
                                           int32_t uLoadWeigth, int32_t nReplaceExr, const runtime::Value& objExr) {
    return Request(Kind::Preload, uiName, {}, uiResloaded, uLoadWeigth, nReplaceExr, objExr) != nullptr;
}

std::shared_ptr<Resource> UIObjectSingleton::Request(Kind kind, const std::string& uiName, const Arguments& arguments,
                                                     const OnUIResourceLoaded& uiloaded, int32_t weight,
                                                     int32_t nReplaceExr, const runtime::Value& objExr) {
    if (GetUIResourece(uiName) == nullptr) {
        if (!uiloaded) {
            LDebug::Error(kNoCallbackText, uiName);
            return nullptr;
        }
        if (!Accepts(kind, uiName)) {
            return nullptr;
        }
        if (kind != Kind::Effect) {
            GlobalConfig::CurrentCreateObjType = -1;
        }
        // The entry has to be in the map before the load starts, because the load may end within
        // the call, and `OnLoadEnded` finds the entry by name.
        RequestedUI& requested = m_dicAllCreatedUI[uiName] = {.kind = kind, .arguments = arguments};
        // The name is captured by value and `Inst` is checked again, since the load can end after
        // the caller's string or the service is gone.
        const auto onEnded = [uiName](bool loaded) {
            if (Inst != nullptr) {
                Inst->OnLoadEnded(uiName, loaded);
            }
        };
        requested.use.Request(GetUIResourceId(uiName), onEnded, weight, nReplaceExr, objExr);
    }
    // A new lookup is needed, because a load that ends within the call can erase the entry and
    // leave the reference above dangling.
    const auto requested = m_dicAllCreatedUI.find(uiName);
    if (requested == m_dicAllCreatedUI.end()) {  // The load has failed within the request.
        // The callback was not yet in the waiting list when the load ended, so it is answered
        // here, with its own arguments.
        uiloaded(nullptr, arguments.useID, arguments.userData);
        return nullptr;
    }
    if (requested->second.use.IsLoaded()) {
        return requested->second.use.Get();
    }
    requested->second.waiting.push_back(uiloaded);
    return nullptr;
}

// Templates and preloads need just a row in the table; effects and textures also need a nonzero id
// and a matching resource type. A row with id 0 thus passes as a template but is refused as a
// texture. A template name that stands for something other than a node is noticed later, in
// `Instantiate`.
bool UIObjectSingleton::Accepts(Kind kind, const std::string& uiName) const {
    const int32_t id = GetUIResourceId(uiName);
    const char* refusal = nullptr;
    if (kind == Kind::Preload) {
        refusal = IsKnown(uiName) ? nullptr : "名字无法在uiinfo表中查找到资源";
    } else if (kind == Kind::Template ? !IsKnown(uiName) : id == 0) {
        refusal = kUnknownNameText;
    } else if (kind != Kind::Template) {
        const eResType type = ResourceSingleton::Inst->GetResourceType(id);
        if (kind == Kind::Effect && type != eResType::eEffect && type != eResType::eWgtResource) {
            refusal = "给予的资源不存在或者不是特效";
        } else if (kind == Kind::Texture && type != eResType::eTex) {
            refusal = "资源不存在或者不是贴图";
        }
    }
    if (refusal != nullptr) {
        LDebug::Error(refusal, uiName);
    }
    return refusal == nullptr;
}

void UIObjectSingleton::OnLoadEnded(const std::string& uiName, bool loaded) {
    const auto found = m_dicAllCreatedUI.find(uiName);
    if (found == m_dicAllCreatedUI.end()) {
        return;
    }
    // The list is taken out first, because a callback may request or destroy the same name.
    const std::vector<OnUIResourceLoaded> waiting = std::exchange(found->second.waiting, {});
    // Resource, arguments and kind are copied, because the entry may be erased below or by a
    // callback. All waiting callbacks get the arguments of the request that started the load, not
    // those of their own request.
    const std::shared_ptr<Resource> res = found->second.use.Get();
    const Arguments arguments = found->second.arguments;
    // A failed load is treated like a preload, so the callbacks get null and `res` is not
    // dereferenced.
    const Kind kind = loaded ? found->second.kind : Kind::Preload;
    if (!loaded) {
        m_dicAllCreatedUI.erase(found);  // The next request fetches the file again.
    }
    for (const OnUIResourceLoaded& callback : waiting) {
        if (callback) {  // Nobody would destroy an instance that is made for a destroyed receiver.
            // Each callback gets an instance of its own: three waiting requests for one template
            // make three nodes.
            callback(kind != Kind::Preload ? Instantiate(kind, *res) : nullptr, arguments.useID, arguments.userData);
        }
    }
}

runtime::Object* UIObjectSingleton::Instantiate(Kind kind, Resource& res) {
    const bool isTexture = kind == Kind::Texture;
    runtime::Object* instance =
        res.InstantiateSceneNodeAndCombine(isTexture ? eCullLayerDefine::eCL_IgnoreRaycast : eCullLayerDefine::eCL_UI);
    auto* node = dynamic_cast<runtime::Node*>(instance);
    // A texture request needs a texture, and the other kinds need a node. The count is raised only
    // after this check, so a rejected instance does not change it.
    if (isTexture ? dynamic_cast<runtime::Texture*>(instance) == nullptr : node == nullptr) {
        res.DestroySceneNode(instance);  // The name stands for a resource of another kind.
        return nullptr;
    }
    if (kind == Kind::Effect) {
        AddBlankWidget(*node);
    }
    ++m_nUIObjectNums;
    return instance;
}

// Destroy the instances of a name before its resource is released: once the entry is gone, the
// call returns at once and leaves `go` untouched.
void UIObjectSingleton::DestroyUIByName(const std::string& uiName, runtime::Object* go, bool bUnLoadResource) {
    const std::shared_ptr<Resource> res = GetUIResourece(uiName);
    if (res == nullptr) {
        return;
    }
    if (go != nullptr) {
        res->DestroySceneNode(go);
        --m_nUIObjectNums;
    }
    // Erasing the entry gives up its use of the resource along with the waiting callbacks.
    // Otherwise the entry stays, but the callbacks of all callers that wait for the name are
    // dropped, not just those of this caller.
    if (bUnLoadResource) {
        m_dicAllCreatedUI.erase(uiName);
    } else if (const auto requested = m_dicAllCreatedUI.find(uiName); requested != m_dicAllCreatedUI.end()) {
        requested->second.waiting.clear();
    }
}

// Queries.

bool UIObjectSingleton::IsKnown(const std::string& uiName) const {
    return m_uiCsv != nullptr && m_uiCsv->GetUICSV(uiName) != nullptr;
}

int32_t UIObjectSingleton::GetUIResourceId(const std::string& uiName) const {
    return IsKnown(uiName) ? m_uiCsv->GetUICSV(uiName)->iResId : 0;
}

std::shared_ptr<Resource> UIObjectSingleton::GetUIResourece(const std::string& uiName) const {
    const auto found = m_dicAllCreatedUI.find(uiName);
    const std::shared_ptr<Resource> res = found != m_dicAllCreatedUI.end() ? found->second.use.Get() : nullptr;
    // A resource that was destroyed elsewhere counts as not requested, so the next request starts
    // a new load and replaces the entry.
    return res != nullptr && !res->IsDestroyed() ? res : nullptr;
}

float UIObjectSingleton::GetUIProcessByName(const std::string& uiName) const {
    if (!IsKnown(uiName)) {
        LDebug::Error(kUnknownNameText, uiName);
        return -1;
    }
    const std::shared_ptr<Resource> res = GetUIResourece(uiName);
    return res == nullptr ? -1 : res->IsLoaded() ? 1 : res->GetDownLoadProcess();
}

bool UIObjectSingleton::UIResourceIsExit(const std::string& uiName) const {
    if (!IsKnown(uiName)) {
        LDebug::Warning("UIInfo表查找不到UI ，", uiName, {}, 2);
        return false;
    }
    return ResourceSingleton::Inst->HasResource(GetUIResourceId(uiName));
}

}  // namespace LightQz
