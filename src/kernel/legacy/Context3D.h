/*
 * Lets code that names a GPU context and its resources compile and run without drawing. No method
 * reads or writes a field, so calls can come in any order, and the fields keep their initial
 * values until a caller assigns others. As the create functions return null, a caller must test
 * the result before it uses it. The structs at the end hold the strings that name rendering modes;
 * nothing here interprets them.
 */
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace runtime {
// A forward declaration is enough because only pointers to it are returned. Code that uses the
// object's members must include its definition.
class Texture;
}

namespace LightQz {

// Rendering types that some engine signatures mention, like those of Stage.h. Every operation accepts any arguments and
// does nothing, and the factories return null.

class IndexBuffer3D {
public:
    void dispose() {}
    // `auto&&...` makes this a template that takes arguments of differing number and type,
    // including none. The arguments are still evaluated at the call, so their side effects remain.
    // A bare braced list does not compile, since no type can be deduced from it.
    void uploadFromByteArray(auto&&...) {}
    void uploadFromVector(auto&&...) {}
};

class VertexBuffer3D {
public:
    void dispose() {}
    void uploadFromByteArray(auto&&...) {}
    void uploadFromVector(auto&&...) {}
};

class Program3D {
public:
    void dispose() {}
    void upload(auto&&...) {}
};

class TextureBase {
public:
    void dispose() {}
};

// Not derived from `TextureBase`, so it has no `dispose` and does not convert to that type.
class CubeTexture {
public:
    void uploadCompressedTextureFromByteArray(auto&&...) {}
    void uploadFromBitmapData(auto&&...) {}
    void uploadFromByteArray(auto&&...) {}
};

// `Stage3D` holds a pointer to this class that starts null, and its request functions do not set
// it.
class Context3D {
public:
    IndexBuffer3D* createIndexBuffer(auto&&...) { return nullptr; }
    VertexBuffer3D* createVertexBuffer(auto&&...) { return nullptr; }
    VertexBuffer3D* createVertexBufferForInstances(auto&&...) { return nullptr; }
    Program3D* createProgram() { return nullptr; }
    runtime::Texture* createTexture(auto&&...) { return nullptr; }
    runtime::Texture* createRectangleTexture(auto&&...) { return nullptr; }

    void clear(auto&&...) {}
    void configureBackBuffer(auto&&...) {}
    void dispose(auto&&...) {}
    void drawToBitmapData(auto&&...) {}
    void drawTriangles(auto&&...) {}
    void drawTrianglesInstanced(auto&&...) {}
    void present() {}
    void setBlendFactors(auto&&...) {}
    void setColorMask(auto&&...) {}
    void setCulling(auto&&...) {}
    void setDepthTest(auto&&...) {}
    void setFillMode(auto&&...) {}
    void setProgram(auto&&...) {}
    void setProgramConstantsFromByteArray(auto&&...) {}
    void setProgramConstantsFromMatrix(auto&&...) {}
    void setProgramConstantsFromVector(auto&&...) {}
    void setRenderToBackBuffer() {}
    void setRenderToTexture(auto&&...) {}
    void setSamplerStateAt(auto&&...) {}
    void setScissorRectangle(auto&&...) {}
    void setStencilActions(auto&&...) {}
    void setStencilReferenceValue(auto&&...) {}
    void setTextureAt(auto&&...) {}
    void setVertexBufferAt(auto&&...) {}

    // `configureBackBuffer` does not update these sizes. They stay 0 unless assigned, so check
    // them before dividing by one, for example for an aspect ratio.
    int32_t backBufferHeight = 0, backBufferWidth = 0;
    int32_t maxBackBufferHeight = 0, maxBackBufferWidth = 0;
    std::string driverInfo, profile;
    bool enableErrorChecking = false, supportsVideoTexture = false;
    float totalGPUMemory = 0;
};

struct Context3DBlendFactor {
    static constexpr std::string_view DESTINATION_ALPHA = "destinationAlpha", DESTINATION_COLOR = "destinationColor",
                                      ONE = "one", ONE_MINUS_DESTINATION_ALPHA = "oneMinusDestinationAlpha",
                                      ONE_MINUS_DESTINATION_COLOR = "oneMinusDestinationColor",
                                      ONE_MINUS_SOURCE_ALPHA = "oneMinusSourceAlpha",
                                      ONE_MINUS_SOURCE_COLOR = "oneMinusSourceColor", SOURCE_ALPHA = "sourceAlpha",
                                      SOURCE_COLOR = "sourceColor", ZERO = "zero";
};

struct Context3DCompareMode {
    static constexpr std::string_view ALWAYS = "always", EQUAL = "equal", GREATER = "greater",
                                      GREATER_EQUAL = "greaterEqual", LESS = "less", LESS_EQUAL = "lessEqual",
                                      NEVER = "never", NOT_EQUAL = "notEqual";
};

struct Context3DTextureFormat {
    // "BGRA" is upper case, unlike the other values, and string comparison is case-sensitive.
    static constexpr std::string_view BGR_PACKED = "bgr_packed", BGRA = "BGRA", BGRA_PACKED = "bgra_packed",
                                      COMPRESSED = "compressed", COMPRESSED_ALPHA = "compressed_alpha";
};

struct Context3DTriangleFace {
    static constexpr std::string_view BACK = "back", FRONT = "front", FRONT_AND_BACK = "frontAndBack", NONE = "none";
};

struct Context3DVertexBufferFormat {
    static constexpr std::string_view BYTES_4 = "bytes4", FLOAT_1 = "float1", FLOAT_2 = "float2", FLOAT_3 = "float3",
                                      FLOAT_4 = "float4";
};

}  // namespace LightQz
