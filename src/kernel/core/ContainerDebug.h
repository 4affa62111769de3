#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

namespace LightQz {

/// Tracks the sizes of named lists and dictionaries, to diagnose containers that only grow. It holds weak references.
class ContainerDebug {
public:
    struct Watched {
        std::string name;
        std::weak_ptr<const void> container;
        std::size_t (*size)(const void*);
        int32_t count = 0;  // at the last `RecordContainerInfo`
    };

    static ContainerDebug& Inst();

    template <class T>
    std::shared_ptr<std::vector<T>> NewList(const std::string& strDebug) {
        auto list = std::make_shared<std::vector<T>>();
        AddList(list, strDebug);
        return list;
    }
    template <class Key, class T>
    std::shared_ptr<std::unordered_map<Key, T>> NewDic(const std::string& strDebug) {
        auto dictionary = std::make_shared<std::unordered_map<Key, T>>();
        AddDictionary(dictionary, strDebug);
        return dictionary;
    }

    /// Each container needs a unique name. An empty name throws ApplicationError; a duplicate name logs an error, and
    /// the container is not tracked.
    template <class List>
    void AddList(const std::shared_ptr<List>& obj, const std::string& strDebug) {
        Add(m_listList, {strDebug, obj, &SizeOf<List>});
    }
    template <class Dictionary>
    void AddDictionary(const std::shared_ptr<Dictionary>& obj, const std::string& strDebug) {
        Add(m_listDic, {strDebug, obj, &SizeOf<Dictionary>});
    }

    /// Records the element counts and stops tracking destroyed containers.
    void RecordContainerInfo();
    void Destroy();

    const std::vector<Watched>& Lists() const { return m_listList; }
    const std::vector<Watched>& Dictionaries() const { return m_listDic; }

private:
    template <class Container>
    static std::size_t SizeOf(const void* container) {
        return static_cast<const Container*>(container)->size();
    }
    static void Add(std::vector<Watched>& all, Watched watched);

    std::vector<Watched> m_listList;
    std::vector<Watched> m_listDic;
};

}  // namespace LightQz
