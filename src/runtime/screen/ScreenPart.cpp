/*
 * Registers the layout and colour fields that images and texts have in common, under the names
 * given here.
 */
#include "runtime/screen/ScreenPart.h"

namespace runtime {

static const Described<ScreenPart> describedScreenPart;

void ScreenPart::Describe(TypeInfo<ScreenPart>& type) {
    type.Name("NativeEngine.ScreenPart")
        .Base<Switchable>()
        .Field("size", &ScreenPart::size)
        .Field("stretch", &ScreenPart::stretch)
        .Field("anchor", &ScreenPart::anchor)
        .Field("pivot", &ScreenPart::pivot)
        .Field("color", &ScreenPart::color);
}

}  // namespace runtime
