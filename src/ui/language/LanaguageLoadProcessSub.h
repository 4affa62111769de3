#pragma once

#include <string>
#include <vector>

#include "resources/core/LoadProcess.h"
#include "resources/core/ResourceUse.h"
#include "ui/language/UIFontGlobalUtil.h"

namespace LightQz {

struct LanguageConfig;

/// The step of the engine start that loads the language configuration, and then the fonts and the translation of the
/// current language. Whatever is missing or damaged is logged, and the step finishes without it.
class LanaguageLoadProcessSub : public LoadProcessSub {
public:
    explicit LanaguageLoadProcessSub(std::string language) : _curLan(std::move(language)) {}

    void Start() override;
    void ReStart() override;
    bool IsDone() override;
    float GetPercent() override;

    /// Loads the fonts and the translation again. The callback runs whenever one of them arrives, and if there is
    /// nothing to wait for.
    void MultiLan_LoadFontAndTranslate(OnUIFontGlobalLoadedCom onLoaded);
    void ClearMultiLanLoadComCall() { _onMultiLanLoadedComCall = nullptr; }

private:
    void OnLanConfigLoad(bool loaded);
    /// Returns whether the language service has received the configuration.
    static bool ParseConfig(Resource& res);
    void LoadFontAndTranslate();
    void LoadFonts(const LanguageConfig* config);
    void LoadTranslation(const LanguageConfig& config);
    void OnTranslationLoaded(bool loaded);
    void OnArrived();
    void StopWaiting();

    std::string _curLan;
    /// Whether everything has been requested that is going to be.
    bool m_requested = false;
    // The two files are released once they have been read. The fonts are kept.
    ResourceUse _cfgRes, _translaterRes;
    std::vector<ResourceUse> m_fonts;
    OnUIFontGlobalLoadedCom _onMultiLanLoadedComCall;
};

}  // namespace LightQz
