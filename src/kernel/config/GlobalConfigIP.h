#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace LightQz {

/// Addresses of the resource servers. The build configuration fills them in.
class GlobalConfigIP {
public:
    /// Whether the address is an IPv4 or IPv6 literal. Such servers are contacted over plain HTTP.
    static bool IsIP(const std::string& text);
    static int32_t GetHttpPort() { return 80; }
    static int32_t GetHttpsPort() { return 443; }

    static inline std::string s_IPScheme = "https";  // for host names
    static inline std::string s_IPAddress = "127.0.0.1", s_IPPort = "80";
    static inline std::vector<std::string> s_vIPAddress, s_vIPPort;  // of all servers, paired by index
    static inline std::string s_ResCatalog;                          // path of the catalogue on the server
    static inline std::vector<std::string> s_sourceAddress;          // empty if the build configuration names none
};

}  // namespace LightQz
