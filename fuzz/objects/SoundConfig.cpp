// The sound configuration: the input is read as the body of each back end, and every event is queried.

#include "data/stream/RuvoStream.h"
#include "fuzz/Driver.h"
#include "objects/sound/backends/BankCollection.h"
#include "objects/sound/backends/NativeSoundCollection.h"
#include "runtime/sound/EventSystem.h"

static const FuzzTarget soundConfigTarget("SoundConfig", [](std::span<const uint8_t> bytes) {
    using namespace LightQz;
    runtime::EventSystem::Initialize({});
    BankCollection banks;
    NativeSoundCollection clips;
    for (SoundCollection* collection : std::initializer_list<SoundCollection*>{&banks, &clips}) {
        try {
            RuvoStream stream(std::vector<uint8_t>(bytes.begin(), bytes.end()), true);
            collection->Load(stream);
            for (const auto& [name, event] : collection->m_soundEventMap) {
                event->AudioIsLoaded();
                event->ReleaseEvent();
            }
        } catch (const runtime::Error&) {
        }
        collection->Destroy();
    }
    runtime::EventSystem::Release();
});
