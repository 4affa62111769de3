#pragma once

#include <cstdint>
#include <string_view>

#include "runtime/scene/Node.h"
#include "script/callbacks/CallbackId.h"

namespace ZUroz {

/// Loads the atlas of the floating combat texts, numbers its sprites with the help of the scripts, and gives it to the
/// floating-text service, which then keeps it. The one instance has a node of its own.
class LostHpBridgeManager final : public runtime::Behaviour {
public:
    static constexpr char textureStr[] = "pre_fightword";

    static LostHpBridgeManager& Ins();

    /// Requests the atlas. Returns false while an earlier request of the same scripts is loading. Otherwise Lua gets
    /// exactly one load-complete event for `callId`, even if the atlas cannot be loaded; the next request then tries
    /// again.
    static bool SetFlowEffect(luaBridge::CallbackId callId);

    /// The atlas index for a sprite that is named "a_b_TYPE" or "a_b_TYPE_CHARACTER", or 0 if it has none.
    static int32_t GlyphIndex(std::string_view spriteName);

    /// Ends a request whose load callback will never come.
    void Update() override;

private:
    enum class State { NotRequested, Loading, Complete };

    void Request();
    void UILostHpLoadOver(runtime::Object* instance, int32_t useId, const runtime::Value& userData);
    static void RegisterAtlas(runtime::Node& node);

    State m_state = State::NotRequested;
    luaBridge::CallbackId m_CallId;       // of the latest request
    runtime::Ref<runtime::Node> m_atlas;  // inactive
};

}  // namespace ZUroz
