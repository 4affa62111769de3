#pragma once

#ifdef __SANITIZE_ADDRESS__

#include <sanitizer/lsan_interface.h>

/// What is allocated while this exists may be lost.
using NoLeakCheck = __lsan::ScopedDisabler;

#else

struct NoLeakCheck {
    NoLeakCheck() {}  // so that a variable counts as used
};

#endif
