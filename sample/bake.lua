-- Turns content.lua into the files of the installed package and of the origin. program/Baker.cpp runs it and provides
-- the global `tools`. Catalogue rows, sizes, digests and dependencies are derived here.

-- `image.paint` receives another function for each image. With the default limit, the compiler gives up after the first
-- hundred, and the images of the 2D game take twice as long.
jit.opt.start("maxside=1000")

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

local function findOwner(assetName, user)
    for _, id in ipairs(sortedKeys(content.resources)) do
        local resource = content.resources[id]
        -- A material is a file of its own, and is its only asset.
        for _, asset in ipairs(resource.assets or {resource.type == "material" and resource or nil}) do
            if asset.name == assetName then
                return resource
            end
        end
    end
    error(("No resource has the asset %s, which %s uses."):format(assetName, user.name), 0)
end

-- The relation table has the owner's id and 16 lists. These are the positions of the lists of ids, by resource type.
local relationColumns = {material = 4, tex = 5, uitex = 5, uiatlas = 14, font = 14, wgt = 16}
local relationTypes = {"int"}
for column = 2, 17 do
    relationTypes[column] = "string"
end

-- Returns the row that lists the resources whose assets the resource refers to, or nil if there are none.
local function relationRow(resource)
    local needed = {}
    local function search(value)
        if type(value) == "table" then
            local owner = value.asset and findOwner(value.asset, resource)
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

-- The latest version that has been published: resources by id, and scripts by path. Each resource is {id, name,
-- extension, type, version, data, changedIn, family}; `changedIn` is the version that brought its present data.
local publishedResources, publishedScripts = {}, {}

