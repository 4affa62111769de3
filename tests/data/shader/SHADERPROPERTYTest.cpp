/*
 * Feeds hand-made byte streams to shader properties and checks which kind of default value each
 * type name produces. It also fixes the constant answers of the shader classes and the way
 * ShaderString cuts a program text and puts texture words into the gaps. A default value is a
 * variant that may hold a vector, a matrix, a string or nothing, and the type name read from the
 * stream decides which.
 */
#include "data/shader/SHADERPROPERTY.h"

#include <gtest/gtest.h>

#include "data/shader/ShaderPrograms.h"
#include "data/shader/ShaderPropertyConfig.h"
#include "data/shader/ShaderString.h"
#include "data/stream/RuvoStream.h"
#include "kernel/core/EngineErrors.h"
#include "runtime/core/Log.h"

namespace LightQz {
namespace {

using runtime::Vec4;

/// Loads a property with this type, the flag 3, and either the numbers 0.5, 0, 1 and 2 or a string.
void Load(SHADERPROPERTY& property, std::string_view type, bool text = false) {
    // Strings are stored as a two-byte length, low byte first, followed by their characters. The
    // high byte is fixed at 0, so a type name must stay under 256 characters.
    std::vector<uint8_t> bytes = {static_cast<uint8_t>(type.size()), 0};
    bytes.insert(bytes.end(), type.begin(), type.end());
    // A count of 1 and then the flag 3, each as four bytes with the low byte first.
    const std::vector<uint8_t> flags = {1, 0, 0, 0, 3, 0, 0, 0};
    // Four floats with the low byte first: 0x3F000000 is 0.5 and 0x3F800000 is 1.
    const std::vector<uint8_t> numbers = {0, 0, 0, 0x3F, 0, 0, 0, 0, 0, 0, 0x80, 0x3F, 0, 0, 0, 0x40};
    const std::vector<uint8_t> name = {5, 0, 'w', 'h', 'i', 't', 'e'};
    bytes.insert(bytes.end(), flags.begin(), flags.end());
    bytes.insert(bytes.end(), (text ? name : numbers).begin(), (text ? name : numbers).end());
    RuvoStream stream(std::move(bytes), true);
    property.Load(stream);
}

TEST(SHADERPROPERTYTest, DefaultsDependOnTheType) {
    // float and range spread the first number over all four components. The wider types take as
    // many numbers as they have components and leave the rest 0, so float3 drops the 2.
    const std::pair<const char*, Vec4> cases[] = {
        {"float", {0.5F, 0.5F, 0.5F, 0.5F}}, {"float2", {0.5F, 0, 0, 0}}, {"float3", {0.5F, 0, 1, 0}},
        {"range", {0.5F, 0.5F, 0.5F, 0.5F}}, {"float4", {0.5F, 0, 1, 2}}, {"Color", {0.5F, 0, 1, 2}},
        {"color", {0.5F, 0, 1, 2}},
    };
    for (const auto& [type, value] : cases) {
        SHADERPROPERTY property;
        Load(property, type);
        ASSERT_TRUE(std::holds_alternative<Vec4>(property._defaultValue)) << type;
        EXPECT_EQ(std::get<Vec4>(property._defaultValue), value) << type;
        EXPECT_EQ(property._vFlags, std::vector<int32_t>{3});
        EXPECT_FALSE(property.IsTexture());
    }
    SHADERPROPERTY texture;
    Load(texture, "2d", true);
    EXPECT_TRUE(texture.IsTexture());
    EXPECT_EQ(std::get<std::string>(texture._defaultValue), "white");
    texture.Destroy();
    EXPECT_TRUE(std::holds_alternative<std::monostate>(texture._defaultValue));

    SHADERPROPERTY matrix;
    // The numbers in the stream do not reach the matrix, which keeps its default value.
    Load(matrix, "float3x4");
    EXPECT_EQ(std::get<runtime::Mat4>(matrix._defaultValue), runtime::Mat4());
    SHADERPROPERTY unknown;
    // Type names are compared by case. Both spellings of color are known, but "Float" is not and
    // leaves the value empty.
    Load(unknown, "Float");
    EXPECT_TRUE(std::holds_alternative<std::monostate>(unknown._defaultValue));
}

TEST(SHADERPROPERTYTest, FlagsPastTheEndAreAnError) {
    // An empty type name, then a flag count of 0x7FFFFFFF, but just one whole flag and a stray
    // byte. Reading must fail at the second flag, and the first must not remain in the property.
    RuvoStream stream(std::vector<uint8_t>{0, 0, 255, 255, 255, 127, 3, 0, 0, 0, 1}, true);
    SHADERPROPERTY property;
    EXPECT_THROW(property.Load(stream), OutOfRanceError);
    EXPECT_TRUE(property._vFlags.empty());
}

TEST(RuvoShaderTest, KnowsNothing) {
    RuvoStream stream(std::vector<uint8_t>{1, 2, 3}, true);
    RuvoShader shader(7U, "water");
    shader.Load(stream);
    // Load reads nothing, so all three bytes are still there.
    EXPECT_EQ(stream.GetRest(), 3U);
    EXPECT_EQ(shader.GetRSID(0), 0);
    EXPECT_EQ(shader.TexNames(), nullptr);
    EXPECT_EQ(RuvoShader::PropertyToID(std::string(ShaderPropertyConfig::m_strMainTex)), 0);
    EXPECT_EQ(DynamicShader::GetDynamicShader(1U, &shader), nullptr);
}

TEST(ShaderStringTest, TexturesGetTheirWords) {
    using Pieces = std::vector<std::string>;
    // Positions count characters, not bytes, although each Chinese character takes several bytes.
    // Cutting the six characters at 2, 4 and 5 gives four pieces.
    const ShaderString shader("纹a理b纹c", {2, 4, 5});
    EXPECT_EQ(shader.m_strSplitOrgString, (Pieces{"纹a", "理b", "纹", "c"}));
    // The same value 7 adds no word at the first cut, dxt1 at the second and dxt5 at the third, so
    // the word does not depend on the value alone.
    EXPECT_EQ(shader.ApplyTexs(std::vector<uint32_t>{7, 7, 7}), "纹a理b dxt1 , 纹 dxt5 , c");
    // Positions outside the string do not remove any text.
    EXPECT_EQ(ShaderString("abc", {1, -1, 900}).m_strSplitOrgString, (Pieces{"a", "", "bc", ""}));
    // A value of 0 adds no word, which joins the pieces back into the original text.
    EXPECT_EQ(ShaderString("abc", {1, -1}).ApplyTexs(std::vector<uint32_t>{0, 0}), "abc");
    EXPECT_EQ(ShaderString("abc", {}).ApplyTexs({}), "abc");

    // The capture must exist before the call, as the mismatch is reported while ApplyTexs runs.
    // Three cuts need three values; an empty list gives no text at all.
    const runtime::Log::Capture log;
    EXPECT_FALSE(shader.ApplyTexs({}));
    EXPECT_TRUE(log.Contains("错误传入的纹理参数个数和当前shader需求的个数不一致！"));
}

}  // namespace
}  // namespace LightQz
