#pragma once

#include <algorithm>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <string>

#include "runtime/core/Errors.h"

namespace LightQz {

/// A fixed-length array with reference semantics: copies share the elements, so a write is visible through all of them.
/// The engine's lists, caches and meshes pass arrays around this way. An array may be null, which differs from empty.
template <class T>
class Array {
    struct Block;

public:
    using value_type = T;
    using const_iterator = const T*;

    Array() = default;
    Array(std::nullptr_t) {}
    explicit Array(int32_t length) : block_(std::make_shared<Block>(length)) {}
    Array(std::initializer_list<T> items) : Array(static_cast<int32_t>(items.size())) {
        std::copy(items.begin(), items.end(), begin());
    }

    /// Returns 0 for a null array.
    int32_t Length() const { return block_ ? block_->length : 0; }
    /// Throws NullReferenceError for a null array and IndexError for an index out of range.
    T& operator[](int32_t index) const {
        if (block_ == nullptr) [[unlikely]] {
            throw runtime::NullReferenceError();
        }
        if (static_cast<uint32_t>(index) >= static_cast<uint32_t>(block_->length)) [[unlikely]] {
            throw runtime::IndexError();
        }
        return block_->items[index];
    }

    T* Data() const { return block_ ? block_->items.get() : nullptr; }
    T* begin() const { return Data(); }
    T* end() const { return Data() + Length(); }

    explicit operator bool() const { return block_ != nullptr; }
    /// Whether both are the same array.
    friend bool operator==(const Array& a, const Array& b) { return a.block_ == b.block_; }

    /// Guard that makes all copies of the array report a shorter length until the guard is destroyed.
    class ScopedLength {
    public:
        ScopedLength(const Array& array, int32_t length) : block_(array.block_), before_(array.Length()) {
            if (block_ != nullptr) {
                block_->length = std::clamp(length, 0, before_);
            }
        }
        ~ScopedLength() {
            if (block_ != nullptr) {
                block_->length = before_;
            }
        }
        ScopedLength(const ScopedLength&) = delete;
        ScopedLength& operator=(const ScopedLength&) = delete;

    private:
        std::shared_ptr<Block> block_;
        int32_t before_;
    };

private:
    struct Block {
        explicit Block(int32_t size) : length(size) {
            if (size < 0) {
                throw runtime::ArgumentError("An array cannot have a length of " + std::to_string(size));
            }
            items = std::make_unique<T[]>(size);
        }
        int32_t length;
        std::unique_ptr<T[]> items;
    };

    std::shared_ptr<Block> block_;
};

}  // namespace LightQz
