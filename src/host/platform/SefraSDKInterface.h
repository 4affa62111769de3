#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "host/platform/PhoneInterface.h"

namespace ZUroz {

/// The gateway to the publisher's SDK, which lives in the phone plugin. Lua and the start-up steps call it. Off
/// Android, and after a failure of the plugin, an operation does nothing and a query returns "", false or 0. Answers
/// that take time arrive as messages to `SefraMsgReceiver`. Main thread only.
class SefraSDKInterface {
public:
    /// Whether this build is one of the Korean editions.
    static bool IsKorea() { return KoreaType() != 0; }
    /// 1 for the edition "hanguo", 2 for the other Korean editions, and otherwise 0.
    static int32_t KoreaType();

    /// Calls a method of the plugin on Android. Returns false if it failed, which is logged.
    static bool CallStatic(std::string_view methodName, const PhoneInterface::Arguments& arguments = {});

    // Login and accounts.
    static void Initialize(std::string_view configJsonText);
    static void PersistLogin();
    static void Login(std::string_view loginProviderType);
    static void Logout(int32_t gameAccountNo, std::string_view loginProviderType);
    static void GetAccountInfo(int32_t gameAccountNo);
    static void Disconnect(int32_t gameAccountNo);

    // Linked partner accounts.
    static void ChangePartner(std::string_view partnerCodeName);
    static void AddPartner(std::string_view partnerCodeName);
    static void OverwritePartner();
    static void LoadPartner(int32_t gameAccountNo);
    static void CancelPartner();

    // Push notifications.
    static void RegistDevice();
    static void DeleteDevice();
    static void RegistTag(std::string_view tag);
    static void DeleteTag(std::string_view tag);
    static void SetPushNotification(bool pushAllow, bool gamePushAllow, bool nightPushAllow, bool customPushAllow);
    static void UpdatePushNotification(std::string_view identityKey);
    static void GetPushNotification(std::string_view identityKey);
    static void SetLocalPushNotification(std::string_view pushID, std::string_view title, std::string_view content,
                                         int32_t fireAfterSeconds, std::string_view soundName);
    static void CancelLocalPushNotification(std::string_view pushID);
    static void LocalPushIDList();
    static void SetPushWakeUpDurationTime(int32_t wakeUpDurationTime);

    // Billing.
    static void SetBillingStore(std::string_view storeType);
    static void InitializeBilingStore(std::string_view jsonStr);
    static void GetBillingProducts();
    static void PurchaseProduct(std::string_view productId, std::string_view transactionId,
                                std::string_view developerPayload);
    static void ConsumeProduct(std::string_view sefarBillingResultJson);
    static void UnconsumedProducts();
    static void ForceConsumeAllProducts();
    /// Asks the billing service of the stored region for a transaction id, on any platform, and blocks until it has
    /// answered. Returns the empty string when it refuses. Throws when there is no answer or it is malformed.
    static std::string RequestTransactionID(std::string_view jsonStr);

    // Web views.
    static void ShowNotice();
    static void ShowEvent();
    static void ShowCS();
    static void ShowFAQ();
    static void ShowPostBox();
    static void ShowCoupon(std::string_view propertyJsonText);
    static void ShowCommunity(std::string_view propertyJsonText);
    static void ShowEventWithOpenOptions(bool isResult, bool showAlwaysCheckBox, bool showTodayCheckBox);
    static void ShowBanner(bool isResult);
    static void ShowOverlayCommunity(std::string_view propertyJsonText);
    /// Adds the member "language" to every object of the properties.
    static void ShowWebView(std::string_view type, std::string_view propertyJsonText);

    // Links, maintenance and game logs.
    static void RegisterDeepLinkHandler();
    static void CheckMaintenanceInfo();
    static std::string GetPolicyUrl(std::string_view languageCode);
    static void WriteGameLog(std::string_view content, std::string_view primaryCode, std::string_view secondaryCode);
    static void UploadBinary(std::string_view fileName, std::string_view base64Binary);

    // The device and the account.
    static std::string GetSDKVersion();
    static std::string GetAppVersion();
    static std::string GetOSType();
    static std::string GetOSVersion();
    static std::string GetUUID();
    static std::string GetADID();
    static std::string GetCountryCode();
    static std::string GetLanguageCode();
    static std::string GetTimezone();
    static std::string GetLocalTime();
    static std::string GetClientIP();
    static std::string GetDeviceToken();
    static std::string GetLastLoginProvider();
    static std::string GetModelName();

    // The platform's game service, with leaderboards and achievements.
    static void RegisterGameCenterUserStatusChangeHandler();
    static void ConnectPlayGameService();
    static void DisconnectPlayGameService();
    static bool IsConnectedPlayGameService();
    static int32_t GetPlayGameService();
    static void DisplayLeaderboard(std::string_view leaderboardId, int32_t scope);
    static void SubmitLeaderboardScore(std::string_view leaderboardId, int64_t score);
    static void DisplayAchievements();
    static void LoadAchievements();
    static void UnlockAchievement(std::string_view achievementId);
    static void IncrementAchievement(std::string_view achievementId, int32_t numSteps);
    static void SetAchievement(std::string_view achievementId, float percent);

    // The crash and network-report module.
    static void InitInAmbrel(std::string_view config);
    static void ForceCrashExceptionInAmbrel();
    static void SetUsernameInAmbrel(std::string_view username);
    static void NetworkReportInAmbrel(std::string_view url, std::string_view httpMethod, int32_t httpStatusCode,
                                      int64_t startTime);
    static void SetAttributeInAmbrel(std::string_view key, std::string_view value);
    static void RemoveAttributeInAmbrel(std::string_view key);

    // Attribution events.
    static void SendAdjustEvent(std::string_view code);
    static void SendAdjustPayEvent(std::string_view code, std::string_view currency, double value);

    // Lua scripts call these, but no platform offers them.
    static void GetADIDAsync() {}
    static void ResetGameCenterAchievements() {}
};

}  // namespace ZUroz
