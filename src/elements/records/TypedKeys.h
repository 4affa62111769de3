#pragma once

#include <memory>
#include <string>
#include <vector>

#include "elements/records/ElementStreamData.h"
#include "elements/records/ElementType.h"
#include "kernel/core/LeakTracker.h"
#include "runtime/core/Value.h"
#include "runtime/math/Vectors.h"

// Keys whose values are floats or vectors of any size. Tools use them; the element data file stores `FrameKeys.h`.

namespace LightQz {

/// A key without its value.
class ElementKeyValueBaseData : public CopiedRecord<ElementKeyValueBaseData> {
public:
    void Fields(RecordArchive& field) override;
    virtual runtime::Value GetValue() const;
    virtual std::unique_ptr<ElementKeyValueBaseData> Clone() const { return nullptr; }

    float _time = 0;
};

template <class T>
class ElementKeyValueData final : public CopiedRecord<ElementKeyValueData<T>, ElementKeyValueBaseData> {
public:
    void Fields(RecordArchive& field) override;
    runtime::Value GetValue() const override;
    std::unique_ptr<ElementKeyValueBaseData> Clone() const override;

    T _value{};
};
using ElementKeyValueFloatData = ElementKeyValueData<float>;
using ElementKeyValueVector2Data = ElementKeyValueData<runtime::Vec2>;
using ElementKeyValueVector3Data = ElementKeyValueData<runtime::Vec3>;
using ElementKeyValueVector4Data = ElementKeyValueData<runtime::Vec4>;
extern template class ElementKeyValueData<float>;
extern template class ElementKeyValueData<runtime::Vec2>;
extern template class ElementKeyValueData<runtime::Vec3>;
extern template class ElementKeyValueData<runtime::Vec4>;

/// A list of keys of one value type. Copies have keys of their own.
class ElementKeyTypeData final : public CopiedRecord<ElementKeyTypeData> {
public:
    ElementKeyTypeData() = default;
    ElementKeyTypeData(const ElementKeyTypeData& other) : CopiedRecord(other) { *this = other; }
    ElementKeyTypeData& operator=(const ElementKeyTypeData& other);

    void Fields(RecordArchive& field) override;
    ElementKeyTypeData Clone() const { return *this; }
    /// Creates a key of the class that `_valueType` selects.
    std::unique_ptr<ElementKeyValueBaseData> CreatValueItem() const;

    // The keys as one class, with null for each key of another class.
    std::vector<ElementKeyValueFloatData*> FloatKeys() const;
    std::vector<ElementKeyValueVector2Data*> Vector2Keys() const;
    std::vector<ElementKeyValueVector3Data*> Vector3Keys() const;
    std::vector<ElementKeyValueVector4Data*> Vector4Keys() const;

    std::string _name;
    bool _loop = false;
    eElementKeyType _keyType = eElementKeyType::eNone;
    eElementKeyValueType _valueType = eElementKeyValueType::eFloat;
    std::unique_ptr<ElementKeyValueBaseData> _defalutData;
    std::vector<std::unique_ptr<ElementKeyValueBaseData>> _keyFrames;
};

/// The key lists of one track.
class FrameKeyElementDataEx final : public CopiedRecord<FrameKeyElementDataEx> {
public:
    void Fields(RecordArchive& field) override;
    FrameKeyElementDataEx Clone() const { return *this; }

    std::vector<ElementKeyTypeData> _frameKeys;
};

/// Plays a key list: the value moves linearly from key to key and stays at the last one.
class ElementFrameKeyBase : public LeakTracker {
public:
    /// The list must outlive the player. Returns whether it has more than one key.
    bool Init(const ElementKeyTypeData& keyFrame);
    /// Advances the time. Always returns true.
    bool UpdateCustom(float fDTime);

    // The current value. These throw NullReferenceError if the list is empty or its keys are of another class.
    float GetFloatValue() const;
    runtime::Vec2 GetVector2Value() const;
    runtime::Vec3 GetVector3Value() const;
    runtime::Vec4 GetVector4Value() const;

private:
    template <class T>
    T CurrentValue() const;

    const ElementKeyTypeData* m_keyFrames = nullptr;
    bool m_needAnimation = false;
    std::size_t m_curKeyIndex = 0;  // the last key that the time has reached
    float m_absoluteTime = 0;
    float m_prectent = 0;  // the fraction of the way to the next key
};

}  // namespace LightQz
