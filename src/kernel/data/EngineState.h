#pragma once

#include <cstdint>
#include <string_view>

namespace LightQz {

/// The stages of engine start-up.
enum class eGameState : int32_t {
    eUnInit,
    eInitEngine,
    eInitLogic,
    eNetConnected,
    eListenAdded,
    eQuestDownLoadResinfo,
    eQuestUpdateResVersion,
    eQuestProLoadResource,
    eInited,
};

enum class eStartFlag : int32_t { eSF_Error = -1, eSF_Wait, eSF_Ok };

/// The state of a parallel task, and the result of its function.
enum class eTaskStatus : int32_t { eTS_Unstart, eTS_Starting, eTS_Complete, eTS_Cancel };
enum class eTaskErrCode : int32_t { eEC_Stop, eEC_OK, eEC_Wait };

struct GameState {
    /// Returns `eUnInit` for an unknown value, and also for `eListenAdded`.
    static eGameState IntToType(int32_t val);
};

// These conversions throw OutOfRanceError for a value that is not a member of the enumeration.
struct StartFlag {
    static eStartFlag IntToType(int32_t iType);
};
struct TaskStatus {
    static eTaskStatus IntToType(int32_t iType);
};
struct TaskErrCode {
    static std::string_view TypeToString(eTaskErrCode e);
};

}  // namespace LightQz
