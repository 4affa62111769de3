/*
 * Words the errors for unsupported 2D physics members; the three report functions differ only in
 * the opening text they pass on.
 */
#include "components/collision/physics2d/Physics2DEx.h"

#include "kernel/core/LDebug.h"

namespace LightQz {

// The opening has to end with "[", since the closing bracket is added here: reading `gravity` ends
// in "getter[gravity]".
static void ReportUnsupportedMember(std::string_view opening, std::string_view name) {
    LDebug::Error("Physics2D - ", std::string(opening).append(name).append("]"));
}

void Physics2DEx::ReportRead(std::string_view name) {
    ReportUnsupportedMember("使用了未实现的getter[", name);
}

void Physics2DEx::ReportWrite(std::string_view name) {
    // The message of this one setting begins with a blank.
    ReportUnsupportedMember(name == "velocityIterations" ? " 使用了未实现的setter[" : "使用了未实现的setter[", name);
}

void Physics2DEx::ReportCall(std::string_view name) {
    ReportUnsupportedMember("使用了未实现的功能[", name);
}

}  // namespace LightQz
