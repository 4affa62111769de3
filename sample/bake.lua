-- Turns content.lua into the files of the installed package and of the origin. program/Baker.cpp runs it and provides
-- the global `tools`. Catalogue rows, sizes, digests and dependencies are derived here.
local bundle = require("formats.bundle")
local catalogue = require("formats.catalogue")
local json = require("formats.json")
local packdesc = require("formats.packdesc")
local settings = require("formats.settings")
local vocabulary = require("vocabulary")

local content = vocabulary.content
local sortedKeys = vocabulary.sortedKeys

-- Returns the resource's file and its extension. Bundles are stored as they are; all other files are compressed.
local function encodeResource(resource)
    if not resource.assets then
        return tools.zlib(resource.data), resource.extension
    end
    local assets = {}
    for i, asset in ipairs(resource.assets) do
        local encoded = type(asset.content) == "table" and json(asset.content) or asset.content
        assets[i] = {name = asset.name, kind = asset.kind, content = encoded}
    end
    return bundle(assets), ".assetbundle"
end

local function findOwner(assetName)
    for _, id in ipairs(sortedKeys(content.resources)) do
        for _, asset in ipairs(content.resources[id].assets or {}) do
            if asset.name == assetName then
                return content.resources[id]
            end
        end
    end
    error("No resource has the asset " .. assetName .. ".")
end

-- The relation table has the owner's id and 16 lists. These are the positions of the lists of ids, by resource type.
local relationColumns = {tex = 5, uitex = 5, uiatlas = 14, font = 14, wgt = 16}
local relationTypes = {"int"}
for column = 2, 17 do
    relationTypes[column] = "string"
end

-- Returns the row that lists the resources whose assets the resource refers to, or nil if there are none.
local function relationRow(resource)
    local needed = {}
    local function search(value)
        if type(value) == "table" then
            local owner = value.asset and findOwner(value.asset)
            if owner and owner ~= resource then
                needed[owner.id] = owner
            end
            for _, member in pairs(value) do
                search(member)
            end
        end
    end
    search(resource.assets)
    if next(needed) == nil then
        return nil
    end

    local row = {resource.id}
    for column = 2, #relationTypes do
        row[column] = ""
    end
    for _, id in ipairs(sortedKeys(needed)) do
        local column = relationColumns[needed[id].type]
        row[column] = row[column] == "" and tostring(id) or row[column] .. "_" .. id
    end
    return row
end

local function writeResources()
    -- The catalogue lists itself, but cannot know its own size or digest.
    local rows = {{1, "resinfo", 0, content.settings.resVersion, "bytes/", "resinfo", 0, "0", ""}}
    local relations, templates = {}, {}
    for _, id in ipairs(sortedKeys(content.resources)) do
        local resource = content.resources[id]
        local file, extension = encodeResource(resource)
        tools.write("package/" .. resource.folder .. resource.name .. extension, file)
        rows[#rows + 1] = {id, resource.name, #file, resource.version or 1, resource.folder, resource.type,
                           resource.extra or 0, tools.md5(file), ""}
        relations[#relations + 1] = relationRow(resource)
        if resource.type == "wgt" then
            templates[#templates + 1] = {resource.name, id}
        end
    end

    local tables = {
        {name = "resinfo", rows = rows, inlineColumn = 8,
         types = {"int", "string", "int", "int", "string", "string", "int", "string", "string"}},
        {name = "resourcereleaseship", rows = relations, types = relationTypes},
        {name = "uiinfo", rows = templates, types = {"string", "int"}},
    }
    for _, name in ipairs(sortedKeys(content.tables)) do
        content.tables[name].name = name
        tables[#tables + 1] = content.tables[name]
    end
    tools.write("package/bytes/resinfo.bytes", tools.zlib(catalogue(tables)))
end

-- Writes the Lua package, and what the origin needs to deliver it to a client that has none.
local function writeScripts()
    -- The client requires these modules at every boot. Those that the game does not use define an empty table.
    for _, module in ipairs(tools.requiredModules()) do
        local path = module:gsub("%.", "/") .. ".lua"
        content.scripts[path] = content.scripts[path] or module:match("[^.]*$") .. " = {}\n"
    end
    local paths, files = sortedKeys(content.scripts), {}
    for i, path in ipairs(paths) do
        files[i] = tools.scramble(content.scripts[path], content.settings.publicKey)
    end
    local package = tools.luaPackage(paths, files)
    tools.write("package/origin_lua64.zip", package)

    local version = content.settings.luaVersion
    tools.write(("origin/LuaDiff64_0to%d.zip"):format(version), package)
    tools.write(("origin/LuaDiff64_0to%d.txt"):format(version), table.concat(paths, "\n"))
    tools.write(("origin/version_list_64_%d.txt"):format(version),
                ("0 %d %d %s\n"):format(version, #package, tools.md5(package):lower()))
end

local function writeConfiguration()
    tools.write("package/buildconfig.txt", settings(content.settings))
    tools.write("package/pack_desc.Qz", packdesc())
    tools.write("origin/ver.txt", "0")
    tools.write("origin/start_config.txt",
                settings{luaVersion = content.settings.luaVersion, resVersion = content.settings.resVersion})
end

-- `changes` is a further description that runs after content.lua.
function Bake(changes)
    vocabulary.describe(tools.read("content.lua"), "content.lua")
    vocabulary.describe(changes, "changes")
    writeResources()
    writeScripts()
    writeConfiguration()
    for path, file in pairs(content.files) do
        tools.write("package/" .. path, file)
    end
end
