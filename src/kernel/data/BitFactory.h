#pragma once

#include "kernel/core/Singleton.h"
#include "kernel/data/Bit.h"
#include "kernel/pool/PoolManager.h"

namespace LightQz {

/// Registers the bit-set pools and returns sets from them. The frame driver creates the instance after the pool
/// manager.
class BitFactory : public Singleton {
public:
    static inline BitFactory* Inst = nullptr;

    BitFactory();
    void InitSingleton() override {}
    void UnInitSingleton() override {}

    /// Returns a `Bit32`, `Bit64` or `Bit128` for exactly those lengths, and a `BitAny` for any other.
    virtual Pooled<Bit> GetBit(int32_t length);
};

}  // namespace LightQz
