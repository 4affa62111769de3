#pragma once

#include <cstdint>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>
#include <vector>

namespace ZUroz {

/// A JSON document of the publisher SDK, or a value inside one; it keeps the document alive. A read throws ParseError
/// when the member is missing or has another type. No error message quotes the document, which may hold tokens.
class SefarValue {
public:
    static SefarValue Parse(std::string_view text);

    SefarValue operator[](std::string_view key) const;
    std::vector<SefarValue> Elements() const;

    int32_t AsInt() const;
    /// JSON null reads as the empty string.
    std::string AsString() const;
    bool AsBool() const;
    double AsDouble() const;
    /// Writes the value back as JSON, with the members in their original order.
    std::string ToJsonText() const;

private:
    SefarValue(std::shared_ptr<const nlohmann::ordered_json> json, std::string_view name)
        : json_(std::move(json)), name_(name) {}
    void Require(bool isRightType, std::string_view type) const;

    std::shared_ptr<const nlohmann::ordered_json> json_;
    std::string name_;  // for error messages
};

/// The general result of an SDK call, as the SDK receiver reads it.
class SefarJSONResult {
public:
    explicit SefarJSONResult(std::string_view text) : m_json(SefarValue::Parse(text)) {}
    explicit SefarJSONResult(SefarValue json) : m_json(std::move(json)) {}

    /// The SDK's own result, a `SefarError`.
    int32_t getResultCode() const { return m_json["ResultCode"].AsInt(); }
    bool isSuccess() const;
    std::string getErrorDescription() const { return m_json["ErrorDescription"].AsString(); }
    /// The answer of the publisher's server.
    SefarValue Response() const { return m_json["Response"]; }
    /// The server's result, a `SefarError`; 0 when it cannot be read.
    int32_t getReturnCode() const;
    /// Whether both the SDK and the server report success.
    bool IsAccepted() const;

    SefarValue Item(std::string_view key) const { return m_json[key]; }
    SefarValue PurchaseData() const { return m_json["PurchaseData"]; }
    const SefarValue& GetJSONObject() const { return m_json; }
    std::string ToJSONText() const { return m_json.ToJsonText(); }

private:
    SefarValue m_json;
};

/// The result of one purchase or of its consumption, as the SDK receiver reads it.
class SefarBillingResult {
public:
    static constexpr std::string_view kFILED_RESULT_CODE = "result_code", kFILED_TRANSACTIONID = "transaction_id",
                                      kFILED_PRODUCTID = "product_id", kFILED_DEVELOPERPAYLOAD = "developer_payload",
                                      kFILED_PURCHASE_DATA = "purchase_data",
                                      kFILED_ERROR_DESCRIPTION = "error_description", kFILED_STOREDATA = "store_data";

    /// Throws ArgumentError for the empty string.
    explicit SefarBillingResult(std::string_view text);
    explicit SefarBillingResult(SefarValue json) : m_billingResultJson(std::move(json)) {}

    int32_t getResultCode() const { return m_billingResultJson[kFILED_RESULT_CODE].AsInt(); }
    std::string ProductId() const { return m_billingResultJson[kFILED_PRODUCTID].AsString(); }
    std::string TransactionId() const { return m_billingResultJson[kFILED_TRANSACTIONID].AsString(); }
    /// The form that `SefraSDKInterface::ConsumeProduct` takes.
    std::string ToJsonText() const { return m_billingResultJson.ToJsonText(); }

private:
    SefarValue m_billingResultJson;
};

/// The purchases that have been paid for and not yet consumed, as the SDK receiver reads them.
struct UnconsumedProductsResult {
    static constexpr std::string_view kJSON_KEY_UNCONSUMED_LIST = "unconsumed_list";

    explicit UnconsumedProductsResult(std::string_view text);

    int32_t ResultCode = 0;
    std::string ErrorDescription;
    std::vector<SefarBillingResult> UnconsumedProducts;
};

}  // namespace ZUroz
