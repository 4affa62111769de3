#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "kernel/core/Singleton.h"
#include "resources/core/Resource.h"
#include "resources/core/ResourceUse.h"

namespace runtime {
class Node;
class Texture;
}  // namespace runtime

namespace LightQz {

class UIInfoCsv;

/// The service that loads and instantiates UI templates, UI textures and UI effects by their name in the table
/// "uiinfo". The UI facades, cut scenes and Lua bridges call it, and they parent and show what it returns. A refused
/// request is logged and gives null or false. Main thread only.
class UIObjectSingleton : public Singleton {
public:
    static inline UIObjectSingleton* Inst = nullptr;
    /// Throws NullReferenceError while there is no engine.
    static UIObjectSingleton& Require();

    UIObjectSingleton();
    ~UIObjectSingleton() override;
    /// Registers the table.
    void InitSingleton() override;
    /// Releases all resources.
    void UnInitSingleton() override;
    /// Frees the draw calls that closed views have left.
    void OnLowMemoryCallback() override;
    /// Fetches the table. Until then no name is known.
    void OnEngineInitedAndProLoadResLoaded() override;

    // These return a new instance if the resource is loaded. Otherwise they return null, and `uiloaded` gets an
    // instance later, or null if the load fails. The first request for a name needs `uiloaded`, and also calls it if
    // the resource was in the cache. The last three arguments are those of `ResourceUse::Request`.
    runtime::Node* CreateUIByName(const std::string& uiName, int32_t useID = 0, const runtime::Value& userData = {},
                                  OnUIResourceLoaded uiloaded = {}, int32_t uLoadWeigth = 2, int32_t nReplaceExr = 0,
                                  const runtime::Value& objExr = {});
    /// The instance gets a blank widget and a sorting group, through which a panel orders it among its widgets.
    runtime::Node* CreateUIEffectByName(const std::string& uiName, int32_t useID = 0,
                                        const runtime::Value& userData = {}, OnUIResourceLoaded uiloaded = {},
                                        int32_t uLoadWeigth = 2, int32_t nReplaceExr = 0,
                                        const runtime::Value& objExr = {});
    runtime::Texture* CreateUITextureByName(const std::string& uiName, int32_t useID = 0,
                                            const runtime::Value& userData = {}, OnUIResourceLoaded uiloaded = {},
                                            int32_t uLoadWeigth = 2, int32_t nReplaceExr = 0,
                                            const runtime::Value& objExr = {});

    /// Returns true if the resource is loaded. Otherwise `uiResloaded` is called when the load ends, without an
    /// instance; after a failure, `GetUIResourece` returns null. An unknown name is refused and never answered. The
    /// request that starts a load decides whether all callbacks that wait for it get an instance.
    bool PreLoadUIResByName(const std::string& uiName, OnUIResourceLoaded uiResloaded, int32_t uLoadWeigth = 2,
                            int32_t nReplaceExr = 0, const runtime::Value& objExr = {});
    bool PreloadUITextureByName(const std::string& uiName, OnUIResourceLoaded uiResloaded, int32_t uLoadWeigth = 2,
                                int32_t nReplaceExr = 0, const runtime::Value& objExr = {}) {
        return PreLoadUIResByName(uiName, std::move(uiResloaded), uLoadWeigth, nReplaceExr, objExr);
    }

    /// Destroys the instance, if one is given, optionally releases the resource, and drops the waiting callbacks.
    virtual void DestroyUIByName(const std::string& uiName, runtime::Object* go, bool bUnLoadResource);

    /// The load progress from 0 to 1, or -1 for a name that is unknown or was not requested.
    float GetUIProcessByName(const std::string& uiName) const;
    /// 0 for an unknown name.
    int32_t GetUIResourceId(const std::string& uiName) const;
    /// Null for a name that was not requested or whose load has failed.
    std::shared_ptr<Resource> GetUIResourece(const std::string& uiName) const;
    /// Whether the name is known and its resource is installed.
    bool UIResourceIsExit(const std::string& uiName) const;
    /// The number of instances that were made and not yet destroyed. It is meant for the log.
    int32_t GetUIObjectNums() const { return m_nUIObjectNums; }

private:
    enum class Kind { Template, Effect, Texture, Preload };
    /// What the callbacks of a load receive besides the instance.
    struct Arguments {
        int32_t useID = 0;
        runtime::Value userData;
    };
    /// A requested resource, with what waits for it. The instances belong to those who asked for them.
    struct RequestedUI {
        ResourceUse use{};
        Kind kind = Kind::Template;
        Arguments arguments{};
        std::vector<OnUIResourceLoaded> waiting{};
    };

    runtime::Object* Create(Kind kind, const std::string& uiName, const Arguments& arguments,
                            const OnUIResourceLoaded& uiloaded, int32_t weight, int32_t nReplaceExr,
                            const runtime::Value& objExr);
    /// Returns the resource if it is loaded now. Otherwise the callback waits for the load, which starts if necessary.
    std::shared_ptr<Resource> Request(Kind kind, const std::string& uiName, const Arguments& arguments,
                                      const OnUIResourceLoaded& uiloaded, int32_t weight, int32_t nReplaceExr,
                                      const runtime::Value& objExr);
    bool IsKnown(const std::string& uiName) const;
    /// Logs why the name cannot be loaded as this kind, if that is so.
    bool Accepts(Kind kind, const std::string& uiName) const;
    void OnLoadEnded(const std::string& uiName, bool loaded);
    runtime::Object* Instantiate(Kind kind, Resource& res);

    std::shared_ptr<UIInfoCsv> m_uiCsv;
    std::unordered_map<std::string, RequestedUI> m_dicAllCreatedUI;
    int32_t m_nUIObjectNums = 0;
};

}  // namespace LightQz
