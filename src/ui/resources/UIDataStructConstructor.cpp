/*
 * Reads records of named fields from a stream into an intermediate form, and later writes them
 * into real objects by reflection. LoadStructData recurses through LoadField, LoadList and
 * LoadRecords, which sort the values by kind: plain values, lists of them, nested records, and ids
 * of UI instances. CreateDataStruct makes a record and fills it with SetValues and then
 * SetReferences, which turns the ids into pointers. The ids can be resolved only against the
 * instantiated objects, so reading stores them as numbers.
 */
#include "ui/resources/UIDataStructConstructor.h"

#include "data/stream/ReadCount.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/GF.h"
#include "resources/loaders/templates/InstantiatedObjects.h"

namespace LightQz {

// Reading.

bool UIDataStructConstructor::LoadStructData(RuvoStream& stream, const runtime::Type* type, int32_t depth) {
    // The name is in the stream even when the caller supplies the type, so it has to be read to
    // reach the field count.
    const std::string typeName = stream.ReadString();
    m_tDataType = type != nullptr ? type : GF::GetType(typeName, true);
    // Each level of nested records adds one: the fields of a record at depth 0 are loaded with 1,
    // and LoadList and LoadRecords pass that on unchanged to the records inside. The limit keeps
    // damaged data from recursing without end.
    if (depth >= kMaxDepth) {
        LDebug::Error("UI records of type " + m_tDataType->Name() + " are nested too deeply");
        return false;
    }
    for (int32_t left = ReadCountOrZero(stream, 1); left > 0; --left) {
        const runtime::Field* field = FindField(stream.ReadString());
        if (field == nullptr) {
            return false;
        }
        const int32_t token = stream.ReadInt();
        const Result result = LoadField(stream, *field, token, std::nullopt, depth + 1);
        // The other failures have been logged where they arose; this one is reported here, where
        // the type name is known.
        if (result == Result::UnknownToken) {
            LogUnknownToken("数据集" + m_tDataType->Name(), token, *field);
        }
        if (result != Result::Read) {
            return false;
        }
    }
    return true;
}

const runtime::Field* UIDataStructConstructor::FindField(const std::string& name) const {
    const runtime::Field* field = m_tDataType->FindField(name);
    if (field == nullptr) {
        LDebug::Error("脚本" + m_tDataType->Name() + "不存在属性 " + name);
    }
    return field;
}

auto UIDataStructConstructor::LoadField(RuvoStream& stream, const runtime::Field& field, int32_t token,
                                        const std::optional<std::string>& scriptName, int32_t depth) -> Result {
    if (IsBaseTypeToken(token)) {
        m_dFieldValue.push_back({&field, LoadBaseTypeObject(stream, token)});
        return Result::Read;
    }
    if (token == ResourceToken::FLAG_SCENENODE_UICUSTOM_INST_TOKEN) {
        // The id -1 stands for no reference. Nothing is stored for it, so the field is not set
        // later.
        if (const int32_t id = stream.ReadInt(); id != -1) {
            m_dUIScriptField.push_back({&field, {id}});
        }
        return Result::Read;
    }
    if (token == ResourceToken::FLAG_SCENENODE_UICUSTOM_ARRAY_TOKEN) {
        return LoadList(stream, field, scriptName, depth);
    }
    return Result::UnknownToken;
}

auto UIDataStructConstructor::LoadList(RuvoStream& stream, const runtime::Field& field,
                                       const std::optional<std::string>& scriptName, int32_t depth) -> Result {
    const int32_t token = stream.ReadInt();
    if (IsBaseTypeToken(token)) {
        m_dListFieldValue.push_back({&field, LoadBaseTypeList(stream, token, field.ValueType())});
        return Result::Read;
    }

    // LoadBaseTypeList gets the stream right behind the token, so the count may be read here only
    // once the base types are ruled out.
    const int32_t count = ReadCountOrZero(stream, 1);
    if (token == ResourceToken::FLAG_SCENENODE_UICUSTOM_STRUCT_TOKEN) {
        stream.ReadString();  // The name of the element type, which the field has too.
        // The new entry is filled through a reference into the list. The reference stays valid
        // during the recursion, because nested records append to their own lists and not to this
        // one.
        return LoadRecords(stream, count, m_dStructListFieldValue.emplace_back(RecordField{&field, {}}), depth);
    }
    if (token == ResourceToken::FLAG_SCENENODE_UICUSTOM_INST_TOKEN) {
        // A caller that gives a script name expects one more string in front of the ids.
        // LoadStructData gives none, so its lists go straight on to the ids.
        if (scriptName) {
            stream.ReadString();
        }
        std::vector<int32_t> ids(count);
        for (int32_t& id : ids) {
            id = stream.ReadInt();
        }
        m_dListScriptFieldValue.push_back({&field, std::move(ids)});
        return Result::Read;
    }
    // An empty list has no elements whose layout would matter, so an unknown token is logged and
    // reading goes on. With elements it is a failure, because their size is unknown.
    if (count == 0) {
        LDebug::Error("逻辑错误，错误的Token:" + std::to_string(token));
        return Result::Read;
    }
    LogUnknownToken(scriptName.value_or(""), token, field);
    return Result::Failed;
}

auto UIDataStructConstructor::LoadRecords(RuvoStream& stream, int32_t count, RecordField& into, int32_t depth)
    -> Result {
    const runtime::Type& fieldType = into.field->ValueType();
    // A list field describes the list, but the records need the type of its elements. If that is
    // not a record type, null is passed on, and LoadStructData looks the type up by the name in
    // the stream.
    const runtime::Type& type = fieldType.GetKind() == runtime::Type::Kind::List ? fieldType.Element() : fieldType;
    const bool isRecord = type.GetKind() == runtime::Type::Kind::Record;
    for (int32_t left = count; left > 0; --left) {
        if (!into.records.emplace_back().LoadStructData(stream, isRecord ? &type : nullptr, depth)) {
            // With three records left runs 3, 2, 1, so a failure in the third gives
            // LastRecordFailed and one in the first or second gives Failed. LoadStructData stops
            // at either.
            return left == 1 ? Result::LastRecordFailed : Result::Failed;
        }
    }
    return Result::Read;
}

void UIDataStructConstructor::LogUnknownToken(const std::string& subject, int32_t token, const runtime::Field& field) {
    LDebug::Error("读取UI脚本" + subject + "时遭遇未知的Token" + std::to_string(token) + " 域 " + field.Name());
}

// Applying.

runtime::Value UIDataStructConstructor::CreateDataStruct(const InstantiatedObjects& instance) const {
    // The empty value tells the caller that no record could be made. SetReferences leaves such
    // elements out, and UIAtlasLoader puts an unnamed sprite in their place.
    if (m_tDataType == nullptr || m_tDataType->GetKind() != runtime::Type::Kind::Record) {
        return {};
    }
    const std::shared_ptr<void> record = m_tDataType->MakeValue();
    SetValues(record.get());
    SetReferences(record.get(), m_tDataType->Name(), instance);
    return m_tDataType->Read(record.get());
}

void UIDataStructConstructor::SetValues(void* object) const {
    SetFields(object, m_dListFieldValue);
    SetFields(object, m_dFieldValue);
}

void UIDataStructConstructor::SetReferences(void* object, const std::string& objectName,
                                            const InstantiatedObjects& instance) const {
    // Records are values and cannot be null, so one that could not be created is left out.
    for (const auto& [field, records] : m_dStructListFieldValue) {
        std::vector<runtime::Value> elements;
        for (const UIDataStructConstructor& record : records) {
            if (runtime::Value value = record.CreateDataStruct(instance); !value.IsNone()) {
                elements.push_back(std::move(value));
            }
        }
        field->Set(object, field->ValueType().MakeList(elements));
    }
    for (const auto& [field, records] : m_dStructFieldValue) {
        // A single record is held in a list as well, of which the first element counts, so that
        // list must not be empty.
        if (const runtime::Value value = records.front().CreateDataStruct(instance); !value.IsNone()) {
            field->Set(object, value);
        }
    }

    const auto findObject = [&](const runtime::Field& field, int32_t id) {
        runtime::Object* found = instance.Find(id);
        if (found == nullptr) {
            LDebug::Error(objectName + "中" + field.Name() + "引用了外部UI实例id（" + std::to_string(id) + ")");
        }
        return found;
    };
    for (const auto& [field, ids] : m_dListScriptFieldValue) {
        std::vector<runtime::Value> elements;
        for (const int32_t id : ids) {
            // The id -1 keeps its place as an empty element, but an id that is not found is
            // dropped and the later elements move up. For the ids 4, -1 and 9, with 9 unknown, the
            // elements are object 4 and an empty value.
            if (id == -1) {
                elements.emplace_back();
            } else if (runtime::Object* found = findObject(*field, id)) {
                elements.emplace_back(found);
            }
        }
        field->Set(object, field->ValueType().MakeList(elements));
    }
    for (const auto& [field, ids] : m_dUIScriptField) {
        // LoadField stores exactly one id per entry, so front is valid. If the object is not
        // found, the field keeps its value and findObject logs the id.
        if (runtime::Object* found = findObject(*field, ids.front())) {
            field->Set(object, found);
        }
    }
}

}  // namespace LightQz
