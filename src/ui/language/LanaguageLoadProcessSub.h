#pragma once

#include <memory>
#include <string>
#include <vector>

#include "resources/core/LoadProcess.h"
#include "ui/language/UIFontGlobalUtil.h"

namespace LightQz {

struct LanguageConfig;

/// The step of the engine start that loads the language configuration, and then the fonts and the translation of the
/// current language. Whatever is missing or damaged is logged, and the step finishes without it.
class LanaguageLoadProcessSub : public LoadProcessSub {
public:
    explicit LanaguageLoadProcessSub(std::string language) : _curLan(std::move(language)) {}
    ~LanaguageLoadProcessSub() override;

    void Start() override;
    void ReStart() override;
    bool IsDone() override;
    float GetPercent() override;

    /// Loads the fonts and the translation again. The callback runs whenever one of them arrives, and if there is
    /// nothing to wait for.
    void MultiLan_LoadFontAndTranslate(OnUIFontGlobalLoadedCom onLoaded);
    void ClearMultiLanLoadComCall() { _onMultiLanLoadedComCall = nullptr; }

private:
    OnResourceLoaded ConfigCallback();
    OnResourceLoaded ResourceCallback();

    void OnLanConfigLoad(Resource& res);
    /// Returns whether the language service has received the configuration.
    static bool ParseConfig(Resource& res);
    void LoadFontAndTranslate();
    void LoadFonts(const LanguageConfig* config);
    void LoadTranslation(const LanguageConfig& config);
    void OnResLoaded(Resource& res);
    /// A resource that fails does not call back, so this treats each one that has failed as arrived.
    void CollectFailures();
    void StopWaiting();

    std::string _curLan;
    /// Whether everything has been requested that is going to be.
    bool m_requested = false;
    std::shared_ptr<Resource> _cfgRes, _translaterRes;
    /// The fonts and the translation that have not arrived yet, and the number of those that have.
    std::vector<std::shared_ptr<Resource>> m_awaited;
    int _needResLoadCount = 0;
    OnUIFontGlobalLoadedCom _onMultiLanLoadedComCall;
};

}  // namespace LightQz
