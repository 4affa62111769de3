#include "host/platform/SefarConstants.h"

#include <algorithm>

#include "runtime/core/Errors.h"

namespace ZUroz {
namespace {

struct LoginProvider {
    LoginProviderType type;
    std::string_view name;
    std::string_view partnerCode;
};

constexpr LoginProvider kLoginProviders[] = {
    {LoginProviderType::DORNAK, SefarConstKey::kLOGIN_DORNAK, SefarConstValue::kPARTNER_CODE_DORNAK},
    {LoginProviderType::FACEBOOK, SefarConstKey::kLOGIN_FACEBOOK, SefarConstValue::kPARTNER_CODE_FACEBOOK},
    {LoginProviderType::NAVER, SefarConstKey::kLOGIN_NAVER, SefarConstValue::kPARTNER_CODE_NAVER},
    {LoginProviderType::GOOGLE, SefarConstKey::kLOGIN_GOOGLE, SefarConstValue::kPARTNER_CODE_GOOGLE},
    {LoginProviderType::TWITTER, SefarConstKey::kLOGIN_TWITTER, SefarConstValue::kPARTNER_CODE_TWITTER},
    {LoginProviderType::KAKAOTALK, SefarConstKey::kLOGIN_KAKAO, SefarConstValue::kPARTNER_CODE_KAKAOTALK},
    {LoginProviderType::GUEST, SefarConstKey::kLOGIN_DORNAK_GUEST, SefarConstValue::kPARTNER_CODE_DORNAK_GUEST},
    {LoginProviderType::DORNAK_GLOBAL, SefarConstKey::kLOGIN_DORNAK_GLOBAL,
     SefarConstValue::kPARTNER_CODE_DORNAK_GLOBAL},
    {LoginProviderType::DORNAK_CBT, SefarConstKey::kLOGIN_DORNAK_CBT, SefarConstValue::kPARTNER_CODE_DORNAK_CBT},
    {LoginProviderType::APPLE_GAMECENTER, SefarConstKey::kLOGIN_APPLE_GAMECENTER,
     SefarConstValue::kPARTNER_CODE_APPLE_GAMECENTER},
    {LoginProviderType::GOOGLE_PLAY_GAME_SERVICES, SefarConstKey::kLOGIN_GOOGLE_PLAY_GAME_SERVICES,
     SefarConstValue::kPARTNER_CODE_GOOGLE_PLAY_GAME_SERVICES},
    {LoginProviderType::LINE, SefarConstKey::kLOGIN_LINE, SefarConstValue::kPARTNER_CODE_LINE},
    {LoginProviderType::DORNAK_JP, SefarConstKey::kLOGIN_DORNAK_JP, SefarConstValue::kPARTNER_CODE_DORNAK_JP},
    {LoginProviderType::NINTENDO_DEV, SefarConstKey::kLOGIN_NINTENDO_DEV, SefarConstValue::kPARTNER_CODE_NINTENDO_DEV},
    {LoginProviderType::NINTENDO, SefarConstKey::kLOGIN_NINTENDO, SefarConstValue::kPARTNER_CODE_NINTENDO},
    {LoginProviderType::APPLE, SefarConstKey::kLOGIN_APPLE, SefarConstValue::kPARTNER_CODE_APPLE},
};

}  // namespace

std::string_view NativeConstExtension::ToPartnerId(LoginProviderType type) {
    const auto found = std::ranges::find(kLoginProviders, type, &LoginProvider::type);
    if (found == std::end(kLoginProviders)) {
        throw runtime::ArgumentError("Invalid LoginProviderType");
    }
    return found->partnerCode;
}

std::string_view NativeConstExtension::ToStoreTypeName(StoreType type) {
    switch (type) {
        case StoreType::GOOGLE_PLAYSTORE: return SefarConstValue::kSTORETYPE_GOOGLEPLAY;
        case StoreType::SKPLANET_TSTORE: return SefarConstValue::kSTORETYPE_TSTORE;
        case StoreType::APPLE_APPSTORE: return SefarConstValue::kSTORETYPE_APPSTORE;
        case StoreType::ONE_STORE: return SefarConstValue::kSTORETYPE_ONESTORE;
        default: throw runtime::ArgumentError("Invalid StoreType");
    }
}

LoginProviderType NativeConstExtension::ParseLoginProviderType(std::string_view name) {
    const auto found = std::ranges::find(kLoginProviders, name, &LoginProvider::name);
    return found != std::end(kLoginProviders) ? found->type : LoginProviderType::NONE;
}

GetPlayGameServiceType NativeConstExtension::ParseGetPlayGameServiceType(int32_t state) {
    return state >= 0 && state <= 2 ? static_cast<GetPlayGameServiceType>(state) : GetPlayGameServiceType::Null;
}

}  // namespace ZUroz
