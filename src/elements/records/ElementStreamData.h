#pragma once

#include "kernel/core/CloneTarget.h"

namespace LightQz {

class RecordArchive;
class ElementRuvoText;
class RuvoStream;

/// Base of every record of the element data. A record lists its stored fields once, in `Fields`, and is copied as a
/// value.
class ELEMENTSTREAMDATA {
public:
    virtual ~ELEMENTSTREAMDATA() = default;

    // Readers follow `ELEMENT_GLOBAL_DATA::s_dataVersion`; writers write the newest layout.
    void Load(RuvoStream& stream);
    virtual void Save(RuvoStream& stream);
    void LoadFromTxt(ElementRuvoText& text);
    void SaveToTxt(ElementRuvoText& text);
    /// Copies all fields into `other` and returns it. Throws NullReferenceError unless `other` is of this record's
    /// class or of a subclass.
    virtual ELEMENTSTREAMDATA* CloneTo(ELEMENTSTREAMDATA* other) const = 0;

    /// Passes the stored fields to the archive in stored order, those of the base class first.
    virtual void Fields(RecordArchive& field) = 0;

protected:
    ELEMENTSTREAMDATA() = default;
    ELEMENTSTREAMDATA(const ELEMENTSTREAMDATA&) = default;
    ELEMENTSTREAMDATA& operator=(const ELEMENTSTREAMDATA&) = default;
};

/// Implements `CloneTo` for the record class `Self` with its copy assignment.
template <class Self, class Base = ELEMENTSTREAMDATA>
class CopiedRecord : public Base {
public:
    ELEMENTSTREAMDATA* CloneTo(ELEMENTSTREAMDATA* other) const override {
        CloneTarget<Self>(other) = static_cast<const Self&>(*this);
        return other;
    }
};

}  // namespace LightQz
