#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace LightQz {

class BankCollection;
class BankData;

/// Loads the built banks of a sound project and their events, so that the sound editor can preview them.
class MiddlewareLoader {
public:
    /// A bank that fails to load is left out. With `loadBankByte` each bank keeps the bytes of its file, and a file
    /// that cannot be read throws IoError. Returns null if the middleware is not running. Throws KeyError if two events
    /// have the same name. The caller must call `Destroy` of the result, which unloads the banks.
    static std::unique_ptr<BankCollection> LoadBankCollection(std::string_view platform, std::string_view projectPath,
                                                              bool loadBankByte);

    // The steps of the above. `bankPath` is the folder, with a final "/", or the file.
    static void LoadAllBanks(const std::string& bankPath, BankCollection& collection, bool loadBankByte);
    /// Returns null if the bank does not load.
    static std::shared_ptr<BankData> LoadBank(const std::string& bankName, const std::string& bankPath,
                                              bool loadSamples, bool loadBankByte);
    static void LoadBankEvents(BankCollection& collection, const std::shared_ptr<BankData>& bank, int32_t idx);
};

}  // namespace LightQz
