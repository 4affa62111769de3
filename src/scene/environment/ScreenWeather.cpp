/*
 * Shows screen weather on a fixed set of slots, each with two quads that cross-fade. The
 * controller gives each effect of a list the next slot, and EndApply clears the slots left over.
 * Within a slot, a new texture goes to the spare quad, which becomes the active one, while the
 * other fades out. UpdateAlpha moves both along the blend that the base class times, and Update
 * moves the textures.
 */
#include "scene/environment/ScreenWeather.h"

#include <string>
#include <utility>

#include "data/shader/ShaderIds.h"
#include "data/shader/ShaderManager.h"
#include "runtime/core/Log.h"
#include "runtime/core/Required.h"
#include "runtime/graphics/Renderer.h"

namespace LightQz {
namespace {

constexpr std::string_view kTypeChangeOfSameTexture =
    "暂时不支持相同图片UV动画到简单滚动的平滑过渡(一般来说也不会有需要支持的情况)";

int32_t WeatherTextureId() {
    static const int32_t id = runtime::Shader::Id("_MainTex");
    return id;
}

}  // namespace

// One quad ------------------------------------------------------------------------------------------------------

void ScreenWeatherResourceBundle::Quad::Release() {
    if (node) {
        node->SetActive(false);
    }
    if (material) {
        material->SetMainTexture(nullptr);
    }
    texture.Release();
    textureId = -1;
    isLoading = animates = false;
    type = eEnvScreenType::eNone;
    alpha = {};
}

void ScreenWeatherResourceBundle::Quad::ShowLoadedTexture() {
    // The flag makes this happen once for each request, although Update polls it every frame.
    if (isLoading && texture.HasEnded()) {
        isLoading = false;
        material->SetMainTexture(texture.Content<runtime::Texture>());
    }
}

void ScreenWeatherResourceBundle::Quad::SetAlpha(float progress) {
    static const int32_t id = runtime::Shader::Id(s_ALPHA);
    material->Values().SetFloat(id, alpha.Advance(progress));
}

void ScreenWeatherResourceBundle::Quad::Place(runtime::Vec4 rectangle, runtime::Vec2 textureScale) const {
    material->Values().SetVector(runtime::Shader::Id(s_POSOFFSET), rectangle);
    material->Values().SetTextureScale(WeatherTextureId(), textureScale);
}

void ScreenWeatherResourceBundle::Quad::SetTextureOffset(runtime::Vec2 value) {
    offset = value;
    material->Values().SetTextureOffset(WeatherTextureId(), offset);
}

void ScreenWeatherResourceBundle::Quad::StepSheet() {
    const float columns = sheet.x, rows = sheet.y, cellWidth = sheet.z, cellHeight = sheet.w;
    float u = 0;
    if (cell.x < columns) {
        u = cell.x * cellWidth;
        cell.x += 1;
    } else {
        cell = {0, cell.y + 1};
    }
    // After the last row the sheet starts again at the top.
    if (cell.y >= rows) {
        cell.y = 0;
    }
    // Row 0 has the largest offset: with a cell height of 0.25, row 0 gives 0.75 and row 3 gives
    // 0.
    SetTextureOffset({u, 1 - (cell.y + 1) * cellHeight});
}

// One slot ------------------------------------------------------------------------------------------------------

ScreenWeatherResourceBundle::ScreenWeatherResourceBundle(runtime::Node& root, runtime::Mesh* mesh, int32_t slot) {
    // Two numbers for each slot keep the names distinct: slot 1 has ScreenEffect2 and
    // ScreenEffect3. Both quads of a slot share one height, and each further slot lies one unit
    // lower.
    int32_t number = 2 * slot;
    for (Quad& quad : m_quads) {
        quad.node = runtime::Node::Create("ScreenEffect" + std::to_string(number++), &root);
        quad.node->Transform().SetLocalPosition({0, -static_cast<float>(slot), 0});
        quad.node->SetActive(false);
        quad.node->Add<runtime::MeshFilter>()->SetSharedMesh(mesh);
        quad.material = runtime::Make<runtime::Material>();
        quad.node->Add<runtime::MeshRenderer>()->SetSharedMaterial(quad.material.Get());
    }
}

void ScreenWeatherResourceBundle::Destroy() {
    for (Quad& quad : m_quads) {
        quad.Release();
        runtime::Destroy(quad.node.Get());
        runtime::Destroy(quad.material.Get());
    }
}

// Returns true if the texture is new to the slot, in which case the caller has to place the quad.
// The caller also sets the type, but only afterwards, because it still compares the old one.
bool ScreenWeatherResourceBundle::ChangeTexture(int32_t textureId) {
    // A fade-out that is still running is cut off here, since its quad is needed for the new
    // texture.
    m_previous->Release();
    const bool isNew = m_active->type == eEnvScreenType::eNone || textureId != m_active->textureId;
    if (isNew) {
        std::swap(m_active, m_previous);
        // The slot has a single frame time and step length, and these now belong to the new
        // texture. The old one stands still while it fades.
        m_previous->animates = false;
        m_previous->alpha.BlendTo(0);

        // The shader is looked up this late because the shaders are loaded after the engine has started.
        m_active->material->SetShader(ShaderManager::Inst->GetShader(ShaderIds::SHADER_ENVIRONMENT_SCREEN_EFFECT));
        m_active->textureId = textureId;
        m_active->texture.Request(textureId, {}, 0);
        m_active->isLoading = static_cast<bool>(m_active->texture);
        if (!m_active->isLoading) {
            LogMissingWeatherResource(textureId);
        }
        m_active->ShowLoadedTexture();
    }
    m_active->alpha.BlendTo(1);
    // This writes the start of the blend: 0 for a new texture, or the alpha already reached for
    // one that stays, which therefore does not flicker.
    m_active->SetAlpha(0);
    m_active->node->SetActive(true);
    return isNew;
}

void ScreenWeatherResourceBundle::ApplyScrollScreenWeather(int32_t textureId, bool needScroll, runtime::Vec2 speed,
                                                           runtime::Vec4 placement) {
    if (ChangeTexture(textureId)) {
        const auto [x, y, width, height] = placement;
        // The start and the extent lie evenly about the centre. A centre of 0, 0 and a size of 1,
        // 1 give -0.667, 1, 1.333, -2, so x runs from -0.667 to 0.667 and y from 1 to -1.
        m_active->Place({x - 2.0f / 3 * width, y + height, 4.0f / 3 * width, -2 * height}, {1, 1});
        m_active->SetTextureOffset({});
    } else if (m_active->type != eEnvScreenType::eScroll) {
        runtime::Log::Error(kTypeChangeOfSameTexture);
    }
    m_active->type = eEnvScreenType::eScroll;
    m_active->animates = needScroll;
    m_active->scrollSpeed = speed;
}

void ScreenWeatherResourceBundle::ApplyUVAnimateScreenWeather(int32_t textureId, runtime::Vec4 sheet, double startTime,
                                                              float step, runtime::Vec4 placement) {
    m_fLastFrameTime = startTime;
    m_fUVAnimateSpeed = step;
    if (ChangeTexture(textureId)) {
        const auto [x, y, width, height] = placement == runtime::Vec4{} ? runtime::Vec4{0, 0, 1, 1} : placement;
        // Rows over columns is the width of a cell relative to its height in a square sheet. With
        // 4 columns, 2 rows and a width of 1, this gives 0.5.
        const float cellWidth = width * sheet.y / sheet.x;
        m_active->Place({(x - cellWidth) * 2 / 3, y + height, 4.0f / 3 * cellWidth, -2 * height},
                        {1 / sheet.x, 1 / sheet.y});
        // Only a new texture starts at the first cell. One that stays goes on from the cell it has
        // reached.
        m_active->cell = {};
    } else if (m_active->type != eEnvScreenType::eUVAnimate) {
        runtime::Log::Warning(kTypeChangeOfSameTexture);
    }
    m_active->type = eEnvScreenType::eUVAnimate;
    m_active->animates = true;
    m_active->sheet = sheet;
}

// Fades out what the slot shows. The active quad becomes the previous one but, unlike in
// ChangeTexture, keeps its animation during the fade. If the slot is already unset, only the fade
// of the previous quad starts again from its present alpha.
void ScreenWeatherResourceBundle::UnsetScreenWeather() {
    if (m_active->type != eEnvScreenType::eNone) {
        std::swap(m_active, m_previous);
        m_active->Release();
    }
    m_previous->alpha.BlendTo(0);
}

void ScreenWeatherResourceBundle::UpdateAlpha(float progress) {
    for (Quad& quad : m_quads) {
        if (quad.type != eEnvScreenType::eNone) {
            quad.SetAlpha(progress);
        }
    }
    // The exact comparison works because the base class passes a literal 1 at the end of a blend.
    // The faded quad then gives up its texture.
    if (progress == 1) {
        m_previous->Release();
    }
}

void ScreenWeatherResourceBundle::Update(double fTime, float fDTime) {
    for (Quad* quad : {m_active, m_previous}) {
        quad->ShowLoadedTexture();
        if (!quad->animates) {
            continue;
        }
        if (quad->type == eEnvScreenType::eScroll) {
            const runtime::Vec2 offset = quad->offset - quad->scrollSpeed * fDTime;
            // Dropping whole units keeps the offset small, so that it does not lose precision over
            // time: -1.1 becomes -0.1.
            quad->SetTextureOffset({std::fmod(offset.x, 1.0f), std::fmod(offset.y, 1.0f)});
        } else if (m_fUVAnimateSpeed < fTime - m_fLastFrameTime) {
            quad->StepSheet();
            // Adding the step instead of taking the current time keeps the remainder. With a step
            // of 0.1, a last time of 1 and a current time of 1.25, this gives 1.1, and the next
            // update steps again.
            m_fLastFrameTime += m_fUVAnimateSpeed;
        }
    }
}

// The controller ------------------------------------------------------------------------------------------------

EnvironmentScreenWeatherController::EnvironmentScreenWeatherController()
    : m_gScreenEffectRoot(runtime::Node::Create("EnvironmentScreenRoot")), m_mesh(MakeMeshEx<ScreenQuad>()) {
    int32_t number = 0;
    for (auto& slot : m_vScreenWeathers) {
        slot = std::make_unique<ScreenWeatherResourceBundle>(*m_gScreenEffectRoot, m_mesh->Mesh().Get(), number++);
    }
}

// The slots destroy their own nodes and materials before the root above them goes. The mesh comes
// last, because all quads share it.
void EnvironmentScreenWeatherController::Destroy() {
    for (const auto& slot : m_vScreenWeathers) {
        slot->Destroy();
    }
    runtime::Destroy(m_gScreenEffectRoot.Get());
    m_mesh->DestroyMesh();
}

void EnvironmentScreenWeatherController::Update(runtime::Vec2 view, float height, double fTime, float fDTime) {
    IEnvironmentController::Update(view, height, fTime, fDTime);
    // The quads follow the focus at 10 units below the camera's height: a height of 9 puts the
    // root at -1.
    m_gScreenEffectRoot->Transform().SetLocalPosition({view.x, height - 10, view.y});
    for (const auto& slot : m_vScreenWeathers) {
        slot->Update(fTime, fDTime);
    }
}

void EnvironmentScreenWeatherController::_ApplyEnvironment(const IEnvironmentEffect* effect) {
    if (m_nEffectCount == m_vScreenWeathers.size()) {
        runtime::Log::Error("环境数据出错，屏幕环境效果不能应用超过" + std::to_string(m_nEffectCount) + "份数据");
        return;
    }
    const auto& weather = runtime::Required(dynamic_cast<const EnvironmentScreenWeather*>(effect));
    // Slots are filled in the order of the list, so a texture stays without a new fade only if it
    // has the same place in both lists.
    ScreenWeatherResourceBundle& slot = *m_vScreenWeathers[m_nEffectCount++];
    switch (weather.eScreenType) {
        case eEnvScreenType::eUVAnimate:
            slot.ApplyUVAnimateScreenWeather(weather.ScreenResId, weather.UVAnimateData, m_fStartTime,
                                             weather.UVAnimateSpeed, weather.UVData);
            break;
        case eEnvScreenType::eScroll:
            slot.ApplyScrollScreenWeather(weather.ScreenResId, weather.NeedScroll, weather.ScrollSpeed, weather.UVData);
            break;
        case eEnvScreenType::eNone:
            runtime::Log::Error("环境数据出错，摄屏幕环境出现未知的动画类型 eNone");
            // The effect has taken a slot, which EndApply will not clear, so this has to be done
            // here.
            slot.UnsetScreenWeather();
            break;
    }
    // The new blend now drives the alphas; a fade-out running beside it would write to the same
    // quads.
    m_bExitEnvironment = false;
}

void EnvironmentScreenWeatherController::EndApply() {
    // A list with screen weather has already started a blend, which also carries the fade-outs.
    // Without a running blend, the leftover weather needs this separate one. The first call only
    // sets the flag, as nothing has been shown before it.
    if (std::exchange(bEndStart, true) && !m_bChangeEnvironment) {
        m_bExitEnvironment = true;
    }
    for (std::size_t i = std::exchange(m_nEffectCount, 0); i < m_vScreenWeathers.size(); ++i) {
        m_vScreenWeathers[i]->UnsetScreenWeather();
    }
    // Otherwise the base class would skip an effect that the next list shares with this one. It
    // would then take no slot, and its weather would be cleared.
    m_eActiveEnvironment = nullptr;
}

void EnvironmentScreenWeatherController::UpdateChangeProgress(float progress) {
    for (const auto& slot : m_vScreenWeathers) {
        slot->UpdateAlpha(progress);
    }
}

}  // namespace LightQz
