/*
 * Builds Lua source as C++ strings: some describe the windows to be loaded, and the others form
 * the script that operates them. The description loop turns the entries of `windows` into views
 * through `makers`, and the script reads the same entries through `require`. At run time a window
 * is loaded when first opened; its controls are then started through `listen`, and its `id` is set
 * from that load until `destroy`. Events and values gather in `Menus` until `Menus.Take` hands
 * them over and starts anew. The pieces share Lua locals, so those that define names must come
 * before those that use them.
 */
#pragma once

namespace menus {

/// The colour of one part of a control, for the descriptions and for the script.
constexpr const char* kColorOf = R"lua(
local function colorOf(number, part)
    return {number / 4096, 1 - number / 4096, part / 4096, 1}
end
)lua";

/// The words that the makers of the controls use.
constexpr const char* kWords = R"lua(
local makers = {}
local UIToggle = toolkit "Interaction.UIToggle"
local TweenAlpha = toolkit "Tweening.TweenAlpha"
local TweenPosition = toolkit "Tweening.TweenPosition"
local UIInput = toolkit "UI.UIInput"
local UIScrollBar = toolkit "Interaction.UIScrollBar"
local UISlider = toolkit "Interaction.UISlider"
local UIDragScrollView = toolkit "Interaction.UIDragScrollView"
local UIPopupList = toolkit "Interaction.UIPopupList"
local UICenterOnChild = toolkit "Interaction.UICenterOnChild"
local UIWrapContent = toolkit "Interaction.UIWrapContent"
local MyTree = component "WgtExtend.Tree.MyTree"
local MyTreeItem = component "WgtExtend.Tree.MyTreeItem"
local MyTreeTitleItem = component "WgtExtend.Tree.MyTreeTitleItem"
local MyUITab = component "WgtExtend.List.MyUITab"
local MyMenuList = component "WgtExtend.List.MyMenuList"
local MyUITable = component "WgtExtend.List.MyUITable"
local MyUIGrid = component "WgtExtend.List.MyUIGrid"
local MyUIScrollView = component "WgtExtend.List.MyUIScrollView"
local MyReusableGrid = component "WgtExtend.List.MyReusableGrid"

-- A square in the colour of one part of the control `spec.number`, with further components and children.
local function square(name, spec, part, members)
    return sprite(name, {
        sprite = "white", at = spec.at, size = spec.size, depth = spec.depth, bind = spec.bind,
        color = colorOf(spec.number, part), fields = {mType = "eSimple"}, unpack(members or {}),
    })
end
)lua";

/// Describes the windows and the script. `windows` is their list.
constexpr const char* kContent = R"lua(
for _, window in ipairs(windows) do
    local members = {UIPanel{}}
    for i, control in ipairs(window.controls) do
        control.depth = i * 4
        local made = makers[control.kind]("c" .. control.number, setmetatable({}, {__index = control}))
        made.bind = made.bind or {}
        made.bind["node" .. control.number] = "SceneNode"
        members[i + 1] = made
    end
    view(window.name, members)
end
)lua";

/// The script. It does what the touched controls say. `Menus.Take` returns what it was told and what it has called.
constexpr const char* kScript = R"lua(
local UI = luaBridge.UIBridge
local UIResFacade, UIShowFacade = luaBridge.load.UIResFacade, luaBridge.load.UIShowFacade
local windows = require("Sample.Windows")
local listen, controls, actions = {}, {}, {}

Menus = {loads = 0, events = {}, values = {}}

local function Note(name, target, value)
    table.insert(Menus.events, ("%s %d %d"):format(name, target, value or 0))
end

-- Calls a function of `actions`, or one that the target itself has.
local function act(name, target, value)
    if actions[name] then
        actions[name](target, value)
    elseif controls[target] and controls[target].window.id and controls[target].act then
        Note(name, target, controls[target].act[name](value))
    end
end

Menus.act = act

