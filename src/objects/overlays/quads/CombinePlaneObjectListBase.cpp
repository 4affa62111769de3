/*
 * Creates quads in the pool and passes changes on to it by id. The setters drop negative ids here,
 * such as the -1 of a failed creation, because the pool would log a warning for them.
 */
#include "objects/overlays/quads/CombinePlaneObjectListBase.h"

namespace LightQz {

int32_t CombinePlaneObjectListBase::CreateNewObject(float x, float y, float sizeX, float sizeY) {
    // This is a virtual call, so a quad can be created before the manager has initialised the
    // list.
    InitObjectList();
    const int32_t id = m_data->CreateCombineBase();
    // Only position and size are set. The UV and colour keep their defaults, since removed records
    // are reset before reuse.
    m_data->SetVertex(id, x, y, sizeX, sizeY);
    return id;
}

void CombinePlaneObjectListBase::RemoveObject(int32_t id) {
    if (id >= 0) {
        m_data->RemoveObject(id);
    }
}

void CombinePlaneObjectListBase::SetVertex(int32_t id, float x, float y, float sizeX, float sizeY) {
    if (id >= 0) {
        m_data->SetVertex(id, x, y, sizeX, sizeY);
    }
}

void CombinePlaneObjectListBase::SetOffsetXY(int32_t id, float x, float y) {
    if (id >= 0) {
        m_data->SetOffsetXY(id, x, y);
    }
}

void CombinePlaneObjectListBase::SetScaleXY(int32_t id, float sizeX, float sizeY) {
    if (id >= 0) {
        m_data->SetScaleXY(id, sizeX, sizeY);
    }
}

void CombinePlaneObjectListBase::SetUV(int32_t id, float offsetX, float offsetY, float scaleX, float scaleY) {
    if (id >= 0) {
        m_data->SetUV(id, offsetX, offsetY, scaleX, scaleY);
    }
}

void CombinePlaneObjectListBase::SetRGBA(int32_t id, float r, float g, float b, float a) {
    if (id >= 0) {
        m_data->SetRGBA(id, r, g, b, a);
    }
}

}  // namespace LightQz
