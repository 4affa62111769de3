#include "host/platform/SefarResults.h"

#include <nlohmann/json.hpp>

#include "host/platform/SefarError.h"
#include "runtime/core/Errors.h"
#include "runtime/core/JsonReader.h"

namespace ZUroz {
namespace {

SefarValue ParseBillingResult(std::string_view text) {
    if (text.empty()) {
        throw runtime::ArgumentError("The SDK's billing result is empty.");
    }
    return SefarValue::Parse(text);
}

}  // namespace

SefarValue SefarValue::Parse(std::string_view text) {
    try {
        return {std::make_shared<nlohmann::ordered_json>(runtime::ParseOrderedJson(text)), "the document"};
    } catch (const runtime::ParseError&) {
        // The parser's own message quotes the text around the error.
        throw runtime::ParseError("The SDK's result is not a valid JSON document.");
    }
}

void SefarValue::Require(bool isRightType, std::string_view type) const {
    if (!isRightType) {
        throw runtime::ParseError("In the SDK's result, " + name_ + " is not " + std::string(type) + ".");
    }
}

SefarValue SefarValue::operator[](std::string_view key) const {
    Require(json_->is_object(), "an object");
    const auto member = json_->find(std::string(key));
    if (member == json_->end()) {
        throw runtime::ParseError("The SDK's result lacks the member " + std::string(key) + ".");
    }
    return {{json_, &*member}, key};
}

std::vector<SefarValue> SefarValue::Elements() const {
    Require(json_->is_array(), "an array");
    std::vector<SefarValue> elements;
    for (const nlohmann::ordered_json& element : *json_) {
        elements.push_back({{json_, &element}, "an element of " + name_});
    }
    return elements;
}

int32_t SefarValue::AsInt() const {
    Require(json_->is_number_integer() && AsDouble() >= INT32_MIN && AsDouble() <= INT32_MAX, "a 32-bit integer");
    return json_->get<int32_t>();
}

std::string SefarValue::AsString() const {
    Require(json_->is_string() || json_->is_null(), "a string");
    return json_->is_null() ? "" : json_->get<std::string>();
}

bool SefarValue::AsBool() const {
    Require(json_->is_boolean(), "a boolean");
    return json_->get<bool>();
}

double SefarValue::AsDouble() const {
    Require(json_->is_number(), "a number");
    return json_->get<double>();
}

std::string SefarValue::ToJsonText() const {
    return json_->dump();
}

bool SefarJSONResult::isSuccess() const {
    return getResultCode() == SefarError::NO_ERROR;
}

int32_t SefarJSONResult::getReturnCode() const {
    try {
        return Response()["return_code"].AsInt();
    } catch (const runtime::ParseError&) {
        return 0;
    }
}

bool SefarJSONResult::IsAccepted() const {
    return isSuccess() && getReturnCode() == SefarError::NO_ERROR;
}

SefarBillingResult::SefarBillingResult(std::string_view text) : m_billingResultJson(ParseBillingResult(text)) {}

UnconsumedProductsResult::UnconsumedProductsResult(std::string_view text) {
    const SefarValue json = SefarValue::Parse(text);
    ResultCode = json[SefarBillingResult::kFILED_RESULT_CODE].AsInt();
    ErrorDescription = json[SefarBillingResult::kFILED_ERROR_DESCRIPTION].AsString();
    if (ResultCode != SefarError::NO_ERROR) {
        return;  // A failed answer has no list.
    }
    for (SefarValue& product : json[kJSON_KEY_UNCONSUMED_LIST].Elements()) {
        UnconsumedProducts.emplace_back(std::move(product));
    }
}

}  // namespace ZUroz
