-- Functions that build the nodes of the sample's screens. Positions are in pixels from the parent's centre, y up, on a
-- screen of at least 1280x720.

-- Returns the component type of the UI toolkit with this name below its namespace, such as "UI.UILabel".
function toolkit(name)
    return component("LightQz.CommonSystem.UICommon." .. name)
end

UIPanel = toolkit "UI.UIPanel"
UIWidget = toolkit "Internal.UIWidget"
UISprite = toolkit "UI.UISprite"
UITexture = toolkit "UI.UITexture"
UILabel = toolkit "UI.UILabel"
UIStretch = toolkit "UI.UIStretch"
UIButton = toolkit "Interaction.UIButton"
UIButtonScale = toolkit "Interaction.UIButtonScale"
local UIAnchor = toolkit "UI.UIAnchor"
local BoxCollider = component "LightQz.CommonSystem.Proxy.UPhysics.BoxCollider2DQuick"
local TemplateBinder = component "ZUroz.TemplateBinder.TemplateBinder"

local function merge(fields, more)
    for key, value in pairs(more or {}) do
        fields[key] = value
    end
    return fields
end

-- The fields that make a widget cover the panel at the root of its template, which is the whole screen.
function fullScreen(fields)
    local function side(relative)
        return {target = "", relative = relative, absolute = 0}
    end
    return merge({mIsAnchored = true, mAnchorType = 1, updateAnchors = "eOnUpdate", leftAnchor = side(0),
                  rightAnchor = side(1), bottomAnchor = side(0), topAnchor = side(1)}, fields)
end

-- A field's reference to the node of its own component, or to the node at a path from there. ".." is the parent.
function here(path)
    return {here = path or ""}
end

function collider(width, height)
    return BoxCollider{size = {width, height}}
end

-- The following functions return a node. Its description may have these members, and further components and children:
--     at = {x, y}, size = {width, height}, depth, color, active
--     fields = {...}             further fields of the widget
--     bind = "status"            the name under which scripts address the widget; see `view`
--     bind = {go = "UIButton"}   several names, each with the class of one of the node's components, or "SceneNode"

-- A node with a position. `widget` is optional.
function group(name, spec, widget)
    local at = spec.at or {0, 0}
    local bind = type(spec.bind) == "string" and {[spec.bind] = widget and widget.type or "SceneNode"} or spec.bind
    return node(name){position = {at[1], at[2], 0}, active = spec.active, bind = bind, {widget}, {unpack(spec)}}
end

local function widgetNode(name, spec, Widget, fields)
    local size = spec.size or {100, 100}
    merge(fields, {mWidth = size[1], mHeight = size[2], mDepth = spec.depth, mColor = spec.color})
    return group(name, spec, Widget(merge(fields, spec.fields)))
end

-- Maps the names of the sprites that widgets show to one of these widgets each.
neededSprites = {}

-- sprite("knob", {sprite = "circle", size = {20, 20}}). A sprite is sliced unless `fields` gives another mType.
function sprite(name, spec)
    neededSprites[spec.sprite or "box"] = name
    return widgetNode(name, spec, UISprite, {mAtlas = asset "common", mSpriteName = spec.sprite or "box",
                                             mType = "eSliced"})
end

-- label("title", {text = "Hello", fontSize = 30, pivot = "eLeft"}). Without a size it is as large as its text.
function label(name, spec)
    return widgetNode(name, spec, UILabel, {
        mTrueTypeFont = asset "main", mText = spec.text, mFontSize = spec.fontSize or 20, mPivot = spec.pivot,
        mOverflow = spec.size and "eClampContent" or "eResizeFreely", mColor = colors.text, mDepth = 10,
    })
end

