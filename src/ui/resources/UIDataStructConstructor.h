#pragma once

#include <optional>
#include <string>
#include <vector>

#include "resources/loaders/ResourceToken.h"
#include "resources/loaders/templates/ScriptValues.h"

namespace LightQz {

class InstantiatedObjects;

/// The stored field values of one record that is nested in a UI component, such as a sprite of an atlas. The atlas
/// loader and `UIScriptConstructor` read it, and create a new record from it for each use.
class UIDataStructConstructor {
public:
    /// Reads the record in place. Logs and returns false for an unknown field or token, after which the position of the
    /// stream is undefined. `type` is the type of the field that the record is for. Without it, the stored type name
    /// decides, and an unknown one throws ArgumentError.
    bool LoadStructData(RuvoStream& stream, const runtime::Type* type = nullptr, int32_t depth = 0);
    /// Returns a packed value of the stored type, or none if that is not a record type. Object ids are resolved in
    /// `instance`: `CreateDataStruct({}).If<UISpriteData>()`.
    runtime::Value CreateDataStruct(const InstantiatedObjects& instance) const;

private:
    friend class UIScriptConstructor;  // A UI script stores the same kinds of fields, and some more.

    static constexpr int32_t kMaxDepth = 64;

    enum class Result {
        Read,
        Failed,
        UnknownToken,
        /// The field's last nested record failed, so the stream cannot be read any further.
        LastRecordFailed,
    };
    struct RecordField {
        const runtime::Field* field;
        std::vector<UIDataStructConstructor> records;
    };
    struct ObjectField {
        const runtime::Field* field;
        std::vector<int32_t> ids;
    };

    /// Logs and returns null if the type has no such field.
    const runtime::Field* FindField(const std::string& name) const;
    /// `scriptName` is none inside a nested record.
    Result LoadField(RuvoStream& stream, const runtime::Field& field, int32_t token,
                     const std::optional<std::string>& scriptName, int32_t depth);
    Result LoadList(RuvoStream& stream, const runtime::Field& field, const std::optional<std::string>& scriptName,
                    int32_t depth);
    static Result LoadRecords(RuvoStream& stream, int32_t count, RecordField& into, int32_t depth);
    static void LogUnknownToken(const std::string& subject, int32_t token, const runtime::Field& field);

    /// Sets the fields that are the same in every instance.
    void SetValues(void* object) const;
    /// Sets the fields that hold records or refer to other objects. The name is for the log.
    void SetReferences(void* object, const std::string& objectName, const InstantiatedObjects& instance) const;

    const runtime::Type* m_tDataType = nullptr;
    std::vector<FieldValue> m_dListFieldValue, m_dFieldValue;
    std::vector<RecordField> m_dStructListFieldValue, m_dStructFieldValue;  // The latter have one record each.
    std::vector<ObjectField> m_dListScriptFieldValue, m_dUIScriptField;     // The latter have one id each.
};

}  // namespace LightQz
