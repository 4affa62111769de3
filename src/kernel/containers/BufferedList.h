#pragma once

#include <array>
#include <bit>

#include "kernel/containers/BetterList.h"

namespace LightQz {

/// A list for data that is rebuilt often and passed to a mesh as an array. Its buffer has a power-of-two length, only
/// grows, and holds default values past the last element. The arrays it returns belong to the list and change with it.
template <class T>
class BufferedList : protected BetterList<T> {
    using List = BetterList<T>;

public:
    static constexpr int32_t MinimumBufferSize = 32;
    static constexpr int32_t ApproximateBufferLevels = 17;

    BufferedList() = default;
    BufferedList(const BufferedList&) = delete;
    BufferedList& operator=(const BufferedList&) = delete;

    // These behave as in `BetterList`.
    using List::operator[], List::Contains, List::IndexOf, List::Remove, List::RemoveAt, List::Pop, List::Sort,
        List::Release, List::begin, List::end;
    int32_t Count() const { return List::Count; }

    void Add(T item) {
        MakeRoom();
        List::Add(std::move(item));
    }
    /// Appends if the index is past the last element. A negative index throws IndexError.
    void Insert(int32_t index, T item) {
        if (index < 0) {
            throw runtime::IndexError();
        }
        MakeRoom();
        List::Insert(index, std::move(item));
    }

    /// Calls `match` once for each element, in order, removes those that match and returns their number.
    template <class Match>
    int32_t RemoveAll(const Match& match) {
        T* items = buffer.Data();
        const int32_t kept = static_cast<int32_t>(std::remove_if(items, items + Count(), match) - items);
        const int32_t removed = Count() - kept;
        std::fill_n(items + kept, removed, T());
        List::Count = kept;
        return removed;
    }

    /// Reserves capacity for this many elements.
    void MakeLargerThan(int32_t numberOfElements) {
        const int32_t target = std::max({Count(), MinimumBufferSize, numberOfElements});
        if (buffer.Length() < target) {
            List::Grow(std::bit_ceil(static_cast<uint64_t>(target)));
        }
    }

    /// Keeps the buffer.
    void Clear() {
        std::fill_n(buffer.Data(), Count(), T());
        List::Clear();
    }

    /// Returns the buffer itself, which may be longer than the list and is null before the first use.
    Array<T> ToArray() const { return buffer; }

    /// Copies the elements into a reused array of the smallest sufficient power-of-two length, padded with default
    /// values. Returns a null array for an empty list, and the buffer itself for more than 65536 elements.
    Array<T> ToApproximateArray() {
        if (Count() < 1) {
            return nullptr;
        }
        const int32_t level = std::bit_width(std::max(1u, static_cast<uint32_t>(Count() - 1)));
        if (level >= ApproximateBufferLevels) {
            return buffer;
        }
        Array<T>& array = approximateBuffers[level];
        if (!array) {
            array = Array<T>(1 << level);
        }
        std::fill(std::copy_n(buffer.Data(), Count(), array.begin()), array.end(), T());
        return array;
    }

protected:
    using List::buffer;

private:
    void MakeRoom() {
        if (Count() == buffer.Length()) {
            MakeLargerThan(Count() + 1);
        }
    }

    std::array<Array<T>, ApproximateBufferLevels> approximateBuffers;
};

}  // namespace LightQz
