#pragma once

#include <cstdint>
#include <map>
#include <memory>

#include "elements/records/ElementType.h"

namespace LightQz {

/// A diagnostic note about one track.
struct ElementConsoleBaseItem {
    explicit ElementConsoleBaseItem(eElementType type) : _type(type) {}
    virtual ~ElementConsoleBaseItem() = default;

    eElementType _type;
};

/// The distance that a flight has covered.
struct ElementConsoleFlew : ElementConsoleBaseItem {
    explicit ElementConsoleFlew(float flewDis) : ElementConsoleBaseItem(eElementType::eFly), _flewDis(flewDis) {}

    float _flewDis;
};

/// Diagnostic notes by track index, which a tool can attach to a request. The engine does not fill it.
struct ElementCombineConsole {
    void PushItem(int32_t index, std::unique_ptr<ElementConsoleBaseItem> item) { consoleInfo[index] = std::move(item); }
    void Clear() { consoleInfo.clear(); }

    std::map<int32_t, std::unique_ptr<ElementConsoleBaseItem>> consoleInfo;
};

}  // namespace LightQz
