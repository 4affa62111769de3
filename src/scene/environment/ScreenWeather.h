#pragma once

#include <array>
#include <memory>
#include <string_view>

#include "data/render/ScreenQuad.h"
#include "resources/core/ResourceUse.h"
#include "runtime/graphics/Material.h"
#include "runtime/scene/Node.h"
#include "scene/environment/EnvironmentControllers.h"

namespace LightQz {

/// Shows one screen weather. It has two quads, so that a new texture can fade in while the previous one fades out.
class ScreenWeatherResourceBundle final : public LeakTracker {
public:
    static constexpr std::string_view s_POSOFFSET = "_posoffset", s_ALPHA = "_alpha";

    ScreenWeatherResourceBundle(runtime::Node& root, runtime::Mesh* mesh, int32_t slot);
    void Destroy() override;

    // A texture that is already shown keeps its quad and its placement.
    void ApplyScrollScreenWeather(int32_t textureId, bool needScroll, runtime::Vec2 speed, runtime::Vec4 placement);
    /// `step` is in seconds. A placement of all zeros centres the quad with the proportions of a cell.
    void ApplyUVAnimateScreenWeather(int32_t textureId, runtime::Vec4 sheet, double startTime, float step,
                                     runtime::Vec4 placement);
    /// Makes the current weather fade out.
    void UnsetScreenWeather();
    void UpdateAlpha(float progress);
    void Update(double fTime, float fDTime);

private:
    struct Quad {
        /// Drops the texture and hides the quad.
        void Release();
        void ShowLoadedTexture();
        void SetAlpha(float progress);
        void Place(runtime::Vec4 rectangle, runtime::Vec2 textureScale) const;
        void SetTextureOffset(runtime::Vec2 value);
        void StepSheet();

        runtime::Ref<runtime::Node> node;
        runtime::Ref<runtime::Material> material;
        int32_t textureId = -1;
        ResourceUse texture;
        bool isLoading = false;
        eEnvScreenType type = eEnvScreenType::eNone;
        BlendedValue alpha;
        bool animates = false;
        runtime::Vec2 scrollSpeed, offset;
        runtime::Vec4 sheet;  // as `EnvironmentScreenWeather::UVAnimateData`
        runtime::Vec2 cell;   // the column and the row
    };

    /// Makes the active quad fade in with the texture. Returns false if it already had that texture.
    bool ChangeTexture(int32_t textureId);

    std::array<Quad, 2> m_quads;
    Quad* m_active = &m_quads[1];
    Quad* m_previous = &m_quads[0];
    // The two quads share the clock of their sheets.
    double m_fLastFrameTime = 0;
    float m_fUVAnimateSpeed = 0;
};

/// Shows up to four screen weathers. The position of a weather in its area's list is its slot.
class EnvironmentScreenWeatherController final : public IEnvironmentController {
public:
    EnvironmentScreenWeatherController();
    void Destroy() override;

    void Update(runtime::Vec2 view, float height, double fTime, float fDTime) override;
    /// Fades out the slots that the list left empty.
    void EndApply() override;

protected:
    void _ApplyEnvironment(const IEnvironmentEffect* effect) override;
    void UpdateChangeProgress(float progress) override;

private:
    runtime::Ref<runtime::Node> m_gScreenEffectRoot;
    std::unique_ptr<ScreenQuad> m_mesh;
    std::array<std::unique_ptr<ScreenWeatherResourceBundle>, EnvironmentConfig::c_nMaxEnvironmentNum> m_vScreenWeathers;
    std::size_t m_nEffectCount = 0;  // the slots that the current list has filled
    bool bEndStart = false;          // A list has been applied before.
};

}  // namespace LightQz
