/*
 * Keeps the list of running accompanying effects. FindEffectId and CreateCCME look up the table by
 * ConComitantCurState, so the state has to be set before either is called.
 */
#include "objects/animevent/ConcomitantEffectManager.h"

#include <utility>

#include "kernel/core/LDebug.h"

namespace LightQz {

ConcomitantEffectManager::ConcomitantEffectManager() {
    Inst = this;
    LDebug::Log("init concomitantmanager...");
}

ConcomitantEffectManager::~ConcomitantEffectManager() {
    if (Inst == this) {
        Inst = nullptr;
    }
}

int32_t ConcomitantEffectManager::FindEffectId(int32_t modelId, int32_t nAnim) const {
    const auto table = ConcomitantEffectData::FindTable(modelId, ConComitantCurState);
    return table != nullptr ? table->EffectOf(nAnim) : 0;
}

std::shared_ptr<ConcomitantEffect> ConcomitantEffectManager::CreateCCME(int32_t nAnim, int32_t iCEID, int32_t modelId) {
    const auto& records = ConcomitantEffectData::s_AlldicConcomitant();
    const auto record = records.find(iCEID);
    auto table = ConcomitantEffectData::FindTable(modelId, ConComitantCurState);
    if (iCEID == 0 || record == records.end() || table == nullptr) {
        return nullptr;
    }
    return m_effects.emplace_back(std::make_shared<ConcomitantEffect>(nAnim, record->second, std::move(table)));
}

void ConcomitantEffectManager::DeleteCCME(const std::shared_ptr<ConcomitantEffect>& effect) {
    // The argument may refer to an element of m_effects, which the erase would change, so a copy
    // keeps the effect alive until Destroy is done.
    const std::shared_ptr<ConcomitantEffect> kept = effect;
    // Only an effect still in the list is destroyed, so a second call does nothing.
    if (std::erase(m_effects, kept) > 0) {
        kept->Destroy();
    }
}

void ConcomitantEffectManager::ClearAllConcomitantEffect() {
    // The list is emptied before the first Destroy, so the loop does not run over a vector that
    // changes.
    for (const auto& effect : std::exchange(m_effects, {})) {
        effect->Destroy();
    }
}

}  // namespace LightQz
