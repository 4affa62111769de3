#pragma once

#include <cstdint>
#include <memory>

namespace ZUroz {

class PoolFirstTypeCC;
class RuvoStreamQuick;

/// Holds the installed message schema and decodes the connections' messages by it into the socket pools.
class PoolMessageManage {
public:
    /// The largest element count of an array, list or map.
    static constexpr int32_t MAX_LIST_LEN = 20000;

    /// Loads the cached schema text and its version. Lua calls it before it connects.
    static void InitData();

    /// The installed schema, or null. Any thread may call these two, but not while it holds the pool lock.
    static std::shared_ptr<const PoolFirstTypeCC> jsonData();
    static void SetjsonData(std::shared_ptr<const PoolFirstTypeCC> schema);

    /// Decodes the body at the stream's position. The caller holds the pool lock. A body that cannot be decoded throws
    /// and leaves the pools unchanged.
    static void read(RuvoStreamQuick& buf, int16_t id);

private:
    static inline std::shared_ptr<const PoolFirstTypeCC> s_jsonData;  // guarded by the pool lock
};

}  // namespace ZUroz
