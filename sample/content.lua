-- Everything that the sample's package holds. vocabulary.lua explains the functions.

-- The sample's program adds the addresses of its servers.
settings{
    gameName = "Lantern Lake",
    hotload = false,
    isInnerNet = true,
    luaVersion = 1,
    resVersion = 1,
    publicKey = "ab",
}

scripts "lua"

-- The client detects the format of an image by its content, not by its name.
local lake = image.load("images/lake.png")
file("firstloading/tex_first_loading_01.jpg", image.encode(lake))
file("icon.png", image.encode(image.load("images/icon.png")))

csv "shaderindex"
shaders{id = 8, name = "allshaderes"}
shaderproperties{"_MainTex", "_Color", "_Cutoff", "_ScrollX", "_ScrollY"}

csv "posteffect"

-- The textures that the engine loads by fixed ids.
local function shadow(x, y)
    local distance = math.sqrt((x - 16) ^ 2 + (y - 16) ^ 2) / 16
    return 0, 0, 0, 0.6 * (1 - distance ^ 2)
end
texture{id = 4, name = "footshadow", folder = "errorres/", image = image.paint(32, 32, shadow)}
texture{id = 7, name = "mapblack", folder = "errorres/", image = image.solid(0, 0, 0)}
texture{id = 9, name = "errortex", folder = "errorres/", image = image.solid(1, 0, 1)}
texture{id = 11, name = "distortion1", folder = "errorres/", image = image.solid(0.5, 0.5, 1)}
texture{id = 12, name = "distortion1_a", folder = "errorres/", image = image.solid(1, 1, 1)}
texture{id = 14, name = "transparent", folder = "errorres/", image = image.solid(0, 0, 0, 0)}
texture{id = 15, name = "defaulttex", folder = "errorres/", image = image.solid(1, 1, 1)}

-- The sounds. Any later file may add its own with `sound`.
include "sounds/kit.lua"
include "sounds/interface.lua"

-- A point of light for particles.
spark = texture{id = 20, name = "spark", image = image.paint(32, 32, function(x, y)
    local glow = math.max(0, 1 - math.sqrt((x - 16) ^ 2 + (y - 16) ^ 2) / 16)
    return 1, 1, 1, 0.5 * glow ^ 2 + 2 * glow ^ 6
end)}

-- The figures and the map.
for _, name in ipairs{"kit/shapes", "kit/models", "kit/figures", "kit/maps", "kit/combines", "kit/cutscenes", "people",
                      "creatures", "props", "lake", "loot", "skills"} do
    include("world/" .. name .. ".lua")
end
csv "photostage"
csv "virtualpoint"

-- The UI. The atlas comes last, because each screen may add sprites to it.
font{id = 61, name = "main", family = "WenQuanYi Micro Hei"}
uitexture{id = 117000001, name = "lake", image = lake}
for _, name in ipairs{"art", "kit", "languages", "uiroot", "volume", "login", "loading", "gallery", "skillbar",
                      "hud"} do
    include("screens/" .. name .. ".lua")
end
include "world/opening.lua"
include "screens/testscenes.lua"
include "world/kit/stages.lua"
include "world/terrace.lua"
include "screens/roles.lua"
include "sounds/music.lua"
atlas{id = 116000001, name = "common", sprites = sprites, needed = neededSprites}
