-- The functions with which content.lua describes the game. They collect the description, and bake.lua turns it into
-- files. Every resource takes an `id` and a `name`, and optionally a `folder` and a `version`.
local bytes = require("formats.bytes")
local csv = require("formats.csv")
local image = require("formats.image")
local particles = require("formats.particles")
local template = require("formats.template")

local content = {resources = {}, isExtra = {}, tables = {}, settings = {}, startconfig = {}, scripts = {}, files = {}, releases = {}}
local words = setmetatable({image = image}, {__index = _G})

local isChecked = false  -- whether one of the functions runs that `words.options` has changed

-- Calls a function of a file of descriptions. An error gets the line of that file which led to it, as its head.
local function run(description)
    local file = debug.getinfo(description, "S").source
    local function locate(message)
        if message:find("\nstack traceback:", 1, true) then
            return message  -- An included file has located it.
        end
        local level, frame = 1, nil
        repeat
            level = level + 1
            frame = debug.getinfo(level, "Sl")
        until not frame or frame.source == file  -- There is none after a tail call.
        local line = frame and ("%s:%d: "):format(frame.short_src, frame.currentline) or ""
        message = message:gsub("^vocabulary:%d+: ", "")  -- the line of a check in this file
        return debug.traceback(message:sub(1, #line) == line and message or line .. message, 2)
    end
    isChecked = false
    local succeeded, message = xpcall(description, locate)
    if not succeeded then
        error(message, 0)
    end
end

-- Runs Lua code with these functions as its globals.
local function describe(code, name)
    run(assert(load(code, "@" .. name, "t", words)))
end

-- Runs another file of descriptions below sample/.
function words.include(path)
    describe(tools.read(path), path)
end

local inExtraPack = false

-- The same, but the resources of that file come with the extra pack, which the client downloads while the player is in
-- the game. Without the setting `hotload`, they stay in the package. Tables, scripts and what was described before always
-- do, so a new sound does not take the bank with all sounds along.
function words.extrapack(path)
    inExtraPack = true
    words.include(path)
    inExtraPack = false
end

function words.sortedKeys(map)
    local keys = {}
    for key in pairs(map) do
        keys[#keys + 1] = key
    end
    table.sort(keys)
    return keys
end

-- Checks of the descriptions -----------------------------------------------------------------------------------------

-- Raises an error unless the name is in the list, which is a string such as "at size color".
function words.checkName(what, name, list)
    if not (" " .. list .. " "):find(" " .. tostring(name) .. " ", 1, true) then
        error(("\"%s\" is no %s. These are: %s"):format(name, what, list), 0)
    end
end

-- Makes it an error to read an unknown name from the map.
function words.strict(what, map)
    return setmetatable(map, {__index = function(_, name)
        words.checkName(what, name, table.concat(words.sortedKeys(map), " "))
    end})
end

-- Checks the names of the description's members against such a list.
function words.checkOptions(what, description, options)
    for option in pairs(description) do
        if type(option) == "string" then
            words.checkName("option of " .. what, option, options)
        end
    end
end

local function leave(...)
    isChecked = false
    return ...
end

-- Makes functions check the first table that they receive: options{sound = "name notes"}. `members` has the options of
-- its members, or of the elements of those: {notes = "key level"}. The calls between such functions are not checked, so
-- that they may pass their descriptions on.
function words.options(lists, members)
    local function check(name, description)
        words.checkOptions(name, description, lists[name])
        for member, options in pairs(members or {}) do
            local value = description[member] or {}
            words.checkOptions(member, value, options)
            for _, element in ipairs(value) do
                words.checkOptions(member, element, options)
            end
        end
    end
    for name in pairs(lists) do
        local call = words[name]
        words[name] = function(first, ...)
            if isChecked then
                return call(first, ...)
            end
            check(name, type(first) == "table" and first or ...)
            isChecked = true
            return leave(call(first, ...))
        end
    end
end

-- Resources ----------------------------------------------------------------------------------------------------------

-- The types that scripts and widgets load by the name of the resource. They share one list of names.
local loadedByName = {wgt = true, effect = true, uiatlas = true, uitex = true}

-- Adds a resource of any type. Its file is a bundle of `assets`, each {name, kind, content}, or else the string `data`
-- with the file name `extension`, which is compressed unless the resource is `plain`. It replaces an earlier resource
-- with the same id, whose name may differ only in a release. `extra` is the extra value of its catalogue row. The
-- resources that own the assets which `tree` refers to are loaded before it.
function words.resource(resource)
    assert(type(resource.id) == "number" and resource.name and resource.type,
           "A resource needs a number as its id, a name and a type.")
    local path = (resource.folder or "") .. resource.name
    assert(path == path:lower(), "The name " .. path .. " must be in lower case.")
    local earlier = content.resources[resource.id]
    assert(not earlier or earlier.type == resource.type and (words.inRelease or earlier.name == resource.name),
           ("%s has the id %d of %s."):format(resource.name, resource.id, earlier and earlier.name or ""))
    for id, other in pairs(loadedByName[resource.type] and content.resources or {}) do
        assert(id == resource.id or other.name ~= resource.name or not loadedByName[other.type],
               ("The resources %d and %d are both loaded by the name %s."):format(id, resource.id, resource.name))
    end
    if not earlier then
        -- The client loads the resources with small ids at its start. One of them is the list of all skills.
        content.isExtra[resource.id] = inExtraPack and resource.id >= 1000
    end
    content.resources[resource.id] = resource
end

local idsByName = {}  -- for each range of ids, by its first id

-- Returns the id of a name in the range that starts with `first`. Names get their ids in the order of their first
-- descriptions. What is described again keeps its id, so a release replaces it.
function words.idOf(first, name)
    local ids = idsByName[first] or {}
    idsByName[first] = ids
    if not ids[name] then
        table.insert(ids, name)
        ids[name] = first + #ids - 1
    end
    return ids[name]
end

local function addBundle(spec, type, folder, assets)
    words.resource{id = spec.id, name = spec.name, type = type, folder = spec.folder or folder, version = spec.version,
                   assets = assets}
end

local function imageAsset(name, source, tiling)
    return {name = name, kind = tiling and "tilingImage" or "image", content = image.encode(source)}
end

-- texture{id = 9, name = "errortex", image = image.solid(1, 0, 1)}. With `tiling = true` it repeats. It returns its
-- argument, for effects to refer to.
function words.texture(spec)
    addBundle(spec, "tex", "texture/", {imageAsset(spec.name, spec.image, spec.tiling)})
    return spec
end

-- The same for a texture of the UI. Trees refer to it as asset(name), and scripts load it by its name.
function words.uitexture(spec)
    addBundle(spec, "uitex", "ui/texture/", {imageAsset(spec.name, spec.image)})
end

-- font{id = 61, name = "main", family = "DejaVu Sans"}. Trees refer to it as asset(name).
function words.font(spec)
    addBundle(spec, "font", "ui/font/", {{name = spec.name, kind = "font", content = spec.family}})
end

-- template{id = 115000002, name = "login", root = node "login" {...}}. Scripts load it by its name.
function words.template(spec)
    addBundle(spec, "wgt", "ui/", {{name = spec.name, kind = "tree", content = spec.root}})
end

-- atlas{id = 116000001, name = "common", sprites = {{name = "button", image = ..., border = 12}}}. A border is one
-- number or {left, right, top, bottom}. Trees refer to the atlas as asset(name). The optional `needed` maps the names of
-- sprites that it must have to the widgets that show them.
function words.atlas(spec)
    local images, sprites, missing = {}, {}, {}
    for name, widget in pairs(spec.needed or {}) do
        missing[name] = widget
    end
    for i, sprite in ipairs(spec.sprites) do
        images[i], missing[sprite.name] = sprite.image, nil
    end
    local name, widget = next(missing)
    assert(not name, ("The atlas lacks the sprite %s of the widget %s."):format(name, widget))
    local packed, corners = image.pack(images)
    for i, sprite in ipairs(spec.sprites) do
        local border = sprite.border or 0
        if type(border) == "number" then
            border = {border, border, border, border}
        end
        sprites[i] = {name = sprite.name, x = corners[i].x, y = corners[i].y,
                      width = sprite.image.width, height = sprite.image.height,
                      borderLeft = border[1], borderRight = border[2], borderTop = border[3], borderBottom = border[4]}
    end

    local UIAtlas = words.component("LightQz.CommonSystem.UICommon.UI.UIAtlas")
    local textureName = spec.name .. "_texture"
    local root = words.node(spec.name){
        materials = {atlas = {shader = "Unlit/Transparent Colored", textures = {_MainTex = words.asset(textureName)}}},
        UIAtlas{material = {material = "atlas"}, mSprites = sprites},
    }
    addBundle(spec, "uiatlas", "ui/atlas/",
              {imageAsset(textureName, packed), {name = spec.name, kind = "tree", content = root}})
end

-- The bundle with a shader for each row of the table "shaderindex", which must have been added before.
function words.shaders(spec)
    local assets = {}
    for i, row in ipairs(content.tables.shaderindex.rows) do
        local shaderName, path = row[1], row[4]
        assets[i] = {name = path, kind = "shader", content = shaderName}
    end
    addBundle(spec, "shader", "bytes/", assets)
end

-- Node trees, as described in src/runtime/bundle/NodeTree.h ----------------------------------------------------------

-- local Camera = component "NativeEngine.Camera" names a type; Camera{depth = 1} is then a component with its fields.
function words.component(type)
    return function(fields)
        return {type = type, fields = next(fields) and fields or nil}
    end
end

-- node "panel" {layer = 5, Camera{depth = 1}, node "child" {}}: properties by name, components and children in order.
-- A plain list among them, such as a helper function may return, stands for its elements.
function words.node(name)
    return function(members)
        words.checkOptions("node", members, "active layer tag position rotation scale materials bind")
        local node = {name = name}
        local function add(list)
            for _, member in ipairs(list) do
                local key = member.type and "components" or member.name and "children"
                if key then
                    node[key] = node[key] or {}
                    table.insert(node[key], member)
                else
                    add(member)
                end
            end
        end
        add(members)
        for key, value in pairs(members) do
            if type(key) == "string" then
                node[key] = value
            end
        end
        return node
    end
end

-- A field's reference to an asset, or to the node at `path` in it. The resource that has the asset is loaded first.
function words.asset(name, path)
    return {asset = name, path = path}
end

-- Effects ------------------------------------------------------------------------------------------------------------

-- effect{id = 30000001, name = "sparks", root = node "sparks" {particles{...}}}. It is stored as a token stream, so its
-- components are those below. Scripts load it by its name, like a template.
function words.effect(spec)
    words.resource{id = spec.id, name = spec.name, type = "effect", folder = spec.folder or "effect/",
                   version = spec.version, data = template.encode(spec.root), extension = ".Qz", plain = true,
                   tree = spec.root}
end

-- Returns {name, id} of a shader of the table "shaderindex".
function words.findShader(name)
    for _, row in ipairs(content.tables.shaderindex.rows) do
        if row[1] == name then
            return {name = name, id = tonumber(row[2])}
        end
    end
    error("The table shaderindex lacks the shader " .. name .. ".")
end

-- A particle system. A pair of numbers is a range from which each particle draws its value.
--     shader = "name", texture = texture{...}
--     rate = 10, box = {width, height, depth}        particles per second, and where they appear
--     lifetime, size, velocity = {x = ..., y = ...}
--     colors = {{time, red, green, blue, alpha}}     over a particle's life, from 0 to 1
-- These are optional, as are `rate`, `box` and `velocity`:
--     burst = 20                                     particles that appear once, in place of a loop
--     trailing = 10                                  particles for each metre that it moves; they stay behind
--     radius, speed, gravity, drag                   they appear in a sphere and fly outwards; drag is from 0 to 1
--     growth = {from, to}, tumbled = true            the factor of the size over a life, and a random angle
--     flat = true, stretch = 0.05                    they lie level, or are as long as their way in so many seconds
function words.particles(spec)
    local settings = setmetatable({shader = words.findShader(spec.shader)}, {__index = spec})
    return {type = "particles", encode = template.outer(542, particles(settings)),
            needs = words.asset(spec.texture.name)}
end

-- Tables, settings, scripts, files -----------------------------------------------------------------------------------

-- Adds tables/NAME.csv to the catalogue pack.
function words.csv(name)
    local path = "tables/" .. name .. ".csv"
    content.tables[name] = csv.parse(tools.read(path), path)
end

-- Adds a table whose rows are derived from other descriptions. Returns the function that adds a row. Of the rows with
-- the same first value, the last one counts.
function words.derivedTable(name, types)
    local rows = {}
    content.tables[name] = {types = types, rows = rows, derived = true}
    return function(row)
        csv.checkRow("The table " .. name, types, row)
        rows[#rows + 1] = row
    end
end

-- Lists the shader properties that materials name by number. `propertyIds` then maps the names to these numbers.
function words.shaderproperties(names)
    local number = 0
    words.propertyIds = {}
    content.tables.shaderpropertyinfo = {body = bytes.list(names, function(name)
        number = number + 1
        words.propertyIds[name] = number
        return bytes.string(name) .. bytes.int(number)
    end)}
end

-- Sets lines of "buildconfig.txt".
function words.settings(settings)
    for key, value in pairs(settings) do
        content.settings[key] = value
    end
end

-- Sets lines of "start_config.txt" on the origin.
function words.startconfig(lines)
    for key, value in pairs(lines) do
        content.startconfig[key] = value
    end
end

-- Adds a module to the Lua package, or replaces one: script("Core.Main.LuaGlobal", source).
function words.script(module, source)
    content.scripts[module:gsub("%.", "/") .. ".lua"] = source
end

-- Adds all files of a folder below sample/ to the Lua package.
function words.scripts(folder)
    local paths = tools.list(folder)
    assert(#paths > 0, "There are no files in the folder " .. folder .. ".")
    for _, path in ipairs(paths) do
        content.scripts[path] = tools.read(folder .. "/" .. path)
    end
end

-- Puts a file into the package that the client reads by its path and not through the catalogue.
function words.file(path, data)
    content.files[path] = data
end

-- Updates ------------------------------------------------------------------------------------------------------------

-- Publishes the next version of scripts and resources on the origin. `change` is called after the package has been
-- written, and describes with the functions above what is new or different. Optionally, `codeModule` is the content of
-- a new code module, and `nativeLibrary` maps the paths of a new native library's files to their contents. With
-- `package = true`, new players install this version in place of an earlier one.
function words.release(spec)
    local change = spec.change
    spec.change = function()
        words.inRelease = true
        run(change)
    end
    content.releases[#content.releases + 1] = spec
end

-- Removes a file that an earlier version has: remove "ui/hello.assetbundle", or the script remove "Sample/Hello.lua".
function words.remove(path)
    local found = content.scripts[path] ~= nil
    content.scripts[path] = nil
    for id, resource in pairs(content.resources) do
        if resource.folder .. resource.name .. (resource.extension or ".assetbundle") == path then
            content.resources[id], found = nil, true
        end
    end
    assert(found, "There is no file " .. path .. ".")
end

words.options({
    resource = "id name type folder extension version data assets plain extra tree",
    texture = "id name image folder version tiling",
    uitexture = "id name image folder version",
    font = "id name family folder version",
    template = "id name root folder version",
    atlas = "id name sprites needed folder version",
    shaders = "id name folder version",
    effect = "id name root folder version",
    particles = "shader texture rate box lifetime size velocity colors burst trailing radius speed gravity drag growth " ..
        "tumbled flat stretch",
    release = "change codeModule nativeLibrary package",
}, {sprites = "name image border"})

return {content = content, describe = describe, loadedByName = loadedByName, sortedKeys = words.sortedKeys}
