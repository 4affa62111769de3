#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "data/files/DataBlock.h"
#include "kernel/core/Singleton.h"
#include "runtime/core/OrderedMap.h"

namespace LightQz {

/// Factory of a block. The code that registers it and the code that calls it agree on the meaning of the two integers.
using CreateBlock = runtime::Delegate<std::unique_ptr<DataBlock>(int32_t, int32_t)>;

/// Registry of block factories by type name and by type id. The first registration of a name or id wins.
class DataBlockFactoryManager : public Singleton {
public:
    static inline DataBlockFactoryManager* Inst = nullptr;

    DataBlockFactoryManager();

    void InitSingleton() override {}
    void UnInitSingleton() override { UnRegAllEntityFactory(); }

    virtual void RegDataBlockFactory(const DBType& type, CreateBlock factory);
    /// `GetTrueEnum` still resolves the type's name afterwards.
    virtual void UnRegDataBlockFactory(const DBType& type);
    virtual void UnRegAllEntityFactory();
    // Both throw KeyError where nothing is registered.
    virtual const CreateBlock& GetFactory(const std::string& name) const { return m_mapFactory.At(name); }
    virtual const CreateBlock& GetFactoryByType(const DBType& type) const { return m_mapIType.At(type.Identity()); }
    /// Returns the error type for an unknown name.
    virtual const DBType& GetTrueEnum(const std::string& name) const;
    virtual runtime::OrderedMap<std::string, CreateBlock>& GetAllFactory() { return m_mapFactory; }
    virtual runtime::OrderedMap<int32_t, CreateBlock>& GetAllIFactory() { return m_mapIType; }

private:
    runtime::OrderedMap<std::string, CreateBlock> m_mapFactory;
    runtime::OrderedMap<int32_t, CreateBlock> m_mapIType;
    runtime::OrderedMap<std::string, DBType> m_mapString2Enum;
};

}  // namespace LightQz
