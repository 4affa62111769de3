#include "host/config/SettingBridge.h"

#include <functional>
#include <optional>
#include <set>

#include "host/util/LoginBridge.h"
#include "runtime/core/Log.h"
#include "runtime/core/OrderedMap.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Files.h"

namespace luaBridge {
namespace {

using ZUroz::LoginBridge;

/// The pairs in memory and the file that mirrors them.
class SettingStore {
public:
    static std::optional<SettingStore>& Slot() {
        static std::optional<SettingStore> store;
        return store;
    }

    /// Loads the file on first use. After a read error the next use tries again.
    static SettingStore& Get() {
        std::optional<SettingStore>& store = Slot();
        if (!store) {
            const std::string text = LoadText();
            if (store.emplace().TakeOver(text) > SettingBridge::MAX_REPEAT_COUNT) {
                store->Compact();
            }
        }
        return *store;
    }

    std::string Read(const std::string& key) const {
        const std::string* value = keyvalue_.Find(key);
        return value != nullptr ? *value : "";
    }

    void Write(const std::string& key, const std::string& value) {
        writeRepeatCount_ += keyvalue_.Contains(key);
        keyvalue_.Set(key, value);
        unsaved_.insert(key);
        while (!unsaved_.empty()) {
            AppendKeyValue(*unsaved_.begin());
            unsaved_.erase(unsaved_.begin());
        }
        if (writeRepeatCount_ >= SettingBridge::MAX_REPEAT_COUNT) {
            writeRepeatCount_ = 0;
            Compact();
        }
    }

private:
    static constexpr std::string_view kFileName = "tavtg.a";

    /// Otherwise a record could be lost that is added while another client rewrites the file.
    static void WhileLocked(const std::function<void()>& change) {
        runtime::Files::WhileLocked(LoginBridge::GetDirectoryPath().append(kFileName).append(".lock"), change);
    }

    static std::string LoadText() { return LoginBridge::LoadSavedInfo(kFileName).value_or(""); }

    /// Stores the records of the file's text, and returns how many of them replace a value.
    int TakeOver(std::string_view text) {
        lineOpen_ = !text.empty() && !text.ends_with('\n');
        int repeats = 0;
        for (const std::string& line : runtime::text::Split(text, "\n")) {
            const std::size_t tab = line.find('\t');
            if (tab != std::string::npos && tab == line.rfind('\t')) {
                const std::string key = line.substr(0, tab);
                repeats += keyvalue_.Contains(key);
                keyvalue_.Set(key, line.substr(tab + 1));
            }
        }
        return repeats;
    }

    void AppendKeyValue(const std::string& key) {
        const std::string head = (lineOpen_ ? "\n" : "") + key;
        lineOpen_ = true;  // stays set when the append fails
        WhileLocked([&] {
            // The tab is written last. A line without one is skipped, so a partly written value replaces nothing.
            runtime::Files::AppendWithCommit(LoginBridge::GetDirectoryPath().append(kFileName),
                                             head + "\t" + keyvalue_.At(key) + "\n", head.size());
        });
        lineOpen_ = false;
    }

    /// A failure is only logged, because the file stays as it was and has every value.
    void Compact() {
        try {
            WhileLocked([this] {
                TakeOver(LoadText());  // Another client on the same folder may have added records.
                SaveFileWithoutRepeat();
            });
        } catch (const runtime::IoError& failure) {
            runtime::Log::Error(failure.what());
        }
    }

    void SaveFileWithoutRepeat() {
        std::string text;
        for (const auto& [key, value] : keyvalue_) {
            text.append(key).append("\t").append(value).append("\n");
        }
        LoginBridge::SaveInfo(kFileName, text);
        lineOpen_ = false;
    }

    runtime::OrderedMap<std::string, std::string> keyvalue_;
    std::set<std::string> unsaved_;  // the keys whose values could not be written
    int writeRepeatCount_ = 0;       // overwrites since the last compaction of this run
    bool lineOpen_ = false;          // the file may end without a line feed
};

}  // namespace

void SettingBridge::SetValue(std::string_view key, std::string_view value) {
    const auto refused = [](std::string_view text, char separator, const char* message) {
        const bool found = text.find(separator) != std::string_view::npos;
        if (found) {
            runtime::Log::Error(message + std::string(text));
        }
        return found;
    };
    if (refused(key, '\t', "保存本地变量，含有非法字符\\t， key:") ||
        refused(key, '\n', "保存本地变量，含有非法字符\\n， key:") ||
        refused(value, '\t', "保存本地变量，含有非法字符\\t, value:") ||
        refused(value, '\n', "保存本地变量，含有非法字符\\n, value:")) {
        return;
    }
    SettingStore::Get().Write(std::string(key), std::string(value));
}

std::string SettingBridge::ReadValue(std::string_view key) {
    return SettingStore::Get().Read(std::string(key));
}

void SettingBridge::Reset() {
    SettingStore::Slot().reset();
}

}  // namespace luaBridge
