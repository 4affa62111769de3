#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "kernel/core/LeakTracker.h"
#include "runtime/graphics/Light.h"
#include "runtime/math/Vectors.h"

// The records of the environment data. Each describes one effect that the areas of an environment list by name.

namespace LightQz {

class RuvoStream;

struct EnvironmentConfig {
    /// The edge of a block of the world weather, in world units.
    static constexpr float c_nEnvBlock = 10, c_nEnvBlockHalfSize = 5;
    /// The most weathers of one kind that an area can show.
    static constexpr int32_t c_nMaxEnvironmentNum = 4;
    /// The number of blocks around the focus that have weather.
    static constexpr int32_t c_nObjectLength = 4;
};

enum class eEnvironmentType : int32_t { eUndefine, eTime, eWorldWeather, eScreenWeather, eAthmosphereFog, eCamera };

/// Only world weather, screen weather and the camera are supported. Any other kind is logged and converts to 0.
struct EnvironmentType {
    static eEnvironmentType EnvironmentInt2Type(int32_t value);
    static int32_t EnvironmentType2Int(eEnvironmentType type);
    static void LogUnsupported(eEnvironmentType type);
};

enum class eEnvScreenType : int32_t { eNone = 1, eScroll, eUVAnimate };

/// An unknown value converts to `eNone`.
struct EnvScreenType {
    static eEnvScreenType IntToType(int32_t value);
    static int32_t TypeToInt(eEnvScreenType type);
};

enum class eFogModeQz : int32_t { eLinear = 1, eExponential, eExponentialSquared };

struct FogModeQz {
    static runtime::FogMode EnumToMode(eFogModeQz mode) { return static_cast<runtime::FogMode>(mode); }
};

/// Base of the effect records.
class IEnvironmentEffect : public LeakTracker {
public:
    virtual eEnvironmentType EnvironmentType() const { return eEnvironmentType::eUndefine; }
    /// Reads the record's body. The base throws AbstractMethodError.
    virtual bool Load(RuvoStream& stream, int32_t version);

    /// The length of the blend to this effect, in seconds. It is not stored.
    float EffectChangeTime = 2;
};

/// Rain, snow or the like: a particle template that is placed on the blocks around the focus.
class EnvironmentWorldWeather final : public IEnvironmentEffect {
public:
    eEnvironmentType EnvironmentType() const override { return eEnvironmentType::eWorldWeather; }
    bool Load(RuvoStream& stream, int32_t version) override;

    std::string TemplateResName;
    int32_t TemplateResId = -1;
    float ParticleStrength = 0;  // particles per second in each block
    float HeightOffset = 0;      // from the camera's height
    bool RandomPosition = false;
    runtime::Vec3 WeatherRotation;  // Euler angles
    float ObjectSize = 0;           // A random position keeps this distance from the edges of its block.
    std::string Name;
};

/// A texture over the screen that scrolls or plays the cells of a sheet.
class EnvironmentScreenWeather final : public IEnvironmentEffect {
public:
    eEnvironmentType EnvironmentType() const override { return eEnvironmentType::eScreenWeather; }
    bool Load(RuvoStream& stream, int32_t version) override;

    std::string ScreenResName;
    int32_t ScreenResId = 0;
    eEnvScreenType eScreenType = eEnvScreenType::eNone;
    bool NeedScroll = false;
    runtime::Vec2 ScrollSpeed;    // texture units per second
    float UVAnimateSpeed = 0;     // seconds per cell
    runtime::Vec4 UVAnimateData;  // columns, rows, and the width and height of a cell in texture units
    runtime::Vec4 UVData;         // the centre and the size on the screen
    std::string Name;
};

/// A preset of the main camera.
class EnvironmentCamera final : public IEnvironmentEffect {
public:
    eEnvironmentType EnvironmentType() const override { return eEnvironmentType::eCamera; }
    bool Load(RuvoStream& stream, int32_t version) override;

    float CameraLookAngle = 45, CameraRotateAngle = -45, CameraHeight = 9;
    std::string Name;
};

/// A reserved kind. It has no reader, so it cannot appear in the data.
class EnvironmentFogAthmosphere final : public IEnvironmentEffect {
public:
    eEnvironmentType EnvironmentType() const override { return eEnvironmentType::eAthmosphereFog; }

    runtime::Color m_cFogColor{0.5f, 0.5f, 0.5f, 1};
    float m_fExponentialDensity = 0, m_fLinearStart = 0, m_fLinearEnd = 100;
    bool m_bHasFog = false;
};

}  // namespace LightQz
