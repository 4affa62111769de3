#pragma once

#include <memory>

#include "scene/core/SceneSingleton.h"

namespace LightQz {

class Map2D;
class SceneLayer2D;

/// The manager of the 2D maps.
class MapManager2D final : public MapManager {
public:
    /// The map that `SetActiveMap` named last, or null. Without one, the operations below return false or null and do
    /// nothing.
    Map2D* ActiveMap() const;

    std::shared_ptr<SceneLayer2D> layer() const;
    bool GetTransparent(float x, float y) const;
    void SetTransparent(float x, float y, bool transparent) const;
    void GetFocusLimit(float x, float y, runtime::Vec3& v) const override;

private:
    std::shared_ptr<Map> _CreateMap() const override;
};

/// The scene service of every game type that is not 3D. It adds the object factories of 2D maps.
class SceneSingleton2D final : public SceneSingleton {
public:
    /// Null in a 3D game.
    static SceneSingleton2D* Inst2D() { return dynamic_cast<SceneSingleton2D*>(Inst); }

    void InitSingleton() override;
    void UnInitSingleton() override;
    void PrepareRender() override;
    /// Does nothing, because `MapFocusHandler2D` measures the view itself.
    void OnReSize(float /*w*/, float /*h*/) override {}

    // These throw NullReferenceError while the service is not initialised.
    MapManager2D& Maps2D() const { return static_cast<MapManager2D&>(Maps()); }
    std::shared_ptr<SceneLayer2D> Layer() const { return Maps2D().layer(); }
    bool GetTransparent(float x, float y) const { return Maps2D().GetTransparent(x, y); }
    void SetTransparent(float x, float y, bool transparent) const { Maps2D().SetTransparent(x, y, transparent); }

private:
    std::unique_ptr<MapManager> _CreateMapManager() override { return std::make_unique<MapManager2D>(); }
    void InitPhysicsWorld() override;
    void InitObjectFactroy() override;
};

}  // namespace LightQz
