-- Turns content.lua into the files of the installed package and of the origin. program/Baker.cpp runs it and provides
-- the global `tools`. Catalogue rows, sizes, digests and dependencies are derived here.

-- The compiler would save a second, but the baker has been seen to crash or hang with it on rare occasions.
jit.off()

local bundle = require("formats.bundle")
local catalogue = require("formats.catalogue")
local diffpacket = require("formats.diffpacket")
local json = require("formats.json")
local packdesc = require("formats.packdesc")
local settings = require("formats.settings")
local vocabulary = require("vocabulary")

local content = vocabulary.content
local sortedKeys = vocabulary.sortedKeys

-- Returns the resource's file and its extension. Bundles are never compressed.
local function encodeResource(resource)
    if not resource.assets then
        return resource.plain and resource.data or tools.zlib(resource.data), resource.extension
    end
    local assets = {}
    for i, asset in ipairs(resource.assets) do
        local encoded = type(asset.content) == "table" and json(asset.content) or asset.content
        assets[i] = {name = asset.name, kind = asset.kind, content = encoded}
    end
    return bundle(assets), resource.extension or ".assetbundle"
end

local function findOwner(assetName)
    for _, id in ipairs(sortedKeys(content.resources)) do
        local resource = content.resources[id]
        -- A material is a file of its own, and is its only asset.
        for _, asset in ipairs(resource.assets or {resource.type == "material" and resource or nil}) do
            if asset.name == assetName then
                return resource
            end
        end
    end
    error("No resource has the asset " .. assetName .. ".")
end

-- The relation table has the owner's id and 16 lists. These are the positions of the lists of ids, by resource type.
local relationColumns = {material = 4, tex = 5, uitex = 5, uiatlas = 14, font = 14, wgt = 16}
local relationTypes = {"int"}
for column = 2, 17 do
    relationTypes[column] = "string"
end

-- The types that scripts and widgets load by the name of the resource.
local loadedByName = {wgt = true, effect = true, uiatlas = true, uitex = true}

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
    search(resource.assets or resource.tree)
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

-- Returns the table with only the last of several rows for the same thing, which a release may describe anew.
local function withLatestRows(source)
    local positions, rows = {}, {}
    for _, row in ipairs(source.rows) do
        local position = positions[row[1]] or #rows + 1
        positions[row[1]], rows[position] = position, row
    end
    return {name = source.name, types = source.types, rows = rows}
end

-- The files of the latest version that has been written: resources by id, and scripts by path. Each resource is {id,
-- name, extension, type, version, data, changedIn}; the last member is the version that brought its present data.
local publishedResources, publishedScripts = {}, {}

