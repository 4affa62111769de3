/*
 * Provides index and vertex buffer types, and a service to create them, whose methods do nothing.
 * Constructors drop their arguments, getters return zero, null or an empty string, and the service
 * hands out null in place of a buffer. Code written against these signatures compiles, but must
 * not dereference a result or expect a stored length.
 */
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "kernel/core/LeakTracker.h"
#include "kernel/core/Singleton.h"
#include "kernel/core/SingletonDeclare.h"
#include "kernel/data/ShaderTypes.h"

namespace LightQz {

// Buffers that some engine signatures mention. The runtime's meshes have the data, so these hold none.

class IndexBuffer3D;
class VertexBuffer3D;

class RuvoIndexBuffer : public LeakTracker {
public:
    // The length is not stored: after construction with a len of 100, _nLen is still 0 and _vData
    // is empty.
    RuvoIndexBuffer(int32_t /*len*/, int32_t /*PriID*/, std::string_view /*strName*/) {}

    uint32_t BUFFERID() const { return 0; }
    // The auto&&... parameter accepts whatever arguments a call passes, so a wrong argument list
    // is not diagnosed here.
    void CreateIndexBuffer(auto&&...) {}
    void Dirty(auto&&...) {}
    IndexBuffer3D* GetBuffer() const { return nullptr; }
    void ReCreate(auto&&...) {}

    static inline uint32_t s_IndexBufferSize = 0;
    int32_t _nLen = 0, _PriID = 0;
    std::vector<uint32_t> _vData;
    IndexBuffer3D* _buffer = nullptr;
};

class RuvoVertexBuffer : public LeakTracker {
public:
    RuvoVertexBuffer(int32_t /*nums*/, int32_t /*PriID*/, int32_t /*uVertexIndex*/, eVertexType /*bufferFormat*/,
                     std::string_view /*strName*/) {}

    uint32_t BUFFERID() const { return 0; }
    std::string BufferFormat() const { return {}; }
    void CreateBuffer(auto&&...) {}
    void Dirty(auto&&...) {}
    VertexBuffer3D* GetBuffer() const { return nullptr; }
    void ReCreate(auto&&...) {}

    static inline uint32_t s_VertexBufferSize = 0;
    eVertexType m_BufferFormat = eVertexType::ePosition;
    int32_t m_PriID = 0, m_VertexIndex = 0, m_VertexNums = 0;
    std::vector<float> m_vData;
    VertexBuffer3D* m_buffer = nullptr;
};

/// Nothing creates this service.
class VertexBufferManager : public Singleton {
public:
    static inline VertexBufferManager* Inst = nullptr;
    VertexBufferManager()
        : Singleton(false, eSingletonInitDeclare::eContext3DBuffer, eSingletonDeclare::eContext3DBuffer) {}

    void InitSingleton() override {}
    void UnInitSingleton() override {}
    // Callers get null whatever they pass, and m_mapAllVertexBuffer gains no entry.
    RuvoVertexBuffer* CreateVertexBuffer(auto&&...) { return nullptr; }
    RuvoIndexBuffer* CreateIndexBuffer(auto&&...) { return nullptr; }
    void DeleteVertexBuffer(auto&&...) {}
    void DeleteIndexBuffer(auto&&...) {}

    // These are raw pointers: clearing or destroying the maps would not delete the buffers.
    std::unordered_map<uint32_t, RuvoVertexBuffer*> m_mapAllVertexBuffer;
    std::unordered_map<uint32_t, RuvoIndexBuffer*> m_mapAllIndexBuffer;
};

}  // namespace LightQz
