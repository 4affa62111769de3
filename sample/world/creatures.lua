-- The mount and the monster.

local function gallop(front, frontKnee, hind, hindKnee, pitch, lift)
    return {move = {0, lift, 0}, bip001 = {pitch, 0, 0}, neck = {12 - pitch, 0, 0}, tail = {-30, 0, 0},
            foreleg_r = {front, 0, 0}, foreshin_r = {frontKnee, 0, 0}, foreleg_l = {front * 0.7 + 6, 0, 0},
            foreshin_l = {frontKnee, 0, 0}, hindleg_r = {hind, 0, 0}, hindshin_r = {hindKnee, 0, 0},
            hindleg_l = {hind * 0.7 - 6, 0, 0}, hindshin_l = {hindKnee, 0, 0}}
end

local hoofed = skeleton{
    name = "stag",
    joints = {
        {"bip001", nil, {0, 0.95, 0}},
        {"neck", "bip001", {0, 1.05, 0.45}},
        {"tail", "bip001", {0, 1.1, -0.62}},
        {"foreleg_r", "bip001", {0.16, 0.88, 0.4}},
        {"foreshin_r", "foreleg_r", {0.16, 0.46, 0.42}},
        {"hindleg_r", "bip001", {0.17, 0.92, -0.42}},
        {"hindshin_r", "hindleg_r", {0.17, 0.48, -0.54}},
        {"v_ride_link", "bip001", {0, 1.27, -0.08}},
    },
    motions = {
        stand = {seconds = 3, {0, {}}, {0.5, {move = {0, -0.01, 0}, neck = {6, 8, 0}, tail = {-20, 0, 0}}}},
        run = {seconds = 0.6, {0, gallop(-55, 20, 45, 10, -3, 0.12)}, {0.25, gallop(-10, 0, 10, 50, 5, 0)},
               {0.5, gallop(35, 40, -40, 25, 2, 0.02)}, {0.75, gallop(-30, 85, -5, 0, -7, 0.06)}},
    },
}

local fur, hoof, antler, cloth = rgb(0xfbf3ea), rgb(0x4a3c4c), rgb(0xf5c866), rgb(0xd6433f)
local function tine(from, to, radius)
    return rod{from = from, to = to, radii = {radius, radius * 0.45}, sides = 4, color = antler}
end

display{id = 10, figure = figure{name = "stag", skeleton = hoofed, parts = {hide = assembly{
    color = fur, joint = "bip001",
    lathe{sides = 8, at = {0, 0.97, 0}, turn = {90, 0, 0}, scale = {0.92, 1, 1},
          {-0.68, 0.1}, {-0.5, 0.27}, {-0.05, 0.25}, {0.38, 0.3}, {0.62, 0.15}},
    lathe{sides = 8, at = {0, 0.99, -0.08}, turn = {90, 0, 0}, {-0.26, 0.275, antler}, {-0.22, 0.278, cloth},
          {0.2, 0.288, antler}, {0.24, 0.29}},
    rod{joint = "tail", from = {0, 1.08, -0.6}, to = {0, 1.2, -0.82}, radii = {0.08, 0}},
    assembly{
        joint = "neck",
        rod{from = {0, 1, 0.42}, to = {0, 1.55, 0.7}, radii = {0.2, 0.11}, sides = 7},
        rod{from = {0, 1.22, 0.535}, to = {0, 1.27, 0.56}, radii = {0.18, 0.172}, sides = 7, color = cloth},
        ball{at = {0, 1.13, 0.72}, radius = 0.05, color = antler},
        lathe{at = {0, 1.6, 0.72}, turn = {105, 0, 0},
              {-0.15, 0.06, fur}, {-0.04, 0.135}, {0.1, 0.115}, {0.3, 0.06, hoof}, {0.35, 0.035}},
        pair{
            box{at = {0.112, 1.61, 0.81}, size = {0.02, 0.04, 0.045}, color = hoof},
            rod{from = {0.08, 1.66, 0.64}, to = {0.29, 1.74, 0.58}, radii = {0.055, 0}, sides = 4},
            tine({0.06, 1.68, 0.68}, {0.2, 1.95, 0.6}, 0.034), tine({0.19, 1.93, 0.6}, {0.36, 2.12, 0.52}, 0.026),
            tine({0.35, 2.1, 0.52}, {0.33, 2.34, 0.54}, 0.018), tine({0.12, 1.8, 0.65}, {0.15, 1.97, 0.82}, 0.02),
            tine({0.21, 1.95, 0.6}, {0.15, 2.2, 0.66}, 0.019), tine({0.32, 2.07, 0.54}, {0.5, 2.17, 0.48}, 0.016),
        },
    },
    pair{
        rod{joint = "foreleg_r", from = {0.15, 0.98, 0.38}, to = {0.16, 0.44, 0.42}, radii = {0.12, 0.05}},
        lathe{joint = "foreshin_r", sides = 5, at = {0.16, 0, 0.42}, {0, 0.055, hoof}, {0.08, 0.04, fur}, {0.48, 0.05}},
        rod{joint = "hindleg_r", from = {0.14, 1.02, -0.38}, to = {0.17, 0.46, -0.54}, radii = {0.16, 0.05}},
        lathe{joint = "hindshin_r", sides = 5, at = {0.17, 0, -0.54}, {0, 0.055, hoof}, {0.08, 0.04, fur}, {0.5, 0.05}},
    },
}}}}

