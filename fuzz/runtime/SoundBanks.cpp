// Banks: every clip is decoded and every event played. An input that starts with "{" is taken as the JSON of a bank,
// and one that starts with "R", "O" or "f" as its clip, so that mutations need not keep the lengths of a file right.

#include "fuzz/Driver.h"
#include "runtime/sound/EventSystem.h"
#include "tests/support/SoundWriter.h"

static const FuzzTarget soundBanksTarget("SoundBanks", [](std::span<const uint8_t> bytes) {
    using namespace runtime;
    std::vector<uint8_t> file(bytes.begin(), bytes.end());
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    if (text.starts_with('{')) {
        file = BankFile(text, {{"a", ToneFile(500, 0.001)}});
    } else if (text.find_first_of("ROf") == 0) {
        file = BankFile(R"({"events": {"e": {"clip": "a"}}})", {{"a", file}});
    }
    EventSystem::Initialize({});
    if (std::shared_ptr<SoundBank> bank; EventSystem::LoadBank(std::move(file), bank) == SoundResult::Ok) {
        bank->LoadSampleData();
        for (const auto& [path, event] : bank->GetEvents()) {
            std::shared_ptr<EventInstance> instance;
            EventSystem::CreateInstance(event, instance);
            instance->Start();
            instance->Stop(true);
        }
        EventSystem::Update();
        Voice::UpdateAll();
    }
    EventSystem::Release();
});
