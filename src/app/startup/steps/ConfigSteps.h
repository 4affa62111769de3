#pragma once

#include <string>

#include "app/startup/InitProcessStep.h"

namespace runtime {
class WebRequest;
}

namespace ZUroz {

/// Base of the two steps that fetch a small text file from the resource origin. The file is requested from all of the
/// origin's addresses at once, and the first successful answer counts. If all fail, or the text is malformed, a dialog
/// offers a new attempt.
class ConfigDownloadStep : public InitProcessStep {
public:
    void Start() final;

protected:
    ConfigDownloadStep(const char* name, eInitStep stage, std::vector<eInitStep> prestage)
        : InitProcessStep(stage, std::move(prestage)), m_name(name) {}

    /// Shows a dialog whose button starts a new attempt.
    void ShowRetry(std::string_view text, std::string_view okText);
    /// Reports that no address had the file. `shownName` opens the line on the loading screen.
    void ShowDownloadFailure(const std::string& shownName, const std::string& error, int32_t code);

    std::string fileName;  // of the current attempt

private:
    virtual std::string ChooseFileName() const = 0;
    virtual void OnDownloadFailed(const std::string& error) = 0;
    /// Returns false after showing the dialog for a malformed text.
    virtual bool ParseConfig(const std::string& text) = 0;
    /// Reports the end of the step to the queue.
    virtual void End() = 0;

    void OnLoadComplete(runtime::WebRequest& request);

    const std::string m_name;  // opens the step's log lines
    double startTime = 0;
    std::size_t failCount = 0, totalCount = 0;
};

/// Fetches "ver.txt", which says whether this version of the application is a review build or a test build. It is one
/// line of groups joined by ";", each a list of versions joined by "|". The first group holds the review builds, and
/// each further one the builds of one test configuration.
class VerConfigStep : public ConfigDownloadStep {
public:
    VerConfigStep() : ConfigDownloadStep("VerConfigStep", eInitStep::VerConfigStep, {}) {}

    /// Sets the review and test flags of `BuildConfig` from the line.
    static void ApplyGroups(std::string_view line);

private:
    bool ParseConfig(const std::string& text) override;
    std::string ChooseFileName() const override { return "ver.txt"; }
    void OnDownloadFailed(const std::string& error) override { ShowDownloadFailure(fileName + " ", error, 1001); }
    void End() override { Finish(); }
};

/// Fetches the start configuration that "ver.txt" selects, and stores its "key=value" lines in `StartConfig`. It never
/// passes, because the steps after it read those values.
class StartConfigStep : public ConfigDownloadStep {
public:
    StartConfigStep() : ConfigDownloadStep("StartConfigStep", eInitStep::StartConfigStep, {eInitStep::VerConfigStep}) {}

    /// Stores the values up to the first malformed line. Returns the index of that line, if there is one. A text
    /// without the versions of the scripts and the resources is malformed after its last line.
    static std::optional<std::size_t> ApplyLines(std::string_view text);

private:
    bool ParseConfig(const std::string& text) override;
    std::string ChooseFileName() const override;
    void OnDownloadFailed(const std::string& error) override { ShowDownloadFailure(fileName, error, 1002); }
    void End() override { PassFinish(); }
};

}  // namespace ZUroz
