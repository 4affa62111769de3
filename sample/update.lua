-- Version 2 of the sample, which ./run --update offers on the origin. It runs after content.lua.
settings{hotload = true}

-- A paper lantern with its glow.
local function lantern(x, y)
    local dx, dy = (x - 64) / 26, (y - 64) / 32
    local radius = (math.abs(dx) ^ 2.6 + math.abs(dy) ^ 2.6) ^ (1 / 2.6)
    local paper = math.max(0, math.min(1, (1 - radius) * 26 + 0.5))
    local flame = math.max(0, 1 - math.sqrt(dx ^ 2 + (dy - 0.45) ^ 2) / 1.5)
    local glow = 0.6 * math.max(0, 1 - math.sqrt((x - 64) ^ 2 + (y - 64) ^ 2) / 63) ^ 1.5
    return 1, 0.55 + paper * (0.6 * flame - 0.2), 0.2 + paper * (0.6 * flame ^ 2 - 0.08), math.max(paper, glow)
end

local function decorateForTheFestival()
    uitexture{id = 117000101, name = "lantern", image = image.paint(128, 128, lantern)}
    local decoration = {
        window("news", {
            at = {190, 86}, size = {440, 54},
            label("text", {text = "Version 2: the Lantern Festival", fontSize = 24, color = colors.gold}),
        }),
    }
    local positionsAndSizes = {{-520, 40, 190}, {-400, 260, 110}, {-340, 90, 80}, {-130, 290, 70}, {-160, 60, 120},
                               {-570, 250, 64}, {520, 270, 120}, {500, 20, 170}, {590, 150, 70}}
    for i, entry in ipairs(positionsAndSizes) do
        local x, y, size = unpack(entry)
        decoration[i + 1] = group("lantern" .. i, {at = {x, y}},
                                  UITexture{mTexture = asset "lantern", mWidth = size, mHeight = size, mDepth = -5})
    end
    loginScreen(decoration)
    script("Sample.Texts", 'return {notConnected = "The festival has begun. Come in!"}\n')
end

-- The client verifies and stores the module and the library, but never runs them, so any content will do.
release{
    change = decorateForTheFestival,
    codeModule = "The code module of version 2.\n",
    nativeLibrary = {["libgame.txt"] = "The native library of version 2.\n"},
}
