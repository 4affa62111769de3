/*
 * Converts the stored numbers of kinds to enums and reads the bodies of the effect records. Each
 * loader takes its fields in the fixed order of the data, so a read that is moved or added shifts
 * all that follow. The loaders return true without looking for a premature end;
 * EnvironmentSingleton::Load does that after each record.
 */
#include "scene/environment/EnvironmentEffects.h"

#include <array>

#include "data/stream/RuvoStream.h"
#include "kernel/core/EngineErrors.h"
#include "runtime/core/Log.h"

namespace LightQz {
namespace {

constexpr std::string_view kUnsupportedEnvironment = "不支持的环境类型 ";

bool IsSupported(eEnvironmentType type) {
    using enum eEnvironmentType;
    return type == eWorldWeather || type == eScreenWeather || type == eCamera;
}

}  // namespace

eEnvironmentType EnvironmentType::EnvironmentInt2Type(int32_t value) {
    const auto type = static_cast<eEnvironmentType>(value);
    if (!IsSupported(type)) {
        runtime::Log::Error(std::string(kUnsupportedEnvironment) + std::to_string(value));
        // CreateNewEffect answers this value with null, which ends the loading of the file.
        return eEnvironmentType::eUndefine;
    }
    return type;
}

int32_t EnvironmentType::EnvironmentType2Int(eEnvironmentType type) {
    if (!IsSupported(type)) {
        LogUnsupported(type);
        return 0;
    }
    return static_cast<int32_t>(type);
}

// The names stand in the order of the enum's values, so a new kind needs its name at the matching
// place. A negative value becomes a huge index, fails the bound and is logged as a number.
void EnvironmentType::LogUnsupported(eEnvironmentType type) {
    static constexpr std::array kNames{"eUndefine",      "eTime",           "eWorldWeather",
                                       "eScreenWeather", "eAthmosphereFog", "eCamera"};
    const auto index = static_cast<std::size_t>(type);
    runtime::Log::Error(std::string(kUnsupportedEnvironment) +
                        (index < kNames.size() ? kNames[index] : std::to_string(static_cast<int32_t>(type))));
}

eEnvScreenType EnvScreenType::IntToType(int32_t value) {
    const auto type = static_cast<eEnvScreenType>(value);
    // A stored 2 or 3 passes, while a 7 becomes eNone, which is 1.
    return type == eEnvScreenType::eScroll || type == eEnvScreenType::eUVAnimate ? type : eEnvScreenType::eNone;
}

int32_t EnvScreenType::TypeToInt(eEnvScreenType type) {
    return static_cast<int32_t>(IntToType(static_cast<int32_t>(type)));
}

bool IEnvironmentEffect::Load(RuvoStream& /*stream*/, int32_t /*version*/) {
    throw AbstractMethodError();
}

bool EnvironmentWorldWeather::Load(RuvoStream& stream, int32_t /*version*/) {
    TemplateResName = stream.ReadString();
    // The id follows only a name that is not empty. Reading it in any case would take the bytes of
    // the next field. Without it, the id stays -1.
    if (!TemplateResName.empty()) {
        TemplateResId = stream.ReadInt();
    }
    ParticleStrength = stream.ReadFloat();
    HeightOffset = stream.ReadFloat();
    RandomPosition = stream.ReadBool();
    WeatherRotation = stream.ReadVector3();
    ObjectSize = stream.ReadFloat();
    Name = stream.ReadString();
    return true;
}

bool EnvironmentScreenWeather::Load(RuvoStream& stream, int32_t /*version*/) {
    ScreenResName = stream.ReadString();
    if (!ScreenResName.empty()) {
        ScreenResId = stream.ReadInt();
    }
    eScreenType = EnvScreenType::IntToType(stream.ReadInt());
    NeedScroll = stream.ReadBool();
    ScrollSpeed = stream.ReadVector2();
    UVAnimateSpeed = stream.ReadFloat();
    UVAnimateData = stream.ReadVector4();
    Name = stream.ReadString();
    // In the data this comes after the name, unlike in the order of the members.
    UVData = stream.ReadVector4();
    return true;
}

bool EnvironmentCamera::Load(RuvoStream& stream, int32_t /*version*/) {
    CameraLookAngle = stream.ReadFloat();
    CameraRotateAngle = stream.ReadFloat();
    CameraHeight = stream.ReadFloat();
    Name = stream.ReadString();
    return true;
}

}  // namespace LightQz
