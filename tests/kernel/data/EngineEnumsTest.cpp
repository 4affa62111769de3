/*
 * Pins down how numbers and texts from data become engine enums and back. `Accepted` runs a
 * converter over a range of integers and collects those that come back unchanged, while the rest
 * must give a fallback. Other tests cover converters that throw or warn, the links between worlds,
 * cull layers and masks, and the texts of shader and sound enums. The platform tests change static
 * state, which their fixture puts back.
 */
#include <gtest/gtest.h>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/EngineErrors.h"
#include "kernel/data/EnginePlatform.h"
#include "kernel/data/EngineState.h"
#include "kernel/data/ObjectTypes.h"
#include "kernel/data/RuvoEnum.h"
#include "kernel/data/ShaderTypes.h"
#include "kernel/data/SoundGroup.h"
#include "kernel/data/WorldType.h"
#include "runtime/core/Log.h"

namespace LightQz {
namespace {

/// Returns the values from -2 to 130 that the converter accepts.
template <class Enum>
std::vector<int32_t> Accepted(Enum (*convert)(int32_t), Enum other) {
    std::vector<int32_t> values;
    for (int32_t value = -2; value <= 130; ++value) {
        const Enum member = convert(value);
        // A value equal to the fallback itself passes here too, so it is listed as accepted
        // whether or not the converter knows it.
        if (member == static_cast<Enum>(value)) {
            values.push_back(value);
        } else {
            EXPECT_EQ(member, other) << value;
        }
    }
    return values;
}

TEST(EngineEnums, AcceptWhatDataMayName) {
    using Values = std::vector<int32_t>;
    // Each list also contains the default value, if it is within the tested range.
    EXPECT_EQ(Accepted(AnimKeyFrameType::IntToType, eAnimKeyFrameType::eUnKnow),
              (Values{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11}));
    EXPECT_EQ(Accepted(BoundType::IntToType, eBoundType::eBoundBase), (Values{0, 1, 2, 3}));
    EXPECT_EQ(Accepted(GameState::IntToType, eGameState::eUnInit), (Values{0, 1, 2, 3, 5, 6, 7, 8}));
    EXPECT_EQ(Accepted(LayerDefine::IntToType, eLayerDefine::ePhotoLayer), (Values{0, 1, 3, 4, 5, 6, 7, 9, 11}));
    EXPECT_EQ(Accepted(ShaderDataType::GetShaderDataTypeByUint, eShaderDataType::eEmpty),
              (Values{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 100}));
    EXPECT_EQ(Accepted(SoundGroup::IntToType, eSoundGroup::eSG_Max), (Values{0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10}));
    // Only the number of accepted values is checked for the two longer enums, so a new member
    // changes 15 or 22.
    EXPECT_EQ(Accepted(VertexType::IntToType, eVertexType::ePosition).size(), 15u);
    EXPECT_EQ(Accepted(CullLayerDefine::IntToType, eCullLayerDefine::eCL_Default).size(), 22u);
    EXPECT_EQ(Accepted(PoolObjectType::Uint2Type, ePoolObjectType::eMaxPoolObject),
              (Values{0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 15, 18, 64}));

    // -1 gives an error member instead of an exception. The converters below throw on a number
    // they do not know.
    EXPECT_EQ(StartFlag::IntToType(-1), eStartFlag::eSF_Error);
    EXPECT_THROW(StartFlag::IntToType(2), OutOfRanceError);
    EXPECT_THROW(TaskStatus::IntToType(4), OutOfRanceError);
    EXPECT_THROW(TexProgram::GetTexProgramByUint(14), OutOfRanceError);
    EXPECT_THROW(BillBoardAxisType::IntToType(0), runtime::ApplicationError);
}

TEST(EngineEnums, WorldsOfDataAreChecked) {
    runtime::Log::Capture log;
    EXPECT_EQ(Accepted(WorldType::IntToType, eWorldType::eNormalPhotoWorld),
              (std::vector<int32_t>{0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 13, 14}));
    EXPECT_TRUE(log.Contains("不支持的世界类型"));
    EXPECT_TRUE(log.Contains("世界类型错误请检查"));
    log.Clear();
    // `_IntToType` is narrower than `IntToType`: 9 passes silently, while 3, which the other one
    // accepts, gives the fallback and a warning that the function is not for general use.
    EXPECT_EQ(WorldType::_IntToType(9), eWorldType::eCustomWorld1);
    EXPECT_TRUE(log.Lines().empty());
    EXPECT_EQ(WorldType::_IntToType(3), eWorldType::eNormalPhotoWorld);
    EXPECT_TRUE(log.Contains("这个函数不对外开放使用。请使用其他接口。"));
    EXPECT_EQ(WorldType::_IntToType(12), eWorldType::eNormalPhotoWorld);
    EXPECT_TRUE(log.Contains("世界类型错误请检查"));
}

TEST(EngineEnums, WorldsLayersAndMasksAgree) {
    for (int32_t value = 0; value <= 33; ++value) {
        const auto world = static_cast<eWorldType>(value);
        const eCullLayerDefine layer = CullLayerDefine::World2Layer(world);
        // A world that gets the default layer is left out, since that layer cannot tell which
        // world it came from.
        if (layer == eCullLayerDefine::eCL_Default) {
            continue;
        }
        EXPECT_EQ(CullLayerDefine::Layer2World(layer), world);
        if (world != eWorldType::ePosteffectWorld) {
            EXPECT_TRUE(WorldMask::GetWorldCullMask(world) & 1 << static_cast<int32_t>(layer)) << value;
        }
    }
    EXPECT_EQ(CullLayerDefine::LayerID2World(21), eWorldType::eTrueWorld);
    // 275 is 256 + 16 + 2 + 1, that is layers 0, 1, 4 and 8; 131344 below is layers 4, 8 and 17.
    EXPECT_EQ(WorldMask::GetWorldCullMask(eWorldType::eTrueWorld), 275);
    EXPECT_EQ(WorldMask::GetWorldCullMask(eWorldType::eCutSceneWorld), 131344);
    EXPECT_EQ(WorldMask::GetWorldCullMask(eWorldType::eOnlyCutScene), 131072);
    EXPECT_THROW(WorldMask::GetWorldCullMask(eWorldType::eUIWorld3D), OutOfRanceError);
    EXPECT_EQ(WorldType::TypeToString(eWorldType::eUICutSceneWorld), "uicutsceneworld");
    EXPECT_EQ(WorldType::TypeToString(eWorldType::eMaxWorld), "Customworld");
}

TEST(EngineEnums, TextsOfShadersAndSounds) {
    for (int32_t value = 0; value < 14; ++value) {
        const auto program = static_cast<eTexProgram>(value);
        EXPECT_EQ(TexProgram::GetTexProgramByString(TexProgram::GetTexProgramString(program)), program);
    }
    EXPECT_THROW(TexProgram::GetTexProgramByString("Linear"), OutOfRanceError);
    // The text puts the filter before the wrap mode, the reverse of the arguments, and writes
    // nearest as `point`. Format 2 adds `dxt1`, while format 1 has no such part.
    EXPECT_EQ(TexProgram::GetTexString(2, eTexProgram::eRepeat, eTexProgram::eNearest), "<2d,point,dxt1,repeat>");
    EXPECT_EQ(TexProgram::GetTexString(1, eTexProgram::eClamp, eTexProgram::eLinear), "<2d,linear,clamp>");
    EXPECT_THROW(TexProgram::GetTexString(4, eTexProgram::eClamp, eTexProgram::eLinear), OutOfRanceError);

    EXPECT_EQ(ShaderDataType::GetShaderDataTypeByString("matrixArray"), eShaderDataType::eMatrixArray);
    EXPECT_EQ(RenderState::StringToEnum(RenderState::IndexToString(3)), eRenderState::eCullMode);
    EXPECT_EQ(RenderState::StringToEnum(""), eRenderState::eMax);
    EXPECT_EQ(VertexType::String2Define("blendindices"), eVertexType::eWeightIndex);
    EXPECT_EQ(VertexType::String2Define("uv"), eVertexType::eColor);
    EXPECT_EQ(VertexType::Type2String(eVertexType::eInstance), "instance");
    EXPECT_EQ(VertexType::Type2Num(eVertexType::eTimes), 4);
    // `eError` still gets a number here, while asking for its text throws.
    EXPECT_EQ(VertexType::Type2Num(eVertexType::eError), 3);
    EXPECT_THROW(VertexType::Type2String(eVertexType::eError), runtime::ApplicationError);
    EXPECT_THROW(VertexType::TypeNum2Format(5), runtime::IndexError);
    // Rounds down to a full thousand and stays within 1000 to 4000. The first pair spells out its
    // type so that the others can be plain braces.
    for (const auto& [flag, queue] : {std::pair(-5, 1000), {2999, 2000}, {3000, 3000}, {9000, 4000}}) {
        EXPECT_EQ(RenderQueue::GetBaseRenderQueue(flag), queue);
    }

    EXPECT_EQ(SoundGroup::StringToType("Custom0"), eSoundGroup::eSG_Group4);
    // The names are case-sensitive; an unknown one gives `eSG_Max`.
    EXPECT_EQ(SoundGroup::StringToType("custom0"), eSoundGroup::eSG_Max);
    EXPECT_EQ(SoundGroup::GetAllSoundGroupName(),
              "Group0_Group1_Group2_Group3_Group4_Group5_Group6_Group7_Group8_UnGroup_");
}

class Platform : public testing::Test {
protected:
    ~Platform() override {
        // `eErrorPlatform` means that no platform is stored yet, so the next test asks the device
        // again. Without this, the answer of one test would be kept for the next.
        PlatformDefine::s_RuntimePlatform = eEnginePlatform::eErrorPlatform;
        GlobalConfig::s_PlatformFlash = GlobalConfig::s_PlatformWebGL = false;
        runtime::Device::Reset();
    }
};

TEST_F(Platform, IsTakenFromTheDeviceUntilItIsSet) {
    runtime::Log::Capture log;
    EXPECT_EQ(PlatformDefine::EngineRuntimePlatform(), eEnginePlatform::eAndroid);
    EXPECT_EQ(PlatformDefine::EngineRuntimePlatform(), eEnginePlatform::eAndroid);
    // The first call stores the answer and logs it; the second finds it stored and adds no line.
    EXPECT_EQ(log.Lines().size(), 1u);
    log.Clear();

    PlatformDefine::SetEngineRuntimePlatform(eEnginePlatform::eAndroid);
    EXPECT_TRUE(log.Lines().empty());
    PlatformDefine::SetEngineRuntimePlatform(eEnginePlatform::eWebGLNative);
    EXPECT_TRUE(log.Contains("设置的平台是WebGLNative当前运行平台是Android"));
    // `eWebGLNative` leaves the WebGL switch off, whereas `eWebGLIOS` turns it on.
    EXPECT_FALSE(GlobalConfig::s_PlatformWebGL);
    PlatformDefine::SetEngineRuntimePlatform(eEnginePlatform::eWebGLIOS);
    EXPECT_TRUE(GlobalConfig::s_PlatformWebGL);
    EXPECT_FALSE(GlobalConfig::s_PlatformFlash);
}

TEST_F(Platform, OfTheEditorFollowsTheSwitches) {
    runtime::Device::Current().platform = runtime::RunningPlatform::Editor;
    EXPECT_EQ(PlatformDefine::EngineRuntimePlatform(), eEnginePlatform::eWindows);
    // Drops the stored answer, or the next call would return `eWindows` again despite the switch.
    PlatformDefine::s_RuntimePlatform = eEnginePlatform::eErrorPlatform;
    GlobalConfig::s_PlatformWebGL = true;
    EXPECT_EQ(PlatformDefine::EngineRuntimePlatform(), eEnginePlatform::eWebGLWindows);
}

TEST(RuvoEnumTest, TellsOfValuesDefinedTwice) {
    struct Fruit : RuvoEnum {
        explicit Fruit(int32_t value) : RuvoEnum("Fruit", value) {}
    };
    struct Tree : RuvoEnum {
        explicit Tree(int32_t value) : RuvoEnum("Tree", value) {}
    };
    runtime::Log::Capture log;
    const Fruit apple(1), pear(2);
    // The same number in another enum is no duplicate.
    const Tree oak(1);
    EXPECT_TRUE(log.Lines().empty());
    // The duplicate is reported but still built with its value.
    EXPECT_EQ(Fruit(2).Val, 2);
    EXPECT_TRUE(log.Contains("枚举有重复的数据定义Fruit"));
}

}  // namespace
}  // namespace LightQz
