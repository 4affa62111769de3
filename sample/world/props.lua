-- The things that stand on the shore of the lake or float on it.
props = {waterLevel = -0.3}

local stone, timber, lacquer, tiles = rgb(0x9a9aa8), rgb(0x8a6446), rgb(0xd9483a), rgb(0x4a7f9c)
local flame, ember = rgb(0xffeaa6), rgb(0xff9447)

local function halo(at, radius)
    return disc{material = "glow", at = at, scale = radius, {0, rgb(0xffb060, 0.6)}, {0.25, rgb(0xff9848, 0.3)},
                {0.55, rgb(0xff8040, 0.09)}, {1, rgb(0xff7040, 0)}}
end

-- It hangs from the point `at`.
local function paperLantern(at)
    return assembly{
        at = at,
        lathe{color = rgb(0x3a2a30), sides = 4, {-0.16, 0.07}, {-0.12, 0.012}, {0, 0.012}},
        lathe{sides = 8, material = "luminous", {-0.58, 0.09, ember}, {-0.5, 0.18, rgb(0xffc470)}, {-0.42, 0.21, flame},
              {-0.32, 0.21, rgb(0xffc470)}, {-0.24, 0.18, ember}, {-0.16, 0.09}},
        lathe{color = lacquer, sides = 4, {-0.78, 0.03}, {-0.58, 0.012}},
        halo({0, -0.37, -0.25}, 1.1),
    }
end

local function pine(name, needles, tiers)
    return model{
        name = name, material = "scenery", castsShadow = true, obstacles = {{x = 0, z = 0, radius = 0.7}},
        lathe{sides = 5, color = rgb(0x6b4a3a), {0, 0.24}, {1.6, 0.15}},
        times(tiers, function(i)
            local bottom, radius = 0.2 + i * 0.95, 1.75 - i * 1.15 / tiers
            return lathe{sides = 7, rough = 0.12, turn = {0, i * 40, 0}, color = mix(needles, rgb(0x8fc98a), i * 0.07),
                         {bottom, radius}, {bottom + 1.75, 0}}
        end),
    }
end
props.pines = {pine("pine", rgb(0x2f7566), 4), pine("fir", rgb(0x3f8360), 3)}

local function blossomTree(name, petals, lean)
    local fork, crowns = {0.25 * lean, 1.5, 0}, {{-1.2, 2.9, 0.2, 1}, {0.2, 3.7, 0.3, 1.25}, {1.4, 3, -0.1, 1.05},
                                                 {0.1, 2.9, -0.9, 0.85}, {0.4, 2.9, 1.2, 0.95}, {2.2, 2.6, 0.2, 0.6}}
    return model{
        name = name, material = "scenery", color = rgb(0x6a4640), castsShadow = true,
        obstacles = {{x = 0, z = 0, radius = 0.6}}, lamps = {{x = 1.5 * lean, z = -0.7, range = 4.5}},
        rod{from = {0, -0.1, 0}, to = fork, radii = {0.3, 0.18}, sides = 6},
        times(#crowns, function(i)
            local x, y, z, radius = unpack(crowns[i])
            return assembly{
                rod{from = fork, to = {x * lean, y, z}, radii = {0.14, 0.04}, sides = 4},
                ball{at = {x * lean, y, z}, radius = {radius, radius * 0.7, radius}, rough = 0.24,
                     color = mix(petals, rgb(0xffe4ea), random(0, 0.5))},
            }
        end),
        paperLantern{1.5 * lean, 2.45, -0.7},
    }
end
props.cherry, props.plum = blossomTree("cherry", rgb(0xffa8d0), 1), blossomTree("plum", rgb(0xfa98c4), -1)

local function rock(name, radius)
    return model{
        name = name, material = "scenery", color = stone, castsShadow = true,
        obstacles = {{x = 0, z = 0, radius = 1.1}},
        ball{at = {0, 0.15, 0}, radius = radius, sides = 6, rough = 0.22},
        ball{at = {0.65, 0, -0.4}, radius = 0.33, sides = 5, rough = 0.25},
    }
end
props.rocks = {rock("boulder", {0.8, 0.75, 0.7}), rock("slab", {0.9, 0.45, 0.7})}

props.bush = model{
    name = "bush", material = "scenery", castsShadow = true, obstacles = {{x = 0, z = 0, radius = 0.9}},
    ball{at = {0, 0.3, 0}, radius = {0.65, 0.5, 0.6}, rough = 0.18, color = rgb(0x4c9460)},
    ball{at = {-0.55, 0.18, -0.2}, radius = 0.38, sides = 6, rough = 0.18, color = rgb(0x66a862)},
}

