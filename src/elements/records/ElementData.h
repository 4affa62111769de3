#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "elements/records/ElementStreamData.h"
#include "elements/records/ElementType.h"
#include "runtime/core/Errors.h"

namespace LightQz {

class ElementCombineLocation;
class RESOURCE_ELEMENTDATA;

/// Thrown for a track record of an unknown type. Records do not store their length, so reading cannot continue.
class UnknownElementTypeError : public runtime::ApplicationError {
public:
    explicit UnknownElementTypeError(int32_t type)
        : ApplicationError("The element data has a track of the unknown type " + std::to_string(type)) {}
};

/// The head of every track record: when the track plays, and to which side of the request it is bound. All combines
/// of a definition share its records.
class ELEMENTDATA : public CopiedRecord<ELEMENTDATA> {
public:
    /// These read a whole track record, with its marker and type. They throw UnknownElementTypeError.
    static std::unique_ptr<ELEMENTDATA> LoadAndNew(RuvoStream& stream);
    static std::unique_ptr<ELEMENTDATA> LoadAndNewByStr(ElementRuvoText& text);
    static std::unique_ptr<ELEMENTDATA> ReadNew(RecordArchive& field);

    /// Only writing includes the marker and the type, because a reader needs them to create the record.
    void Fields(RecordArchive& field) override;
    virtual std::unique_ptr<ELEMENTDATA> Clone() const { return std::make_unique<ELEMENTDATA>(*this); }
    /// This record if it names a resource, otherwise null. The class tree is too deep for a dynamic_cast at every play.
    virtual const RESOURCE_ELEMENTDATA* AsResource() const { return nullptr; }

    /// Whether the track runs endlessly in a combine that lives forever.
    virtual bool GetLoopEnable() const { return true; }
    /// Whether the track ends by itself. Such a track ignores its stored end time and reports a hit when it ends.
    virtual bool EndTimeIsInvalid() const { return false; }
    /// The animation frames by which the track is delayed if the request asks for unitised time.
    virtual int32_t UnitizationAddFrame() const { return 0; }
    float duration() const { return _fEndTime - _fBeingTime; }
    /// Whether the track plays until its combine ends.
    bool IsEndless() const;

    /// Whether the track's source is the request's source. If not, source and destination are swapped.
    bool _bPosBindSource = true;
    /// The same for the request's two rotations.
    bool _bRotBindSource = true;
    /// Whether the track's clock runs at the request's time scale.
    bool _bUpdateScaleEnable = true;
    float _fBeingTime = 0, _fEndTime = 0;  // seconds from the start of the combine
    bool _bEnable = true;
    int32_t _nParentIndex = -1;   // the parent's `_nSelfIndex`, or -1 for a root track
    int32_t _nSelfIndex = -1;     // also the track index that callbacks report
    int32_t _nBeAttackTime = -1;  // the configured hit time in animation frames, or -1
    bool _bClamp = true;
    int32_t _nMemberNums = -1;
    eElementType _eType = eElementType::eNone;
    eEleDataLinkType _nLinkFlag = eEleDataLinkType::eNone;
};

/// Implements `Clone` and `CloneTo` for the track record class `Self`, which derives from `Base`.
template <class Self, class Base = ELEMENTDATA>
class TrackRecord : public CopiedRecord<Self, Base> {
public:
    std::unique_ptr<ELEMENTDATA> Clone() const override {
        return std::make_unique<Self>(static_cast<const Self&>(*this));
    }
};

/// The record of a track that shows or plays a resource.
class RESOURCE_ELEMENTDATA : public TrackRecord<RESOURCE_ELEMENTDATA> {
public:
    /// The text form stores 0 in place of the resource id.
    void Fields(RecordArchive& field) override;
    /// Also logs that the resource id has not been corrected for packing.
    void Save(RuvoStream& stream) override;
    const RESOURCE_ELEMENTDATA* AsResource() const final { return this; }

    /// Whether tools count the track towards the weight of its combine.
    virtual bool NeedAddCreatWeight() const { return true; }
    /// The id of the resource that the request names as a replacement, or else `_uResID`. The request may be null.
    int32_t GetRealResID(const ElementCombineLocation* location) const;
    /// The request's replacement name for this kind of track.
    virtual std::string_view GetLocationReplaceName(const ElementCombineLocation&) const { return {}; }

    int32_t _uResID = 0;  // A track with id 0 never plays.
    std::string _sResName;
    /// Whether the effect takes the model scale of the bound display object.
    bool _bInnerScale = true;
    bool _bCanReplaceByClinet = true;
};

}  // namespace LightQz
