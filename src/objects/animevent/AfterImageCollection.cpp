#include "objects/animevent/AfterImageCollection.h"

#include <algorithm>
#include <iterator>

#include "data/shader/ShaderIds.h"
#include "data/shader/ShaderManager.h"
#include "kernel/config/GlobalConfig.h"
#include "runtime/core/Clock.h"
#include "runtime/graphics/Renderer.h"

namespace LightQz {
namespace {

/// A ghost is not drawn while the body is nearer to it than this.
constexpr float kMinGhostDistance = 0.001f;

}  // namespace

void AfterImageCollection::Initialization(runtime::Node* core) {
    Destroy();
    m_core = core;
}

void AfterImageCollection::Update() {
    if (!m_enable || !m_core) {
        return;
    }
    m_time += GlobalConfig::DTime();
    if (m_time > m_interval) {
        Active();
        m_time = 0;
    }
    const double now = runtime::Time::Real();
    std::size_t living = 0;
    for (AfterImageObject& ghost : m_open) {
        if (FadeAndDraw(ghost, now)) {
            std::swap(m_open[living++], ghost);
        } else {
            m_close.push_back(std::move(ghost));
        }
    }
    m_open.resize(living);
}

void AfterImageCollection::Active() {
    if (!m_core) {
        return;
    }
    // The renderers are collected for each ghost, because a merge of the suit replaces them and the body may have been
    // inactive when it became ready.
    AfterImageObject ghost = TakeRetiredOrNew();
    ghost.used = 0;
    for (const auto* renderer : m_core->GetAllBelow<runtime::SkinnedRenderer>()) {
        if (renderer->SharedMesh() != nullptr) {
            ghost.data.resize(std::max(ghost.data.size(), ghost.used + 1));
            Bake(*renderer, ghost.data[ghost.used++]);
        }
    }
    ghost.color = m_mixedColor;
    ghost.position = m_core->Transform().Position();
    ghost.startTime = runtime::Time::Real();
    ghost.duration = m_duration;
    ghost.layer = m_core->Layer();
    m_open.push_back(std::move(ghost));
}

AfterImageCollection::AfterImageObject AfterImageCollection::TakeRetiredOrNew() {
    if (m_close.empty()) {
        return {};
    }
    AfterImageObject ghost = std::move(m_close.back());
    m_close.pop_back();
    return ghost;
}

void AfterImageCollection::Bake(const runtime::SkinnedRenderer& renderer, AfterImageData& data) {
    if (!data.mesh) {
        data.mesh = runtime::Make<runtime::Mesh>();
        data.material =
            runtime::Make<runtime::Material>(ShaderManager::Inst->GetShader(ShaderIds::SHADER_TRANSPARENT_TEXTURE));
    }
    renderer.Bake(*data.mesh);
    const runtime::Material* source = renderer.SharedMaterial();
    // Only the shader of a merged suit can find the parts in its atlas, so the ghost of one has just the colour.
    static const int32_t atlasLayoutId = runtime::Shader::Id("_UVPos1");
    data.material->SetMainTexture(source != nullptr && !source->Has(atlasLayoutId) ? source->MainTexture() : nullptr);
    data.matrix = runtime::Trs(renderer.Transform().Position(), renderer.Transform().Rotation(), {1, 1, 1});
}

bool AfterImageCollection::FadeAndDraw(AfterImageObject& ghost, double now) const {
    const auto elapsed = static_cast<float>(now - ghost.startTime);
    // An expired ghost is retired even if the body has not moved, or a standing body would collect them without end.
    if (elapsed > ghost.duration || ghost.duration <= 0) {
        return false;
    }
    if (runtime::Length(m_core->Transform().Position() - ghost.position) < kMinGhostDistance) {
        return true;
    }
    ghost.color.a *= 1 - elapsed / ghost.duration;
    for (std::size_t i = 0; i < ghost.used; ++i) {
        const AfterImageData& data = ghost.data[i];
        data.material->SetColor(ghost.color);
        runtime::DrawMesh(data.mesh.Get(), data.matrix, data.material.Get(), ghost.layer);
    }
    return true;
}

void AfterImageCollection::Clear() {
    std::ranges::move(m_open, std::back_inserter(m_close));
    m_open.clear();
}

void AfterImageCollection::Destroy() {
    Clear();
    for (const AfterImageObject& ghost : m_close) {
        for (const AfterImageData& data : ghost.data) {
            runtime::DestroyLater(data.mesh.Get());
            runtime::DestroyLater(data.material.Get());
        }
    }
    m_close.clear();
    m_core = nullptr;
}

void AfterImageCollection::CloneTo(AfterImageCollection& other) const {
    other.m_core = m_core;
    other.m_enable = m_enable;
    other.m_mixedColor = {m_mixedColor.r, m_mixedColor.g, m_mixedColor.b, other.m_mixedColor.a};
    other.m_duration = m_duration;
    other.m_interval = m_interval;
}

}  // namespace LightQz
