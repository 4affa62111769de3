/*
 * Describes four data components to the runtime by pairing a string name with a pointer to each of
 * their data members. No function here runs per frame or checks a value, and the defaults stand in
 * the header. The static Described objects at the top and the Describe functions below come in
 * pairs, one for each component.
 */
#include "lua_api/behaviours/AuthoredValues.h"

namespace luaBridge {

static const runtime::Described<TriggerMessager> describedTriggerMessager;
static const runtime::Described<InteractiveMessager> describedInteractiveMessager;
static const runtime::Described<GrassData> describedGrassData;
static const runtime::Described<EffectDelayDataHandler> describedEffectDelayDataHandler;

void TriggerMessager::Describe(runtime::TypeInfo<TriggerMessager>& type) {
    type.Name("luaBridge.TriggerMessager")
        .Base<Behaviour>()
        .Field("m_triggerAreaIndex", &TriggerMessager::m_triggerAreaIndex)
        .Field("m_triggerAreaName", &TriggerMessager::m_triggerAreaName);
}

void InteractiveMessager::Describe(runtime::TypeInfo<InteractiveMessager>& type) {
    type.Name("luaBridge.InteractiveMessager")
        .Base<Behaviour>()
        .Field("m_infoIndex", &InteractiveMessager::m_infoIndex);
}

// The strings are written separately from the members, so renaming a member leaves the described
// name as it was. A new setting needs its own line here as well as its declaration and default in
// the header.
void GrassData::Describe(runtime::TypeInfo<GrassData>& type) {
    type.Name("luaBridge.GrassData")
        .Base<RuvoBehaviour>()
        .Field("m_dTerrainData", &GrassData::m_dTerrainData)
        .Field("detailObjectDistance", &GrassData::detailObjectDistance)
        .Field("detailObjectDensity", &GrassData::detailObjectDensity)
        .Field("grassLevel", &GrassData::grassLevel)
        .Field("grassBlock", &GrassData::grassBlock)
        .Field("FixedGrass", &GrassData::FixedGrass)
        .Field("randomDirection", &GrassData::randomDirection)
        .Field("direction", &GrassData::direction)
        .Field("lightMap", &GrassData::lightMap)
        .Field("lightMapOffset", &GrassData::lightMapOffset)
        .Field("lightMapTiling", &GrassData::lightMapTiling);
}

void EffectDelayDataHandler::Describe(runtime::TypeInfo<EffectDelayDataHandler>& type) {
    type.Name("luaBridge.EffectDelayDataHandler")
        .Base<Behaviour>()
        .Field("m_belongSet", &EffectDelayDataHandler::m_belongSet);
}

}  // namespace luaBridge
