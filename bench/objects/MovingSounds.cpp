// A frame of the sound service with 64 moving 3D sounds. The floor moves the same nodes and sets the positions of 64
// playing OpenAL sources by hand.

#include <AL/al.h>

#include <cmath>

#include "bench/Ratio.h"
#include "objects/sound/EngineSound.h"
#include "objects/sound/SoundSingleton.h"
#include "objects/sound/backends/BankCollection.h"
#include "runtime/core/Clock.h"
#include "runtime/core/ThreadPool.h"
#include "runtime/scene/Node.h"
#include "runtime/sound/EventSystem.h"
#include "runtime/sound/SoundDevice.h"
#include "tests/support/Bytes.h"
#include "tests/support/SoundWriter.h"

using namespace LightQz;
using namespace runtime;

namespace {

// The service and the floor handle this many sounds, and as many voices must still be audible at
// the end.
constexpr int kSounds = 64;

/// A collection with the event "hum", whose bank is the master bank.
std::shared_ptr<SoundCollection> MakeCollection() {
    // The event loops, so it doesn't run out while frames are measured. Its path "event:/hum" must
    // match the one written into the collection below.
    const std::vector<uint8_t> bank =
        BankFile(R"({"events": {"event:/hum": {"clip": "a", "loop": true, "3d": true}}})", {{"a", ToneFile(300, 1)}});
    Bytes body;
    // The same bank goes into the stream twice, each time after its size. The order of these
    // fields has to follow what `BankCollection::Load` reads.
    body.Text("").Text("").Int(0, bank.size()).Add({bank}).Text("").Text("").Int(0, bank.size()).Add({bank});
    body.Int(1).Text("").Text("").Int(0).Int(1).Text("hum").Text("event:/hum").Int(0);
    RuvoStream stream = body.Stream();
    const auto collection = std::make_shared<BankCollection>();
    collection->Load(stream);
    collection->m_soundDataList.front()->m_soundDataLoaded = true;
    return collection;
}

}  // namespace

int main() {
    SoundDevice::OpenLoopback(48000);
    BankCollection::InitializeMiddleware();
    SoundSingleton service;
    // The global pointer refers to a local object, so the service has to live as long as anything
    // uses `Inst`.
    SoundSingleton::Inst = &service;
    service.SwitchSoundCollection(MakeCollection());

    std::vector<Transform*> nodes;
    for (int i = 0; i < kSounds; ++i) {
        SoundParam param;
        const std::shared_ptr<EngineSound> sound = service.Create3DSound(param);
        sound->BindSound(service.GetEvent("hum"), 0);
        // The local `shared_ptr` ends with each iteration, but the raw pointer is used in all
        // later frames. This relies on the service keeping its sounds alive.
        nodes.push_back(&sound->sceneNode()->Transform());
    }
    // This and the first voice update come before the measurement, so the cost of starting the
    // sounds isn't part of a frame.
    ThreadPool::Finish();
    Voice::UpdateAll();

    // The buffer holds 16,000 zero samples, which is one second of silence at 16,000 Hz. Looping
    // keeps the sources playing.
    SoundBuffer buffer(std::vector<int16_t>(16000), 1, 16000);
    std::vector<ALuint> sources(kSounds);
    alGenSources(kSounds, sources.data());
    for (const ALuint source : sources) {
        alSourcei(source, AL_BUFFER, static_cast<ALint>(buffer.Handle()));
        alSourcei(source, AL_LOOPING, AL_TRUE);
        alSourcePlay(source);
    }

    float step = 0;
    const auto move = [&] {
        // Each call changes all positions. The step wraps below 20, for example from 19.98 + 0.37
        // = 20.35 to 0.35, so x stays between 2 and 22.
        step = std::fmod(step + 0.37f, 20.0f);
        for (int i = 0; i < kSounds; ++i) {
            nodes[i]->SetLocalPosition({step + 2, 0, static_cast<float>(i)});
        }
    };
    const bool fast = WithinRatio(
        "64 moving sounds", 2,
        [&] {
            move();
            service.SingletonUpdate(0, 0.016f);
            Voice::UpdateAll();
        },
        [&] {
            move();
            for (int i = 0; i < kSounds; ++i) {
                const Vec3 position = nodes[i]->LocalPosition();
                // OpenAL's coordinates are right-handed, with negative z ahead of the listener by
                // default, so z changes its sign.
                alSource3f(sources[i], AL_POSITION, position.x, position.y, -position.z);
            }
        });
    alDeleteSources(kSounds, sources.data());
    // The count must be read before the device closes. Voices that had dropped out would have made
    // the measured frames cheaper.
    const bool allAudible = Voice::AudibleCount() == kSounds;
    SoundDevice::Close();
    return fast && allAudible ? 0 : 1;
}
