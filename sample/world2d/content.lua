-- The 2D game that ./run --2d plays. It runs after content.lua, and its Sample/Game.lua replaces the other game.
settings{gameType = 0}

scripts "world2d/lua"

for _, name in ipairs{"kit/canvas", "kit/maps", "scenery", "grove", "hero"} do
    include("world2d/" .. name .. ".lua")
end

view("grovehud", {UIPanel{}, placeName("Blossom Grove")})