props.stoneLantern = model{
    name = "stone_lantern", material = "scenery", color = stone, castsShadow = true,
    obstacles = {{x = 0, z = 0, radius = 0.6}}, lamps = {{x = 0, z = 0, range = 5}},
    lathe{{0, 0.36}, {0.14, 0.33}, {0.2, 0.15}, {0.7, 0.12}, {0.82, 0.31}, {0.88, 0.31}},
    lathe{material = "luminous", {0.88, 0.19, rgb(0xffc470)}, {0.96, 0.19, flame}, {1.18, 0.19}},
    times(6, function(i)
        return assembly{turn = {0, i * 60 + 30, 0}, box{at = {0, 1.03, 0.2}, size = {0.04, 0.3, 0.04}}}
    end),
    lathe{{1.17, 0.45}, {1.22, 0.45}, {1.32, 0.2}, {1.44, 0.05}, {1.5, 0.08}, {1.6, 0}},
    halo({0, 1.03, -0.4}, 1.1),
}

props.lampPost = model{
    name = "lamp_post", material = "scenery", color = timber, castsShadow = true,
    obstacles = {{x = 0, z = 0, radius = 0.45}}, lamps = {{x = 0.6, z = 0, range = 5.5}},
    lathe{sides = 4, {0, 0.2, stone}, {0.25, 0.16, timber}, {0.26, 0.08}, {2.6, 0.065}},
    box{at = {0.28, 2.42, 0}, size = {0.9, 0.07, 0.07}},
    rod{from = {0, 2, 0}, to = {0.38, 2.42, 0}, radii = {0.03, 0.03}, sides = 4},
    paperLantern{0.6, 2.4, 0},
}

props.floatingLantern = model{
    name = "floating_lantern", material = "luminous",
    reflected(props.waterLevel, assembly{
        at = {0, props.waterLevel, 0},
        lathe{sides = 4, turn = {0, 25, 0}, {0, 0.3, rgb(0x4a2c2c)}, {0.07, 0.32, rgb(0xb5633a)}, {0.071, 0.19, flame},
              {0.2, 0.2, rgb(0xffc470)}, {0.33, 0.21, ember}, {0.42, 0.215}},
        halo({0, 0.25, -0.3}, 0.95),
    }),
}

props.fireflies = {id = 30000002, name = "fireflies", isEffect = true, min = {-8, 0, -6}, max = {8, 3, 6}}
effect{id = props.fireflies.id, name = props.fireflies.name, root = node "fireflies" {
    node "emitter" {
        position = {0, 0.9, 0},
        particles{
            shader = "lightqz/particle/particle_add_color", texture = spark, rate = 7, box = {14, 1.2, 10},
            lifetime = {3, 5}, size = {0.12, 0.24}, velocity = {x = {-0.25, 0.25}, y = {-0.05, 0.22}},
            colors = {{0, 1, 1, 0.5, 0}, {0.3, 0.95, 1, 0.5, 1}, {0.7, 1, 0.9, 0.4, 0.8}, {1, 1, 0.8, 0.3, 0}},
        },
    },
}}

-- The pier runs along z from its origin. At its end stands a pavilion.
local pierLength, pavilion = 9, 11.2
props.pierWalkable = function(x, z)
    return math.abs(x) < 0.75 and z > -1 and z < pavilion or math.abs(x) < 1.4 and math.abs(z - pavilion) < 1.4
end
props.pier = model{
    name = "pier", material = "scenery", color = timber,
    lamps = {{x = 0, z = pavilion - 1, range = 7}, {x = 0, z = 4.5, range = 4}},
    times(pierLength * 2 + 2, function(i)
        return box{at = {random(-0.05, 0.05), -0.036, i * 0.5 - 1.2}, size = {2.1, 0.08, 0.46},
                   color = mix(timber, rgb(0xc49a6c), random(0.3, 1))}
    end),
    reflected(props.waterLevel, assembly{
        pair{times(4, function(i)
            return lathe{sides = 5, at = {1.05, 0, i * 2.2 - 1.6}, {props.waterLevel, 0.09}, {0.55, 0.08}, {0.6, 0.04}}
        end)},
        assembly{
            at = {0, 0, pavilion},
            box{at = {0, -0.15, 0}, size = {4.4, 0.3, 4.4}, color = stone},
            times(4, function(i)
                return assembly{
                    turn = {0, i * 90, 0}, color = lacquer,
                    lathe{at = {1.7, 0, 1.7}, {0, 0.17, stone}, {0.2, 0.12, lacquer}, {2.7, 0.11}},
                    box{at = {0, 2.5, 1.7}, size = {3.6, 0.2, 0.12}},
                    i == 2 and {} or box{at = {0, 0.7, 1.7}, size = {3.4, 0.08, 0.08}},
                    rod{from = {2.1, 2.72, 2.1}, to = {2.75, 3.1, 2.75}, radii = {0.16, 0}, sides = 4, color = tiles},
                }
            end),
            lathe{sides = 4, {2.62, 2.6, lacquer}, {2.72, 3.45, tiles}, {2.8, 3.45}, {3.1, 2.2}, {3.5, 1.35, lacquer},
                  {3.8, 1.35}, {3.82, 2.1, tiles}, {3.88, 2.1}, {4.2, 1},
                  {4.8, 0.12, rgb(0xf5c04e)}, {4.95, 0.2}, {5.3, 0}},
            pair{paperLantern{2.15, 2.7, -2.2}},
            paperLantern{0, 2.5, 0},
        },
    }),
}
