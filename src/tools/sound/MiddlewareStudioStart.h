#pragma once

#include <string>
#include <vector>

namespace LightQz {

/// Opens a sound project in the middleware's studio application, for the sound editor.
class MiddlewareStudioStart {
public:
    static MiddlewareStudioStart& _MiddlewareStudioMono();

    /// Blocks until the studio has ended, and returns whether it did so without an error. Throws IoError if the studio
    /// is neither in the registry nor in `MiddlewarePaths::StudioFolder`.
    bool _OpenMiddlewareStudio(const std::string& projectFile);

    /// Whether the studio's path came from the registry.
    bool isReg = false;

private:
    std::string FindStudio();
    static bool Run(const std::vector<std::string>& command);
};

}  // namespace LightQz
