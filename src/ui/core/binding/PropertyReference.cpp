/*
 * Resolves a member name to a described field and reads or writes the component through it.
 * Reading, writing and asking for the type all go through `Cache`, which keeps the field until the
 * reference is pointed elsewhere. Writing first converts the value to the field's type. A stored
 * reference is loaded in two steps: `UnSerializable` reads an id and a name, and `BuildRef` later
 * turns the id into a component.
 */
#include "ui/core/binding/PropertyReference.h"

#include <cmath>

#include "data/stream/RuvoStream.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"

namespace LightQz {

using namespace runtime;

static const Described<PropertyReference> describedPropertyReference;

namespace {

template <class Number>
bool StoreParsed(Value& value, const std::optional<Number>& parsed) {
    if (parsed) {
        value = *parsed;
    }
    return parsed.has_value();
}

/// Whether the type takes the value as it is. A `Value` does not keep the type of a reference or an enumeration.
bool IsAssignable(const Value& value, const Type& to) {
    const bool isErased = to.GetKind() == Type::Kind::Reference || to.GetKind() == Type::Kind::Enum;
    // For the erased kinds, a trial write into a scratch value tells whether the type accepts it.
    // Other types must be the very same type object.
    return isErased ? to.Write(to.MakeValue().get(), value) : &value.Kind() == &to;
}

}  // namespace

void PropertyReference::Set(Component* component, std::string member) {
    mTarget = component;
    mName = std::move(member);
    mField = nullptr;
}

bool PropertyReference::isEnabled() const {
    // A component that is not a behaviour cannot be disabled, so it counts as enabled.
    const auto* behaviour = dynamic_cast<const Behaviour*>(target());
    return mTarget && (behaviour == nullptr || behaviour->Enabled());
}

std::string PropertyReference::ToString() const {
    return mTarget ? std::string(mTarget->ExactType().ShortName()) + "." + (mName.empty() ? "[property]" : mName) : "";
}

bool PropertyReference::Cache() {
    if (!isValid()) {
        return false;
    }
    if (mField == nullptr) {
        // The lookup uses the component's exact type, so members of derived classes are found. A
        // failed lookup is not remembered and runs again on the next call.
        mField = mTarget->ExactType().FindField(mName);
    }
    return mField != nullptr;
}

const Type& PropertyReference::GetPropertyType() {
    return Cache() ? mField->ValueType() : TypeOf<void>();
}

Value PropertyReference::Get() {
    // Casting to a void pointer yields the start of the complete object, which matches the exact
    // type the field was looked up in. A base pointer may lie elsewhere within the object.
    return Cache() ? mField->Get(dynamic_cast<void*>(target())) : Value();
}

bool PropertyReference::Set(Value value) {
    if (!Cache()) {
        return false;
    }
    const Type& type = GetPropertyType();
    if (value.IsNone()) {
        value = type.Read(type.MakeValue().get());
    } else if (!Convert(value, type)) {
        Log::Error("Unable to convert " + value.Kind().Name() + " to " + type.Name());
        return false;
    }
    if (mField->CanWrite()) {
        mField->Set(dynamic_cast<void*>(target()), value);
    }
    return mField->CanWrite();
}

bool PropertyReference::Convert(Value& value, const Type& to) {
    // This test comes first so that a value that already fits passes through unchanged, without a
    // detour over text or numbers.
    if (IsAssignable(value, to)) {
        return true;
    }
    if (&to == &TypeOf<std::string>()) {
        value = value.IsNone() ? "null" : value.ToText();
        return true;
    }
    const auto* text = value.If<std::string>();
    double number = 0;
    if (text == nullptr && !value.ToNumber(number)) {
        return false;
    }
    if (&to == &TypeOf<int32_t>()) {
        // `text` points into `value`, so parsing must finish before the result overwrites it. Text
        // that does not parse leaves the value as it was and returns false.
        return StoreParsed(value, text != nullptr ? ParseInt(*text) : ToInt(std::nearbyint(number)));
    }
    if (&to == &TypeOf<float>()) {
        return StoreParsed(value, text != nullptr ? ParseFloat(*text) : static_cast<float>(number));
    }
    return &to == &TypeOf<double>() && StoreParsed(value, text != nullptr ? ParseDouble(*text) : number);
}

void PropertyReference::UnSerializable(RuvoStream& stream) {
    targetIdQz = stream.ReadInt();
    // The id and the name must be read in this order. The target stays as it is until `BuildRef`
    // runs.
    Set(target(), stream.ReadString());
}

void PropertyReference::BuildRef(const InstedObjects& instedObjects) {
    const auto found = targetIdQz != -1 ? instedObjects.find(targetIdQz) : instedObjects.end();
    // An id of -1, an unknown id or an object that is not a behaviour clears the target but keeps
    // the name.
    Set(found != instedObjects.end() ? dynamic_cast<Behaviour*>(found->second.Get()) : nullptr, mName);
}

void PropertyReference::Describe(TypeInfo<PropertyReference>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Internal.PropertyReference")
        .Field("targetIdQz", &PropertyReference::targetIdQz)
        .Field("mTarget", &PropertyReference::mTarget)
        .Field("mName", &PropertyReference::mName);
}

}  // namespace LightQz
