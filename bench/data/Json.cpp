// Compares the engine's JSON codec with nlohmann-json on a small message and a large table. The codec must not be
// slower. Encoding a large table takes as long as with the library, to within a tenth.

#include "data/files/LQzJson.h"

#include <nlohmann/json.hpp>
#include <string>

#include "bench/Ratio.h"

using LightQz::LQzJson;
using nlohmann::json;

static const std::string kMessage =
    R"({"cmd": "move", "seq": 48213, "role": {"id": 90017, "name": "Wanderer of the North", "level": 57}, )"
    R"("path": [[102.5, 33.25], [103, 34.75], [104.125, 36]], "run": true, "target": null})";

static std::string Table() {
    json rows = json::array();
    for (int i = 0; i < 2000; ++i) {
        rows.push_back({{"id", i},
                        {"name", "item " + std::to_string(i)},
                        {"description", "A \"useful\" thing,\nfound in chest " + std::to_string(i % 40)},
                        {"price", i * 17 % 5000},
                        {"weight", i * 0.37},
                        {"rate", 1.0 / (i + 1)},
                        {"bound", i % 3 == 0},
                        {"icons", {i, i + 1, i + 2}}});
    }
    return rows.dump(2);
}

static bool Compare(const std::string& name, const std::string& text, double encodingLimit) {
    const runtime::Value value = LQzJson::JsonDecode(text);
    const json floor = json::parse(text);
    const bool decodes = WithinRatio((name + ", decoding").c_str(), 1, [&] { return LQzJson::JsonDecode(text); },
                                     [&] { return json::parse(text); });
    const bool encodes = WithinRatio((name + ", encoding").c_str(), encodingLimit,
                                     [&] { return LQzJson::JsonEncode(value); }, [&] { return floor.dump(); });
    return decodes && encodes;
}

int main() {
    const bool message = Compare("Small message", kMessage, 1);
    const bool table = Compare("Large table", Table(), 1.1);
    return message && table ? 0 : 1;
}
