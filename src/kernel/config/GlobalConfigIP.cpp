#include "kernel/config/GlobalConfigIP.h"

#include <arpa/inet.h>

namespace LightQz {

bool GlobalConfigIP::IsIP(const std::string& text) {
    in6_addr address;  // large enough for both kinds
    return ::inet_pton(AF_INET, text.c_str(), &address) == 1 || ::inet_pton(AF_INET6, text.c_str(), &address) == 1;
}

}  // namespace LightQz
