#pragma once

#include <array>
#include <bit>

#include "kernel/containers/BetterList.h"

namespace LightQz {

/// A list for data that is rebuilt often and handed to a mesh as a whole array. Its buffer has a power-of-two length,
/// only grows, and holds default values behind the elements. The arrays that it hands out are its own: they change with
/// the list.
template <class T>
class BufferedList {
public:
    static constexpr int32_t MinimumBufferSize = 32;
    static constexpr int32_t ApproximateBufferLevels = 17;

    BufferedList() = default;
    BufferedList(const BufferedList&) = delete;
    BufferedList& operator=(const BufferedList&) = delete;

    int32_t Count() const { return size; }
    /// Reaches every slot of the buffer, also those behind the elements.
    T& operator[](int32_t i) const { return buffer[i]; }

    void Add(T item) {
        if (size == buffer.Length()) {
            Allocate();
        }
        buffer.Data()[size++] = std::move(item);
    }

    /// Appends when the index lies behind the elements; a negative one throws.
    void Insert(int32_t index, T item) {
        if (index < 0) {
            throw runtime::IndexError();
        }
        Add(std::move(item));
        if (index < size - 1) {
            T* items = buffer.Data();
            std::rotate(items + index, items + size - 1, items + size);
        }
    }

    bool Contains(const T& item) const { return IndexOf(item) >= 0; }
    int32_t IndexOf(const T& item) const {
        for (int32_t i = 0; i < size; ++i) {
            if (SameElement(buffer.Data()[i], item)) {
                return i;
            }
        }
        return -1;
    }

    bool Remove(const T& item) {
        const int32_t index = IndexOf(item);
        RemoveAt(index);
        return index >= 0;
    }
    /// An index outside the elements is ignored.
    void RemoveAt(int32_t index) {
        if (index >= 0 && index < size) {
            T* items = buffer.Data();
            std::move(items + index + 1, items + size, items + index);
            items[--size] = T();
        }
    }
    /// Asks `match` once for each element, in order, and returns how many it has removed.
    template <class Match>
    int32_t RemoveAll(const Match& match) {
        T* items = buffer.Data();
        const int32_t kept = static_cast<int32_t>(std::remove_if(items, items + size, match) - items);
        const int32_t removed = size - kept;
        std::fill_n(items + kept, removed, T());
        size = kept;
        return removed;
    }
    /// The last element; a default value from an empty list.
    T Pop() { return size > 0 ? std::exchange(buffer.Data()[--size], T()) : T(); }

    /// Stable.
    void Sort(const CompareFunc<T>& comparer) {
        std::stable_sort(buffer.Data(), buffer.Data() + size,
                         [&](const T& a, const T& b) { return comparer(a, b) < 0; });
    }

    /// Makes room for that many elements.
    void MakeLargerThan(int32_t numberOfElements) {
        const int32_t target = std::max({size, MinimumBufferSize, numberOfElements});
        if (buffer.Length() < target) {
            Grow(std::bit_ceil(static_cast<uint64_t>(target)));
        }
    }

    /// Keeps the buffer.
    void Clear() {
        std::fill_n(buffer.Data(), size, T());
        size = 0;
    }
    void Release() {
        buffer = nullptr;
        size = 0;
    }

    /// The buffer itself, longer than the list; none before its first use.
    Array<T> ToArray() const { return buffer; }

    /// The elements in a reused array of the smallest power-of-two length that holds them, filled up with default
    /// values; none for an empty list, the buffer itself for more than 65536 elements.
    Array<T> ToApproximateArray() {
        if (size < 1) {
            return nullptr;
        }
        const int32_t level = std::bit_width(std::max(1u, static_cast<uint32_t>(size - 1)));
        if (level >= ApproximateBufferLevels) {
            return buffer;
        }
        Array<T>& array = approximateBuffers[level];
        if (!array) {
            array = Array<T>(1 << level);
        }
        std::fill(std::copy_n(buffer.Data(), size, array.begin()), array.end(), T());
        return array;
    }

    ListWalk<T> begin() const { return {buffer, size}; }
    std::default_sentinel_t end() const { return {}; }

protected:
    Array<T> buffer;
    int32_t size = 0;

private:
    void Allocate() { Grow(std::max(int64_t{buffer.Length()} * 2, int64_t{MinimumBufferSize})); }
    void Grow(int64_t length) {
        Array<T> larger(ListLength(length));
        std::copy(buffer.begin(), buffer.end(), larger.begin());
        buffer = std::move(larger);
    }

    std::array<Array<T>, ApproximateBufferLevels> approximateBuffers;
};

}  // namespace LightQz
