/*
 * Keeps the shadow quads in a limit pool and hands the pool's whole slot list to a single drawing
 * object each frame. That object is made by whichever comes first: initialisation, a new quad, an
 * update or a visibility change.
 */
#include "objects/overlays/quads/BottomShadowObjectList.h"

#include "objects/overlays/quads/BottomShadowObject.h"

namespace LightQz {

static_assert(BottomShadowObjectList::S_MAX_COUNT_PER_OBJECT == BottomShadowObject::kMaxCount);

BottomShadowObjectList::BottomShadowObjectList(eCombineType type)
    : CombinePlaneObjectListBase(type, std::make_unique<CombinePlaneInfoLimitPool>(S_MAX_COUNT_PER_OBJECT)) {}

BottomShadowObjectList::~BottomShadowObjectList() = default;

void BottomShadowObjectList::InitObjectList() {
    if (!m_bIsInited) {
        // Made only once, because a second object would replace the one that has received the
        // texture.
        m_Shadow = std::make_unique<BottomShadowObject>();
        m_bIsInited = true;
    }
}

int32_t BottomShadowObjectList::CreateNewObject(float x, float z, float sizeX, float sizeZ) {
    // The base call runs `InitObjectList`, so `m_Shadow` exists before the load callback can use
    // it.
    const int32_t id = CombinePlaneObjectListBase::CreateNewObject(x, z, sizeX, sizeZ);
    if (!m_texture) {
        constexpr int32_t kShadowTextureId = 4;
        m_texture.Request(kShadowTextureId,
                          [this](bool /*loaded*/) { m_Shadow->SetText(m_texture.Content<runtime::Texture>()); });
    }
    return id;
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
