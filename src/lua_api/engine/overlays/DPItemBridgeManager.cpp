// The Lua module that creates, moves and releases dropped items, each under an id that the script chooses.

#include <string>
#include <unordered_map>

#include "lua_api/engine/Engine.h"
#include "objects/overlays/drops/DPBackground.h"
#include "runtime/core/Log.h"
#include "runtime/core/Required.h"
#include "runtime/lua/Module.h"

namespace luaBridge {
namespace {

class DPItemBridgeManager {
public:
    /// An item that has the id already is released. A failure is only logged.
    static void CreateItem(int32_t id) {
        try {
            LightQz::DPBackground& drops = runtime::Required(Engine().GetDropItemManager());
            runtime::Ref<LightQz::DPItem>& item = Items()[id];
            if (item) {
                item->Release();
            }
            item = drops.CreateItem(id);
        } catch (const runtime::Error& error) {
            runtime::Log::Error("DPItemBridgeManager->CreateItem id = " + std::to_string(id));
            runtime::Log::Error(error.what());
        }
    }

    static void SetPos(int32_t id, float x, float y, float z) { Item(id).SetPosition({x, y, z}); }

    static void Release(int32_t id) {
        Item(id).Release();
        Items().erase(id);
    }

private:
    static std::unordered_map<int32_t, runtime::Ref<LightQz::DPItem>>& Items() {
        static auto& items = *new std::unordered_map<int32_t, runtime::Ref<LightQz::DPItem>>;
        return items;
    }

    static LightQz::DPItem& Item(int32_t id) {
        const auto found = Items().find(id);
        if (found == Items().end() || !found->second) {
            throw runtime::KeyError("There is no dropped item with the id " + std::to_string(id) + ".");
        }
        return *found->second;
    }
};

const runtime::lua::Module kDPItemModule = runtime::lua::Module("luaBridge.manager.DPItemBridgeManager")
                                               .Function("CreateItem", &DPItemBridgeManager::CreateItem)
                                               // Takes a position in the world.
                                               .Function("SetPos", &DPItemBridgeManager::SetPos)
                                               .Function("Release", &DPItemBridgeManager::Release);

}  // namespace
}  // namespace luaBridge
