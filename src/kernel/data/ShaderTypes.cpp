/*
 * Translates the engine's shader enumerations to and from numbers, shader property names and the
 * words of sampling descriptions. Most conversions are lookups in constant tables whose positions
 * stand for enum values, so a table and its enum have to change together. The way unknown input is
 * handled differs by type: render states, data types and most vertex lookups fall back to a fixed
 * value, while texture programs, unknown vertex types in Type2String and format numbers outside
 * the table throw. No state is kept between calls.
 */
#include "kernel/data/ShaderTypes.h"

#include <algorithm>

#include "kernel/core/EngineErrors.h"
#include "kernel/data/EnumTools.h"

namespace LightQz {

namespace {

constexpr std::string_view kRenderStates[] = {"_SrcBlend", "_DstBlend", "_Cull"};  // for the values from 1 on

constexpr std::string_view kTexPrograms[] = {
    // in the order of the enum, up to eFromTextue
    "linear", "point", "mipnone", "nomip", "miplinear",     "mipnearest",    "repeat",
    "wrap",   "clamp", "dx1",     "dx5",   "anisotropic2x", "anisotropic4x", "anisotropic8x",
};

struct VertexFacts {
    std::string_view name;
    int32_t components;
};
// A name does not identify a type: the four UV sets share "uv", and eFloat2 to eTimes share
// "effect". Only the component count tells some of them apart.
constexpr VertexFacts kVertexTypes[] = {
    // in the order of the enum, up to eInstance; stored shader descriptions use these names
    {"posistion", 3}, {"normal", 3}, {"tan", 4},    {"color", 4},  {"uv", 2},
    {"uv", 2},        {"uv", 2},     {"uv", 2},     {"weight", 2}, {"weightindex", 2},
    {"effect", 2},    {"effect", 3}, {"effect", 4}, {"effect", 4}, {"instance", 1},
};

}  // namespace

// Integer division drops the offset within a queue, so 2450 gives 2000. The clamp then covers
// numbers outside the bases: 500 first becomes 0 and ends as 1000, and 5000 ends as 4000.
int32_t RenderQueue::GetBaseRenderQueue(int32_t flag) {
    return std::clamp(flag / 1000 * 1000, 1000, 4000);
}

std::string_view RenderState::IndexToString(int32_t val) {
    return val >= 1 && val <= 3 ? kRenderStates[val - 1] : std::string_view();
}

// The enum starts at 1 and the table at 0, hence the added 1: "_Cull" is found at position 2 and
// gives 3, which is eCullMode.
eRenderState RenderState::StringToEnum(std::string_view val) {
    const auto found = std::ranges::find(kRenderStates, val);
    return found == std::end(kRenderStates) ? eRenderState::eMax : static_cast<eRenderState>(found - kRenderStates + 1);
}

eShaderDataType ShaderDataType::GetShaderDataTypeByUint(int32_t u) {
    return EnumInRange(u, eShaderDataType::eFloat, eShaderDataType::eVectorArray, eShaderDataType::eEmpty);
}

// Unlike the conversion from a number, this one also yields eMatrixArray.
eShaderDataType ShaderDataType::GetShaderDataTypeByString(std::string_view str) {
    static constexpr std::pair<std::string_view, eShaderDataType> kNames[] = {
        {"float", eShaderDataType::eFloat},
        {"float2", eShaderDataType::eFloat2},
        {"float3", eShaderDataType::eFloat3},
        {"range", eShaderDataType::eRange},
        {"float4", eShaderDataType::eFloat4},
        {"color", eShaderDataType::eColor},
        {"2d", eShaderDataType::e2D},
        {"float3x3", eShaderDataType::eFloat3x3},
        {"float3x4", eShaderDataType::eFloat3x4},
        {"float4x4", eShaderDataType::eFloat4x4},
        {"floatArray", eShaderDataType::eFloatArray},
        {"vectorArray", eShaderDataType::eVectorArray},
        {"matrixArray", eShaderDataType::eMatrixArray},
    };
    const eShaderDataType* type = FindByName(kNames, str);
    return type != nullptr ? *type : eShaderDataType::eEmpty;
}

eTexProgram TexProgram::GetTexProgramByUint(int32_t u) {
    // eFromTextue doubles as the fallback for numbers out of range, so the single check below
    // rejects both it and unknown values.
    const eTexProgram program =
        EnumInRange(u, eTexProgram::eLinear, eTexProgram::eAnisotropic8x, eTexProgram::eFromTextue);
    if (program == eTexProgram::eFromTextue) {
        throw OutOfRanceError();
    }
    return program;
}

// The number goes through GetTexProgramByUint first because the table has no entry for
// eFromTextue; whatever passes is a valid index from 0 to 13.
std::string_view TexProgram::GetTexProgramString(eTexProgram str) {
    return kTexPrograms[static_cast<int32_t>(GetTexProgramByUint(static_cast<int32_t>(str)))];
}

// A failed search yields the table size, 14, which is the value of eFromTextue and therefore makes
// GetTexProgramByUint throw. Adding a name without its enum value would break this.
eTexProgram TexProgram::GetTexProgramByString(std::string_view str) {
    return GetTexProgramByUint(static_cast<int32_t>(std::ranges::find(kTexPrograms, str) - kTexPrograms));
}

std::string TexProgram::GetTexString(int32_t uFlag, eTexProgram sam, eTexProgram lerp) {
    static constexpr std::string_view kPrefixes[][2] = {
        {s_Linear, s_Point}, {s_Dx1Linear, s_Dx1Point}, {s_Dx5Linear, s_Dx5Point}};
    if (uFlag < 1 || uFlag > 3) {
        throw OutOfRanceError();
    }
    // Any lerp other than eLinear selects the point prefix. With uFlag 2, eRepeat and eNearest,
    // the prefix "<2d,point,dxt1," is completed to "<2d,point,dxt1,repeat>".
    std::string text(kPrefixes[uFlag - 1][lerp != eTexProgram::eLinear]);
    return text.append(GetTexProgramString(sam)).append(">");
}

// The range starts at eNormal because ePosition, value 0, is already the result for everything
// outside it.
eVertexType VertexType::IntToType(int32_t val) {
    return EnumInRange(val, eVertexType::eNormal, eVertexType::eInstance, eVertexType::ePosition);
}

std::string_view VertexType::Type2String(eVertexType val) {
    // As an unsigned number a negative value becomes very large, so one comparison guards both
    // ends of the table. eError, 100, is refused as well.
    const auto index = static_cast<uint32_t>(val);
    if (index >= std::size(kVertexTypes)) {
        throw runtime::ApplicationError("不认识的顶点格式");
    }
    return kVertexTypes[index].name;
}

// These names are a different vocabulary from that of Type2String and do not reverse it: "tangent"
// gives eTangent, but "tan" gives eColor.
eVertexType VertexType::String2Define(std::string_view str) {
    static constexpr std::pair<std::string_view, eVertexType> kNames[] = {
        {"position", eVertexType::ePosition},   {"texcoord", eVertexType::eUV},
        {"texcoord0", eVertexType::eUV},        {"texcoord1", eVertexType::eUV1},
        {"texcoord2", eVertexType::eUV2},       {"texcoord3", eVertexType::eUV3},
        {"normal", eVertexType::eNormal},       {"tangent", eVertexType::eTangent},
        {"blendweights", eVertexType::eWeight}, {"blendindices", eVertexType::eWeightIndex},
    };
    const eVertexType* type = FindByName(kNames, str);
    return type != nullptr ? *type : eVertexType::eColor;
}

// Types without a table entry, such as eError, count as 3 components instead of throwing.
int32_t VertexType::Type2Num(eVertexType val) {
    const auto index = static_cast<uint32_t>(val);
    return index < std::size(kVertexTypes) ? kVertexTypes[index].components : 3;
}

// The index is the number of floats, so 3 gives "float3"; 0 selects "bytes4".
std::string_view VertexType::TypeNum2Format(int32_t nNum) {
    if (nNum < 0 || nNum >= static_cast<int32_t>(std::size(s_AllFormat))) {
        throw runtime::IndexError();
    }
    return s_AllFormat[nNum];
}

}  // namespace LightQz
