#pragma once

#include <cstdint>
#include <string>

#include "app/startup/InitProcessStep.h"
#include "app/startup/luapack/LuaPackagePatch.h"

namespace runtime {
class WebRequest;
}

namespace ZUroz {

/// Base of the two steps that install one package stream from the resource origin. It fetches the version list, then
/// the package that starts from the installed version or else the whole one, checks its MD5 and stores it in the
/// writable folder. A failed download offers a new attempt.
class DiffDownloadStep : public InitProcessStep {
protected:
    /// What differs between the steps in the log and on the loading screen.
    struct Texts {
        const char *listLoaded, *listHead, *packageLoaded, *saved, *notSaved;
        const char* subject;
    };

    DiffDownloadStep(eInitStep stage, std::vector<eInitStep> prestage, const Texts& texts)
        : InitProcessStep(stage, std::move(prestage)), m_texts(texts) {}

    /// Starts the update.
    void DownloadVersionList();
    /// The path of the stored package.
    std::string PackagePath() const;

    int32_t _startVersion = 0;  // 0 for the whole package

private:
    virtual int32_t TargetVersion() const = 0;
    /// The version to which a diff can be applied, or 0.
    virtual int32_t InstalledVersion() const = 0;
    virtual std::string ListName() const = 0;
    virtual std::string PackageName() const = 0;
    /// Installs the stored package and ends the step, or shows a dialog.
    virtual void Install() = 0;

    void OnVersionListDownloadComplete(runtime::WebRequest& request);
    void ParseConfig(const std::string& text);
    void DownloadPackage();
    void OnPackageDownloadComplete(runtime::WebRequest& request);
    /// What the version list says about the package, which is nothing if no line names it.
    ListedFile ListedPackage() const;

    const Texts m_texts;
    LuaPackagePatch::VersionList _versionConfigDic;
};

/// Brings the patched native library to the version of the start configuration, which may also be a lower one, and
/// restarts the application. The library is only stored: this client does not load it.
class NlibDiffHotLoaderStep : public DiffDownloadStep {
public:
    NlibDiffHotLoaderStep();
    void Start() override;

private:
    int32_t TargetVersion() const override;
    int32_t InstalledVersion() const override;
    std::string ListName() const override;
    std::string PackageName() const override;
    void Install() override;

    bool UnpackIntoPatchFolder() const;
    /// Logs a failure.
    static void DeleteDirectory(const std::string& path);
};

/// Brings the separate Lua files to the version of the start configuration, and passes meanwhile. It replaces
/// `LoadLuaByZipMemoryStep` when `Global::isLoadLuaByDiscreteFile` is set.
class LuaDiffHotLoaderStep : public DiffDownloadStep {
public:
    explicit LuaDiffHotLoaderStep(bool isReload);
    void Start() override;

private:
    int32_t TargetVersion() const override;
    int32_t InstalledVersion() const override;
    std::string ListName() const override;
    std::string PackageName() const override;
    void Install() override;
};

}  // namespace ZUroz
