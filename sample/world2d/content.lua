-- The 2D game that ./run --2d plays. It runs after content.lua, and its Sample/Game.lua replaces the other game.
settings{gameType = 0}

scripts "world2d/lua"

for _, name in ipairs{"kit/canvas", "kit/maps", "scenery", "grove", "hero", "sounds"} do
    include("world2d/" .. name .. ".lua")
end

view("grovehud", {
    UIPanel{},
    placeName("Blossom Grove"),
    anchored("eTopRight", {
        sprite("plate", {at = {-150, -36}, size = {276, 44}, color = {0.05, 0.05, 0.15, 0.5}}),
        volumeSlider{-106, -36},
    }),
})
