/*
 * Stores keys of four value types and plays a list of them. A list's `_valueType` selects the
 * class of each key it creates, so it has to be known before any key is read. For playback, `Init`
 * binds a player to a list, `UpdateCustom` moves its time and key index, and the getters blend the
 * current key with the next. The player keeps only a pointer to the list and does not copy keys.
 */
#include "elements/records/TypedKeys.h"

#include <algorithm>
#include <type_traits>

#include "data/stream/RecordArchive.h"
#include "kernel/core/LDebug.h"

namespace LightQz {
namespace {

// Keeps one entry per key, so an index in the result matches the index in `_keyFrames`. The
// pointers still belong to the list and die with its keys.
template <class Key>
std::vector<Key*> KeysAs(const ElementKeyTypeData& list) {
    std::vector<Key*> keys;
    for (const auto& key : list._keyFrames) {
        keys.push_back(dynamic_cast<Key*>(key.get()));
    }
    return keys;
}

}  // namespace

void ElementKeyValueBaseData::Fields(RecordArchive& field) {
    field(_time);
}

// Reached only by a key of the base class itself, since the typed keys override it.
runtime::Value ElementKeyValueBaseData::GetValue() const {
    LDebug::Error("子类必须实现继承！！");
    return {};
}

template <class T>
void ElementKeyValueData<T>::Fields(RecordArchive& field) {
    // Stores the time itself rather than through the base. `this->` is required because the base
    // class depends on `T`.
    field(this->_time, _value);
}

template <class T>
runtime::Value ElementKeyValueData<T>::GetValue() const {
    if constexpr (std::is_same_v<T, float>) {
        return _value;
    } else {
        return runtime::Value::Pack(_value);
    }
}

template <class T>
std::unique_ptr<ElementKeyValueBaseData> ElementKeyValueData<T>::Clone() const {
    return std::make_unique<ElementKeyValueData>(*this);
}

// The member bodies are visible only here, so a further value type needs its own instantiation in
// this list to link.
template class ElementKeyValueData<float>;
template class ElementKeyValueData<runtime::Vec2>;
template class ElementKeyValueData<runtime::Vec3>;
template class ElementKeyValueData<runtime::Vec4>;

ElementKeyTypeData& ElementKeyTypeData::operator=(const ElementKeyTypeData& other) {
    // The clones are built before the old keys are released, so assigning a list to itself works.
    // Keys must not be null here.
    decltype(_keyFrames) keys;
    for (const auto& key : other._keyFrames) {
        keys.push_back(key->Clone());
    }
    _keyFrames = std::move(keys);
    _defalutData = other._defalutData != nullptr ? other._defalutData->Clone() : nullptr;
    _name = other._name;
    _loop = other._loop;
    _keyType = other._keyType;
    _valueType = other._valueType;
    return *this;
}

void ElementKeyTypeData::Fields(RecordArchive& field) {
    // The smallest key is a float key: 4 bytes of time and 4 of value.
    constexpr uint32_t kMinKeySize = 8;
    field.Marker(ELEMENT_GLOBAL_DATA::FLAG_KEY_TYPE);
    field(_name, _loop);
    field.Enum(_keyType, ElementKeyType::IntToType);
    field.Enum(_valueType, ElementKeyValueType::IntToType);
    // Must follow the reading of `_valueType`, which picks the class. When writing, a missing
    // default is created, so that the layout always contains one.
    if (field.Reading() || _defalutData == nullptr) {
        _defalutData = CreatValueItem();
    }
    _defalutData->Fields(field);
    const std::size_t count = field.Count(_keyFrames.size(), kMinKeySize);
    // When reading, each key is created before its fields are read, because its class decides how
    // many floats are taken.
    for (std::size_t i = 0; i < count; ++i) {
        (field.Reading() ? _keyFrames.emplace_back(CreatValueItem()) : _keyFrames[i])->Fields(field);
    }
}

std::unique_ptr<ElementKeyValueBaseData> ElementKeyTypeData::CreatValueItem() const {
    switch (_valueType) {
        case eElementKeyValueType::eVector2: return std::make_unique<ElementKeyValueVector2Data>();
        case eElementKeyValueType::eVector3: return std::make_unique<ElementKeyValueVector3Data>();
        case eElementKeyValueType::eVector4: return std::make_unique<ElementKeyValueVector4Data>();
        // Covers `eFloat` and any value without a case, so the result is never null.
        default: return std::make_unique<ElementKeyValueFloatData>();
    }
}

std::vector<ElementKeyValueFloatData*> ElementKeyTypeData::FloatKeys() const {
    return KeysAs<ElementKeyValueFloatData>(*this);
}

std::vector<ElementKeyValueVector2Data*> ElementKeyTypeData::Vector2Keys() const {
    return KeysAs<ElementKeyValueVector2Data>(*this);
}

std::vector<ElementKeyValueVector3Data*> ElementKeyTypeData::Vector3Keys() const {
    return KeysAs<ElementKeyValueVector3Data>(*this);
}

std::vector<ElementKeyValueVector4Data*> ElementKeyTypeData::Vector4Keys() const {
    return KeysAs<ElementKeyValueVector4Data>(*this);
}

void FrameKeyElementDataEx::Fields(RecordArchive& field) {
    constexpr uint32_t kMinListSize = 25;
    field.Marker(ELEMENT_GLOBAL_DATA::FLAG_KEYS);
    field.List(_frameKeys, kMinListSize);
}

bool ElementFrameKeyBase::Init(const ElementKeyTypeData& keyFrame) {
    m_keyFrames = &keyFrame;
    m_curKeyIndex = 0;
    m_absoluteTime = m_prectent = 0;
    // With one key or none there is nothing to blend, so updates do nothing and a single key's
    // value holds from the start.
    m_needAnimation = keyFrame._keyFrames.size() > 1;
    return m_needAnimation;
}

bool ElementFrameKeyBase::UpdateCustom(float fDTime) {
    if (!m_needAnimation) {
        return true;
    }
    const auto& keys = m_keyFrames->_keyFrames;
    m_absoluteTime += fDTime;
    // A long step can pass several keys at once. Keys that share a time are passed together, which
    // leaves the next key strictly later than the current time.
    while (m_curKeyIndex + 1 < keys.size() && keys[m_curKeyIndex + 1]->_time <= m_absoluteTime) {
        ++m_curKeyIndex;
    }
    // At the last key this turns false, so later updates return early and its value is given
    // unblended.
    m_needAnimation = m_curKeyIndex + 1 < keys.size();
    if (m_needAnimation) {
        const float start = keys[m_curKeyIndex]->_time;
        // With keys at 0, 1 and 3 and a time of 2, the index is 1 and the fraction is (2 - 1) / (3
        // - 1) = 0.5. Before the first key's time the fraction stays 0, which holds the first
        // value. The divisor is positive because the next key lies after the current time, and
        // that after `start`.
        m_prectent = m_absoluteTime > start ? (m_absoluteTime - start) / (keys[m_curKeyIndex + 1]->_time - start) : 0;
    }
    return true;
}

template <class T>
T ElementFrameKeyBase::CurrentValue() const {
    const auto& keys = runtime::Required(m_keyFrames)._keyFrames;
    const auto valueAt = [&keys](std::size_t index) {
        // An index past the end and a key of another class both end up as null, so `Required`
        // reports them in the same way.
        const ElementKeyValueBaseData* key = index < keys.size() ? keys[index].get() : nullptr;
        return runtime::Required(dynamic_cast<const ElementKeyValueData<T>*>(key))._value;
    };
    const T current = valueAt(m_curKeyIndex);
    // The next key is looked up only while blending, so the last key needs no successor. Values 10
    // and 20 at a fraction of 0.5 give 15.
    return m_needAnimation ? runtime::Lerp(current, valueAt(m_curKeyIndex + 1), m_prectent) : current;
}

float ElementFrameKeyBase::GetFloatValue() const {
    return CurrentValue<float>();
}

runtime::Vec2 ElementFrameKeyBase::GetVector2Value() const {
    return CurrentValue<runtime::Vec2>();
}

runtime::Vec3 ElementFrameKeyBase::GetVector3Value() const {
    return CurrentValue<runtime::Vec3>();
}

runtime::Vec4 ElementFrameKeyBase::GetVector4Value() const {
    return CurrentValue<runtime::Vec4>();
}

}  // namespace LightQz
