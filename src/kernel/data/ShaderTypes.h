#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace LightQz {

enum class eRenderQueue : int32_t {
    eBackGroundQueue = 1000,
    eGeometryQueue = 2000,
    eTransparentQueue = 3000,
    eOverlayQueue = 4000,
};

/// Render states that materials set through shader properties.
enum class eRenderState : int32_t { eSrcBlend = 1, eDstBlend, eCullMode, eMax = 1000 };

/// Kinds of shader properties.
enum class eShaderDataType : int32_t {
    eFloat = 1,
    eFloat2,
    eFloat3,
    eRange,
    eFloat4,
    eColor,
    e2D,
    eFloat3x3,
    eFloat3x4,
    eFloat4x4,
    eFloatArray,
    eVectorArray,
    eMatrixArray,
    eEmpty = 100,
};

/// How a texture is sampled and stored.
enum class eTexProgram : int32_t {
    eLinear,
    eNearest,
    eMipnone,
    eNomip,
    eMiplinear,
    eMipnearest,
    eRepeat,
    eWrap,
    eClamp,
    eDx1,
    eDx5,
    eAnisotropic2x,
    eAnisotropic4x,
    eAnisotropic8x,
    eFromTextue,
};

enum class eVertexType : int32_t {
    ePosition,
    eNormal,
    eTangent,
    eColor,
    eUV,
    eUV1,
    eUV2,
    eUV3,
    eWeight,
    eWeightIndex,
    eFloat2,
    eFloat3,
    eFloat4,
    eTimes,
    eInstance,
    eError = 100,
};

struct RenderQueue {
    /// The base queue that a queue number belongs to.
    static int32_t GetBaseRenderQueue(int32_t flag);
};

struct RenderState {
    /// Convert between a state and its shader property name. Unknown input gives an empty string or `eMax`.
    static std::string_view IndexToString(int32_t val);
    static eRenderState StringToEnum(std::string_view val);
};

struct ShaderDataType {
    /// Both return `eEmpty` for unknown input. `eMatrixArray` cannot be converted from a number.
    static eShaderDataType GetShaderDataTypeByUint(int32_t u);
    static eShaderDataType GetShaderDataTypeByString(std::string_view str);
};

/// Conversions for `eTexProgram`. Unknown numbers and strings throw OutOfRanceError. So does `eFromTextue`, whose
/// meaning depends on the texture.
struct TexProgram {
    static eTexProgram GetTexProgramByUint(int32_t u);
    static std::string_view GetTexProgramString(eTexProgram str);
    static eTexProgram GetTexProgramByString(std::string_view str);
    /// The sampling description, such as "<2d,point,dxt1,repeat>". `uFlag` is 1 for plain textures, 2 for dxt1, 3 for
    /// dxt5.
    static std::string GetTexString(int32_t uFlag, eTexProgram sam, eTexProgram lerp);

    static constexpr std::string_view s_Linear = "<2d,linear,", s_Point = "<2d,point,";
    static constexpr std::string_view s_Dx1Linear = "<2d,linear,dxt1,", s_Dx1Point = "<2d,point,dxt1,";
    static constexpr std::string_view s_Dx5Linear = "<2d,linear,dxt5,", s_Dx5Point = "<2d,point,dxt5,";
};

struct VertexType {
    static eVertexType IntToType(int32_t val);
    static std::string_view Type2String(eVertexType val);
    /// Converts the attribute names that shaders use; any other name gives `eColor`.
    static eVertexType String2Define(std::string_view str);
    /// The number of components.
    static int32_t Type2Num(eVertexType val);
    static std::string_view TypeNum2Format(int32_t nNum);

    static constexpr std::string_view s_AllFormat[] = {"bytes4", "float1", "float2", "float3", "float4"};
};

}  // namespace LightQz
