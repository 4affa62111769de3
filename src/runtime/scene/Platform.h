#pragma once

#include <string_view>

#include "runtime/core/Value.h"

namespace runtime {

/// Queue of messages from the platform, such as plugin results. `Post` may be called from any thread. The frame loop
/// sends each message to the active node with that name in step 3.
class Platform {
public:
    static void Post(std::string_view nodeName, std::string_view method, std::string_view text);
    static void Post(std::string_view nodeName, std::string_view method);

    static void Deliver();
    static void Reset();
};

}  // namespace runtime
