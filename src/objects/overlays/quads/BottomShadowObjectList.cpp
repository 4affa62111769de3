#include "objects/overlays/quads/BottomShadowObjectList.h"

#include "objects/overlays/quads/BottomShadowObject.h"
#include "resources/core/ResourceSingleton.h"

namespace LightQz {

static_assert(BottomShadowObjectList::S_MAX_COUNT_PER_OBJECT == BottomShadowObject::kMaxCount);

BottomShadowObjectList::BottomShadowObjectList(eCombineType type)
    : CombinePlaneObjectListBase(type, std::make_unique<CombinePlaneInfoLimitPool>(S_MAX_COUNT_PER_OBJECT)) {}

BottomShadowObjectList::~BottomShadowObjectList() {
    if (m_res != nullptr && ResourceSingleton::Inst != nullptr) {
        ResourceSingleton::Inst->UnLoadResource(m_res, runtime::Bind<&BottomShadowObjectList::OnLoaded>(this));
    }
}

void BottomShadowObjectList::InitObjectList() {
    if (!m_bIsInited) {
        m_Shadow = std::make_unique<BottomShadowObject>();
        m_bIsInited = true;
    }
}

int32_t BottomShadowObjectList::CreateNewObject(float x, float z, float sizeX, float sizeZ) {
    const int32_t id = CombinePlaneObjectListBase::CreateNewObject(x, z, sizeX, sizeZ);
    if (m_res == nullptr) {
        loadTexture();
    }
    return id;
}

void BottomShadowObjectList::loadTexture() {
    constexpr int32_t kShadowTextureId = 4;
    m_res = ResourceSingleton::Inst->LoadResourceByID(kShadowTextureId,
                                                      runtime::Bind<&BottomShadowObjectList::OnLoaded>(this));
    if (m_res != nullptr && m_res->IsLoaded()) {
        OnLoaded(*m_res);
    }
}

void BottomShadowObjectList::OnLoaded(Resource& resource) {
    m_Shadow->SetText(
        dynamic_cast<runtime::Texture*>(resource.InstantiateSceneNodeAndCombine(eCullLayerDefine::eCL_Default)));
}

void BottomShadowObjectList::Update() {
    InitObjectList();
    m_Shadow->Update(m_data->GetList());
}

void BottomShadowObjectList::SetVisible(bool show) {
    InitObjectList();
    m_Shadow->SetVisible(show);
}

}  // namespace LightQz
