/*
 * Fills a `BankCollection` from the folder of built banks of one platform. `LoadBankCollection`
 * creates the collection and owns it while `LoadAllBanks` adds to it. That step loads each file
 * through `LoadBank` and passes the banks that loaded, except the two master banks, on to
 * `LoadBankEvents`, which registers their events by name. A bank's position in `m_soundDataList`
 * is the index given to its events, so the list must not be reordered afterwards.
 */
#include "tools/sound/MiddlewareLoader.h"

#include "kernel/core/LDebug.h"
#include "objects/sound/backends/BankCollection.h"
#include "objects/sound/backends/BankData.h"
#include "objects/sound/backends/MiddlewareEvent.h"
#include "runtime/core/Errors.h"
#include "runtime/platform/Files.h"
#include "runtime/sound/SoundBank.h"
#include "tools/sound/MiddlewarePaths.h"

namespace LightQz {

using runtime::Files;

std::unique_ptr<BankCollection> MiddlewareLoader::LoadBankCollection(std::string_view platform,
                                                                     std::string_view projectPath, bool loadBankByte) {
    if (!BankCollection::initializated()) {
        LDebug::Error("The banks cannot be loaded, because the sound middleware is not running.");
        return nullptr;
    }
    auto collection = std::make_unique<BankCollection>();
    try {
        LoadAllBanks(MiddlewarePaths(projectPath, platform).m_bankDir, *collection, loadBankByte);
    } catch (...) {
        // The caller never receives the collection on this path, so the banks loaded so far have
        // to be unloaded here before the exception goes on.
        collection->Destroy();
        throw;
    }
    return collection;
}

void MiddlewareLoader::LoadAllBanks(const std::string& bankPath, BankCollection& collection, bool loadBankByte) {
    const std::string strings = "Master Bank.strings.bank", master = "Master Bank.bank";
    collection.m_master_string = LoadBank(strings, bankPath + strings, true, loadBankByte);
    collection.m_master = LoadBank(master, bankPath + master, true, loadBankByte);
    for (const std::string& file : Files::List(bankPath, true)) {
        const std::filesystem::path path = Files::Path(file);
        // The master banks already have fields of their own. Loading them again here would also
        // put them into the list and shift the indexes of the banks after them.
        if (path.extension() != ".bank" || path.filename() == master || path.filename() == strings) {
            continue;
        }
        // The name has no extension here: "Effects.bank" becomes "Effects", whereas the master
        // banks keep theirs.
        if (const auto bank = LoadBank(path.stem().string(), file, true, loadBankByte)) {
            // The index is saved with each event and must find the bank in this list, so failed banks do not count.
            const auto index = static_cast<int32_t>(collection.m_soundDataList.size());
            collection.m_soundDataList.push_back(bank);
            LoadBankEvents(collection, bank, index);
        }
    }
}

std::shared_ptr<BankData> MiddlewareLoader::LoadBank(const std::string& bankName, const std::string& bankPath,
                                                     bool loadSamples, bool loadBankByte) {
    // Without `loadBankByte` a missing file counts as a bank that failed. With it, the read below
    // is left to report the file.
    if (!loadBankByte && !Files::Exists(bankPath)) {
        return nullptr;
    }
    const auto bank = std::make_shared<BankData>();
    bank->SetName(bankName);
    bank->m_data = Files::Read(bankPath);
    bank->_CreateBank();
    if (!bank->m_soundDataLoaded) {
        return nullptr;
    }
    // The bytes may go only now, because `_CreateBank` runs on the bank while they are set.
    if (!loadBankByte) {
        bank->m_data.reset();
    }
    if (loadSamples) {
        bank->Bank()->LoadSampleData();
    }
    return bank;
}

void MiddlewareLoader::LoadBankEvents(BankCollection& collection, const std::shared_ptr<BankData>& bank, int32_t idx) {
    if (bank->Bank() == nullptr) {
        return;
    }
    for (const auto& [path, description] : bank->Bank()->GetEvents()) {
        const auto event = std::make_shared<MiddlewareEvent>();
        event->Assign(path, bank, idx);
        // `emplace` keeps the first event of a name, so a duplicate shows as a failed insertion
        // and ends the whole load.
        if (!collection.m_soundEventMap.emplace(event->name(), event).second) {
            throw runtime::KeyError("Two sound events have the name \"" + event->name() + "\"; one is " + path + ".");
        }
    }
}

}  // namespace LightQz
