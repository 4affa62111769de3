#pragma once

#include <cstdint>
#include <string_view>

namespace LightQz {

/// How far the engine has come in starting.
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

/// A parallel task's state, and what its step answers.
enum class eTaskStatus : int32_t { eTS_Unstart, eTS_Starting, eTS_Complete, eTS_Cancel };
enum class eTaskErrCode : int32_t { eEC_Stop, eEC_OK, eEC_Wait };

struct GameState {
    /// `eUnInit` for what is no state, and for `eListenAdded`.
    static eGameState IntToType(int32_t val);
};

// These throw OutOfRanceError for a value without a member.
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
