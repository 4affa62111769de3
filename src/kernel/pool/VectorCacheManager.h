#pragma once

#include "kernel/core/Singleton.h"
#include "kernel/pool/VectorCache.h"
#include "runtime/graphics/Mesh.h"
#include "runtime/math/Matrix.h"

namespace runtime {
class Transform;
}

namespace LightQz {

class SceneNodeOption;

/// The shared caches of lists and arrays, one for each common element type.
class VectorCacheManager : public Singleton {
public:
    static inline VectorCacheManager* Inst = nullptr;

    VectorCacheManager();
    ~VectorCacheManager() override;

    void InitSingleton() override;
    void UnInitSingleton() override {}
    void SingletonUpdate(double fTime, float fDTime) override;

    VectorCache<bool>& boolCache() { return m_boolCache; }
    VectorCache<float>& floatCache() { return m_floatCache; }
    VectorCache<int32_t>& intCache() { return m_intCache; }
    VectorCache<std::string>& strCache() { return m_strCache; }
    VectorCache<uint8_t>& byteCache() { return m_byteCache; }
    VectorCache<runtime::Vec2>& vec2Cache() { return m_vec2Cache; }
    VectorCache<runtime::Vec3>& vec3Cache() { return m_vec3Cache; }
    VectorCache<runtime::Vec4>& vec4Cache() { return m_vec4Cache; }
    VectorCache<runtime::Color>& colorCache() { return m_colorCache; }
    VectorCache<runtime::BoneWeight>& weightCache() { return m_weightCache; }
    VectorCache<runtime::Mat4>& matrixCache() { return m_matrixCache; }
    // Main thread only.
    VectorCache<runtime::Ref<runtime::Transform>>& transCache() { return m_transCache; }
    VectorCache<runtime::Ref<SceneNodeOption>>& gameOptionCache() { return m_gameOptionCache; }

private:
    VectorCache<bool> m_boolCache;
    VectorCache<float> m_floatCache;
    VectorCache<int32_t> m_intCache;
    VectorCache<std::string> m_strCache;
    VectorCache<uint8_t> m_byteCache;
    VectorCache<runtime::Vec2> m_vec2Cache;
    VectorCache<runtime::Vec3> m_vec3Cache;
    VectorCache<runtime::Vec4> m_vec4Cache;
    VectorCache<runtime::Color> m_colorCache;
    VectorCache<runtime::BoneWeight> m_weightCache;
    VectorCache<runtime::Mat4> m_matrixCache;
    VectorCache<runtime::Ref<runtime::Transform>> m_transCache;
    VectorCache<runtime::Ref<SceneNodeOption>> m_gameOptionCache;

    const float m_fDurationTime = 5;  // seconds between two checks for idle arrays
    float m_fDeltaTime = 0;           // seconds since the last check
};

}  // namespace LightQz
