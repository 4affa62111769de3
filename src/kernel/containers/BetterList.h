#pragma once

#include <iterator>
#include <limits>
#include <utility>
#include <vector>

#include "kernel/containers/Array.h"
#include "runtime/core/Delegate.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

/// Returns a negative value, zero or a positive value if the first element sorts before, equal to or after the second.
template <class T>
using CompareFunc = runtime::Delegate<int(const T&, const T&)>;

// Equality of list elements. Two NaNs are equal, also as components of vectors and colours.
inline bool SameElement(float a, float b) {
    return a == b || (a != a && b != b);
}
inline bool SameElement(runtime::Vec2 a, runtime::Vec2 b) {
    return SameElement(a.x, b.x) && SameElement(a.y, b.y);
}
inline bool SameElement(runtime::Vec3 a, runtime::Vec3 b) {
    return SameElement(a.x, b.x) && SameElement(a.y, b.y) && SameElement(a.z, b.z);
}
inline bool SameElement(runtime::Vec4 a, runtime::Vec4 b) {
    return SameElement(a.x, b.x) && SameElement(a.y, b.y) && SameElement(a.z, b.z) && SameElement(a.w, b.w);
}
inline bool SameElement(runtime::Color a, runtime::Color b) {
    return SameElement(runtime::Vec4(a), runtime::Vec4(b));
}
template <class T>
bool SameElement(const T& a, const T& b) {
    return a == b;
}

/// Converts a length to int32_t. Throws ArgumentError if it is too large.
inline int32_t ListLength(int64_t length) {
    if (length > std::numeric_limits<int32_t>::max()) {
        throw runtime::ArgumentError("A list cannot have room for " + std::to_string(length) + " elements");
    }
    return static_cast<int32_t>(length);
}

/// Index-based iterator that re-reads the list at every step, so the list may change during iteration. Appended
/// elements are visited; a removal shifts the later elements.
template <class T>
class ListIterator {
public:
    ListIterator(const Array<T>& buffer, const int32_t& count) : buffer_(&buffer), count_(&count) {}
    T& operator*() const { return buffer_->Data()[index_]; }
    ListIterator& operator++() {
        ++index_;
        return *this;
    }
    bool operator==(std::default_sentinel_t) const { return index_ >= *count_; }

private:
    const Array<T>* buffer_;
    const int32_t* count_;
    int32_t index_ = 0;
};

/// The engine's growable list, stored in a shared `Array`. `ToArray` returns the buffer itself, so the list and the
/// caller see each other's writes until the list reallocates. The indexer reaches every slot of the buffer, including
/// stale slots past `Count`.
template <class T>
class BetterList {
public:
    BetterList() = default;
    /// A copy gets its own buffer.
    BetterList(const BetterList& other) { AddRange(other); }
    BetterList(BetterList&& other) noexcept
        : buffer(std::exchange(other.buffer, nullptr)), Count(std::exchange(other.Count, 0)) {}
    BetterList& operator=(BetterList other) noexcept {
        std::swap(buffer, other.buffer);
        std::swap(Count, other.Count);
        return *this;
    }

    Array<T> buffer;
    int32_t Count = 0;

    T& operator[](int32_t i) const { return buffer[i]; }

    void Add(T item) {
        if (Count == buffer.Length()) {
            AllocateMore();
        }
        buffer.Data()[Count++] = std::move(item);
    }

    /// Appends if the index is out of range.
    void Insert(int32_t index, T item) {
        if (Count == buffer.Length()) {
            AllocateMore();
        }
        if (index < 0 || index >= Count) {
            index = Count;
        }
        T* items = buffer.Data();
        std::move_backward(items + index, items + Count, items + Count + 1);
        items[index] = std::move(item);
        ++Count;
    }

    void AddRange(const BetterList& other) {
        if (!other.buffer) {
            return;
        }
        const int32_t count = other.Count;
        if (buffer) {
            int64_t length = buffer.Length();
            while (length < int64_t{Count} + count) {
                length *= 2;
            }
            if (length > buffer.Length()) {
                SetCapacity(ListLength(length));
            }
        } else {
            SetCapacity(other.buffer.Length());
        }
        for (int32_t i = 0; i < count; ++i) {
            buffer.Data()[Count++] = other[i];
        }
    }

    /// Never shrinks the buffer. Unless the buffer already has exactly this length, it at least doubles.
    void SetCapacity(int32_t capacity) {
        if (!buffer) {
            buffer = Array<T>(std::max(64, capacity));
        } else if (capacity != buffer.Length()) {
            Grow(std::max({int64_t{buffer.Length()} * 2, int64_t{64}, int64_t{capacity}}));
        }
    }

    /// Keeps the buffer and does not destroy the elements in it.
    void Clear() { Count = 0; }
    void Release() {
        buffer = nullptr;
        Count = 0;
    }

    bool Contains(const T& item) const { return IndexOf(item) >= 0; }
    /// Returns the index of the first equal element at or after `idx`, or -1.
    int32_t IndexOf(const T& item, int32_t idx = 0) const {
        if (!buffer) {
            return -1;
        }
        if (idx < 0) {
            throw runtime::IndexError();
        }
        for (int32_t i = idx; i < Count; ++i) {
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
    /// An index out of range is ignored.
    void RemoveAt(int32_t index) {
        if (index >= 0 && index < Count) {
            T* items = buffer.Data();
            std::move(items + index + 1, items + Count, items + index);
            items[--Count] = T();
        }
    }
    /// Removes and returns the last element. An empty list returns a default value.
    T Pop() { return Count > 0 ? std::exchange(buffer.Data()[--Count], T()) : T(); }

    /// Trims the buffer to `Count` elements and returns it without copying. An empty list returns a null array.
    Array<T> ToArray() {
        Trim();
        return buffer;
    }
    std::vector<T> ToList() const { return std::vector<T>(buffer.Data(), buffer.Data() + Count); }

    /// Stable bubble sort. It is fast for nearly sorted lists, such as those re-sorted after each addition.
    void Sort(const CompareFunc<T>& comparer) {
        const Array<T> sorted = buffer;  // keeps the buffer alive if the comparer changes the list
        T* items = sorted.Data();
        int32_t start = 0;
        const int32_t last = Count - 1;
        for (bool clean = false; !clean;) {
            clean = true;
            for (int32_t i = start; i < last; ++i) {
                if (comparer(items[i], items[i + 1]) > 0) {
                    std::swap(items[i], items[i + 1]);
                    clean = false;
                } else if (clean) {
                    start = std::max(i - 1, 0);
                }
            }
        }
    }

    ListIterator<T> begin() const { return {buffer, Count}; }
    std::default_sentinel_t end() const { return {}; }

protected:
    void Grow(int64_t length) {
        Array<T> larger(ListLength(length));
        if (Count > 0) {
            std::copy(buffer.begin(), buffer.end(), larger.begin());
        }
        buffer = std::move(larger);
    }

private:
    void AllocateMore() { Grow(std::max(int64_t{buffer.Length()} * 2, int64_t{64})); }
    void Trim() {
        if (Count == 0) {
            buffer = nullptr;
        } else if (Count < buffer.Length()) {
            Array<T> exact(Count);
            std::copy_n(buffer.Data(), Count, exact.Data());
            buffer = std::move(exact);
        }
    }
};

}  // namespace LightQz