local function Start(index, id)
    local window = windows[index]
    Note("start", index)
    window.id, window.callbacks, window.closing = id, {}, {}
    local parts = require("Sample.Parts." .. window.name)
    local function Callback(callback)
        local callbackId = LuaCallBackMgr.Register(callback)
        table.insert(window.callbacks, callbackId)
        return callbackId
    end
    for _, control in ipairs(window.controls) do
        controls[control.number], Menus.values[control.number] = control, nil
        control.window, control.node = window, parts["node" .. control.number]
        if listen[control.kind] then
            control.part = parts["c" .. control.number]
            local function Tell(what)
                table.insert(Menus.events, control.number .. " " .. what)
            end
            window.closing[#window.closing + 1] = listen[control.kind](control, id, control.part, Tell, Callback, parts)
        end
    end
end

local function Show(index)
    local window = windows[index]
    local custom, isLocal, hidesWorld, active, keptBand, hasGuide = 0, true, false, true, -1, false
    local tapCallback = window.hasTap and LuaCallBackMgr.RegisterOnce(function()
        table.insert(Menus.events, "tapped " .. index)
    end) or 0
    window.isOpen = true
    Note("open", index)
    UIShowFacade.OpenView(index, window.id, window.layer, custom, window.at[1], window.at[2], isLocal, window.hasMask,
                          window.band, window.slides, hidesWorld, active, window.deactivates, window.slides, 0.5, keptBand,
                          tapCallback, hasGuide)
end

function actions.open(index)
    local window = windows[index]
    if window.id then
        Show(index)
    elseif not window.isLoading then
        window.isLoading, Menus.loads = true, Menus.loads + 1
        UIResFacade.LoadByPath(0, LuaCallBackMgr.RegisterOnce(function(id)
            window.isLoading, Menus.loads = false, Menus.loads - 1
            Start(index, id)
            Show(index)
        end), false, {window.name}, false, 0)
    end
end

-- The window stays loaded.
function actions.close(index)
    if windows[index].id then
        Note("close", index)
        windows[index].isOpen = false
        UIShowFacade.CloseView(windows[index].id, false, false)
    end
end

-- `isCareless` leaves it to the client to close the window.
function actions.destroy(index, isCareless)
    local window = windows[index]
    if window.id then
        Note("destroy", index)
        for _, close in ipairs(window.closing) do
            close()
        end
        for _, id in ipairs(window.callbacks) do
            LuaCallBackMgr.Remove(id)
        end
        if (isCareless or 0) == 0 then
            UIShowFacade.CloseView(window.id, false, true)
        end
        UIResFacade.DestroyObject(window.id)
        window.id, window.isOpen = nil, false
    end
end

function actions.hide(index)
    if windows[index].isOpen then
        Note("hide", index)
        UIShowFacade.HideView(windows[index].id)
    end
end

function actions.show(index)
    if windows[index].isOpen then
        Note("show", index)
        UIShowFacade.ReShowView(windows[index].id)
    end
end

-- Moves a layer out of sight, or back again.
local hiddenLayers = {}
function actions.layer(layer)
    local isShown = hiddenLayers[layer] == true
    hiddenLayers[layer] = not isShown
    UIShowFacade.inst:SetLayerVisible(layer, isShown, true, false)
    Note("layer", layer, isShown and 1 or 0)
end

-- These two change a control.
function actions.enable(number, value)
    local control = controls[number]
    if control and control.window.id then
        Note("enable", number, value)
        UI.UIButtonBridge.SetIsEnabled(control.window.id, control.part, value == 1)
    end
end
function actions.appear(number, value)
    local control = controls[number]
    if control and control.window.id then
        Note("appear", number, value)
        UI.SceneNodeBridge.SetActive(control.window.id, control.node, value == 1)
    end
end

-- Returns what a text field shows.
function Menus.TextOf(number)
    return UI.UILabelBridge.text(controls[number].window.id, controls[number].text)
end

function Menus.Take()
    local told = Menus.events
    for number, value in pairs(Menus.values) do
        table.insert(told, "value " .. number .. " " .. value)
    end
    Menus.events, Menus.values = {}, {}
    return told
end
)lua";

// Uses `windows` and `actions`, which are locals of kScript, so it must follow that piece in the
// same Lua chunk. The replaced function and the listener are in place before window 1 is opened,
// so that nothing reported from then on is missed. `actions.open(1)` finds no `id`, asks for a
// load and raises `Menus.loads` to 1; the window starts and shows when the load's callback runs. A
// temporary window is destroyed with `isCareless` left nil, which counts as 0, so `destroy` also
// calls CloseView. A window without an `id` is reported as closed, but `destroy` then does
// nothing.
constexpr const char* kStart = R"lua(
return function()
    function UIShowMgr.CallControlDestroyById(index)
        table.insert(Menus.events, "closed " .. index)
        if windows[index].isTemporary then
            actions.destroy(index)
        end
    end
    -- A reload shows the loading screen until its end.
    LuaEventMgr.Listen("CheckFinished", luaBridge.EngineBridge.CommonBridge.UnloadFirstLoading)
    actions.open(1)
    luaBridge.EngineBridge.CommonBridge.UnloadFirstLoading()
end
)lua";

}  // namespace menus
