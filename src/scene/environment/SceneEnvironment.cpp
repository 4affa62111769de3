/*
 * Finds the area in which the focus lies and has the service apply its effects when that area
 * changes. Where areas overlap, the one that comes first in the data wins.
 */
#include "scene/environment/SceneEnvironment.h"

#include <algorithm>

#include "data/stream/ReadCount.h"
#include "scene/environment/EnvironmentSingleton.h"

namespace LightQz {
namespace {

SceneEnvironment::EffectNames ReadEffectNames(RuvoStream& stream) {
    SceneEnvironment::EffectNames names(ReadCount(stream, RuvoStream::s_ShortSize));
    for (std::string& name : names) {
        name = stream.ReadString();
    }
    return names;
}

}  // namespace

void SceneEnvironment::Update(runtime::Vec2 pos) {
    const auto area = std::ranges::find_if(m_vAreas, [pos](const runtime::Rect& rect) { return rect.Contains(pos); });
    const int32_t index = area != m_vAreas.end() ? static_cast<int32_t>(area - m_vAreas.begin()) : kOutside;
    if (index != m_nActiveIndex) {
        // A newly chosen environment has index -2, so this runs even when the focus is outside
        // every area, at -1.
        EnvironmentSingleton::Inst->_ApplyEffects(index == kOutside ? m_vDefaultEffect : m_vEnvEffects[index]);
        m_nActiveIndex = index;
    }
}

bool SceneEnvironment::LoadEnvironment(RuvoStream& stream, int32_t /*version*/) {
    m_vDefaultEffect = ReadEffectNames(stream);
    for (int32_t count = ReadCount(stream, RuvoStream::s_Float4Size + RuvoStream::s_IntSize); count > 0; --count) {
        const runtime::Rect area = stream.ReadRect();
        // Both vectors grow together, because Update uses the index of an area to find its list.
        m_vEnvEffects.push_back(ReadEffectNames(stream));
        m_vAreas.push_back(area);
    }
    return true;
}

}  // namespace LightQz
