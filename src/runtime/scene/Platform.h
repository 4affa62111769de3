#pragma once

#include <string_view>

#include "runtime/core/Value.h"

namespace runtime {

/// Messages from the platform's side, such as the answers of its plugins. `Post` may be called from any thread; the
/// active node of that name gets the message in step 3 of the frame.
class Platform {
public:
    static void Post(std::string_view nodeName, std::string_view method, std::string_view text);
    static void Post(std::string_view nodeName, std::string_view method);

    static void Deliver();
    static void Reset();
};

}  // namespace runtime
