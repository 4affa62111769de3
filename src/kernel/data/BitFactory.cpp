/*
 * Gives each bit-set class its own pool and hands out sets from those pools. The constructor
 * registers the pools, so it has to run before the first request.
 */
#include "kernel/data/BitFactory.h"

#include "kernel/core/SingletonDeclare.h"
#include "runtime/core/Errors.h"

namespace LightQz {
namespace {

template <class Kind>
void RegPool(int32_t capacity) {
    PoolManager::Inst->RegObjectPool(Kind::kPoolType, MakePool<PoolOf<Kind>>(capacity));
}

template <class Kind>
Pooled<Bit> Fresh() {
    Pooled<Kind> bits = Take<Kind>();
    // Every fixed-size set passes through Initialize on its way out, whether or not it was used
    // before.
    bits->Initialize();
    return bits;
}

}  // namespace

BitFactory::BitFactory()
    : Singleton(false, eSingletonInitDeclare::eBitFactorySingleton, eSingletonDeclare::eBitFactorySingleton) {
    if (PoolManager::Inst == nullptr) {
        throw runtime::NullReferenceError("The bit factory needs the pool manager!");
    }
    RegPool<BitAny>(32);
    RegPool<Bit32>(256);
    RegPool<Bit64>(128);
    RegPool<Bit128>(128);
}

// Only exact lengths select a fixed-size class; 33, for example, goes to BitAny and is sized by
// Reset.
Pooled<Bit> BitFactory::GetBit(int32_t length) {
    switch (length) {
        case 128: return Fresh<Bit128>();
        case 64: return Fresh<Bit64>();
        case 32: return Fresh<Bit32>();
        default: break;
    }
    Pooled<BitAny> bits = Take<BitAny>();
    bits->Reset(length);
    return bits;
}

}  // namespace LightQz
