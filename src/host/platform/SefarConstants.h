#pragma once

#include <cstdint>
#include <string_view>

namespace ZUroz {

/// The keys of the publisher SDK's configuration, and the names of its login providers and stores. The values of the
/// keys come from the Lua scripts.
struct SefarConstKey {
    static constexpr std::string_view kCLIENT_ID = "CLIENT_ID";
    static constexpr std::string_view kCLIENT_SECRET = "CLIENT_SECRET";
    static constexpr std::string_view kSERVICE_CODE = "SERVICE_CODE";
    static constexpr std::string_view kSERVER_MODE = "SERVER_MODE";
    static constexpr std::string_view kDORNAK_SSO_USE = "DORNAK_SSO_USE";
    static constexpr std::string_view kDORNAK_THIRDPARTY = "DORNAK_THIRDPARTY";
    static constexpr std::string_view kSEFAR_REGION = "SEFAR_REGION";
    static constexpr std::string_view kMAINTENANCE_WEBVIEW_OPEN = "MAINTENANCE_WEBVIEW_OPEN";
    static constexpr std::string_view kWEBVIEW_ORIENTATION = "WEBVIEW_ORIENTATION";
    static constexpr std::string_view kDEFAULT_CUSTOM_PUSH_LAYOUT = "DEFAULT_CUSTOM_PUSH_LAYOUT";
    static constexpr std::string_view kAPP_VERSION = "APP_VERSION";
    static constexpr std::string_view kPUSH_SENDER_ID = "PUSH_SENDER_ID";
    static constexpr std::string_view kNAVER_CLIENT_ID = "NAVER_CLIENT_ID";
    static constexpr std::string_view kNAVER_CLIENT_SECRET = "NAVER_CLIENT_SECRET";
    static constexpr std::string_view kNAVER_CLIENT_NAME = "NAVER_CLIENT_NAME";
    static constexpr std::string_view kNAVER_CLIENT_CALLBACK_URL = "NAVER_CLIENT_CALLBACK_URL";
    static constexpr std::string_view kDORNAK_CLIENT_ID = "DORNAK_CLIENT_ID";
    static constexpr std::string_view kDORNAK_CLIENT_SECRET = "DORNAK_CLIENT_SECRET";
    static constexpr std::string_view kDORNAK_CLIENT_CALLBACK_URL = "DORNAK_CLIENT_CALLBACK_URL";
    static constexpr std::string_view kDORNAK_GLOBAL_CLIENT_ID = "DORNAK_GLOBAL_CLIENT_ID";
    static constexpr std::string_view kDORNAK_GLOBAL_CLIENT_SECRET = "DORNAK_GLOBAL_CLIENT_SECRET";
    static constexpr std::string_view kDORNAK_GLOBAL_CLIENT_CALLBACK_URL = "DORNAK_GLOBAL_CLIENT_CALLBACK_URL";
    static constexpr std::string_view kDORNAK_CBT_CLIENT_ID = "DORNAK_CBT_CLIENT_ID";
    static constexpr std::string_view kDORNAK_CBT_CLIENT_SECRET = "DORNAK_CBT_CLIENT_SECRET";
    static constexpr std::string_view kDORNAK_CBT_CLIENT_CALLBACK_URL = "DORNAK_CBT_CLIENT_CALLBACK_URL";
    static constexpr std::string_view kTSTORE_APP_ID = "TSTORE_APP_ID";
    static constexpr std::string_view kSTORE_TYPE = "STORE_TYPE";
    static constexpr std::string_view kGOOGLE_CLINET_ID = "GOOGLE_CLIENT_ID";
    static constexpr std::string_view kLOGIN_DORNAK = "DORNAK";
    static constexpr std::string_view kLOGIN_NAVER = "NAVER";
    static constexpr std::string_view kLOGIN_GOOGLE = "GOOGLE";
    static constexpr std::string_view kLOGIN_FACEBOOK = "FACEBOOK";
    static constexpr std::string_view kLOGIN_TWITTER = "TWITTER";
    static constexpr std::string_view kLOGIN_LINE = "LINE";
    static constexpr std::string_view kLOGIN_NINTENDO_DEV = "NINTENDO_DEV";
    static constexpr std::string_view kLOGIN_NINTENDO = "NINTENDO";
    static constexpr std::string_view kLOGIN_APPLE = "APPLE";
    static constexpr std::string_view kLOGIN_KAKAO = "KAKAO";
    static constexpr std::string_view kLOGIN_DORNAK_GLOBAL = "DORNAK_GLOBAL";
    static constexpr std::string_view kLOGIN_DORNAK_CBT = "DORNAK_CBT";
    static constexpr std::string_view kLOGIN_DORNAK_JP = "DORNAK_JP";
    static constexpr std::string_view kLOGIN_DORNAK_GUEST = "GUEST";
    static constexpr std::string_view kLOGIN_APPLE_GAMECENTER = "APPLEGAMECENTER";
    static constexpr std::string_view kLOGIN_GOOGLE_PLAY_GAME_SERVICES = "GOOGLE_PLAY_GAME_SERVICES";
    static constexpr std::string_view kSTORETYPE_GOOGLEPLAY = "playstore";
    static constexpr std::string_view kSTORETYPE_TSTORE = "tstore";
    static constexpr std::string_view kSTORETYPE_ONESTORE = "onestore";
    static constexpr std::string_view kSTORETYPE_APPSTORE = "appstore";
    static constexpr std::string_view kServicePolicy = "servicePolicy";
    static constexpr std::string_view kPrivacyPolicy = "privacyPolicy";
};

/// The fixed values of the publisher SDK's configuration, and the partner codes of its login providers.
struct SefarConstValue {
    static constexpr std::string_view kSERVERMODE_ALPHA = "SERVER_ALPHA";
    static constexpr std::string_view kSERVERMODE_LIVE = "SERVER_LIVE";
    static constexpr std::string_view kWEBVIEW_ORIENTATION_ALL = "WEBVIEW_ORIENTATION_ALL";
    static constexpr std::string_view kWEBVIEW_ORIENTATION_PORTRAIT = "WEBVIEW_ORIENTATION_PORTRAIT";
    static constexpr std::string_view kWEBVIEW_ORIENTATION_LANDSCAPE = "WEBVIEW_ORIENTATION_LANDSCAPE";
    static constexpr std::string_view kSTORETYPE_GOOGLEPLAY = "playstore";
    static constexpr std::string_view kSTORETYPE_TSTORE = "tstore";
    static constexpr std::string_view kSTORETYPE_ONESTORE = "onestore";
    static constexpr std::string_view kSTORETYPE_APPSTORE = "appstore";
    static constexpr std::string_view kSTORE_NAME = "STORE_NAME";
    static constexpr std::string_view kSEFAR_REGION_KR = "KR";
    static constexpr std::string_view kSEFAR_REGION_GLOBAL = "GLOBAL";
    static constexpr std::string_view kPARTNER_CODE_DORNAK = "PTN001";
    static constexpr std::string_view kPARTNER_CODE_FACEBOOK = "PTN002";
    static constexpr std::string_view kPARTNER_CODE_NAVER = "PTN003";
    static constexpr std::string_view kPARTNER_CODE_GOOGLE = "PTN004";
    static constexpr std::string_view kPARTNER_CODE_TWITTER = "PTN005";
    static constexpr std::string_view kPARTNER_CODE_KAKAOTALK = "PTN006";
    static constexpr std::string_view kPARTNER_CODE_DORNAK_GUEST = "PTN007";
    static constexpr std::string_view kPARTNER_CODE_DORNAK_GLOBAL = "PTN008";
    static constexpr std::string_view kPARTNER_CODE_DORNAK_CBT = "PTN000";
    static constexpr std::string_view kPARTNER_CODE_APPLE_GAMECENTER = "PTN009";
    static constexpr std::string_view kPARTNER_CODE_GOOGLE_PLAY_GAME_SERVICES = "PTN010";
    static constexpr std::string_view kPARTNER_CODE_LINE = "PTN011";
    static constexpr std::string_view kPARTNER_CODE_DORNAK_JP = "PTN012";
    static constexpr std::string_view kPARTNER_CODE_NINTENDO_DEV = "PTN013";
    static constexpr std::string_view kPARTNER_CODE_NINTENDO = "PTN014";
    static constexpr std::string_view kPARTNER_CODE_APPLE = "PTN015";
};

enum class LoginProviderType : uint32_t {
    NONE,
    DORNAK,
    FACEBOOK,
    NAVER,
    GOOGLE,
    TWITTER,
    KAKAOTALK,
    GUEST,
    DORNAK_GLOBAL,
    DORNAK_CBT,
    APPLE_GAMECENTER,
    GOOGLE_PLAY_GAME_SERVICES,
    LINE,
    DORNAK_JP,
    NINTENDO_DEV,
    NINTENDO,
    APPLE
};
enum class StoreType : uint32_t { NONE, GOOGLE_PLAYSTORE, SKPLANET_TSTORE, NAVER_NSTORE, APPLE_APPSTORE, ONE_STORE };
enum class ShowPopupType : uint32_t { NOTICE = 1, EVENT, CS, FAQ, BANNER, COUPON };
enum class GetPlayGameServiceType : int32_t { Null = -1, NotUsing, Using, UserCanceled };
enum class TimeScopeType : int32_t { TimeScopeDay, TimeScopeWeek, TimeScopeAll };

/// Converts between these enumerations and the values that the publisher SDK uses.
class NativeConstExtension {
public:
    // Both throw ArgumentError for a value that the SDK has no name for.
    static std::string_view ToPartnerId(LoginProviderType type);
    static std::string_view ToStoreTypeName(StoreType type);

    /// Case matters. An unknown name gives `NONE`.
    static LoginProviderType ParseLoginProviderType(std::string_view name);
    /// An unknown state gives `Null`.
    static GetPlayGameServiceType ParseGetPlayGameServiceType(int32_t state);
};

}  // namespace ZUroz
