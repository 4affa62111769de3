-- Login scenes. They are not maps, but node trees in bundles that carry their own meshes, images and animations.
local encodeBundle = require("formats.bundle")
local encodeMesh = require("formats.bundlemesh")
local json = require("formats.json")

local MeshFilter, MeshRenderer = component "NativeEngine.MeshFilter", component "NativeEngine.MeshRenderer"
local SkinnedRenderer = component "NativeEngine.SkinnedMeshRenderer"
local SceneData = component "OriginLoad.SceneData"

local Stage = {}
Stage.__index = Stage

-- Begins a scene. The functions of the result add assets to it, and `write` ends it.
function stage(name)
    return setmetatable({name = name, assets = {}, materials = {}}, Stage)
end

function Stage:add(name, kind, content)
    table.insert(self.assets, {name = name, kind = kind, content = content})
    return asset(name)
end

-- Returns references to the mesh and the material of a model's part. They are stored once.
function Stage:part(model, part)
    local name, look = model.name .. "_" .. part.name, materials[part.material]
    if not self.materials[name] then
        self:add(name, "mesh", encodeMesh(part.mesh))
        local texture = part.image and
            self:add(name .. "_image", look.tile and "tilingImage" or "image", image.encode(part.image))
        self.materials[name] = {shader = look.shader, queue = look.queue, floats = look.numbers,
                                textures = {_MainTex = texture}}
    end
    return asset(name), {material = name}
end

-- Returns a node that shows the rigid model of that name. `members` are those of any node.
function Stage:prop(name, members)
    for _, part in ipairs(models[name].parts) do
        local mesh, material = self:part(models[name], part)
        table.insert(members, node(part.name){MeshFilter{sharedMesh = mesh}, MeshRenderer{sharedMaterial = material}})
    end
    return node(name)(members)
end

-- Returns the nodes of a figure's skeleton and parts, which must become children of the node at `path`. `held` maps
-- the names of joints to nodes that hang on them.
function Stage:figure(name, path, held)
    local model, joints, bones = models[name], {}, {}
    for i, joint in ipairs(model.skeleton.joints) do
        joints[i], bones[i] = {name = joint.name, position = joint.position, children = {held[joint.name]}},
                              path .. "/" .. joint.path
        if i > 1 then
            table.insert(joints[joint.parentIndex + 1].children, joints[i])
        end
    end
    local nodes = {joints[1]}
    for i, part in ipairs(model.parts) do
        local mesh, material = self:part(model, part)
        nodes[i + 1] = node(part.name){SkinnedRenderer{sharedMesh = mesh, sharedMaterial = material, bones = bones}}
    end
    return nodes
end

-- Adds a clip, as formats/clip.lua takes it, and returns a reference to it.
function Stage:clip(clip)
    local curves = {}
    for i, curve in ipairs(clip.curves) do
        local keys = {}
        for k, key in ipairs(curve.keys) do
            keys[k] = {key[1], key[2], key[3], key[3]}
        end
        curves[i] = {path = curve.path, type = "NativeEngine.Transform", property = curve.property, keys = keys}
    end
    return self:add(clip.name, "clip", json{wrapMode = clip.loop and "Loop" or "ClampForever", curves = curves})
end

-- Adds an animator controller and returns a reference to it. A state is {name, clip, behaviour, next, on}: `next` names
-- the state that follows at its end, and `on` maps values of the parameter "playState" to the states they lead to.
function Stage:controller(name, states)
    local indices, stored = {}, {}
    for i, state in ipairs(states) do
        indices[state.name] = i - 1
    end
    for i, state in ipairs(states) do
        local transitions = {}
        for _, value in ipairs(sortedKeys(state.on or {})) do
            table.insert(transitions, {to = indices[state.on[value]], parameter = 0, value = value})
        end
        transitions[#transitions + 1] = state.next and {to = indices[state.next], atEnd = true}
        stored[i] = {name = state.name, clip = state.clip, transitions = transitions, behaviours = {state.behaviour}}
    end
    return self:add(name, "controller", json{parameters = {{"playState", 0}}, layers = {{states = stored}}})
end

-- Writes the scene with the tree `root`, and its data bundle with the image `sky` and the fields of SceneData.
function Stage:write(root, sky, settings)
    root.materials = self.materials
    self:add(self.name, "scene", json(root))
    file("scenes/" .. self.name .. ".assetbundle", encodeBundle(self.assets))

    local skyName = self.name .. "_sky"
    settings._skybox = {material = "sky"}
    local data = node "data" {materials = {sky = {shader = "Sky", textures = {_MainTex = asset(skyName)}}},
                              SceneData(settings)}
    file("scenes/" .. self.name .. "_data.assetbundle", encodeBundle{
        {name = "data", kind = "tree", content = json(data)},
        {name = skyName, kind = "image", content = image.encode(sky)},
    })
end
