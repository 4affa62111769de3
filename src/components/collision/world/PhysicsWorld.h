#pragma once

#include <string>

#include "kernel/containers/BetterList.h"
#include "kernel/data/WorldType.h"
#include "runtime/core/Delegate.h"
#include "runtime/core/Value.h"
#include "runtime/math/Shapes.h"

namespace runtime {
class Texture2D;
}

namespace LightQz {

/// Lets objects and cameras query the world without depending on the scene service, which fills the slots. While its
/// slot is empty, a query returns false, 0 or null, leaves its outputs unchanged and logs one error; the functions that
/// set the focus or its offset stay silent. On the ground, y is the world's z in a 3D game.
class PhysicsWorld {
public:
    using Path = BetterList<runtime::Vec3>;
    using GetPath = runtime::Delegate<bool(float, float, float, float, Path&)>;

    static void SetFocus2D(float x, float y);
    static void SetFocus3D(float x, float y, float z);
    static void SetWorldFocusOffset(float x, float y, float z);
    static void GetFocusLimit(float x, float y, runtime::Vec3& out);

    // These append to the caller's list.
    static bool FindPath(float x0, float y0, float x1, float y1, Path& path);
    static bool FindRoadPath(float x0, float y0, float x1, float y1, Path& path);
    static bool FindPathExtended(float x0, float y0, float x1, float y1, Path& path, const runtime::Value& sender);
    /// Writes the last point that can be reached on a straight line.
    static bool FindLinePath(float x0, float y0, float x1, float y1, runtime::Vec3& destination);

    static bool IsBlock2D(float x, float y);
    /// Returns true where the point can be reached.
    static bool IsBlock3D(float x, float y, float z);
    static bool RayMap(float x, float y, runtime::Vec3& worldPos, runtime::Rect& curWorldRect);
    static runtime::Texture2D* GetHeightMap();
    static float TryGetHeight(eWorldType world, float x, float y);
    static bool IsCurActiveSceneLoaded();

    /// Empties all slots.
    static void Reset();

    static inline runtime::Delegate<bool(float, float)> s_is2D;
    static inline runtime::Delegate<bool(float, float, float)> s_is3D;
    static inline runtime::Delegate<float(eWorldType, float, float)> s_GetHeight;
    static inline GetPath s_GetPath, s_GetRoadPath;
    static inline runtime::Delegate<bool(float, float, float, float, Path&, const runtime::Value&)> s_GetPathExtended;
    static inline runtime::Delegate<bool(float, float, float, float, runtime::Vec3&)> s_GetLinePath;
    static inline runtime::Delegate<void(float, float, runtime::Vec3&)> s_GetFocusLimit;
    static inline runtime::Delegate<void(float, float)> s_SetFocus2D;
    static inline runtime::Delegate<void(float, float, float)> s_SetFocus3D, s_SetFocusOffset;
    static inline runtime::Delegate<bool()> s_IsActiveWorldInited;
    static inline runtime::Delegate<runtime::Texture2D*()> s_GetHeightMap;
    static inline runtime::Delegate<bool(float, float, runtime::Vec3&, runtime::Rect&)> s_RayMap;
};

/// Lets the environment code set a float parameter of a world's post effect. The post-effect service fills the slot.
class PostEffectProxy {
public:
    static void SetPostEffect(int32_t worldType, int32_t effectType, const std::string& name, float value);

    static inline runtime::Delegate<void(int32_t, int32_t, const std::string&, float)> s_setPostEffect;
};

}  // namespace LightQz
