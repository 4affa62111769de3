#include "runtime/platform/Settings.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zlib.h>

#include <bit>
#include <cstring>
#include <map>
#include <span>
#include <utility>

#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "runtime/core/Value.h"
#include "runtime/platform/Files.h"

namespace runtime {

// The file is a row of changes: each its length, its checksum, a letter for its kind, the key's length, the key and
// the value. A change appends one; when the file has grown to several times what it holds, it is written anew.

namespace {

static_assert(std::endian::native == std::endian::little);

constexpr char kText = 'T', kInt = 'I', kFloat = 'F', kDelete = 'D', kClear = 'C';
constexpr std::size_t kHead = 8;     // length and checksum
constexpr std::size_t kMinimum = 5;  // the kind and the key's length

void AddNumber(std::string& text, uint32_t number) {
    text.append(reinterpret_cast<const char*>(&number), sizeof number);
}
uint32_t NumberAt(std::string_view text, std::size_t position) {
    uint32_t number;
    std::memcpy(&number, text.data() + position, sizeof number);
    return number;
}
uint32_t Checksum(std::string_view text) {
    return static_cast<uint32_t>(::crc32_z(0, reinterpret_cast<const Bytef*>(text.data()), text.size()));
}

void AddRecord(std::string& text, char kind, std::string_view key = {}, std::string_view value = {}) {
    std::string record(1, kind);
    AddNumber(record, static_cast<uint32_t>(key.size()));
    record.append(key).append(value);
    AddNumber(text, static_cast<uint32_t>(record.size()));
    AddNumber(text, Checksum(record));
    text += record;
}

void AddRecord(std::string& text, std::string_view key, const Value& value) {
    if (const std::string* string = value.If<std::string>()) {
        AddRecord(text, kText, key, *string);
    } else if (const int32_t* number = value.If<int32_t>()) {
        AddRecord(text, kInt, key, {reinterpret_cast<const char*>(number), sizeof *number});
    } else if (const float* real = value.If<float>()) {
        AddRecord(text, kFloat, key, {reinterpret_cast<const char*>(real), sizeof *real});
    }
}

class Store {
public:
    static Store& Get() {
        static Store store;
        return store;
    }

    const Value* Find(std::string_view key) {
        Load();
        const auto found = values_.find(key);
        return found == values_.end() ? nullptr : &found->second;
    }
    template <class T>
    T Find(std::string_view key, T fallback) {
        const Value* value = Find(key);
        const T* exact = value != nullptr ? value->If<T>() : nullptr;
        return exact != nullptr ? *exact : fallback;
    }

    void Set(std::string_view key, const Value& value) {
        const Value* old = Find(key);
        if (old == nullptr || *old != value) {
            std::string record;
            AddRecord(record, key, value);
            Change(record);
        }
    }
    void Delete(std::string_view key) {
        if (Find(key) != nullptr || !loaded_) {
            std::string record;
            AddRecord(record, kDelete, key);
            Change(record);
        }
    }
    void Clear() {
        Load();
        std::string record;
        AddRecord(record, kClear);
        Change(record);
    }
    bool IsLoaded() const { return loaded_; }
    void Forget() { *this = Store(); }

private:
    static constexpr int64_t kUnknown = -1;

    /// After a read error the next use tries again, because the file's settings must not be taken for lost.
    void Load() {
        if (loaded_) {
            return;
        }
        path_ = Files::PersistentFolder() + "/settings";
        try {
            Read();
        } catch (const IoError& error) {
            Log::Error(error.what());
            return;
        }
        loaded_ = true;
        if (!unsaved_.empty()) {
            Save();
        }
    }

    /// Takes over what the file has, and repeats the changes that it lacks. Without a file the values stay.
    void Read() {
        if (Files::IsMissing(path_)) {
            return;
        }
        const std::vector<uint8_t> bytes = Files::Read(path_);
        const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
        values_.clear();
        const bool whole = ApplyAll(text);
        if (!whole) {
            Log::Warning("Damaged records in " + path_ + " were left out.");
        }
        size_ = whole ? static_cast<int64_t>(text.size()) : kUnknown;
        limit_ = Limit(Content().size());
        ApplyAll(unsaved_);
    }

