/*
 * Routes each call by the type that is packed into the combined id. Ids of `eCT_Object` go to the
 * manager of single quads, and the others to the list registered for their type. Creation packs
 * the type and local id together, and later calls split them again. Both managers take their
 * changes to the screen in `PrepareRender`.
 */
#include "objects/overlays/quads/UIObjectFactory.h"

#include "kernel/core/LDebug.h"
#include "kernel/core/SingletonDeclare.h"
#include "objects/overlays/quads/CombinePlaneManager.h"
#include "objects/overlays/quads/UIObjectManager.h"

namespace LightQz {
namespace {

constexpr int32_t kIdsPerType = CombinePlaneInfoBasePool::S_MAX_ID_LIMIT;

// With the type value 3 and the local id 7 the result is 300000007. Local ids must stay below
// 100000000, or they would run into the next type. In 32 bits the full range fits for type values
// up to 20.
int32_t ReParseId(eCombineType type, int32_t localId) {
    return localId + CombineType::eCombineTypeToValue(type) * kIdsPerType;
}

eCombineType ParseIdToType(int32_t id) {
    return CombineType::Value2eCombineType(id / kIdsPerType);
}

// The remainder keeps the sign, so -1 stays -1 and a list ignores it.
int32_t ParseIdToId(int32_t id) {
    return id % kIdsPerType;
}

}  // namespace

// Both managers exist from construction on, so lists can be registered before `InitSingleton`,
// which then initialises them.
UIObjectFactory::UIObjectFactory()
    : Singleton(true, eSingletonInitDeclare::eUIObjectFactory, eSingletonDeclare::eUIObjectFactory),
      m_manager(std::make_unique<CombinePlaneManager>()),
      m_uiManager(std::make_unique<UIObjectManager>()) {}

// Defined here because the header only declares the manager types, and `unique_ptr` needs them
// complete to destroy them.
UIObjectFactory::~UIObjectFactory() = default;

void UIObjectFactory::InitSingleton() {
    m_manager->InitManager();
}

void UIObjectFactory::PrepareRender() {
    m_manager->Update();
    m_uiManager->Update();
}

bool UIObjectFactory::AddCombineObject(std::unique_ptr<CombinePlaneObjectListBase> list) {
    // Single quads have their own manager, so this type never gets a list.
    if (list != nullptr && list->eType() == eCombineType::eCT_Object) {
        LDebug::Error("非组合对象没必要增加对象");
        return false;
    }
    return list != nullptr && m_manager->AddCombineObject(std::move(list));
}

CombinePlaneObjectListBase* UIObjectFactory::GetCombineObject(eCombineType type) const {
    if (type == eCombineType::eCT_Object) {
        LDebug::Error("非组合对象无法获得实例");
    }
    // For `eCT_Object` the lookup still runs after the error, and finds nothing because
    // `AddCombineObject` refuses that type.
    return m_manager->GetObject(type);
}

void UIObjectFactory::DestroyByType(eCombineType type) {
    if (type == eCombineType::eCT_Object) {
        LDebug::Error("非组合对象不可以用这个接口销毁");
    }
    // Single quads are not touched, even when the type is `eCT_Object`.
    m_manager->DestroyByType(type);
}

// The managers themselves remain, and the list manager stays initialised, so a list added
// afterwards is initialised at once.
void UIObjectFactory::Destroy() {
    m_uiManager->Destroy();
    m_manager->Destroy();
}

int32_t UIObjectFactory::CreateCombineObject(eCombineType type, float x, float y, float sizeX, float sizeY) {
    CombinePlaneObjectListBase* list = m_manager->GetObject(type);
    // The list decides what the coordinates mean: the shadow list takes `y` as z on the ground.
    return list != nullptr ? ReParseId(type, list->CreateNewObject(x, y, sizeX, sizeY)) : -1;
}

int32_t UIObjectFactory::CreateObject(runtime::Texture* texture, bool isUI) {
    return ReParseId(eCombineType::eCT_Object, m_uiManager->CreateNewObject(texture, isUI));
}

void UIObjectFactory::RemoveObject(int32_t id) {
    if (ParseIdToType(id) == eCombineType::eCT_Object) {
        m_uiManager->DestroyByID(ParseIdToId(id));
    } else if (CombinePlaneObjectListBase* list = m_manager->GetObject(ParseIdToType(id))) {
        list->RemoveObject(ParseIdToId(id));
    }
}

// The setters share this routing and pass the same change in two forms, one for a record and one
// for a list with a local id.
template <class OnQuad, class OnList>
bool UIObjectFactory::Dispatch(int32_t id, OnQuad onQuad, OnList onList) {
    if (ParseIdToType(id) == eCombineType::eCT_Object) {
        UIQuadObject* quad = m_uiManager->Find(ParseIdToId(id));
        if (quad != nullptr) {
            onQuad(quad->Data());
        }
        return quad != nullptr;
    }
    CombinePlaneObjectListBase* list = m_manager->GetObject(ParseIdToType(id));
    if (list != nullptr) {
        onList(*list, ParseIdToId(id));
    }
    // For a list, true means only that the list exists. If it does not know the local id, the pool
    // logs a warning and the result is still true.
    return list != nullptr;
}

bool UIObjectFactory::SetVertex(int32_t id, float x, float y, float sizeX, float sizeY) {
    return Dispatch(
        id, [=](auto& quad) { quad.SetVertex(x, y, sizeX, sizeY); },
        [=](auto& list, int32_t local) { list.SetVertex(local, x, y, sizeX, sizeY); });
}

bool UIObjectFactory::SetOffsetXY(int32_t id, float x, float y) {
    return Dispatch(
        id, [=](auto& quad) { quad.SetOffsetXY(x, y); },
        [=](auto& list, int32_t local) { list.SetOffsetXY(local, x, y); });
}

bool UIObjectFactory::SetScaleXY(int32_t id, float sizeX, float sizeY) {
    return Dispatch(
        id, [=](auto& quad) { quad.SetScaleXY(sizeX, sizeY); },
        [=](auto& list, int32_t local) { list.SetScaleXY(local, sizeX, sizeY); });
}

bool UIObjectFactory::SetUV(int32_t id, float offsetX, float offsetY, float scaleX, float scaleY) {
    return Dispatch(
        id, [=](auto& quad) { quad.SetUV(offsetX, offsetY, scaleX, scaleY); },
        [=](auto& list, int32_t local) { list.SetUV(local, offsetX, offsetY, scaleX, scaleY); });
}

bool UIObjectFactory::SetRGBA(int32_t id, float r, float g, float b, float a) {
    return Dispatch(
        id, [=](auto& quad) { quad.SetRGBA(r, g, b, a); },
        [=](auto& list, int32_t local) { list.SetRGBA(local, r, g, b, a); });
}

void UIObjectFactory::SetVisibleByType(eCombineType type, bool show) {
    if (type == eCombineType::eCT_Object) {
        m_uiManager->SetAllVisible(show);
    } else if (CombinePlaneObjectListBase* list = m_manager->GetObject(type)) {
        list->SetVisible(show);
    }
}

void UIObjectFactory::SetVisibleById(int32_t id, bool show) {
    const eCombineType type = ParseIdToType(id);
    if (type == eCombineType::eCT_Object) {
        if (UIQuadObject* quad = m_uiManager->Find(ParseIdToId(id))) {
            quad->SetVisible(show);
        }
    } else if (type != eCombineType::eCT_Error) {
        LDebug::Error("组合对象不可以用id来设置是否可见性，请使用SetVisibleByType");
    }
}

// Only single quads have a depth of their own; for other ids the call does nothing.
void UIObjectFactory::SetDepth(int32_t id, int32_t depth) {
    if (ParseIdToType(id) == eCombineType::eCT_Object) {
        if (UIQuadObject* quad = m_uiManager->Find(ParseIdToId(id))) {
            quad->SetDepth(depth);
        }
    }
}

}  // namespace LightQz
