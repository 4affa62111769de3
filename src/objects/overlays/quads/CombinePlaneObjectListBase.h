#pragma once

#include <cstdint>
#include <memory>

#include "objects/engine/ObjectTypes.h"
#include "objects/overlays/quads/CombinePlaneInfoPools.h"

namespace LightQz {

/// The quads of one combine type. It keeps their slots in a pool, and a subclass draws the slots in `Update`. Its owner
/// registers it with `UIObjectFactory`, which forwards the calls. Negative ids are ignored.
class CombinePlaneObjectListBase {
public:
    virtual ~CombinePlaneObjectListBase() = default;

    eCombineType eType() const { return m_eType; }
    /// Creates what the list needs for drawing. It may be called more than once.
    virtual void InitObjectList() { m_bIsInited = true; }
    /// Passes the slots to the shader. It is called once a frame, after all updates.
    virtual void Update() = 0;
    virtual void SetVisible(bool show) = 0;

    /// Returns the id of the new quad.
    virtual int32_t CreateNewObject(float x, float y, float sizeX, float sizeY);
    void RemoveObject(int32_t id);
    void SetVertex(int32_t id, float x, float y, float sizeX, float sizeY);
    void SetOffsetXY(int32_t id, float x, float y);
    void SetScaleXY(int32_t id, float sizeX, float sizeY);
    void SetUV(int32_t id, float offsetX, float offsetY, float scaleX, float scaleY);
    void SetRGBA(int32_t id, float r, float g, float b, float a);
    int32_t GetRenderCount() const { return m_data->GetRenderCount(); }

protected:
    CombinePlaneObjectListBase(eCombineType type, std::unique_ptr<CombinePlaneInfoBasePool> pool)
        : m_data(std::move(pool)), m_eType(type) {}

    std::unique_ptr<CombinePlaneInfoBasePool> m_data;
    bool m_bIsInited = false;

private:
    eCombineType m_eType;
};

}  // namespace LightQz
