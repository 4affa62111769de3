#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "objects/sound/SoundData.h"

namespace runtime {
class SoundBank;
}

namespace LightQz {

/// A bank of the middleware. The master and strings banks have their bytes in the sound configuration and are loaded
/// as they are read. All others are resources that are loaded when one of their events is first needed.
class BankData : public SoundData {
public:
    void Read(RuvoStream& stream, bool readData) override;
    void Save(RuvoStream& stream, bool saveData) const override;
    void LoadSoundData(SoundDataLoaded callback) override;
    void Destroy() override;
    void Release() override;
    /// Loads the bank from its bytes, unless it is loaded or the middleware is not running. A failure is logged.
    void _CreateBank();
    /// Null unless the bank is loaded.
    runtime::SoundBank* Bank() const { return m_bank.get(); }

    std::optional<std::vector<uint8_t>> m_data;

protected:
    void TakeContent() override;

private:
    std::shared_ptr<runtime::SoundBank> m_bank;
};

}  // namespace LightQz