-- button("ok", {text = "OK", bind = "ok"}). A `primary` button is golden. Its label is the child "label".
function button(name, spec)
    local size, depth = spec.size or {180, 48}, spec.depth or 5
    local color = spec.color or spec.primary and colors.gold or colors.plain
    local function shade(factor)
        return {math.min(1, color[1] * factor), math.min(1, color[2] * factor), math.min(1, color[3] * factor), 1}
    end
    return sprite(name, {
        sprite = "button", at = spec.at, size = size, depth = depth, color = color, active = spec.active,
        fields = spec.fields, bind = spec.bind,
        collider(size[1], size[2]),
        UIButton{tweenTarget = here(), hover = shade(1.2), pressed = shade(0.8), duration = 0.08},
        UIButtonScale{hover = {1, 1, 1}, pressed = {0.96, 0.96, 1}, duration = 0.08},
        label("label", {text = spec.text, fontSize = spec.fontSize, at = {0, 1}, depth = depth + 1,
                        color = spec.primary and colors.dark or colors.text}),
        {unpack(spec)},
    })
end

-- A dark window with a thin golden frame.
function window(name, spec)
    return sprite(name, merge({
        color = colors.window, depth = 1,
        [#spec + 1] = sprite("frame", {sprite = "frame", size = spec.size, depth = 2, color = {1, 0.8, 0.45, 0.35}}),
    }, spec))
end

-- A node whose children are positioned from a corner or an edge of the screen, such as "eTopRight" or "eBottom".
function anchored(side, children)
    return node(side){UIAnchor{side = side, runOnlyOnce = false}, children}
end

-- The image keeps its proportions and covers the screen, so its edges are cut off on a screen of another shape.
function backdrop()
    return node "backdrop" {
        UITexture{mTexture = asset "lake", mDepth = -10},
        UIStretch{style = "eFillKeepingRatio", initialSize = {1280, 720}, runOnlyOnce = false},
    }
end

local function join(path, relative)
    for name in relative:gmatch("[^/]+") do
        path = name == ".." and (path:match("(.*)/") or "") or path == "" and name or path .. "/" .. name
    end
    return path
end

-- Returns a copy of the value in which each `here` has become a path from the root.
local function resolve(value, path)
    if type(value) ~= "table" then
        return value
    elseif value.here then
        return join(path, value.here)
    end
    local copy = {}
    for key, member in pairs(value) do
        copy[key] = resolve(member, path)
    end
    return copy
end

local FIRST_TEMPLATE = 115000001

-- Adds a template with a root node of the same name on the UI's layer. Each `bind` in the tree becomes a variable of
-- the root's binder, and the Lua module "Sample.Parts.NAME" maps the names to their component indexes. It replaces an
-- earlier template of that name. Returns the template's resource id.
function view(name, members)
    local root = node(name)(merge({layer = 5}, members))
    local variables, lines, bound = {}, {}, {}
    local function collect(current, path)
        for _, part in ipairs(sortedKeys(current.bind or {})) do
            local class = current.bind[part]
            assert(not bound[part], ("The screen %s binds the name %s twice."):format(name, part))
            bound[part] = true
            for _, candidate in ipairs(current.components or {}) do
                class = candidate.type:match("[^.]*$") == class and candidate.type or class
            end
            variables[#variables + 1] = {Id = #variables + 1, gObj = path, TypeName = class, Alias = part}
            lines[#variables] = ("    %s = %d,\n"):format(part, #variables)
        end
        current.bind, current.components = nil, resolve(current.components, path)
        local taken = {}
        for _, child in ipairs(current.children or {}) do
            local childPath = join(path, child.name)
            assert(not taken[child.name], ("The screen %s has two nodes %s."):format(name, childPath))
            taken[child.name] = true
            collect(child, childPath)
        end
    end
    collect(root, "")
    root.components = root.components or {}
    table.insert(root.components, TemplateBinder{Variables = variables})

    local id = idOf(FIRST_TEMPLATE, name)
    template{id = id, name = name, root = root}
    script("Sample.Parts." .. name, ([[
return setmetatable({
%s}, {__index = function(_, part) error("The screen %s has no part " .. tostring(part) .. ".", 2) end})
]]):format(table.concat(lines), name))
    return id
end

local widget = "at size depth color active fields bind "
options{
    group = "at active bind", sprite = widget .. "sprite", label = widget .. "text fontSize pivot",
    button = widget .. "text fontSize primary", window = widget,
}