    /// Returns false if a record was damaged or cut off.
    bool ApplyAll(std::string_view text) {
        bool whole = true;
        for (std::size_t position = 0; position < text.size();) {
            if (text.size() - position < kHead || text.size() - position - kHead < NumberAt(text, position)) {
                return false;
            }
            const std::string_view record = text.substr(position + kHead, NumberAt(text, position));
            whole &= NumberAt(text, position + 4) == Checksum(record) && Apply(record);
            position += kHead + record.size();
        }
        return whole;
    }

    /// False for a record that makes no sense.
    bool Apply(std::string_view record) {
        if (record.size() < kMinimum || record.size() - kMinimum < NumberAt(record, 1)) {
            return false;
        }
        const std::string key(record.substr(kMinimum, NumberAt(record, 1)));
        const std::string_view value = record.substr(kMinimum + key.size());
        switch (record[0]) {
            case kText: values_.insert_or_assign(key, value); return true;
            case kInt:
                if (value.size() == 4) {
                    values_.insert_or_assign(key, std::bit_cast<int32_t>(NumberAt(value, 0)));
                }
                return value.size() == 4;
            case kFloat:
                if (value.size() == 4) {
                    values_.insert_or_assign(key, std::bit_cast<float>(NumberAt(value, 0)));
                }
                return value.size() == 4;
            case kDelete: values_.erase(key); return true;
            case kClear: values_.clear(); return true;
            default: return false;
        }
    }

    std::string Content() const {
        std::string text;
        for (const auto& [key, value] : values_) {
            AddRecord(text, key, value);
        }
        return text;
    }
    static int64_t Limit(std::size_t content) { return static_cast<int64_t>(content) * 3 + 64 * 1024; }

    void Change(std::string_view record) {
        ApplyAll(record);
        unsaved_ += record;
        if (loaded_) {
            Save();
        }
    }

    /// Writes the changes that the file lacks. After a failure, the next change writes them too.
    void Save() {
        try {
            // Another client may use the same folder.
            Files::WhileLocked(path_ + ".lock", [this] {
                if (!Append()) {
                    size_ = kUnknown;  // in case the file cannot be read
                    Read();
                    const std::string content = Content();
                    Files::WriteText(path_, content);
                    size_ = static_cast<int64_t>(content.size());
                    limit_ = Limit(content.size());
                }
            });
            unsaved_.clear();
        } catch (const IoError& error) {
            Log::Error(error.what());
        }
    }

    /// False when the file is not the one left by the last change, is due to be written anew, or did not take it.
    bool Append() {
        if (size_ == kUnknown || size_ > limit_) {
            return false;
        }
        const int file = ::open(path_.c_str(), O_WRONLY | O_APPEND | O_CLOEXEC);
        if (file < 0) {
            return false;
        }
        struct stat facts;
        const bool done = ::fstat(file, &facts) == 0 && facts.st_size == size_ &&
                          ::write(file, unsaved_.data(), unsaved_.size()) == static_cast<ssize_t>(unsaved_.size()) &&
                          ::fdatasync(file) == 0;
        ::close(file);
        size_ += static_cast<int64_t>(unsaved_.size());
        return done;
    }

    std::map<std::string, Value, std::less<>> values_;
    std::string path_;
    std::string unsaved_;      // the changes that the file lacks
    int64_t size_ = kUnknown;  // of the file, as this store has read or left it
    int64_t limit_ = 0;
    bool loaded_ = false;
};

}  // namespace

std::string Settings::Text(std::string_view key, std::string_view fallback) {
    return Store::Get().Find(key, std::string(fallback));
}
int32_t Settings::Int(std::string_view key, int32_t fallback) {
    return Store::Get().Find(key, fallback);
}
float Settings::Float(std::string_view key, float fallback) {
    return Store::Get().Find(key, fallback);
}
void Settings::SetText(std::string_view key, std::string_view value) {
    Store::Get().Set(key, value);
}
void Settings::SetInt(std::string_view key, int32_t value) {
    Store::Get().Set(key, value);
}
void Settings::SetFloat(std::string_view key, float value) {
    Store::Get().Set(key, value);
}
bool Settings::IsLoaded() {
    return Store::Get().IsLoaded();
}
bool Settings::Has(std::string_view key) {
    return Store::Get().Find(key) != nullptr;
}
void Settings::Delete(std::string_view key) {
    Store::Get().Delete(key);
}
void Settings::Clear() {
    Store::Get().Clear();
}
void Settings::Reset() {
    Store::Get().Forget();
}

}  // namespace runtime
