#pragma once

#include <cstdint>
#include <unordered_map>

#include "runtime/core/Object.h"

namespace LightQz {

class RuvoStream;

/// Maps the ids that UI data stores to the objects created for them in one UI instance.
using InstedObjects = std::unordered_map<int32_t, runtime::Ref<runtime::Object>>;

/// Base of the records that are nested in UI components. Records are copyable values with a Describe of their own, so
/// that data can set their fields by name and cloning a node copies them. An owner that reads a record from its own
/// stream calls UnSerializable first, and BuildRef once all objects of the instance exist.
class IUIScriptDataStruct {
public:
    virtual ~IUIScriptDataStruct() = default;
    virtual bool UnSerializable(RuvoStream& /*stream*/) { return true; }
    virtual bool BuildRef(const InstedObjects& /*instedObjects*/) { return true; }
};

}  // namespace LightQz
