/*
 * Converts raw integers to engine state enumerations, and task result codes to text.
 */
#include "kernel/data/EngineState.h"

#include "kernel/core/EngineErrors.h"
#include "kernel/data/EnumTools.h"

namespace LightQz {

// Values 1 to 8 are accepted except 4, which is eListenAdded. Zero is outside the range but still
// gives eUnInit, through the fallback.
eGameState GameState::IntToType(int32_t val) {
    const eGameState state = EnumInRange(val, eGameState::eInitEngine, eGameState::eInited, eGameState::eUnInit);
    return state == eGameState::eListenAdded ? eGameState::eUnInit : state;
}

eStartFlag StartFlag::IntToType(int32_t iType) {
    if (iType < -1 || iType > 1) {
        throw OutOfRanceError();
    }
    return static_cast<eStartFlag>(iType);
}

eTaskStatus TaskStatus::IntToType(int32_t iType) {
    if (iType < 0 || iType > 3) {
        throw OutOfRanceError();
    }
    return static_cast<eTaskStatus>(iType);
}

std::string_view TaskErrCode::TypeToString(eTaskErrCode e) {
    switch (e) {
        case eTaskErrCode::eEC_Stop: return "stop";
        case eTaskErrCode::eEC_OK: return "ok";
        case eTaskErrCode::eEC_Wait: return "wait";
    }
    // Reached only when the enumeration holds a number without a named member.
    throw OutOfRanceError();
}

}  // namespace LightQz
