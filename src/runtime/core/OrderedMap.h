#pragma once

#include <cstddef>
#include <functional>
#include <list>
#include <tuple>
#include <unordered_map>
#include <utility>

#include "runtime/core/Errors.h"

namespace runtime {

/// A hash map that iterates in insertion order. Assigning to an existing key keeps its position. The address of an
/// entry is stable until the entry is removed.
template <class Key, class Mapped, class Hash = std::hash<Key>>
class OrderedMap {
public:
    using Entry = std::pair<const Key, Mapped>;
    using Iterator = typename std::list<Entry>::iterator;

    OrderedMap() = default;
    OrderedMap(const OrderedMap& other) : entries_(other.entries_) { BuildIndex(); }
    OrderedMap(OrderedMap&& other) noexcept { Swap(other); }
    OrderedMap& operator=(OrderedMap other) noexcept {
        Swap(other);
        return *this;
    }

    std::size_t Size() const { return entries_.size(); }
    bool Empty() const { return entries_.empty(); }

    Mapped* Find(const Key& key) {
        const Iterator found = Locate(key);
        return found == entries_.end() ? nullptr : &found->second;
    }
    const Mapped* Find(const Key& key) const { return const_cast<OrderedMap*>(this)->Find(key); }
    bool Contains(const Key& key) const { return Find(key) != nullptr; }
    /// Throws KeyError when the key is missing.
    Mapped& At(const Key& key) {
        Mapped* found = Find(key);
        if (found == nullptr) {
            throw KeyError("The given key was not present in the map!");
        }
        return *found;
    }
    const Mapped& At(const Key& key) const { return const_cast<OrderedMap*>(this)->At(key); }

    /// Returns the value for the key, inserting a default value if the key is missing.
    Mapped& operator[](const Key& key) {
        if (Mapped* found = Find(key)) {
            return *found;
        }
        entries_.emplace_back(std::piecewise_construct, std::forward_as_tuple(key), std::tuple<>());
        if (index_.empty()) {
            BuildIndex();
        } else {
            index_.emplace(key, std::prev(entries_.end()));
        }
        return entries_.back().second;
    }
    void Set(const Key& key, Mapped value) { (*this)[key] = std::move(value); }

    bool Remove(const Key& key) {
        const Iterator entry = Locate(key);
        if (entry == entries_.end()) {
            return false;
        }
        index_.erase(key);
        entries_.erase(entry);
        return true;
    }
    void Clear() {
        index_.clear();
        entries_.clear();
    }
    void Swap(OrderedMap& other) noexcept {
        entries_.swap(other.entries_);
        index_.swap(other.index_);
    }

    auto begin() { return entries_.begin(); }
    auto end() { return entries_.end(); }
    auto begin() const { return entries_.begin(); }
    auto end() const { return entries_.end(); }

private:
    /// Small maps, such as most JSON objects, are searched linearly: building an index would cost more than it saves.
    static constexpr std::size_t kMaxUnindexed = 12;

    Iterator Locate(const Key& key) {
        if (!index_.empty()) {
            const auto found = index_.find(key);
            return found == index_.end() ? entries_.end() : found->second;
        }
        Iterator entry = entries_.begin();
        while (entry != entries_.end() && !(entry->first == key)) {
            ++entry;
        }
        return entry;
    }

    void BuildIndex() {
        if (entries_.size() <= kMaxUnindexed) {
            return;
        }
        for (Iterator entry = entries_.begin(); entry != entries_.end(); ++entry) {
            index_.emplace(entry->first, entry);
        }
    }

    std::list<Entry> entries_;
    std::unordered_map<Key, Iterator, Hash> index_;  // either empty or complete
};

}  // namespace runtime
