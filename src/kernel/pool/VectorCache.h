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

/// A bool that a list can hold: a `std::vector<bool>` has no elements of its own.
struct ListBool {
    constexpr ListBool(bool value = false) : value(value) {}
    constexpr operator bool() const { return value; }
    bool value;
};

/// For a few instructions at a time: costs a third of a mutex when nobody else wants it.
class SpinLock {
public:
    void lock() {
        while (m_taken.exchange(true, std::memory_order_acquire)) {
            std::this_thread::yield();  // its holder may have been interrupted
        }
    }
    void unlock() { m_taken.store(false, std::memory_order_release); }

private:
    std::atomic<bool> m_taken = false;
};

/// Lends lists and arrays of one element type, for all those that are needed for a moment only. Lists are empty and
/// have room for what was asked for; arrays have exactly the length that was asked for, and hold default values. What
/// is taken is given back once. Any thread, unless the elements refer to runtime objects.
template <class T>
class VectorCache final : public LeakTracker {
public:
    using List = std::vector<std::conditional_t<std::is_same_v<T, bool>, ListBool, T>>;

    static constexpr int32_t GC_SIZE = 1024;     // longer arrays do not stay for ever
    static constexpr int32_t GC_DURATION = 600;  // seconds since an array of that length was last taken

    /// Answers the size under which the list is to be given back.
    int32_t AttainList(int32_t size, List& outVecList) {
        const int32_t bucket = GetApplicableSize(size);
        List list;
        if (!TakeIdle(bucket, list)) {
            list.reserve(bucket);
        }
        outVecList = std::move(list);
        return bucket;
    }

    /// Leaves the caller's list without memory. A size of 0 stands for the list's capacity. A list that has less room
    /// than the size says, or a size that nobody ever asked for, is not kept.
    void ReleaseList(List& list, int32_t size = 0) {
        List released = std::move(list);
        released.clear();  // before the lock: elements may have destructors of any kind
        const auto capacity = static_cast<int32_t>(released.capacity());
        const int32_t bucket = size == 0 ? capacity : size;
        if (capacity > 0 && capacity >= bucket) {
            Keep(bucket, released);
        }
    }

    /// Makes one list ready beforehand.
    void PreMakeList(int32_t size) {
        const int32_t bucket = GetApplicableSize(size);
        List list;
        list.reserve(bucket);
        Shard& shard = OwnShard();
        const std::lock_guard lock(shard.lock);
        shard.Attain(bucket).push_back(std::move(list));
    }

    /// Answers `size`.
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

    /// Leaves the caller without the array. A size of 0 stands for the array's length; an array of another length than
    /// the size says, or of one that nobody ever asked for, is not kept.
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

    /// Drops one idle array of a big length that has not been asked for in a long time. False when there is none.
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

    /// Appends the source to the destination, which should have room for it behind `dstIdx`. For an empty source,
    /// `nCopyCount` default values: parts without that channel stay in step with the others.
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
    /// Idle lists by the room they have. Each thread has a shard of its own as long as there are enough, so that
    /// threads do not wait for each other; a thread whose shard is empty looks into the others.
    struct alignas(64) Shard {
        SpinLock lock;
        std::vector<std::pair<int32_t, std::vector<List>>> m_mapList;  // a handful of sizes: a walk is the fastest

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

    /// Few different sizes, so that lists fit many uses.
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
    std::vector<ArrayBucket*> m_bigSizeKeys;  // in the order in which they were first asked for
};

}  // namespace LightQz
