#include "kernel/core/Singleton.h"

#include "kernel/core/EngineErrors.h"
#include "kernel/core/SingletonDeclare.h"

namespace LightQz {

Singleton::Singleton(bool bAutoUpdate, int eup, int eType)
    : m_bAutoUpdate(bAutoUpdate),
      m_bLogicSingleton(eup >= eSingletonInitDeclare::eOutBegne && eup <= eSingletonInitDeclare::eOutEnd),
      m_eType(eType),
      m_eUpdateType(eup) {}

void Singleton::InitSingleton() {
    throw AbstractMethodError();
}

void Singleton::UnInitSingleton() {
    throw AbstractMethodError();
}

}  // namespace LightQz
