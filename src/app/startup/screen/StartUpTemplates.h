#pragma once

namespace runtime {
class Node;
}

namespace ZUroz {

/// The layout of the loading screen and of the start-up dialog. Both are built-in templates that draw their own images,
/// so that they work even when the package is missing.
class StartUpTemplates {
public:
    /// Instantiates "FirstMeet": a canvas with `FirstMeet` on its root and a `FirstLoadingView` below it.
    static runtime::Node& MakeLoadingScreen();
    /// Instantiates "ui_first_alert", whose root carries `FirstAlert`. The caller places it under a canvas.
    static runtime::Node& MakeDialog();
};

}  // namespace ZUroz
