#pragma once

#include <utility>

#include "runtime/core/Errors.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

/// Base of the atlases and the fonts, in whose place another one can be used. `Self` is the subclass. Replacements form
/// chains without cycles, and the last one of a chain answers in place of all others.
template <class Self>
class Replaceable : public StreamDataBehaviour {
public:
    Self* replacement() const { return mReplacement.Get(); }
    /// Drops this one's own content. A link that would close a cycle is removed first.
    void Setreplacement(Self* value) {
        if (value == this) {
            value = nullptr;
        }
        if (mReplacement == value) {
            return;
        }
        for (Self* link = value; link != nullptr; link = link->replacement()) {
            if (link->replacement() == this) {
                link->Setreplacement(nullptr);
            }
        }
        if (mReplacement) {
            self().MarkAsChanged();
        }
        mReplacement = value;
        if (value != nullptr) {
            self().DropContent();
        }
        self().MarkAsChanged();
    }
    /// Whether `other` is this one or lies on its replacement chain.
    bool References(const Self* other) const {
        const Self* link = &self();
        while (link != nullptr && link != other) {
            link = link->replacement();
        }
        return link != nullptr;
    }
    /// Returns the end of the replacement chain.
    const Self& Effective() const {
        const Self* last = &self();
        while (const Self* next = last->replacement()) {
            last = next;
        }
        return *last;
    }
    Self& Effective() { return const_cast<Self&>(std::as_const(*this).Effective()); }

protected:
    static runtime::TypeInfo<Self>& DescribeReplacement(runtime::TypeInfo<Self>& type) {
        return type.template Base<StreamDataBehaviour>().Property("mReplacement", &Replaceable::mReplacement,
                                                                  &Replaceable::SetStoredReplacement);
    }

    runtime::Ref<Self> mReplacement;

private:
    void SetStoredReplacement(runtime::Ref<Self> value) {
        if (value && value->References(&self())) {
            throw runtime::ArgumentError("The replacements of " + Name() + " form a cycle");
        }
        mReplacement = std::move(value);
    }
    const Self& self() const { return static_cast<const Self&>(*this); }
    Self& self() { return static_cast<Self&>(*this); }
};

}  // namespace LightQz
