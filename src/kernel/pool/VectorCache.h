#pragma once

#include <algorithm>
#include <array>
#include <atomic>
#include <cstdint>
#include <mutex>
#include <string>
#include <thread>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

#include "kernel/containers/Array.h"
#include "kernel/core/LDebug.h"
#include "kernel/core/LeakTracker.h"
#include "runtime/core/Clock.h"
#include "runtime/core/ThreadPool.h"

namespace LightQz {

/// A bool wrapper for lists, because `std::vector<bool>` has no addressable elements.
struct ListBool {
    constexpr ListBool(bool value = false) : value(value) {}
    constexpr operator bool() const { return value; }
    bool value;
};

/// A lock for very short critical sections. Uncontended, it costs a third of a mutex.
class SpinLock {
public:
    void lock() {
        while (m_taken.exchange(true, std::memory_order_acquire)) {
            std::this_thread::yield();  // the holder may have been preempted
        }
    }
    void unlock() { m_taken.store(false, std::memory_order_release); }

private:
    std::atomic<bool> m_taken = false;
};

/// Recycles temporary lists and arrays of one element type. A list comes empty, with at least the requested capacity;
/// an array has exactly the requested length and holds default values. Return each one exactly once. It is thread-safe
/// unless the elements refer to runtime objects.
template <class T>
class VectorCache final : public LeakTracker {
public:
    using List = std::vector<std::conditional_t<std::is_same_v<T, bool>, ListBool, T>>;

    static constexpr int32_t GC_SIZE = 1024;     // longer arrays are freed when they stay unused
    static constexpr int32_t GC_DURATION = 600;  // seconds since an array of that length was last taken

    /// Returns the bucket size, which is to be passed to `ReleaseList`.
    int32_t AttainList(int32_t size, List& outVecList) {
        const int32_t bucket = GetApplicableSize(size);
        List list;
        if (!TakeIdle(bucket, list)) {
            list.reserve(bucket);
        }
        outVecList = std::move(list);
        return bucket;
    }

    /// Takes the list's storage from the caller. A size of 0 means the list's capacity. The storage is freed if its
    /// capacity is below the size, or if that size was never requested.
    void ReleaseList(List& list, int32_t size = 0) {
        List released = std::move(list);
        released.clear();  // before locking, because element destructors may run arbitrary code
        const auto capacity = static_cast<int32_t>(released.capacity());
        const int32_t bucket = size == 0 ? capacity : size;
        if (capacity > 0 && capacity >= bucket) {
            Keep(bucket, released);
        }
    }

    /// Pre-allocates one list.
    void PreMakeList(int32_t size) {
        const int32_t bucket = GetApplicableSize(size);
        List list;
        list.reserve(bucket);
        Shard& shard = OwnShard();
        const std::lock_guard lock(shard.lock);
        shard.Attain(bucket).push_back(std::move(list));
    }

    /// Returns `size`.
    int32_t AttainArray(int32_t size, Array<T>& outArray) {
        Array<T> array;
        {
            const std::lock_guard lock(m_lockArray);
            ArrayBucket& bucket = m_mapArray[size];
            if (!bucket.idle.empty()) {
                array = std::move(bucket.idle.back());
                bucket.idle.pop_back();
            }
            if (size > GC_SIZE) {
                if (bucket.lastTaken < 0) {
                    m_bigSizeKeys.push_back(&bucket);
                }
                bucket.lastTaken = runtime::Time::Real();
            }
        }
        outArray = array ? std::move(array) : Array<T>(size);
        return size;
    }

    /// Takes the array from the caller and leaves null. A size of 0 means the array's length. The array is freed if its
    /// length differs from the size, or if that length was never requested.
    void ReleaseArray(Array<T>& array, int32_t size = 0) {
        Array<T> released = std::exchange(array, nullptr);
        if (!released || (size != 0 && size != released.Length())) {
            return;
        }
        std::fill(released.begin(), released.end(), T());
        const std::lock_guard lock(m_lockArray);
        const auto bucket = m_mapArray.find(released.Length());
        if (bucket != m_mapArray.end()) {
            bucket->second.idle.push_back(std::move(released));
        }
    }

    /// Frees one large idle array whose length has not been requested for `GC_DURATION`. Returns false if there is
    /// none.
    bool CheckGC() {
        Array<T> dropped;
        {
            const std::lock_guard lock(m_lockArray);
            const double now = runtime::Time::Real();
            const auto old = std::ranges::find_if(m_bigSizeKeys, [now](const ArrayBucket* bucket) {
                return now - bucket->lastTaken > GC_DURATION && !bucket->idle.empty();
            });
            if (old == m_bigSizeKeys.end()) {
                return false;
            }
            dropped = std::move((*old)->idle.back());
            (*old)->idle.pop_back();
        }
        LDebug::Error("listArray gc ");
        return true;
    }

