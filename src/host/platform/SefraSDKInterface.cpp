/*
 * Turns the host's calls into calls of static plugin methods, each picked by its name as text.
 * Commands pass through `CallStatic`, which does nothing off Android and turns a standard
 * exception into a log line and false. Queries check the platform themselves and return an empty,
 * false or zero answer elsewhere. Web view properties are edited on the way so that their objects
 * carry a language. The transaction id takes another path: it comes from a blocking HTTP request
 * to a billing host and does not involve the plugin.
 */
#include "host/platform/SefraSDKInterface.h"

#include "host/config/BuildConfig.h"
#include "host/platform/SefarConstants.h"
#include "host/platform/SefarError.h"
#include "host/platform/SefarResults.h"
#include "runtime/core/Log.h"
#include "runtime/core/Text.h"
#include "runtime/net/HttpClient.h"
#include "runtime/platform/Settings.h"
#include "runtime/plugin/Plugin.h"

namespace ZUroz {
namespace {

// Logs the name before the call, so that the log shows the attempt even if the plugin then fails.
// The arguments are left out of that line. The result of `CallStatic` is dropped, so a failure
// shows only in the line that `CallStatic` writes.
void LogAndCallSdk(std::string_view methodName, const PhoneInterface::Arguments& arguments = {}) {
    runtime::Log::Information(methodName);
    SefraSDKInterface::CallStatic(methodName, arguments);
}

// The platform is checked first, so off Android the plugin is not touched. There is no try block
// here, unlike in `CallStatic`, so a failed query is handled by whatever `CallStaticRetString`
// does with it.
std::string AskSdkString(std::string_view methodName, const PhoneInterface::Arguments& arguments = {}) {
    return PhoneInterface::isAndroid() ? PhoneInterface::CallStaticRetString(methodName, arguments) : "";
}

/// Edits the text instead of parsing it, so that the SDK receives everything else exactly as the script wrote it.
std::string WithLanguageMember(std::string_view json) {
    // One pass copies the text and inserts the member before each closing brace outside a string.
    // For {"a":{}} the inner brace follows "{" and gets no comma, while the outer one follows "}"
    // and does, which gives {"a":{"language":"en"},"language":"en"}. Text without such a brace
    // comes back unchanged.
    std::string result;
    bool inString = false, escaped = false;
    for (const char character : json) {
        if (inString) {
            // This must run before `escaped` is updated, because it needs the flag that the
            // previous character left. In "\\" the first backslash sets the flag and the second
            // clears it, so the quote after them ends the string. After a single backslash the
            // quote would not.
            inString = escaped || character != '"';
            escaped = !escaped && character == '\\';
        } else if (character == '"') {
            inString = true;
        } else if (character == '}') {
            // Trimming makes "{ }" count as empty too, where a comma would break the JSON. A
            // string value that ends in "{" is not mistaken for an empty object, because its
            // closing quote has already been copied.
            const bool isEmptyObject = runtime::text::Trim(result).ends_with('{');
            result += isEmptyObject ? "" : ",";
            result += R"("language":"en")";
        }
        // The brace is copied after the insertion, which puts the new member inside the object it
        // closes.
        result += character;
    }
    return result;
}

}  // namespace

int32_t SefraSDKInterface::KoreaType() {
    const std::string& name = BuildConfig::hw_packageName;
    // With `sdkType` 0 the package name does not matter, and `IsKorea` is false even for "hanguo".
    if (BuildConfig::sdkType == 0) {
        return 0;
    }
    // The three names joined by || form one condition for the result 2. Names are compared whole,
    // so "rvm" gives 2 but "rvm_2" gives 0.
    return name == "hanguo" ? 1 : name == "hanguo_cbt" || name == "rvm" || name == "rvm_3rd" ? 2 : 0;
}

// The name must match the plugin's method exactly. A misspelled one still compiles and shows up
// only at run time.
bool SefraSDKInterface::CallStatic(std::string_view methodName, const PhoneInterface::Arguments& arguments) {
    try {
        if (PhoneInterface::isAndroid()) {
            runtime::Plugin::Call(PhoneInterface::PLUGINPATH, methodName, arguments);
        }
        // This is also reached off Android, so true means that nothing failed, not that the plugin
        // was called.
        return true;
    } catch (const std::exception& error) {
        // The wrappers below return nothing and ignore the result, so this line is the only trace
        // of their failures.
        runtime::Log::Information("android phonehelper " + std::string(methodName) + ":" + error.what());
        return false;
    }
}

std::string SefraSDKInterface::RequestTransactionID(std::string_view jsonStr) {
    // Any stored region other than the global one selects the Korean host.
    const bool global = runtime::Settings::Text(SefarConstKey::kSEFAR_REGION) == SefarConstValue::kSEFAR_REGION_GLOBAL;
    runtime::HttpRequest request;
    request.url = BuildConfig::ServiceUrl(global ? BuildConfig::globalBillingHost : BuildConfig::koreaBillingHost,
                                          "/v2/billing/tid");
    // Checked before the request is sent, so that a gap in the configuration is reported as such
    // and not as a network error.
    if (request.url.empty()) {
        throw runtime::IoError("The build configuration names no billing host for this region.");
    }
    request.method = "POST";
    request.headers["Content-Type"] = "application/json; charset=UTF-8";
    request.body.assign(jsonStr.begin(), jsonStr.end());
    request.keepHttps = true;
    const runtime::HttpResponse response = runtime::Fetch(request);
    // A failed transfer throws, whereas an answer that arrives with a status other than 200 counts
    // as a refusal and its body is not parsed.
    if (!response.error.empty()) {
        throw runtime::IoError(response.error);
    }
    if (response.status != 200) {
        return "";
    }
    std::string body(response.body.begin(), response.body.end());
    // Valid JSON can hold raw line breaks only between its tokens, so removing them changes no
    // value.
    std::erase_if(body, [](char character) { return character == '\r' || character == '\n'; });
    const SefarValue answer = SefarValue::Parse(body);
    // The id is read only if the service reports success. Any other return code yields the same
    // empty string as a bad status, so the caller cannot tell the two apart.
    return answer["return_code"].AsInt() == SefarError::NO_ERROR ? answer["transaction_id"].AsString() : "";
}

// The fixed pages pass "{}", which reaches the plugin as {"language":"en"}. The language is a
// constant here and does not follow `GetLanguageCode`.
void SefraSDKInterface::ShowWebView(std::string_view type, std::string_view propertyJsonText) {
    CallStatic("ShowWebViewSefar", {type, WithLanguageMember(propertyJsonText)});
}

void SefraSDKInterface::Initialize(std::string_view configJsonText) {
    LogAndCallSdk("InitializeSefar", {configJsonText});
}

void SefraSDKInterface::PersistLogin() {
    LogAndCallSdk("PersistLoginSefar");
}

void SefraSDKInterface::Login(std::string_view loginProviderType) {
    LogAndCallSdk("LoginSefar", {loginProviderType});
}

// Unlike `Login`, this goes straight to `CallStatic` and leaves a log line only when the call
// fails.
void SefraSDKInterface::Logout(int32_t gameAccountNo, std::string_view loginProviderType) {
    CallStatic("LogoutSefar", {gameAccountNo, loginProviderType});
}

void SefraSDKInterface::GetAccountInfo(int32_t gameAccountNo) {
    CallStatic("GetAccountInfoSefar", {gameAccountNo});
}

void SefraSDKInterface::Disconnect(int32_t gameAccountNo) {
    CallStatic("DisconnectSefar", {gameAccountNo});
}

void SefraSDKInterface::ChangePartner(std::string_view partnerCodeName) {
    CallStatic("ChangePartnerSefar", {partnerCodeName});
}

void SefraSDKInterface::AddPartner(std::string_view partnerCodeName) {
    CallStatic("AddPartnerSefar", {partnerCodeName});
}

void SefraSDKInterface::OverwritePartner() {
    CallStatic("OverwritePartnerSefar");
}

void SefraSDKInterface::LoadPartner(int32_t gameAccountNo) {
    CallStatic("LoadPartnerSefar", {gameAccountNo});
}

void SefraSDKInterface::CancelPartner() {
    CallStatic("CancelPartnerSefar");
}

void SefraSDKInterface::RegistDevice() {
    CallStatic("RegistDeviceSefar");
}

void SefraSDKInterface::DeleteDevice() {
    CallStatic("DeleteDeviceSefar");
}

void SefraSDKInterface::RegistTag(std::string_view tag) {
    CallStatic("RegistTagSefar", {tag});
}

void SefraSDKInterface::DeleteTag(std::string_view tag) {
    CallStatic("DeleteTagSefar", {tag});
}

void SefraSDKInterface::SetPushNotification(bool pushAllow, bool gamePushAllow, bool nightPushAllow,
                                            bool customPushAllow) {
    // The plugin receives the four flags by position, so swapping two of them would compile and
    // change the wrong settings.
    CallStatic("SetPushNotificationSefar", {pushAllow, gamePushAllow, nightPushAllow, customPushAllow});
}

void SefraSDKInterface::UpdatePushNotification(std::string_view identityKey) {
    CallStatic("UpdatePushNotificationSefar", {identityKey});
}

void SefraSDKInterface::GetPushNotification(std::string_view identityKey) {
    CallStatic("GetPushNotificationSefar", {identityKey});
}

void SefraSDKInterface::SetLocalPushNotification(std::string_view pushID, std::string_view title,
                                                 std::string_view content, int32_t fireAfterSeconds,
                                                 std::string_view soundName) {
    CallStatic("SetLocalPushNotificationSefar", {pushID, title, content, fireAfterSeconds, soundName});
}

void SefraSDKInterface::CancelLocalPushNotification(std::string_view pushID) {
    CallStatic("CancelLocalPushNotificationSefar", {pushID});
}

void SefraSDKInterface::LocalPushIDList() {
    CallStatic("LocalPushIDListSefar");
}

void SefraSDKInterface::SetPushWakeUpDurationTime(int32_t wakeUpDurationTime) {
    CallStatic("SetPushWakeUpDurationTimeSefar", {wakeUpDurationTime});
}

void SefraSDKInterface::SetBillingStore(std::string_view storeType) {
    LogAndCallSdk("SetBillingStoreSefar", {storeType});
}

// Only leaves a log line. The argument is ignored and the plugin is not called.
void SefraSDKInterface::InitializeBilingStore(std::string_view /*jsonStr*/) {
    runtime::Log::Information("InitializeBilingStore");
}

void SefraSDKInterface::GetBillingProducts() {
    CallStatic("GetBillingProductsSefar");
}

void SefraSDKInterface::PurchaseProduct(std::string_view productId, std::string_view transactionId,
                                        std::string_view developerPayload) {
    // Three strings in a row are told apart only by their order, which has to stay as it is.
    LogAndCallSdk("PurchaseProductSefar", {productId, transactionId, developerPayload});
}

void SefraSDKInterface::ConsumeProduct(std::string_view sefarBillingResultJson) {
    LogAndCallSdk("ConsumeProductSefar", {sefarBillingResultJson});
}

void SefraSDKInterface::UnconsumedProducts() {
    LogAndCallSdk("UnconsumedProductsSefar");
}

void SefraSDKInterface::ForceConsumeAllProducts() {
    LogAndCallSdk("ForceConsumeAllProductsSefar");
}

void SefraSDKInterface::ShowNotice() {
    ShowWebView("notice", "{}");
}

void SefraSDKInterface::ShowEvent() {
    ShowWebView("event", "{}");
}

void SefraSDKInterface::ShowCS() {
    ShowWebView("cs", "{}");
}

void SefraSDKInterface::ShowFAQ() {
    ShowWebView("faq", "{}");
}

void SefraSDKInterface::ShowPostBox() {
    ShowWebView("post", "{}");
}

// The caller has to pass the text of a JSON object, even an empty one. An empty text would stay
// empty, because the language is added only before a closing brace.
void SefraSDKInterface::ShowCoupon(std::string_view propertyJsonText) {
    ShowWebView("coupon", propertyJsonText);
}

void SefraSDKInterface::ShowCommunity(std::string_view propertyJsonText) {
    ShowWebView("community", propertyJsonText);
}

void SefraSDKInterface::ShowEventWithOpenOptions(bool isResult, bool showAlwaysCheckBox, bool showTodayCheckBox) {
    CallStatic("ShowEventWithOpenOptionsSefar", {isResult, showAlwaysCheckBox, showTodayCheckBox});
}

void SefraSDKInterface::ShowBanner(bool isResult) {
    CallStatic("ShowBannerSefar", {isResult});
}

// Bypasses `ShowWebView`, so the properties reach the plugin unchanged and without an added
// language.
void SefraSDKInterface::ShowOverlayCommunity(std::string_view propertyJsonText) {
    CallStatic("ShowOverlayCommunitySefar", {propertyJsonText});
}

void SefraSDKInterface::RegisterDeepLinkHandler() {
    CallStatic("RegisterDeepLinkHandlerSefar");
}

void SefraSDKInterface::CheckMaintenanceInfo() {
    CallStatic("CheckMaintenanceInfoSefar");
}

// Off Android the result is empty, so a caller should check it before opening it as an address.
std::string SefraSDKInterface::GetPolicyUrl(std::string_view languageCode) {
    return AskSdkString("GetPolicyUrlSefar", {languageCode});
}

void SefraSDKInterface::WriteGameLog(std::string_view content, std::string_view primaryCode,
                                     std::string_view secondaryCode) {
    CallStatic("WriteGameLogSefar", {content, primaryCode, secondaryCode});
}

// The text is passed on as it is. Encoding it is up to the caller.
void SefraSDKInterface::UploadBinary(std::string_view fileName, std::string_view base64Binary) {
    CallStatic("UploadBinarySefar", {fileName, base64Binary});
}

// Nothing is cached here or in the string getters that follow, so each call asks the plugin again.
std::string SefraSDKInterface::GetSDKVersion() {
    return AskSdkString("GetSDKVersionSefar");
}

std::string SefraSDKInterface::GetAppVersion() {
    return AskSdkString("GetAppVersionSefar");
}

std::string SefraSDKInterface::GetOSType() {
    return AskSdkString("GetOSTypeSefar");
}

std::string SefraSDKInterface::GetOSVersion() {
    return AskSdkString("GetOSVersionSefar");
}

std::string SefraSDKInterface::GetUUID() {
    return AskSdkString("GetUUIDSefar");
}

std::string SefraSDKInterface::GetADID() {
    return AskSdkString("GetADIDSefar");
}

std::string SefraSDKInterface::GetCountryCode() {
    return AskSdkString("GetCountryCodeSefar");
}

std::string SefraSDKInterface::GetLanguageCode() {
    return AskSdkString("GetLanguageCodeSefar");
}

std::string SefraSDKInterface::GetTimezone() {
    return AskSdkString("GetTimezoneSefar");
}

std::string SefraSDKInterface::GetLocalTime() {
    return AskSdkString("GetLocalTimeSefar");
}

std::string SefraSDKInterface::GetClientIP() {
    return AskSdkString("GetClientIPSefar");
}

std::string SefraSDKInterface::GetDeviceToken() {
    return AskSdkString("GetDeviceTokenSefar");
}

std::string SefraSDKInterface::GetLastLoginProvider() {
    return AskSdkString("GetLastLoginProviderSefar");
}

std::string SefraSDKInterface::GetModelName() {
    return AskSdkString("GetModelNameSefar");
}

void SefraSDKInterface::RegisterGameCenterUserStatusChangeHandler() {
    CallStatic("RegisterGameCenterUserStatusChangeHandlerSefar");
}

void SefraSDKInterface::ConnectPlayGameService() {
    CallStatic("ConnectPlayGameServiceSefar");
}

void SefraSDKInterface::DisconnectPlayGameService() {
    CallStatic("DisconnectPlayGameServiceSefar");
}

bool SefraSDKInterface::IsConnectedPlayGameService() {
    // The && stops off Android, so the plugin is not asked there.
    return PhoneInterface::isAndroid() && PhoneInterface::CallStaticRetBool("IsConnectedPlayGameServiceSefar");
}

// Off Android the 0 looks the same as a 0 that the plugin itself returned.
int32_t SefraSDKInterface::GetPlayGameService() {
    return PhoneInterface::isAndroid() ? PhoneInterface::CallStaticRetInt("GetPlayGameServiceSefar") : 0;
}

// The scope is accepted but not forwarded, so the choice of scope has no effect on what the plugin
// receives.
void SefraSDKInterface::DisplayLeaderboard(std::string_view leaderboardId, int32_t /*scope*/) {
    CallStatic("DisplayLeaderboardSefar", {leaderboardId});
}

void SefraSDKInterface::SubmitLeaderboardScore(std::string_view leaderboardId, int64_t score) {
    CallStatic("SubmitLeaderboardScoreSefar", {leaderboardId, score});
}

void SefraSDKInterface::DisplayAchievements() {
    CallStatic("DisplayAchievementsSefar");
}

void SefraSDKInterface::LoadAchievements() {
    CallStatic("LoadAchievementsSefar");
}

void SefraSDKInterface::UnlockAchievement(std::string_view achievementId) {
    CallStatic("UnlockAchievementSefar", {achievementId});
}

void SefraSDKInterface::IncrementAchievement(std::string_view achievementId, int32_t numSteps) {
    CallStatic("IncrementAchievementSefar", {achievementId, numSteps});
}

// The percentage is neither clamped nor scaled, so its range is up to the caller.
void SefraSDKInterface::SetAchievement(std::string_view achievementId, float percent) {
    CallStatic("SetAchievementSefar", {achievementId, percent});
}

void SefraSDKInterface::InitInAmbrel(std::string_view config) {
    CallStatic("InitInAmbrel", {config});
}

void SefraSDKInterface::ForceCrashExceptionInAmbrel() {
    CallStatic("ForceCrashExceptionInAmbrel");
}

void SefraSDKInterface::SetUsernameInAmbrel(std::string_view username) {
    // The plugin's name has a capital N in "UserName", unlike the method here. Making the two
    // alike would call a different name.
    CallStatic("SetUserNameInAmbrel", {username});
}

// The start time is not converted, so the caller must give it in the unit that the plugin expects.
void SefraSDKInterface::NetworkReportInAmbrel(std::string_view url, std::string_view httpMethod, int32_t httpStatusCode,
                                              int64_t startTime) {
    CallStatic("NetworkReportInAmbrel", {url, httpMethod, httpStatusCode, startTime});
}

void SefraSDKInterface::SetAttributeInAmbrel(std::string_view key, std::string_view value) {
    CallStatic("SetAttributeInAmbrel", {key, value});
}

void SefraSDKInterface::RemoveAttributeInAmbrel(std::string_view key) {
    CallStatic("RemoveAttributeInAmbrel", {key});
}

void SefraSDKInterface::SendAdjustEvent(std::string_view code) {
    runtime::Log::Information("Sefar OnSendAdjustEvent code : " + std::string(code));
    CallStatic("SendAdjustEvent", {code});
}

void SefraSDKInterface::SendAdjustPayEvent(std::string_view code, std::string_view currency, double value) {
    // Only the code is logged. The currency and the amount go to the plugin alone.
    runtime::Log::Information("Sefar OnSendAdjustPayEvent code : " + std::string(code));
    CallStatic("SendAdjustPayEvent", {code, currency, value});
}

}  // namespace ZUroz
