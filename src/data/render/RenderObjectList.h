/*
 * Takes the calls of a render list and a culler and does nothing with them. Setters drop their
 * argument, queries return false, and no method here fills a list or changes a field. Code that
 * calls these types therefore compiles and runs, but gets no objects and no order from them.
 */
#pragma once

#include <string_view>
#include <vector>

#include "kernel/core/LeakTracker.h"
#include "runtime/core/Delegate.h"
#include "runtime/math/Shapes.h"

namespace runtime {
class Camera;
}

namespace LightQz {

// Legacy types for collecting, sorting and culling a camera's objects. The runtime's cameras do that work; the camera
// worlds still hold these objects, which stay empty.

class RenderObjectState;
class Stage3DProxy;

using OnRenderList = runtime::Delegate<void(Stage3DProxy*)>;

class RenderObjectList : public LeakTracker {
public:
    // All modes have the value 0, so they cannot be told apart at run time, and a `switch` with
    // two of them as labels would not compile.
    enum : int32_t {
        SORTBYDEPTHFARTONEAR = 0,
        SORTBYDEPTHNEARTOFAR = 0,
        SORTBYRENDERSTATE = 0,
        SORTBYMESHID = 0,
        SORTBYRENDERQUEUE = 0,
        NOTSORT = 0,
    };

    explicit RenderObjectList(std::string_view /*strName*/ = {}) {}

    // The queries return constants and do not read the public fields of similar name below, so
    // assigning a field does not change the answer.
    bool DrawBackbuffer() const { return false; }
    void SetDrawBackbuffer(bool) {}
    bool NotDraw() const { return false; }
    void SetNotDraw(bool) {}
    bool OpenCull() const { return false; }
    void SetOpenCull(bool) {}

    // The `auto&&...` parameters accept any number and type of arguments. The caller still
    // evaluates them, so their side effects remain.
    void Clear() {}
    void OnCullEnd(auto&&...) {}
    void Sort(auto&&...) {}
    void SortSpecial(auto&&...) {}
    void Render(auto&&...) {}
    void _Render(auto&&...) {}
    static void Merge(auto&&...) {}
    static void MergeRecursion(auto&&...) {}
    static void MergeSort(auto&&...) {}
    // False for both orders of a pair means that neither comes first.
    static bool MergeCompare1(auto&&...) { return false; }
    static bool MergeCompare2(auto&&...) { return false; }

    bool m_bCull = false, _NeedLastRenderListOutputResult = false, m_bNotDraw = false, m_bDrawBackbuffer = false;
    OnRenderList _PreRenderlist, _PostRenderlist;
    // Plain pointers: the lists do not own their entries.
    std::vector<RenderObjectState*> m_vRenderList, m_vSpecialRenderList, m_vRenderListTemp;
};

class VisibleCuller : public LeakTracker {
public:
    // The camera is not stored, so `m_cam` stays empty after construction whatever is passed.
    explicit VisibleCuller(runtime::Camera* /*cam*/ = nullptr, std::string_view /*strName*/ = {}) {}

    void UseCameraData() {}
    void Clear() {}
    void Cull(auto&&...) {}
    void CullNode(auto&&...) {}
    void CullOutter(auto&&...) {}

    runtime::Ref<runtime::Camera> m_cam;
    runtime::Vec3 m_CameraPos, m_CameraDir;
    std::vector<runtime::Plane> m_frustum;
    std::vector<RenderObjectState*> _CullResult;
};

}  // namespace LightQz
