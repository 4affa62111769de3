// Texts through the engine's JSON codec: what it reads it can write and read again.

#include "data/files/LQzJson.h"
#include "fuzz/Driver.h"

using LightQz::LQzJson;

static const FuzzTarget fuzzJson("Json", [](std::span<const uint8_t> bytes) {
    const runtime::Value value = LQzJson::JsonDecode(std::string(bytes.begin(), bytes.end()));
    LQzJson::GetLastErrorSnippet();
    LQzJson::JsonDecode(LQzJson::JsonEncode(value).value());
});
