#pragma once

#include <algorithm>
#include <type_traits>
#include <vector>

#include "kernel/containers/BetterList.h"

namespace LightQz {

/// Helper operations on maps, lists and arrays. `Dictionary` is a standard map or an `OrderedMap`.
class ContainerProxy {
public:
    /// Replaces the value of an existing key. Always returns true.
    template <class Dictionary, class Key, class Mapped>
    static bool DictionaryAdd(Dictionary& dictionary, const Key& key, Mapped&& value) {
        dictionary[key] = std::forward<Mapped>(value);
        return true;
    }
    template <class Dictionary, class Key>
    static void DictionaryRemove(Dictionary& dictionary, const Key& key) {
        if constexpr (requires { dictionary.Remove(key); }) {
            dictionary.Remove(key);
        } else {
            dictionary.erase(key);
        }
    }
    template <class Dictionary, class Key, class Mapped>
    static bool DictionaryValueIs(const Dictionary& dictionary, const Key& key, const Mapped& value) {
        if constexpr (requires { dictionary.Find(key); }) {
            const auto* found = dictionary.Find(key);
            return found != nullptr && *found == value;
        } else {
            const auto found = dictionary.find(key);
            return found != dictionary.end() && found->second == value;
        }
    }
    template <class Dictionary>
    static bool DictionaryHasAny(const Dictionary& dictionary) {
        return dictionary.begin() != dictionary.end();
    }

    // Operations on standard vectors. An index out of range or a pop from an empty vector throws IndexError.
    template <class T>
    static int32_t PushFront(std::vector<T>& list, std::type_identity_t<T> item) {
        list.insert(list.begin(), std::move(item));
        return static_cast<int32_t>(list.size());
    }
    template <class T>
    static T PopFront(std::vector<T>& list) {
        return Take(list, 0);
    }
    template <class T>
    static T PopBack(std::vector<T>& list) {
        return Take(list, static_cast<int32_t>(list.size()) - 1);
    }
    template <class T>
    static void SortRemoveIndexEx(std::vector<T>& list, int32_t index) {
        Take(list, index);
    }
    /// Removes the first equal element. Returns false if there is none.
    template <class T>
    static bool SortRemoveItemEx(std::vector<T>& list, const std::type_identity_t<T>& item) {
        const auto found = std::ranges::find(list, item);
        if (found == list.end()) {
            return false;
        }
        list.erase(found);
        return true;
    }

    // Operations on `BetterList`, which follow that class's rules for an index out of range.
    template <class T>
    static int32_t PushFront_Better(BetterList<T>& list, std::type_identity_t<T> item) {
        list.Insert(0, std::move(item));
        return list.Count;
    }
    template <class T>
    static T PopFront_Better(BetterList<T>& list) {
        T first = list[0];
        list.RemoveAt(0);
        return first;
    }
    template <class T>
    static void SortRemoveIndex(BetterList<T>& list, int32_t index) {
        list.RemoveAt(index);
    }
    template <class T>
    static bool SortRemoveItem(BetterList<T>& list, const std::type_identity_t<T>& item) {
        return list.Remove(item);
    }

    /// Returns the index of the first equal element, or -1.
    template <class T>
    static int32_t ArrayIndexOf(const Array<T>& array, const std::type_identity_t<T>& item) {
        const T* found = std::find(array.begin(), array.end(), item);
        return found != array.end() ? static_cast<int32_t>(found - array.begin()) : -1;
    }
    template <class T>
    static void ArrayClear(const Array<T>& array, int32_t nBegin, int32_t Len) {
        if (nBegin < 0 || Len < 0 || Len > array.Length() - nBegin) {
            throw runtime::IndexError();
        }
        std::fill_n(array.begin() + nBegin, Len, T());
    }

private:
    template <class T>
    static T Take(std::vector<T>& list, int32_t index) {
        if (static_cast<uint32_t>(index) >= list.size()) {
            throw runtime::IndexError();
        }
        T item = std::move(list[index]);
        list.erase(list.begin() + index);
        return item;
    }
};

}  // namespace LightQz
