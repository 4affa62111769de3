#pragma once

#include <cstdint>
#include <memory>

#include "kernel/core/Singleton.h"
#include "objects/engine/ObjectTypes.h"

namespace runtime {
class Texture;
}

namespace LightQz {

class CombinePlaneManager;
class CombinePlaneObjectListBase;
class UIObjectManager;

/// The service through which the engine creates and moves combined quads, such as the ground shadows of display
/// objects. The quads of `eCT_Object` have one node each; those of the other types belong to the list that was
/// registered for the type.
///
/// A caller holds a combined id, which is the type's value x 100000000 plus the id within the type. It is never 0.
/// Setters only store their values, which are drawn from the next `PrepareRender` on.
class UIObjectFactory : public Singleton {
public:
    static inline UIObjectFactory* Inst = nullptr;

    UIObjectFactory();
    ~UIObjectFactory() override;

    void InitSingleton() override;
    void UnInitSingleton() override { Destroy(); }
    void PrepareRender() override;

    /// Registers the list under its own type. Returns false and drops the list if the type has one already.
    bool AddCombineObject(std::unique_ptr<CombinePlaneObjectListBase> list);
    /// Returns null if no list is registered for the type.
    CombinePlaneObjectListBase* GetCombineObject(eCombineType type) const;
    /// Destroys the list of the type, which makes the ids of its quads invalid.
    void DestroyByType(eCombineType type);
    /// Destroys all single quads and all lists.
    void Destroy();

    /// Returns the combined id of a new quad, or -1 if no list is registered for the type.
    int32_t CreateCombineObject(eCombineType type, float x, float y, float sizeX, float sizeY);
    /// Returns the combined id of a new quad of the type `eCT_Object`.
    int32_t CreateObject(runtime::Texture* texture, bool isUI);
    void RemoveObject(int32_t id);
    void DestroyByID(int32_t id) { RemoveObject(id); }

    // These return false if the single quad or the list of the id does not exist.
    bool SetOffsetXY(int32_t id, float x, float y);
    bool SetScaleXY(int32_t id, float sizeX, float sizeY);
    bool SetVertex(int32_t id, float x, float y, float sizeX, float sizeY);
    bool SetUV(int32_t id, float offsetX, float offsetY, float scaleX, float scaleY);
    bool SetRGBA(int32_t id, float r, float g, float b, float a);

    /// For `eCT_Object` it reaches only the quads that were created with `isUI` false.
    void SetVisibleByType(eCombineType type, bool show);
    /// Only single quads can be hidden by id.
    void SetVisibleById(int32_t id, bool show);
    void SetDepth(int32_t id, int32_t depth);

private:
    /// Calls `onQuad` with the record of a single quad, or `onList` with the list and the id within it.
    template <class OnQuad, class OnList>
    bool Dispatch(int32_t id, OnQuad onQuad, OnList onList);

    std::unique_ptr<CombinePlaneManager> m_manager;
    std::unique_ptr<UIObjectManager> m_uiManager;
};

}  // namespace LightQz
