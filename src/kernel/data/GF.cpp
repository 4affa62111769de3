/*
 * Samples the real clock once per frame for the frame timer, and wraps the runtime's type registry
 * for lookup and creation by type.
 */
#include "kernel/data/GF.h"

#include "runtime/core/Clock.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Types.h"

namespace LightQz {

void GF::NewFrame() {
    m_fCurFrameBeginTime = runtime::Time::Real();
}

int64_t GF::MTimer() {
    return runtime::ToInt64(m_fCurFrameBeginTime * 1000);
}

double GF::RealTimer() {
    return runtime::Time::Real();
}

const std::string& GF::GetClassName(const runtime::Value& obj) {
    if (obj.IsNone()) {
        throw runtime::NullReferenceError();
    }
    return obj.Kind().Name();
}

const runtime::Type* GF::GetType(std::string_view typeName, bool throwOnError, bool ignoreCase) {
    const runtime::Type* type = ignoreCase ? runtime::Types::FindNoCase(typeName) : runtime::Types::Find(typeName);
    if (type == nullptr && throwOnError) {
        throw runtime::ArgumentError("There is no type named \"" + std::string(typeName) + "\"");
    }
    return type;
}

runtime::Value GF::CreateInstance(const runtime::Type& t) {
    // Objects are created directly, while other kinds are built in temporary storage and read into
    // a Value; that storage lives until the end of the full expression.
    return t.GetKind() == runtime::Type::Kind::Object ? runtime::Value(t.MakeObject()) : t.Read(t.MakeValue().get());
}

uint32_t GF::FloorDoubleUint(double d) {
    // Dividing by 2 to the power of 32 drops the lower half: 12884901893, which is 3 * 4294967296
    // + 5, gives 3.
    return runtime::ToUInt(d / 4294967296.0);
}

}  // namespace LightQz