local function arms(forwards, out, pose)
    pose.arm_r, pose.arm_l = {-forwards, 0, out}, {-forwards, 0, -out}
    return pose
end

local hop = arms(0, 30, {move = {0, 0.12, 0}, body = {10, 0, 8}, foot_r = {-40, 0, 0}, foot_l = {35, 0, 0}})
local toppled = arms(30, 60, {move = {0, 0.02, -0.45}, bip001 = {-95, 0, 12}, foot_r = {-30, 0, 0}, cap = {-18, 0, 0}})

local stout = skeleton{
    name = "toadstool",
    joints = {
        {"bip001", nil, {0, 0.3, 0}},
        {"body", "bip001", {0, 0.32, 0}},
        {"cap", "body", {0, 0.8, 0}},
        {"arm_r", "body", {0.3, 0.55, 0}},
        {"foot_r", "bip001", {0.16, 0.25, 0}},
        {"v_head", "cap", {0, 1.3, 0}},
        {"v_effect", "body", {0, 0.6, 0}},
    },
    motions = {
        stand = {seconds = 1.6, {0, arms(0, 0, {body = {0, 0, 4}, cap = {0, 0, 4}})},
                 {0.5, arms(10, 14, {move = {0, -0.02, 0}, body = {0, 0, -4}, cap = {0, 0, -4}})}},
        run = {seconds = 0.5, {0, hop}, {0.25, {}}, {0.5, mirrored(hop)}, {0.75, {}}},
        attack = {seconds = 0.8, {0, {}}, {0.35, arms(-30, 40, {move = {0, 0, -0.1}, body = {-24, 0, 0}})},
                  {0.55, arms(60, 10, {move = {0, 0.12, 0.45}, body = {42, 0, 0}, cap = {14, 0, 0}})}, {1, {}}},
        hit = {seconds = 0.45, {0, {}},
               {0.25, arms(40, 55, {move = {0, 0.08, -0.22}, body = {-26, 0, 0}, cap = {-16, 0, 0}})}, {1, {}}},
        die = {seconds = 0.9, {0, {}}, {0.35, arms(60, 70, {move = {0, 0.4, -0.25}, bip001 = {-45, 0, 0}})},
               {0.75, toppled}, {1, toppled}},
    },
}

local stem, dark, spot = rgb(0xf0dfc0), rgb(0x33223a), rgb(0xfff0b8)
display{id = 20, figure = figure{name = "toadstool", skeleton = stout, parts = {hide = assembly{
    color = stem, joint = "body",
    lathe{sides = 8, {0.14, 0.2}, {0.3, 0.34}, {0.55, 0.32}, {0.85, 0.24}},
    box{at = {0, 0.42, 0.305}, size = {0.2, 0.07, 0.02}, color = dark},
    pair{
        box{at = {0.085, 0.61, 0.28}, size = {0.075, 0.09, 0.03}, color = rgb(0xff5a2a)},
        box{at = {0.09, 0.67, 0.28}, size = {0.14, 0.04, 0.04}, turn = {0, 0, 22}, color = dark},
        rod{from = {0.06, 0.385, 0.32}, to = {0.065, 0.47, 0.325}, radii = {0.022, 0}, sides = 4,
            color = rgb(0xffffff)},
        rod{joint = "arm_r", from = {0.26, 0.57, 0}, to = {0.46, 0.34, 0.06}, radii = {0.06, 0.085}},
        ball{joint = "foot_r", at = {0.17, 0.09, 0.05}, radius = {0.12, 0.1, 0.17}, sides = 6, color = rgb(0x9a7560)},
    },
    assembly{
        joint = "cap", at = {0, 0.8, 0}, turn = {-8, 0, 0},
        lathe{sides = 9, {0.02, 0.2, rgb(0xd9a8c8)}, {0, 0.58, rgb(0xa64fd6)}, {0.1, 0.6}, {0.32, 0.42},
              {0.45, 0.16}, {0.47, 0}},
        times(7, function(i)
            local high = i % 2 == 0
            return assembly{turn = {0, i * 51, 0},
                            ball{at = high and {0, 0.37, 0.28} or {0, 0.2, 0.48}, turn = {high and 26 or 50, 0, 0},
                                 radius = {0.095, 0.035, 0.095}, sides = 5, color = spot}}
        end),
    },
}}}}
