-- Encodes the scene file of a 3D map. world/kit/maps.lua describes the argument.
local bytes = require("formats.bytes")
local sceneFile = require("formats.scenefile")

local no, yes = bytes.bool(false), bytes.bool(true)

local function packedColor(color)
    return bytes.bytes{color[3] * 255, color[2] * 255, color[1] * 255, 255}
end

local function camera(view)
    local cullingMask, blurAndBloom, blurIterations, fogHeight, orthographicSize = -1, {1.5, 0.5, 1, 0.5}, 2, {1, 2}, 6
    local height = view.distance * math.tan(math.rad(view.pitch))
    return bytes.floats{view.fieldOfView, view.far, view.near} .. bytes.int(cullingMask) ..
        bytes.floats(blurAndBloom) .. bytes.int(blurIterations) .. no .. packedColor{0, 0, 0} .. no .. no ..
        bytes.floats(fogHeight) .. no .. no .. bytes.float(0) .. no .. bytes.float(orthographicSize) ..
        bytes.floats{view.pitch, 0, 0} .. bytes.floats{0, height, -view.distance} .. no .. yes
end

local function renderSetting(ambient, fog)
    local terrainLightMap, intensity, gradient, linear, density = 0, 1, 1, 1, 0
    return bytes.int(terrainLightMap) .. packedColor(ambient.above) .. bytes.float(intensity) ..
        bytes.ints{gradient, linear} .. packedColor(ambient.around) .. packedColor(ambient.below) .. yes ..
        packedColor(fog.color) .. bytes.floats{density, fog.from, fog.to}
end

local function resourceReference(resource)
    return bytes.int(resource.id) .. bytes.string(resource.name)
end

local function objectRecord(entity)
    local model, modelKinds, effectKinds = entity.model, {3, 7}, {2, 5}
    return sceneFile.objectRecord{resource = model, kinds = model.isEffect and effectKinds or modelKinds,
                                  at = entity.at, scale = entity.scale, min = model.min, max = model.max}
end

-- The records of the model's root and of its one child that takes a light map.
local function lightMapRecords(index, entity)
    local lightMap, noSceneLights = entity.lightMap, no .. no .. no .. bytes.int(0) .. bytes.floats(entity.at)
    local root = bytes.int(-1) .. bytes.floats{1, 1, 0, 0} .. bytes.ints{0, -1} .. no .. bytes.string(entity.model.name)
    local child = bytes.int(lightMap.index) .. bytes.floats(lightMap.scaleAndOffset) .. bytes.ints{1, 0} .. yes ..
        bytes.string(lightMap.node)
    return bytes.ints{index, 2} .. noSceneLights .. root .. no .. no .. child .. no .. no
end

local function entityList(entities)
    local lightMaps = {}
    for i, entity in ipairs(entities) do
        lightMaps[#lightMaps + 1] = entity.lightMap and lightMapRecords(i - 1, entity)
    end
    return bytes.list(entities, objectRecord) .. bytes.int(#lightMaps) .. table.concat(lightMaps)
end

local function centerAndSize(box, factor)
    local min, max = box.min, box.max
    return bytes.floats{(min[1] + max[1]) / 2, (min[2] + max[2]) / 2, (min[3] + max[3]) / 2,
                        (max[1] - min[1]) * factor, (max[2] - min[2]) * factor, (max[3] - min[3]) * factor}
end

local function staticInfo(entity)
    local visible, merged, qualityLevel, usesBounds = yes, no, 0, yes
    return visible .. merged .. bytes.int(qualityLevel) .. usesBounds .. centerAndSize(entity, 0.5)
end

local function quadTree(node, level)
    return bytes.int(level) .. bytes.bool(#node.children == 0) .. bytes.list(node.indices, bytes.short) ..
        centerAndSize(node, 1) .. bytes.list(node.children, function(child) return quadTree(child, level + 1) end)
end

local function plants(grass, size, lightMap)
    local version, distance, level, fixed, randomDirection, direction = 0, grass.distance, 0, no, yes, {1, 0}
    local tilingAndOffset, groundSamples, density = {1, 1, 0, 0}, 0, 1
    local wavingAmountSpeedAndStrength, tint = {0.1, 0.5, 0.5}, {1, 1, 1, 1}
    local terrain = bytes.ints{size, size, size} .. bytes.floats{1, 1, 1, size, 1, size} .. bytes.ints{size, size} ..
        bytes.floats(wavingAmountSpeedAndStrength) .. bytes.floats(tint) .. bytes.list(grass, function(layer)
            local noiseSpread, bend, renderMode = 0.3, 0, 0
            return bytes.string(layer.texture.name) .. bytes.int(layer.texture.id) .. bytes.floats(layer.width) ..
                bytes.floats(layer.height) .. bytes.floats{noiseSpread, bend} .. bytes.floats(layer.colors[1]) ..
                bytes.floats(layer.colors[2]) .. bytes.int(renderMode)
        end)
    local densities = {}
    for i, layer in ipairs(grass) do
        densities[i] = bytes.ints{size, size} .. bytes.ints(layer.counts)
    end
    return yes .. bytes.ints{version, distance, #grass} .. bytes.float(level) .. fixed .. randomDirection ..
        bytes.floats(direction) .. bytes.string(lightMap.name) .. bytes.int(lightMap.id) ..
        bytes.floats(tilingAndOffset) .. bytes.ints{groundSamples, distance} .. bytes.float(density) .. terrain ..
        table.concat(densities)
end

return function(scene)
    local lightMapMode, clearWithSky, sun = 0, 1, scene.shadowDirection
    local blocks = {
        [5] = {"CameraData", 2, camera(scene.camera)},
        [6] = {"EntityList", 3, entityList(scene.entities)},
        [8] = {"RenderSetting", 1, renderSetting(scene.ambient, scene.fog)},
        [10] = {"Block", 2, bytes.bytes(scene.cells)},
        [13] = {"FarEntityList", 3, entityList(scene.farEntities)},
        [14] = {"Quaddtree", 2, quadTree(scene.quadTree, 0)},
        [19] = {"Plant", 4, plants(scene.grass, scene.size, scene.lightMaps[1])},
        [22] = {"LightMap", 2, bytes.list(scene.lightMaps, resourceReference) .. bytes.int(lightMapMode)},
        [24] = {"SkyBox", 2, resourceReference(scene.sky) .. bytes.int(clearWithSky)},
        [26] = {"EntityStaticInfo", 5,
                bytes.list(scene.entities, staticInfo) .. bytes.list(scene.farEntities, staticInfo)},
        [29] = {"ShadowSetting", 1, bytes.floats{sun[1], sun[2], sun[3], 0}},
        [34] = {"SceneMergeData", 3, no},
    }
    return sceneFile.encode("SceneConfig", 35, blocks)
end
