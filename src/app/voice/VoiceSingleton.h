#pragma once

#include <vector>

#include "kernel/core/Singleton.h"
#include "runtime/core/Object.h"

namespace runtime {
class Node;
}

namespace ZUroz {

class VoiceManager;

/// The engine service of voice messages. It holds the `VoiceManager` and, on logic frames, starts the playback that the
/// manager has requested.
class VoiceSingleton : public LightQz::Singleton {
public:
    /// Returns the instance, which is created on first use. The engine start step registers it with the facade.
    static VoiceSingleton* Inst();

    VoiceSingleton();
    void InitSingleton() override {}
    void UnInitSingleton() override {}
    void SingletonUpdate(double fTime, float fDTime) override;

    /// Takes the node's manager or adds one, and has it ask for the token of the speech service.
    void Init(runtime::Node& obj);
    /// Destroys the manager.
    void Remove();
    void OnStopPlayVoice();

    runtime::Ref<VoiceManager> manager;
    runtime::Ref<runtime::Node> game;
    std::vector<float> output;  // The samples that wait to be played.
};

}  // namespace ZUroz
