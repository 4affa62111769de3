#pragma once

#include "cutscenes/data/CutSceneEnums.h"

namespace LightQz {

class CutSceneCtrlData;
class RuvoStream;

/// One timed value of an item's key track. The item record owns its keys and chains those of one type in time order.
class CutSceneKeyBase {
public:
    virtual ~CutSceneKeyBase() = default;

    /// Seconds from the start of the cut.
    float KeyTime() const { return mKeyTime; }
    /// The factor that turns the seconds since the key into the progress towards its successor.
    float interpolationCoe() const { return _inner_coe; }
    /// The following key of the same track, which is of the same class, or null.
    CutSceneKeyBase* Next() const { return _Next; }
    void SetNext(CutSceneKeyBase* next) { _Next = next; }

    /// Whether the key interpolates towards something after it.
    virtual bool HasNext() const { return _Next != nullptr; }
    virtual void Load(RuvoStream& lf, eCutSceneVersion version);
    /// Copies all fields into a key of the same class. The links still point to this key's neighbours afterwards, so
    /// the item record rebuilds them.
    virtual void CloneTo(CutSceneKeyBase& other) const = 0;
    /// Moves the key to where the control data places the cut.
    virtual void Modify(const CutSceneCtrlData& /*ctrlData*/) {}
    /// The progress towards the successor at this time of the cut. It is not clamped.
    virtual float GetInterpolateCoe(float time) const { return (time - mKeyTime) * _inner_coe; }
    // The camera clip that the key leads into. Only the camera's position and rotation keys have one; other keys throw
    // NotSupportedError.
    virtual CutSceneKeyBase* GetNextClip() const;
    virtual void SetNextClip(CutSceneKeyBase* clip);

    /// Only an authoring tool may move a key, so this logs an error and changes nothing.
    void SetKeyTime(float time);

protected:
    float mKeyTime = 0;
    float _inner_coe = 0;
    CutSceneKeyBase* _Next = nullptr;
};

/// Base of the key class `Key`. It implements `CloneTo` by assignment, so that no field can be forgotten.
template <class Key, class Base = CutSceneKeyBase>
class CutSceneKeyOf : public Base {
public:
    void CloneTo(CutSceneKeyBase& other) const override { dynamic_cast<Key&>(other) = static_cast<const Key&>(*this); }
    const Key* NextKey() const { return static_cast<const Key*>(this->Next()); }
};

}  // namespace LightQz
