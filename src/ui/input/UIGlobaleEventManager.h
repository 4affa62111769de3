#pragma once

#include "runtime/core/Delegate.h"

namespace LightQz {

class UIButton;

using OnButtonPress = runtime::Delegate<void(UIButton*)>;

/// The event that every `UIButton` raises when it is clicked, before its own callbacks. The click sound subscribes to
/// it.
class UIGlobaleEventManager {
public:
    static void CallOnButtonItemPress(UIButton* btn) { s_onButtonPress(btn); }

    /// A handler that is added twice is called twice.
    static inline runtime::DelegateList<void(UIButton*)> s_onButtonPress;
};

}  // namespace LightQz