-- Brings `publishedResources` up to this version, and returns the file of its catalogue.
local function encodeResources(version)
    -- The catalogue lists itself, but cannot know its own size or digest.
    local rows = {{1, "resinfo", 0, version, "bytes/", "resinfo", 0, "0", ""}}
    local relations, templates, owners = {}, {}, {}
    for _, id in ipairs(sortedKeys(content.resources)) do
        local resource = content.resources[id]
        local data, extension = encodeResource(resource)
        local file, name = publishedResources[id], resource.folder .. resource.name
        if not file or file.data ~= data or file.name ~= name or file.extension ~= extension then
            file = {id = id, name = name, extension = extension, type = resource.type,
                    version = file and version or resource.version or version, data = data, changedIn = version}
            publishedResources[id] = file
        end
        local path = ("%s%s of version %d"):format(name, extension, file.version)
        assert(not owners[path], ("The resources %s and %d both have the file %s."):format(owners[path], id, path))
        owners[path] = id
        rows[#rows + 1] = {id, resource.name, #data, file.version, resource.folder, resource.type, resource.extra or 0,
                           tools.md5(data), ""}
        relations[#relations + 1] = relationRow(resource)
        if loadedByName[resource.type] then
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
        local source = content.tables[name]
        tables[#tables + 1] = source.derived and withLatestRows(source) or source
    end
    return {id = 1, name = "bytes/resinfo", extension = ".bytes", type = "resinfo", version = version,
            data = tools.zlib(catalogue(tables))}
end

-- Writes the diff between two versions of the resources, with one part for each file. Returns its line for the list.
local function publishDiff(from, to, catalogueFile)
    local size, parts = 0, {}
    local function add(file)
        local part = diffpacket{file}
        tools.write(("origin/diff_%dto%d_%d.zip"):format(from, to, #parts), part)
        size, parts[#parts + 1] = size + #part, tools.md5(part) .. " " .. #part
    end
    for _, id in ipairs(sortedKeys(publishedResources)) do
        if publishedResources[id].changedIn > from then
            add(publishedResources[id])
        end
    end
    add(catalogueFile)
    return ("%d %d %d %d %s"):format(from, to, size, #parts, table.concat(parts, " "))
end

-- Each version since the package's gets a diff of its own, because a player may have skipped some.
local function publishResources(version)
    local catalogueFile, list = encodeResources(version), {}
    for from = content.settings.resVersion, version - 1 do
        list[#list + 1] = publishDiff(from, version, catalogueFile)
    end
    tools.write(("origin/version_list_%d.txt"):format(version), table.concat(list, "\n"))
end

-- Writes a package stream to the origin. `files` maps paths to contents. Returns it and its line for a version list.
local function publishPackage(name, from, to, files)
    local paths, contents = sortedKeys(files), {}
    for i, path in ipairs(paths) do
        contents[i] = files[path]
    end
    local package = tools.luaPackage(paths, contents)
    tools.write("origin/" .. name:format(from, to), package)
    return package, ("%d %d %d %s\n"):format(from, to, #package, tools.md5(package):lower())
end

-- Writes the whole Lua package and the diff from the previous version, if there is one. Returns the whole package.
local function publishScripts(version)
    -- The client requires these modules at every boot. Those that the game does not use define an empty table.
    for _, module in ipairs(tools.requiredModules()) do
        local path = module:gsub("%.", "/") .. ".lua"
        content.scripts[path] = content.scripts[path] or module:match("[^.]*$") .. " = {}\n"
    end
    local all, changed = {}, {}
    for name, source in pairs(content.scripts) do
        local path = "Scripts/" .. name  -- where the client looks if it unpacks the scripts into separate files
        all[path] = tools.scramble(source, content.settings.publicKey)
        changed[path] = all[path] ~= publishedScripts[path] and all[path] or nil
    end
    local package, list = publishPackage("LuaDiff64_%dto%d.zip", 0, version, all)
    if next(publishedScripts) then
        list = list .. select(2, publishPackage("LuaDiff64_%dto%d.zip", version - 1, version, changed))
    end
    tools.write(("origin/LuaDiff64_0to%d.txt"):format(version), table.concat(sortedKeys(all), "\n"))
    tools.write(("origin/version_list_64_%d.txt"):format(version), list)
    publishedScripts = all
    return package
end

local function writePackage()
    local function write(file)
        tools.write("package/" .. file.name .. file.extension, file.data)
    end
    write(encodeResources(content.settings.resVersion))
    for _, id in ipairs(sortedKeys(publishedResources)) do
        write(publishedResources[id])
    end
    tools.write("package/origin_lua64.zip", publishScripts(content.settings.luaVersion))
    tools.write("package/buildconfig.txt", settings(content.settings))
    tools.write("package/pack_desc.Qz", packdesc())
    for path, file in pairs(content.files) do
        tools.write("package/" .. path, file)
    end
end

-- `versions` has the lines of the start configuration with the current versions, and is raised to the new release.
local function publishRelease(release, versions)
    local function raise(key)
        versions[key] = (versions[key] or 0) + 1
        return versions[key]
    end
    release.change()
    publishResources(raise "resVersion")
    publishScripts(raise "luaVersion")
    if release.codeModule then
        tools.write(("origin/GameCode_%d.dll"):format(raise "codeVersion"),
                    release.codeModule .. tools.signature(release.codeModule))
    end
    if release.nativeLibrary then
        local version = raise "nlib_code_v"
        local _, list = publishPackage("nlibDiff_%dto%d_x86_64.zip", 0, version, release.nativeLibrary)
        tools.write(("origin/version_list_%d_x86_64.txt"):format(version), list)
    end
end

-- `changes` is a further description that runs after content.lua.
function Bake(changes)
    content.settings.codePublicKey = tools.publicKey():gsub(".", function(byte) return ("%02x"):format(byte:byte()) end)
    vocabulary.describe(tools.read("content.lua"), "content.lua")
    vocabulary.describe(changes, "changes")
    writePackage()

    local versions = content.startconfig
    versions.luaVersion, versions.resVersion = content.settings.luaVersion, content.settings.resVersion
    -- No diff leads to the installed version, so its list has an entry without parts.
    tools.write(("origin/version_list_%d.txt"):format(versions.resVersion), ("0 %d 0 0"):format(versions.resVersion))
    for _, release in ipairs(content.releases) do
        publishRelease(release, versions)
    end
    tools.write("origin/ver.txt", "0")
    tools.write("origin/start_config.txt", settings(versions))
end
