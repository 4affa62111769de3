// Decodes JSON with the engine's codec. Every decoded value can be encoded and decoded again.

#include "data/files/LQzJson.h"
#include "fuzz/Driver.h"

using LightQz::LQzJson;

static const FuzzTarget fuzzJson("Json", [](std::span<const uint8_t> bytes) {
    const runtime::Value value = LQzJson::JsonDecode(std::string(bytes.begin(), bytes.end()));
    LQzJson::GetLastErrorSnippet();
    LQzJson::JsonDecode(LQzJson::JsonEncode(value).value());
});
