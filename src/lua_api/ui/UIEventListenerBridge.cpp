/*
 * Connects the events of UI nodes with callback ids of Lua scripts. Registering an event records
 * the address under the callback id, stores the id under the node in the table for that kind of
 * event, and attaches a shared handler to the node's listener. When the event happens, the handler
 * looks up the address by the id and passes the part's index and the event's value to
 * `CallBackManager`. Clicks also update a global position and may go to one extra callback. All
 * functions share one `Registrations` object, so a handler depends on an earlier registration of
 * its id.
 */
#include "lua_api/ui/UIEventListenerBridge.h"

#include <string>
#include <unordered_map>

#include "host/util/Global.h"
#include "lua_api/ui/WidgetBridge.h"
#include "runtime/platform/Files.h"
#include "script/callbacks/CallBackManager.h"
#include "script/state/LuaSingleton.h"
#include "ui/input/UICamera.h"
#include "ui/input/UIEventListener.h"
#include "ui/widgets/button/MyUITab.h"

namespace luaBridge {

namespace {

namespace listener_bridge {

using Listener = LightQz::UIEventListener;
using runtime::Node;

/// It outlives the nodes and the Lua state; only the scripts remove entries.
struct Registrations {
    /// The address that was given when each callback id was last registered.
    std::unordered_map<int32_t, IdPair> callbackMap;
    /// The callback for the positions of clicked buttons.
    CallbackId buttonClickCallId;
    /// A table for the scripts' own use.
    runtime::lua::Reference lisDic;
};

// The object is created on first use, so initializers of other globals may call this. It is never
// destroyed, so no destructor releases the Lua reference at exit.
Registrations& GetRegistrations() {
    static auto& registrations = *new Registrations;
    return registrations;
}

// Returns null for an unregistered id, but throws for a null node. The pointer refers into the
// map: it survives later insertions, but not the removal of its entry or a reset.
const IdPair* FindRecord(const Node* node, int32_t callbackId) {
    if (node == nullptr) {
        throw runtime::NullReferenceError("The UI event has no target node.");
    }
    const auto found = GetRegistrations().callbackMap.find(callbackId);
    return found != GetRegistrations().callbackMap.end() ? &found->second : nullptr;
}

// The strict form of `FindRecord`: an unregistered id is an error. It returns a copy, which stays
// valid if the entry is removed later. The message may use the node's name because `FindRecord`
// has already rejected null.
IdPair GetRecord(const Node* node, int32_t callbackId) {
    const IdPair* record = FindRecord(node, callbackId);
    if (record == nullptr) {
        throw runtime::KeyError("The callback id " + std::to_string(callbackId) + " of the node " + node->Name() +
                                " is not registered.");
    }
    return *record;
}

// Takes the position from the camera, not from the node, and widens it to three dimensions with a
// z of 0.
void StoreClickPosition() {
    const runtime::Vec2 position = LightQz::UICamera::lastClickPosition();
    ZUroz::Global::lastClickPosition = {position.x, position.y, 0};
}

// The handlers that all listeners share.

void VoidHandler2(Node* node, CallbackId id) {
    // For an id registered with instance 12 and part 3, the script gets 3 as `value0` and 12 as
    // `value1`. The values come from the record, not from the node that is passed in.
    const IdPair record = GetRecord(node, id);
    CallBackManager::CallVoidDelegate(id, {.value0 = record.componentId, .value1 = record.fatherId});
}

// Adds the click report to `VoidHandler2`. That call must stay first: it throws for a null node or
// an unregistered id, so the node can be used below and a failed lookup reports no click.
void VoidHandler(Node* node, CallbackId id) {
    VoidHandler2(node, id);
    const runtime::Vec3 position = node->Transform().Position();
    UIEventListenerBridge::CallButtonClickFun(position.x, position.y);
}

// Unlike the other shared handlers, this one ignores an unregistered id. A null node still throws.
// The click position is stored for both states, so hovering over a registered node updates it as
// well, but the callback for button clicks is not run.
void BoolHandler(Node* node, bool state, CallbackId id) {
    if (const IdPair* record = FindRecord(node, id)) {
        StoreClickPosition();
        CallBackManager::CallBoolDelegate(id, {.value0 = record->componentId, .value1 = state});
    }
}

// An unregistered id throws before anything is passed on. Scripts get the part's index but not the
// instance, since the second value is taken by the movement.
void FloatHandler(Node* node, float delta, CallbackId id) {
    CallBackManager::CallFloatDelegate(id, {.value0 = GetRecord(node, id).componentId, .value1 = delta});
}

// Follows the same rules as `FloatHandler`, with the key as the second value.
void KeyCodeHandler(Node* node, int32_t key, CallbackId id) {
    CallBackManager::CallKeyCodeDelegate(id, {.value0 = GetRecord(node, id).componentId, .value1 = key});
}

// The functions that exist for each kind of event.

template <auto Regist, Listener::CallbackIds& ids, auto& Handler>
void AddEvent(IdPair address, CallbackId callbackId) {
    // The map is keyed by the callback id alone, so an id stands for one address. If id 7 is
    // registered for {12, 2} and then for {12, 5}, its handlers report part 5, whichever of the
    // two nodes had the event.
    GetRegistrations().callbackMap[callbackId] = address;
    Listener& listener = UIEventListenerBridge::GetListener(address);
    // This table is keyed by node and belongs to one kind of event. Registering the same kind
    // again on a node therefore replaces the id.
    ids[listener.GetNode().Id()] = callbackId;
    (listener.*Regist)(&Handler);
}

/// Ends the node's registration for the kind, whatever id it has.
template <auto Remove, Listener::CallbackIds& ids, auto& Handler>
void RemoveEvent(IdPair address, int32_t callbackId) {
    // The record is found by the given id, but the entry in the kind's table by the node. Once the
    // record is gone, `BoolHandler` ignores the id and the other handlers throw for it.
    GetRegistrations().callbackMap.erase(callbackId);
    Listener& listener = UIEventListenerBridge::GetListener(address);
    ids.erase(listener.GetNode().Id());
    (listener.*Remove)(&Handler);
}

// With `RootIndex::None`, the binder is asked for every index, so 0 does not mean the root as it
// does in `GetListener`. An unbound index gives null, while an instance without a binder throws.
Node* FindOtherNode(IdPair address, int32_t componentId) {
    return IdPair{address.fatherId, componentId}.FindNode(RootIndex::None);
}

/// Runs the listener's handlers as if the event had happened on another node of the instance.
template <auto Call, class... Value>
void FireEvent(IdPair address, int32_t targetComponentId, Value... value) {
    // The listener belongs to `address`, but the handlers receive the target's node. If the target
    // is null, the shared handlers throw.
    Listener& listener = UIEventListenerBridge::GetListener(address);
    (listener.*Call)(FindOtherNode(address, targetComponentId), value...);
}

// Because `GetListener` adds a missing listener, even `Clear` leaves the node with one.
template <auto Method, class... Value>
void CallListener(IdPair address, Value... value) {
    (UIEventListenerBridge::GetListener(address).*Method)(value...);
}

// `address` names the part that receives the drop. The dropped part is looked up in the same
// instance, and null is passed on if its index is not bound.
void OnDrop(IdPair address, int32_t droppedComponentId) {
    Listener& listener = UIEventListenerBridge::GetListener(address);
    listener.OnDrop(FindOtherNode(address, droppedComponentId));
}

void SaveFileToProject(std::string_view path, std::string_view content) {
    // The three bytes in front are the UTF-8 byte order mark. They are added even to empty
    // content, and without a check whether the content already starts with them.
    runtime::Files::WriteText(path, "\xEF\xBB\xBF" + std::string(content));
}

// Creates the table on the first read, so scripts can index it without setting it up. Later reads
// return the stored reference.
runtime::lua::Reference GetLisDic() {
    runtime::lua::Reference& table = GetRegistrations().lisDic;
    if (!table) {
        // `lua_newtable` leaves the table on the Lua stack, and `Pop` turns it into the reference
        // that is kept.
        lua_State* state = LightQz::LuaSingleton::RequireState().Raw();
        lua_newtable(state);
        table = runtime::lua::Reference::Pop(state);
    }
    return table;
}

// The two functions of an event must name the same id table and the same handler, or removing
// would miss what registering has set. `VoidHandler` also reports a click position, and serves
// submit, click, double click, drag out and drag end. `VoidHandler2` only passes the event on, and
// serves before click, after click, drag start and drag over.
const auto kBridge =
    WidgetBridge<Listener>("UIEventListenerBridge")
        // Each event of a node has one callback, which `RegistonX(id, part, callbackId)` sets and `RemoveonX(id, part,
        // callbackId)` removes. It receives the part and the id, or the part and a value: true or false (hover, select,
        // tooltip, press), the movement of the wheel (scroll) or the key (key). A part below 1 means the root of the
        // instance.
        .Static("RegistonSubmit", &AddEvent<&Listener::RegistonSubmit, Listener::s_DicSubmitID, VoidHandler>)
        .Static("RemoveonSubmit", &RemoveEvent<&Listener::RemoveonSubmit, Listener::s_DicSubmitID, VoidHandler>)
        .Static("RegistonClick", &AddEvent<&Listener::RegistonClick, Listener::s_DicClickID, VoidHandler>)
        .Static("RemoveonClick", &RemoveEvent<&Listener::RemoveonClick, Listener::s_DicClickID, VoidHandler>)
        .Static("RegistonBeforeClick",
                &AddEvent<&Listener::RegistonBeforeClick, Listener::s_DicBeforeClickID, VoidHandler2>)
        .Static("RemoveonBeforeClick",
                &RemoveEvent<&Listener::RemoveonBeforeClick, Listener::s_DicBeforeClickID, VoidHandler2>)
        .Static("RegistonAfterClick",
                &AddEvent<&Listener::RegistonAfterClick, Listener::s_DicAfterClickID, VoidHandler2>)
        .Static("RemoveonAfterClick",
                &RemoveEvent<&Listener::RemoveonAfterClick, Listener::s_DicAfterClickID, VoidHandler2>)
        .Static("RegistonDoubleClick",
                &AddEvent<&Listener::RegistonDoubleClick, Listener::s_DicDoubleClickID, VoidHandler>)
        .Static("RemoveonDoubleClick",
                &RemoveEvent<&Listener::RemoveonDoubleClick, Listener::s_DicDoubleClickID, VoidHandler>)
        .Static("RegistonHover", &AddEvent<&Listener::RegistonHover, Listener::s_DicHover, BoolHandler>)
        .Static("RemoveonHover", &RemoveEvent<&Listener::RemoveonHover, Listener::s_DicHover, BoolHandler>)
        .Static("RegistonSelect", &AddEvent<&Listener::RegistonSelect, Listener::s_DicSelect, BoolHandler>)
        .Static("RemoveonSelect", &RemoveEvent<&Listener::RemoveonSelect, Listener::s_DicSelect, BoolHandler>)
        .Static("RegistonScroll", &AddEvent<&Listener::RegistonScroll, Listener::s_DicScroll, FloatHandler>)
        .Static("RemoveonScroll", &RemoveEvent<&Listener::RemoveonScroll, Listener::s_DicScroll, FloatHandler>)
        .Static("RegistonDragStart", &AddEvent<&Listener::RegistonDragStart, Listener::s_DicDragStart, VoidHandler2>)
        .Static("RemoveonDragStart", &RemoveEvent<&Listener::RemoveonDragStart, Listener::s_DicDragStart, VoidHandler2>)
        .Static("RegistonDragOver", &AddEvent<&Listener::RegistonDragOver, Listener::s_DicDragOver, VoidHandler2>)
        .Static("RemoveonDragOver", &RemoveEvent<&Listener::RemoveonDragOver, Listener::s_DicDragOver, VoidHandler2>)
        .Static("RegistonDragOut", &AddEvent<&Listener::RegistonDragOut, Listener::s_DicDragOut, VoidHandler>)
        .Static("RemoveonDragOut", &RemoveEvent<&Listener::RemoveonDragOut, Listener::s_DicDragOut, VoidHandler>)
        .Static("RegistonDragEnd", &AddEvent<&Listener::RegistonDragEnd, Listener::s_DicDragEnd, VoidHandler>)
        .Static("RemoveonDragEnd", &RemoveEvent<&Listener::RemoveonDragEnd, Listener::s_DicDragEnd, VoidHandler>)
        .Static("RegistonKey", &AddEvent<&Listener::RegistonKey, Listener::s_DicKey, KeyCodeHandler>)
        .Static("RemoveonKey", &RemoveEvent<&Listener::RemoveonKey, Listener::s_DicKey, KeyCodeHandler>)
        .Static("RegistonTooltip", &AddEvent<&Listener::RegistonTooltip, Listener::s_DicTooltipID, BoolHandler>)
        .Static("RemoveonTooltip", &RemoveEvent<&Listener::RemoveonTooltip, Listener::s_DicTooltipID, BoolHandler>)
        .Static("RegistOnPress", &AddEvent<&Listener::RegistOnPress, Listener::s_DicPressID, BoolHandler>)
        .Static("RemoveOnPress", &RemoveEvent<&Listener::RemoveOnPress, Listener::s_DicPressID, BoolHandler>)
        // These act as if the event had happened on another part: `CallonX(id, part, otherPart, value)`.
        .Static("CallonSubmit", &FireEvent<&Listener::CallonSubmit>)
        .Static("CallonClick", &FireEvent<&Listener::CallonClick>)
        .Static("CallonDoubleClick", &FireEvent<&Listener::CallonDoubleClick>)
        .Static("CallonHover", &FireEvent<&Listener::CallonHover, bool>)
        .Static("CallonSelect", &FireEvent<&Listener::CallonSelect, bool>)
        .Static("CallonScroll", &FireEvent<&Listener::CallonScroll, float>)
        .Static("CallonDragStart", &FireEvent<&Listener::CallonDragStart>)
        .Static("CallonDragOver", &FireEvent<&Listener::CallonDragOver>)
        .Static("CallonDragOut", &FireEvent<&Listener::CallonDragOut>)
        .Static("CallonDragEnd", &FireEvent<&Listener::CallonDragEnd>)
        .Static("CallonKey", &FireEvent<&Listener::CallonKey, int32_t>)
        .Static("CallonTooltip", &FireEvent<&Listener::CallonTooltip, bool>)
        .Static("CallOnPress", &FireEvent<&Listener::CallOnPress, bool>)
        // These send an event to the listener itself: `OnX(id, part, value)`. A drag has the values x and y.
        .Static("OnSubmit", &CallListener<&Listener::OnSubmit>)
        .Static("OnClick", &CallListener<&Listener::OnClick>)
        .Static("OnDoubleClick", &CallListener<&Listener::OnDoubleClick>)
        .Static("OnDragStart", &CallListener<&Listener::OnDragStart>)
        .Static("OnDragOver", &CallListener<&Listener::OnDragOver>)
        .Static("OnDragOut", &CallListener<&Listener::OnDragOut>)
        .Static("OnDragEnd", &CallListener<&Listener::OnDragEnd>)
        .Static("OnHover", &CallListener<&Listener::OnHover, bool>)
        .Static("OnPress", &CallListener<&Listener::OnPress, bool>)
        .Static("OnSelect", &CallListener<&Listener::OnSelect, bool>)
        .Static("OnTooltip", &CallListener<&Listener::OnTooltip, bool>)
        .Static("OnScroll", &CallListener<&Listener::OnScroll, float>)
        .Static("OnKey", &CallListener<&Listener::OnKey, int32_t>)
        .Static("OnDrag", &CallListener<&Listener::OnDrag, runtime::Vec2>)
        // (droppedPart)
        .Static("OnDrop", &OnDrop)
        .Static("Clear", &CallListener<&Listener::Clear>)
        // A value for the script's own use.
        .Property("parameter", &Listener::parameter)
        // From now on, the callback receives the position of each click on a registered node.
        .Static("setButtonClickFun", [](CallbackId id) { GetRegistrations().buttonClickCallId = id; })
        .Static("CallButtonClickFun", &UIEventListenerBridge::CallButtonClickFun)
        // (path, content): writes a text file.
        .Static("SaveFileToProject", &SaveFileToProject);

// This value belongs to the module and not to a node. A script may replace the table; if the
// stored reference is empty, the next read creates a new one.
const auto kVariables =
    runtime::lua::Module("luaBridge.UIBridge.UIEventListenerBridge")
        .Property("lisDic", &GetLisDic, [](runtime::lua::Reference table) { GetRegistrations().lisDic = table; });

/// Tab bars report their buttons, too.
[[maybe_unused]] const auto kTabClicks = ZUroz::MyUITab::s_onButtonClick = &UIEventListenerBridge::CallButtonClickFun;

}  // namespace listener_bridge

}  // namespace

// `GetNode` throws for a missing node, so the listener is never requested for null.
LightQz::UIEventListener& UIEventListenerBridge::GetListener(IdPair address) {
    return *LightQz::UIEventListener::Get(&address.GetNode(RootIndex::BelowOne));
}

// The global position is updated even if no script listens. It comes from the camera, whereas the
// script receives the arguments `x` and `y`.
void UIEventListenerBridge::CallButtonClickFun(float x, float y) {
    listener_bridge::StoreClickPosition();
    // An id of 0 means that there is no callback, so a script can pass 0 to `setButtonClickFun` to
    // end the reports.
    if (const CallbackId id = listener_bridge::GetRegistrations().buttonClickCallId; id != 0) {
        CallBackManager::CallFloat2Delegate(id, {.value1 = x, .value2 = y});
    }
}

// Empties the address map, the click callback and the scripts' table in one assignment. The object
// itself stays, so references from `GetRegistrations` remain valid. The id tables of the listeners
// and the handlers attached to nodes are not touched here.
void UIEventListenerBridge::Reset() {
    listener_bridge::GetRegistrations() = {};
}

}  // namespace luaBridge
