/*
 * Connects the `VoiceManager` to the engine's sound output. `SingletonUpdate` hands over the
 * samples that the manager left in `output`, and `OnStopPlayVoice` flags their end for the
 * manager's `Update`.
 */
#include "app/voice/VoiceSingleton.h"

#include <utility>

#include "app/voice/VoiceManager.h"
#include "bridge/EngineBridge.h"
#include "host/util/Global.h"
#include "kernel/core/SingletonDeclare.h"
#include "runtime/core/Required.h"
#include "runtime/scene/Node.h"

namespace ZUroz {

VoiceSingleton* VoiceSingleton::Inst() {
    // The instance is not deleted, so it outlives the manager and the node.
    static auto* instance = new VoiceSingleton;
    return instance;
}

VoiceSingleton::VoiceSingleton()
    : Singleton(true, LightQz::eGameSingletonDeclare::eVoice, LightQz::eGameSingletonDeclare::eVoice) {}

void VoiceSingleton::Init(runtime::Node& obj) {
    game = &obj;
    output.clear();
    manager = obj.GetOrAdd<VoiceManager>();
    manager->ReqToken();
}

void VoiceSingleton::Remove() {
    runtime::Destroy(manager.Get());
}

void VoiceSingleton::SingletonUpdate(double /*fTime*/, float /*fDTime*/) {
    if (output.empty() || !manager) {
        return;
    }
    // The exchange empties `output`, so each voice is handed over once.
    const bool started = runtime::Required(Global::m_Engine)
                             .PlayVoice(std::exchange(output, {}), 1, kVoiceSampleRate, manager->playVolum,
                                        runtime::Bind<&VoiceSingleton::OnStopPlayVoice>(this));
    // A refused start counts as already ended, so the manager's next `Update` cleans up and raises
    // its event.
    manager->isEndPlay = !started;
    manager->isPlayVoice = true;
}

void VoiceSingleton::OnStopPlayVoice() {
    if (manager) {
        manager->isEndPlay = true;
    }
}

}  // namespace ZUroz
