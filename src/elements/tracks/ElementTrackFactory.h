#pragma once

#include <cstdint>
#include <memory>

#include "elements/records/ElementType.h"

namespace LightQz {

class ELEMENTDATA;
class ElementTrack;
struct TrackContext;

/// Creates the record and the track of each element type.
struct ElementTrackFactory {
    /// Returns a record with its defaults and its type set, or null for an unknown type.
    static std::unique_ptr<ELEMENTDATA> CreateElementData(eElementType type);
    /// Returns null for an unknown type, and throws ArgumentError if the record is not of its type's class. The combine
    /// initialises and prepares the track.
    static std::unique_ptr<ElementTrack> CreateElementTrack(const TrackContext& context);
    static int32_t GetElementDataType(const ELEMENTDATA& data);
};

}  // namespace LightQz
