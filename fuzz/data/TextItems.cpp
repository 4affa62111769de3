// Calls the read operations of the text stream in an order that the input selects.

#include <algorithm>
#include <string>

#include "data/stream/ElementRuvoText.h"
#include "fuzz/Driver.h"

using LightQz::ElementRuvoText;

static const FuzzTarget fuzzTextItems("TextItems", [](std::span<const uint8_t> bytes) {
    // The first byte is the number of operations; one byte for each follows.
    const std::size_t count = bytes.empty() ? 0 : std::min<std::size_t>(bytes[0] % 16, bytes.size() - 1);
    const auto items = bytes.subspan(std::min(bytes.size(), count + 1));
    ElementRuvoText text;
    text.SetText(std::string(items.begin(), items.end()));
    for (const uint8_t step : bytes.subspan(std::min<std::size_t>(1, bytes.size()), count)) {
        switch (step % 10) {
            case 0: text.ReadInt(); break;
            case 1: text.ReadShort(); break;
            case 2: text.ReadUInt(); break;
            case 3: text.ReadFloat(); break;
            case 4: text.ReadBool(); break;
            case 5: text.ReadVector4(); break;
            case 6: text.ReadVectorfloat(); break;
            case 7: text.ReadVectorInt(); break;
            case 8: text.ReadVectorVec3(); break;
            default: text.ReadString(); break;
        }
    }
    ElementRuvoText copy;
    copy.SetText(text.Text());
    if (copy.Text() != text.Text()) {
        __builtin_trap();
    }
});
