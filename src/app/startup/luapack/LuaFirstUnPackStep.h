#pragma once

#include "app/startup/InitProcessStep.h"

namespace runtime {
class WebRequest;
}

namespace ZUroz {

/// The start-up step that unpacks the built-in Lua package into separate files, once for each installation. It passes
/// while the files are written. It has nothing to do unless `Global::isLoadLuaByDiscreteFile` is set.
class LuaFirstUnPackStep : public InitProcessStep {
public:
    LuaFirstUnPackStep() : InitProcessStep(eInitStep::LuaFirstUnPackStep) {}

    void Start() override;
    /// Marks the package as unpacked without unpacking it, and finishes.
    void FirstMovePath();

private:
    void FirstUnPack();
    void LoadComplete(runtime::WebRequest& request);
    void StartUnpack();
    void GiveUp(const std::string& error, const std::string& url);
    void UnpackFinish(bool success);
};

}  // namespace ZUroz
