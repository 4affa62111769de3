#pragma once

#include <string>
#include <vector>

#include "resources/loaders/templates/IEngineObjectConstructor.h"
#include "resources/loaders/templates/ScriptValues.h"

namespace LightQz {

/// Adds an engine behaviour by the name of its type and sets its fields by name. The template loader creates one for
/// each script record.
class ReflectionConstructor final : public IEngineObjectConstructor {
public:
    // Both read one script record. They return false for an unknown type, field or value kind.
    /// The layout before template version 5, which begins with the object id.
    bool OldLoadCustomScript(RuvoStream& stream);
    bool LoadCustomScript(RuvoStream& stream);

    /// Logs and returns null unless the type is a `RuvoBehaviour`. Throws ArgumentError for a value that does not fit
    /// its field.
    runtime::Object* Instantiate(runtime::Node& node, eCullLayerDefine layer,
                                 const InstantiatedObjects& master) override;

    const runtime::Type* tScriptType = nullptr;
    std::vector<FieldValue> vScriptFields;
    std::string sScriptName;
    bool bEnable = true;

private:
    bool LoadField(RuvoStream& stream, const std::string& fieldName, int32_t kind);
};

/// Base of the constructors of effect behaviours, which are stored as a script record and a nested stream of their own.
class ISpecialScriptConstructor : public IOutterConstructor {
public:
    runtime::Object* Instantiate(runtime::Node& node, eCullLayerDefine layer,
                                 const InstantiatedObjects& master) override {
        return reflectData.Instantiate(node, layer, master);
    }

    ReflectionConstructor reflectData;
};

}  // namespace LightQz
