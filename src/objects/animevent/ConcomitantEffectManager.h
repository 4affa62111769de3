#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "objects/animevent/ConcomitantEffect.h"

namespace LightQz {

/// Creates and ends the accompanying effects of all animation objects. The object registry owns the one instance.
class ConcomitantEffectManager {
public:
    /// The constructor sets it and the destructor clears it.
    static inline ConcomitantEffectManager* Inst = nullptr;

    ConcomitantEffectManager();
    ~ConcomitantEffectManager();
    ConcomitantEffectManager(const ConcomitantEffectManager&) = delete;
    ConcomitantEffectManager& operator=(const ConcomitantEffectManager&) = delete;

    /// The id of the record that accompanies the model's animation in the current state, or 0.
    int32_t FindEffectId(int32_t modelId, int32_t nAnim) const;
    /// Returns null for the id 0, an id without a record, and a model without a table for the current state.
    std::shared_ptr<ConcomitantEffect> CreateCCME(int32_t nAnim, int32_t iCEID, int32_t modelId);
    /// The same for the model `ConComitantCurModelID`.
    std::shared_ptr<ConcomitantEffect> CreateCCME(int32_t nAnim, int32_t iCEID) {
        return CreateCCME(nAnim, iCEID, ConComitantCurModelID);
    }
    /// Destroys the effect, unless that has happened already.
    void DeleteCCME(const std::shared_ptr<ConcomitantEffect>& effect);
    void ClearAllConcomitantEffect();
    std::size_t Count() const { return m_effects.size(); }

    int32_t ConComitantCurState = 0;
    int32_t ConComitantCurModelID = 0;
    int32_t ConComitantCurAnimID = 0;

private:
    std::vector<std::shared_ptr<ConcomitantEffect>> m_effects;
};

}  // namespace LightQz
