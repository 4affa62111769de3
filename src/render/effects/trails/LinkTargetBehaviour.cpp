#include "render/effects/trails/LinkTargetBehaviour.h"

#include "kernel/core/CloneTarget.h"
#include "kernel/data/ObjectTypes.h"

namespace LightQz {

static const runtime::Described<LinkTargetBehaviour> describedLinkTargetBehaviour;

void LinkTargetBehaviour::Describe(runtime::TypeInfo<LinkTargetBehaviour>& type) {
    type.Name("LightQz.RenderSystem.SpeEffect.LinkTargetBehaviour")
        .Base<LinkLinesBehaviour>()
        .Field("randomHeight", &LinkTargetBehaviour::randomHeight);
}

int LinkTargetBehaviour::GetTrueType() const {
    return static_cast<int>(eOutterBehaviour::eLinkTargetBehaviour);
}

void LinkTargetBehaviour::CloneTo(RuvoBehaviour* other) const {
    auto& copy = CloneTarget<LinkTargetBehaviour>(other);
    LinkLinesBehaviour::CloneTo(other);
    copy.randomHeight = randomHeight;
}

RuvoBehaviour* LinkTargetBehaviour::NewEmpty() const {
    return runtime::Make<LinkTargetBehaviour>();
}

void LinkTargetBehaviour::GetRandomValue() {
    static const int32_t sizeId = runtime::Shader::Id("_LineSize");
    LineVectors sizes;
    for (std::size_t line = 0; line < LinkNum(); ++line) {
        const float height = RandomIn(randomHeight, line);
        SetLineInfo(line, height, RandomIn(randomCenterPos, line));
        sizes[line].x = RandomIn(randomWidth, line);
        RandomizeRotation(line);
    }
    m_meshMateril->Values().SetVectors(sizeId, sizes);
}

}  // namespace LightQz
