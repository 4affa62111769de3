// The JSON documents with which the publisher SDK answers.

#include "fuzz/Driver.h"
#include "host/platform/SefarResults.h"

static const FuzzTarget fuzzSdkResults("SdkResults", [](std::span<const uint8_t> bytes) {
    const std::string text(bytes.begin(), bytes.end());
    // As a purchase, any JSON value is written back.
    const ZUroz::UnconsumedProductsResult list(R"({"result_code":1,"error_description":null,"unconsumed_list":[)" +
                                               text + "]}");
    for (const ZUroz::SefarBillingResult& product : list.UnconsumedProducts) {
        product.ToJsonText();
    }
    const ZUroz::SefarJSONResult result(text);
    result.getReturnCode();
    result.IsAccepted();
});
