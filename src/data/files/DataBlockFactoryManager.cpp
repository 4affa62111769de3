/*
 * Keeps block factories under type name and under type id, plus a map from name to type that
 * GetTrueEnum uses.
 */
#include "data/files/DataBlockFactoryManager.h"

#include "kernel/core/SingletonDeclare.h"

namespace LightQz {

DataBlockFactoryManager::DataBlockFactoryManager()
    : Singleton(false, eSingletonInitDeclare::eDataBlockSingleton, eSingletonDeclare::eDataBlockSingleton) {}

void DataBlockFactoryManager::RegDataBlockFactory(const DBType& type, CreateBlock factory) {
    if (!m_mapFactory.Contains(type.Name())) {
        m_mapFactory.Set(type.Name(), factory);
        m_mapString2Enum.Set(type.Name(), type);
    }
    // The id is checked separately from the name: a new name with an id already in use gets its
    // own name entry, while the id keeps its first factory.
    if (!m_mapIType.Contains(type.Identity())) {
        m_mapIType.Set(type.Identity(), std::move(factory));
    }
}

void DataBlockFactoryManager::UnRegDataBlockFactory(const DBType& type) {
    m_mapIType.Remove(type.Identity());
    m_mapFactory.Remove(type.Name());
}

void DataBlockFactoryManager::UnRegAllEntityFactory() {
    m_mapFactory.Clear();
    m_mapIType.Clear();
    m_mapString2Enum.Clear();
}

const DBType& DataBlockFactoryManager::GetTrueEnum(const std::string& name) const {
    const DBType* type = m_mapString2Enum.Find(name);
    return type != nullptr ? *type : DBType::s_error;
}

}  // namespace LightQz
