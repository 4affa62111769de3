#pragma once

#include "kernel/core/Singleton.h"
#include "kernel/data/Bit.h"

namespace LightQz {

/// Owns the pools of bit sets. The frame driver makes the one instance, once the pool manager stands.
class BitFactory : public Singleton {
public:
    static inline BitFactory* Inst = nullptr;

    BitFactory();
    void InitSingleton() override {}
    void UnInitSingleton() override {}

    /// A `Bit32`, `Bit64` or `Bit128` for exactly that length, a `BitAny` for every other.
    virtual Bit* GetBit(int32_t length);
};

}  // namespace LightQz
