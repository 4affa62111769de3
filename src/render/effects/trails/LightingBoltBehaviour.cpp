#include "render/effects/trails/LightingBoltBehaviour.h"

#include "kernel/core/CloneTarget.h"
#include "kernel/data/ObjectTypes.h"
#include "kernel/math/MathEx.h"

namespace LightQz {

static const runtime::Described<LightingBoltBehaviour> describedLightingBoltBehaviour;

void LightingBoltBehaviour::Describe(runtime::TypeInfo<LightingBoltBehaviour>& type) {
    type.Name("LightQz.RenderSystem.SpeEffect.LightingBoltBehaviour")
        .Base<LinkLinesBehaviour>()
        .Field("height", &LightingBoltBehaviour::height)
        .Field("randomY", &LightingBoltBehaviour::randomY)
        .Field("randomXZ", &LightingBoltBehaviour::randomXZ);
}

int LightingBoltBehaviour::GetTrueType() const {
    return static_cast<int>(eOutterBehaviour::eLightingBoltBehaviour);
}

void LightingBoltBehaviour::CloneTo(RuvoBehaviour* other) const {
    auto& copy = CloneTarget<LightingBoltBehaviour>(other);
    LinkLinesBehaviour::CloneTo(other);
    copy.height = height;
    copy.randomY = randomY;
    copy.randomXZ = randomXZ;
}

RuvoBehaviour* LightingBoltBehaviour::NewEmpty() const {
    return runtime::Make<LightingBoltBehaviour>();
}

void LightingBoltBehaviour::GetRandomValue() {
    for (std::size_t line = 0; line < LinkNum(); ++line) {
        RandomizeRotation(line);
        const float width = RandomIn(randomWidth, line);
        SetLineInfo(line, width, RandomIn(randomCenterPos, line));
    }
    InitRandomHeightData();
}

void LightingBoltBehaviour::InitRandomHeightData() {
    static const int32_t verticalId = runtime::Shader::Id("_LineRandY");
    static const int32_t sidewaysId = runtime::Shader::Id("_LineRandXZ");
    LineVectors vertical, sideways;
    for (std::size_t line = 0; line < LinkNum(); ++line) {
        const float y = std::abs(EntryOf(randomY, line));
        const float xz = EntryOf(randomXZ, line);
        vertical[line] = {EntryOf(height, line), -y, 2 * y, MathEx::RandomMinMax(1, 10)};
        sideways[line].x = MathEx::RandomMinMax(-xz, xz);
    }
    m_meshMateril->Values().SetVectors(verticalId, vertical);
    m_meshMateril->Values().SetVectors(sidewaysId, sideways);
}

void LightingBoltBehaviour::CompleteMesh() {
    std::vector<runtime::Vec3> jitter;
    for (const int32_t segments : segementNum) {
        for (int32_t pair = 0; pair <= segments; ++pair) {
            const float inner = pair > 0 && pair < segments ? 1 : 0;
            const float value = MathEx::RandomMinMax(-1, 1);
            const float sign = MathEx::RandomMinMax(-1, 1) > 0 ? -1 : 1;
            jitter.insert(jitter.end(), 2, {inner, value, sign});
        }
    }
    m_mesh->SetNormals(std::move(jitter));
}

}  // namespace LightQz
