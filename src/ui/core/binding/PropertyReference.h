#pragma once

#include <string>

#include "runtime/scene/Component.h"
#include "ui/core/IUIScriptDataStruct.h"

namespace LightQz {

/// Refers to a member of a component by name: a described field or property. It is one end of a `PropertyBinding`.
class PropertyReference {
public:
    PropertyReference() = default;
    PropertyReference(runtime::Component* component, std::string member)
        : mTarget(component), mName(std::move(member)) {}

    runtime::Component* target() const { return mTarget.Get(); }
    const std::string& name() const { return mName; }
    void Set(runtime::Component* component, std::string member);
    void Clear() { Set(nullptr, ""); }
    bool isValid() const { return mTarget && !mName.empty(); }
    bool isEnabled() const;
    bool operator==(const PropertyReference& other) const { return mTarget == other.mTarget && mName == other.mName; }
    /// For example "UIWidget.width". It is empty without a target.
    std::string ToString() const;

    /// Returns none if there is no such member.
    runtime::Value Get();
    /// Converts the value and writes it. None writes the default of the member's type. Returns false if the member is
    /// missing or read-only, or if the value does not convert, which is also logged.
    bool Set(runtime::Value value);
    /// The void type if there is no such member.
    const runtime::Type& GetPropertyType();
    /// Converts anything to a string, and strings, integers and floats to one another. Halves round to even.
    static bool Convert(runtime::Value& value, const runtime::Type& to);

    // The stored form, read in the two passes of `IUIScriptDataStruct`.
    void UnSerializable(RuvoStream& stream);
    void BuildRef(const InstedObjects& instedObjects);
    static void Describe(runtime::TypeInfo<PropertyReference>& type);

private:
    /// Looks the member up unless it is known. Returns whether it exists.
    bool Cache();

    int32_t targetIdQz = -1;
    runtime::Ref<runtime::Component> mTarget;
    std::string mName;
    const runtime::Field* mField = nullptr;
};

}  // namespace LightQz