local function encodeResources(version)
    -- The catalogue lists itself, but cannot know its own size or digest.
    local rows = {{1, "resinfo", 0, version, "bytes/", "resinfo", 0, "0", ""}}
    local relations, templates, owners, files = {}, {}, {}, {}
    for _, id in ipairs(sortedKeys(content.resources)) do
        local resource = content.resources[id]
        local data, extension = encodeResource(resource)
        local file, name = publishedResources[id], resource.folder .. resource.name
        if not file or file.data ~= data or file.name ~= name or file.extension ~= extension then
            file = {id = id, name = name, extension = extension, type = resource.type,
                    version = file and version or resource.version or version, data = data, changedIn = version,
                    family = content.isExtra[id] and content.settings.hotload and "_b" or "_a"}
        end
        files[id] = file
        local path = ("%s%s of version %d"):format(name, extension, file.version)
        assert(not owners[path], ("The resources %s and %d both have the file %s."):format(owners[path], id, path))
        owners[path] = id
        rows[#rows + 1] = {id, resource.name, #data, file.version, resource.folder, resource.type, resource.extra or 0,
                           tools.md5(data), ""}
        relations[#relations + 1] = relationRow(resource)
        if vocabulary.loadedByName[resource.type] then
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
    files[1] = {id = 1, name = "bytes/resinfo", extension = ".bytes", type = "resinfo", version = version,
                data = tools.zlib(catalogue(tables)), changedIn = version, family = "_a"}
    publishedResources = files
end

-- Resource diffs come in families, which are the suffixes of their names. A client whose package has an extra pack asks
-- for "_a", and for "_b" once it has the pack. Others ask for "", which has all resources. This maps each family to the
-- version of the first package that asks for it.
local families = {}

-- Returns the resources of a family that later versions than `since` have brought.
local function resourcesSince(since, family)
    local files = {}
    for _, id in ipairs(sortedKeys(publishedResources)) do
        local file = publishedResources[id]
        if file.changedIn > since and (family == "" or family == file.family) then
            files[#files + 1] = file
        end
    end
    return files
end

-- Writes the files to the origin in parts of at least this size. Returns a list with the size and the MD5 of each part.
local function publishParts(name, files, leastSize)
    local parts, pending, size = {}, {}, 0
    for i, file in ipairs(files) do
        pending[#pending + 1], size = file, size + #file.data
        if size >= leastSize or i == #files then
            local part = diffpacket(pending)
            tools.write(("origin/%s_%d.zip"):format(name, #parts), part)
            parts[#parts + 1], pending, size = {size = #part, md5 = tools.md5(part)}, {}, 0
        end
    end
    return parts
end

-- Writes the diff between two versions of the resources. Returns its line for the list.
local function publishDiff(from, to, family)
    local files, size, fields = resourcesSince(from, family), 0, {}
    if family == "_a" then
        files[#files + 1] = {id = 0, name = "pack_desc", type = "custom", version = to,
                             data = packdesc(resourcesSince(0, "_b"), {})}
    end
    local oneForEachFile = 0
    for i, part in ipairs(publishParts(("diff%s_%dto%d"):format(family, from, to), files, oneForEachFile)) do
        size, fields[i] = size + part.size, (" %s %d"):format(part.md5, part.size)
    end
    return ("%d %d %d %d%s"):format(from, to, size, #fields, table.concat(fields))
end

-- Each version since the first package gets a diff of its own, because a player may have skipped some.
local function publishDiffs(version)
    for family, first in pairs(families) do
        -- No diff leads to the version of the first package, so its list has an entry without parts.
        local list = {first == version and ("0 %d 0 0"):format(version) or nil}
        for from = first, version - 1 do
            list[#list + 1] = publishDiff(from, version, family)
        end
        tools.write(("origin/version_list%s_%d.txt"):format(family, version), table.concat(list, "\n"))
    end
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

-- The client rests for a moment after each part of an extra pack, so small files share one.
local EXTRA_PART_SIZE = 8 * 2 ^ 20

-- The files of the package that new players install, by path.
local packageFiles = {}

-- Makes the latest version that package, and publishes its extra pack.
local function replacePackage(versions, scripts)
    local extra = resourcesSince(0, "_b")
    local extraParts = publishParts("origin_b_v" .. versions.resVersion, extra, EXTRA_PART_SIZE)
    content.settings.luaVersion, content.settings.resVersion = versions.luaVersion, versions.resVersion
    content.settings.is_split_res = #extra > 0 or content.settings.is_split_res
    for _, family in ipairs(content.settings.is_split_res and {"_a", "_b"} or {""}) do
        families[family] = families[family] or versions.resVersion
    end

    packageFiles = {
        ["origin_lua64.zip"] = scripts,
        ["buildconfig.txt"] = settings(content.settings),
        ["pack_desc.Qz"] = packdesc(extra, extraParts),
    }
    for _, file in ipairs(resourcesSince(0, "_a")) do
        local path = file.name .. file.extension
        assert(not packageFiles[path], "Two resources of the package have the file " .. path .. ".")
        packageFiles[path] = file.data
    end
    for path, file in pairs(content.files) do
        packageFiles[path] = file
    end
end

-- Publishes what is described now. `versions` has the lines of the start configuration.
local function publish(versions, replacesPackage)
    encodeResources(versions.resVersion)
    local scripts = publishScripts(versions.luaVersion)
    if replacesPackage then
        replacePackage(versions, scripts)
    end
    publishDiffs(versions.resVersion)
end

local function publishRelease(release, versions)
    local function raise(key)
        versions[key] = (versions[key] or 0) + 1
        return versions[key]
    end
    release.change()
    raise "resVersion"
    raise "luaVersion"
    publish(versions, release.package)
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

    local versions = content.startconfig
    versions.luaVersion, versions.resVersion = content.settings.luaVersion, content.settings.resVersion
    publish(versions, true)
    for _, release in ipairs(content.releases) do
        publishRelease(release, versions)
    end
    for path, file in pairs(packageFiles) do
        tools.write("package/" .. path, file)
    end
    tools.write("origin/ver.txt", "0")
    tools.write("origin/start_config.txt", settings(versions))
end