    /// Appends the source to the destination, which should have capacity for it after `dstIdx`. An empty source appends
    /// `nCopyCount` default values, so that mesh parts without a channel stay aligned with the others.
    static void CopyList(const List& srcList, List& dstList, int32_t dstIdx, int32_t nCopyCount) {
        const std::size_t end = dstIdx + srcList.size();
        if (end > dstList.capacity()) {
            LDebug::Error(" > nDstCapacity --  " + std::to_string(dstList.capacity()) +
                          "  endPos = " + std::to_string(end) + " nSrcCount=" + std::to_string(srcList.size()) +
                          " dstIdx=" + std::to_string(dstIdx));
        }
        if (srcList.empty()) {
            dstList.resize(dstList.size() + std::max(0, nCopyCount));
        } else {
            dstList.insert(dstList.end(), srcList.begin(), srcList.end());
        }
    }

    /// Copies all of the source into the array from `dstIndex` on, or nothing when it does not fit.
    static void CopyListToArray(const List& srcList, const Array<T>& dstArr, int32_t dstIndex) {
        const int64_t left = int64_t{dstArr.Length()} - dstIndex;
        if (dstIndex < 0 || static_cast<int64_t>(srcList.size()) > left) {
            LDebug::Warning(
                "CopyListToArray srcCount " + std::to_string(srcList.size()) + " < nLeftLen" + std::to_string(left), {},
                {}, 2);
            return;
        }
        std::copy(srcList.begin(), srcList.end(), dstArr.begin() + dstIndex);
    }

private:
    /// Idle lists by capacity. Threads are spread over the shards to avoid lock contention; a thread whose shard is
    /// empty searches the others.
    struct alignas(64) Shard {
        SpinLock lock;
        std::vector<std::pair<int32_t, std::vector<List>>> m_mapList;  // few sizes, so a linear search is fastest

        std::vector<List>* Find(int32_t bucket) {
            for (auto& [size, idle] : m_mapList) {
                if (size == bucket) {
                    return &idle;
                }
            }
            return nullptr;
        }
        std::vector<List>& Attain(int32_t bucket) {
            std::vector<List>* idle = Find(bucket);
            return idle != nullptr ? *idle : m_mapList.emplace_back(bucket, std::vector<List>()).second;
        }
    };
    struct ArrayBucket {
        std::vector<Array<T>> idle;
        double lastTaken = -1;  // real time, for big lengths only
    };

    /// Rounds a size up to one of a few bucket sizes, so that lists are reused more often.
    static int32_t GetApplicableSize(int32_t size) {
        if (size < 50) {
            return size;
        }
        for (const int32_t bucket : {100, 200, 500, 1000}) {
            if (size <= bucket) {
                return bucket;
            }
        }
        const int32_t step = size <= 2500 ? 500 : size <= 5000 ? 1000 : 2000;
        return size - size % step + step;
    }

    Shard& OwnShard() { return m_shards[runtime::ThreadId() % m_shards.size()]; }

    bool TakeIdle(int32_t bucket, List& list) {
        const auto take = [&list](std::vector<List>* idle) {
            if (idle == nullptr || idle->empty()) {
                return false;
            }
            list = std::move(idle->back());
            idle->pop_back();
            return true;
        };
        {
            Shard& own = OwnShard();
            const std::lock_guard lock(own.lock);
            if (take(&own.Attain(bucket))) {
                return true;
            }
        }
        for (Shard& shard : m_shards) {
            const std::lock_guard lock(shard.lock);
            if (take(shard.Find(bucket))) {
                return true;
            }
        }
        return false;
    }

    void Keep(int32_t bucket, List& list) {
        const auto keep = [&](Shard& shard) {
            const std::lock_guard lock(shard.lock);
            std::vector<List>* idle = shard.Find(bucket);
            if (idle != nullptr) {
                idle->push_back(std::move(list));
            }
            return idle != nullptr;
        };
        if (!keep(OwnShard())) {
            std::ranges::any_of(m_shards, keep);  // it was taken on another thread
        }
    }

    std::array<Shard, 8> m_shards;
    std::mutex m_lockArray;  // guards the two below
    std::unordered_map<int32_t, ArrayBucket> m_mapArray;
    std::vector<ArrayBucket*> m_bigSizeKeys;  // in order of first request
};

}  // namespace LightQz
