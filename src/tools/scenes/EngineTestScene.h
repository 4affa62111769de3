#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "kernel/core/RuvoBehaviour.h"
#include "objects/display/DisplayObjectQz.h"
#include "resources/core/ResourceUse.h"
#include "runtime/core/Value.h"

namespace LightQz {

class DisplayConfigCsv;
class EngineBridge;

/// Base of the three test scenes, which start and drive the engine without the application shell and without Lua. The
/// client's option `--scene` adds one to a node in place of the game.
class EngineTestScene : public RuvoBehaviour {
public:
    /// Null for a name that is not that of a test scene.
    static const runtime::Type* FindScene(std::string_view name);

    EngineTestScene();
    ~EngineTestScene() override;

    /// Null before `Start` and after the application has quit.
    EngineBridge* Engine() const { return m_Engine.get(); }
    /// Whether the engine has started and its shaders have loaded.
    bool HasEngineStarted() const;
    /// Describes what keeps it from ever doing so, if anything does.
    std::optional<std::string> FindStartUpFailure() const;

    void Update() override;
    void LateUpdate() override;
    void OnQuit() override;

    static void Describe(runtime::TypeInfo<EngineTestScene>& type);

protected:
    void StartEngine();
    void OnNodeDestroyed() override { OnQuit(); }

private:
    void OnEngineStarted();

    std::unique_ptr<EngineBridge> m_Engine;
    bool m_bEngineStart = false;
    ResourceUse m_shaders;
};

/// The test scene that only runs the engine, for effects that an author puts beside it.
class EffectElementRunInGameMode final : public EngineTestScene {
public:
    void Start() override;

    static void Describe(runtime::TypeInfo<EffectElementRunInGameMode>& type);
};

/// Base of the two test scenes with a panel of buttons, which create characters, a ground and a UI. The buttons do
/// nothing until the engine has started.
class PanelTestScene : public EngineTestScene {
public:
    void Start() override;

    // Null until its button has created it.
    DisplayObjectQz* MainRole() const { return m_mainRole.Get(); }
    DisplayObjectQz* Npc() const { return m_npc.Get(); }
    DisplayObjectQz* SuitTest() const { return _suit_test.Get(); }

    static void Describe(runtime::TypeInfo<PanelTestScene>& type);

protected:
    void OnEnable() override;
    void OnDisable() override;
    virtual void OnGUI();

private:
    void NewScene();
    void CreateMainRole();
    void CreateNpc();
    void DeleteNpc();
    void CreateUI();
    void NewSuit();
    void ChangeBody();
    void ChangeHelmet();

    static std::shared_ptr<DisplayConfigCsv> DisplayTable();
    /// A shader id of 0 keeps the default.
    DisplayObjectQz* CreateDisplay(int32_t displayID, runtime::Vec2 position, int32_t shaderID);
    void OnMoveEnd(runtime::Vec3 position, int32_t useID, const runtime::Value& userData);
    void OnUILoaded(runtime::Object* loaded, int32_t useID, const runtime::Value& userData);

    runtime::Ref<DisplayObjectQz> m_npc, m_mainRole, _suit_test;
    bool bBody = true, hair = true;  // Whether the next change puts on the first of the two suits.
};

/// The test scene with the panel.
class Release final : public PanelTestScene {
public:
    static void Describe(runtime::TypeInfo<Release>& type);
};

/// The same, which also gives the engine the end of each frame and logs what is typed.
class demo final : public PanelTestScene {
public:
    void LateUpdate() override;

    static void Describe(runtime::TypeInfo<demo>& type);

private:
    void OnDisable() override;
    void OnGUI() override;
};

}  // namespace LightQz
