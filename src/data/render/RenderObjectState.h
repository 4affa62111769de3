#pragma once

#include <cstdint>

#include "kernel/pool/PoolBase.h"
#include "runtime/core/Object.h"
#include "runtime/math/Matrix.h"

namespace runtime {
class Camera;
class Node;
class Shader;
}  // namespace runtime

namespace LightQz {

class SCENENODEOPTIONS;

/// One entry of the legacy render lists. The runtime's cameras draw without them.
class RenderObjectState : public PoolObject {
public:
    static constexpr ePoolObjectType kPoolType = ePoolObjectType::eRenderState;
    RenderObjectState() : PoolObject(kPoolType) {}

    /// Keeps the primitive, the matrix and the material.
    void Initialize() override;
    void Destroy() override;

    runtime::Ref<runtime::Node> _cur;
    uint32_t _RD = 0;
    int32_t _PrimitiveID = 0;  // the submesh
    int32_t _PassIndex = 0;    // the shader pass
    float _depth = 0;
    runtime::Mat4 _sceneMatrix;
    int32_t _MatID = 0;
    runtime::Ref<runtime::Shader> _Shader;
    int32_t _RenderQueue = 0;
    int32_t _SortingOrder = 0;
    SCENENODEOPTIONS* _go = nullptr;
    runtime::Ref<runtime::Camera> _camera;
};

class RenderObjectStatePool : public PoolBase {
public:
    RenderObjectStatePool() : PoolBase(2048) {}

protected:
    std::unique_ptr<PoolObject> _Create() override { return std::make_unique<RenderObjectState>(); }
};

}  // namespace LightQz
