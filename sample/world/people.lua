-- The hero and the other players. They share one skeleton, so each can wear the parts of the others as a suit.

-- A negative angle about x swings a hanging limb forwards.
local ready = {arm_r = {4, 0, 9}, forearm_r = {-32, 0, 0}, v_weapon_r = {-16, 22, 0}, arm_l = {4, 0, -9},
               forearm_l = {-14, 0, 0}, thigh_r = {3, 8, 3}, thigh_l = {-4, -8, -3}, shin_l = {5, 0, 0},
               cloak = {5, 0, 0}}

-- Returns the ready pose with some changes.
local function pose(changes)
    for joint, angles in pairs(ready) do
        changes[joint] = changes[joint] or angles
    end
    return changes
end

local stride = {move = {0, -0.03, 0}, body = {12, 10, 0}, head = {-8, -8, 0}, cloak = {42, 0, 6},
                thigh_r = {-46, 0, 0}, shin_r = {18, 0, 0}, thigh_l = {34, 0, 0}, shin_l = {42, 0, 0},
                arm_r = {40, 0, 12}, forearm_r = {-50, 0, 0}, arm_l = {-42, 0, -8}, forearm_l = {-70, 0, 0}}
local passing = {move = {0, 0.04, 0}, body = {12, 0, 0}, head = {-8, 0, 0}, cloak = {54, 0, 0},
                 thigh_r = {2, 0, 0}, shin_r = {14, 0, 0}, thigh_l = {-22, 0, 0}, shin_l = {95, 0, 0},
                 arm_r = {0, 0, 12}, forearm_r = {-60, 0, 0}, arm_l = {0, 0, -12}, forearm_l = {-60, 0, 0}}

local function lunge(twist, arm, wrist)
    return {move = {0, -0.1, 0.2}, body = {18, twist, 0}, head = {-12, -twist, 0}, cloak = {40, 0, 0},
            arm_r = arm, forearm_r = {-8, 0, 0}, v_weapon_r = {wrist, 0, 0}, arm_l = {35, 0, -30},
            forearm_l = {-40, 0, 0}, thigh_l = {-48, 0, -4}, shin_l = {46, 0, 0}, thigh_r = {24, 0, 4},
            shin_r = {14, 0, 0}}
end

-- The rider's origin is on the saddle.
local function seated(lean)
    return {move = {0, -0.72, 0}, body = {lean, 0, 0}, cloak = {22 + lean, 0, 0}, thigh_r = {-52, 0, 34},
            shin_r = {62, 0, -14}, thigh_l = {-52, 0, -34}, shin_l = {62, 0, 14}, arm_r = {-10, 0, 20},
            forearm_r = {-50, 0, 0}, arm_l = {-30, 0, 0}, forearm_l = {-50, 0, 0}}
end

local fallen = {move = {0, -0.62, -0.5}, bip001 = {-88, 0, 0}, arm_r = {0, 0, 60}, arm_l = {0, 0, -50},
                v_weapon_r = {80, 0, 0}, thigh_r = {-14, 0, 8}, shin_r = {26, 0, 0}, head = {0, 30, 0}}

local person = skeleton{
    name = "person",
    -- The engine attaches things to "body" and to the joints whose names start with "v_".
    joints = {
        {"bip001", nil, {0, 0.8, 0}},
        {"body", "bip001", {0, 0.9, 0}},
        {"head", "body", {0, 1.3, 0}},
        {"cloak", "body", {0, 1.27, -0.13}},
        {"arm_r", "body", {0.23, 1.22, 0}},
        {"forearm_r", "arm_r", {0.25, 0.99, 0}},
        {"thigh_r", "bip001", {0.1, 0.78, 0}},
        {"shin_r", "thigh_r", {0.1, 0.43, 0}},
        {"v_weapon_r", "forearm_r", {0.25, 0.75, 0}},
        {"v_head", "head", {0, 1.85, 0}},
        {"v_back", "body", {0, 1.1, -0.16}},
        {"v_effect", "body", {0, 1.05, 0}},
    },
    motions = {
        stand = {seconds = 2.4, {0, ready},
                 {0.5, pose{move = {0, -0.012, 0}, body = {2.5, 0, 0}, head = {-2, 4, 0}, cloak = {11, 0, 2},
                            arm_r = {1, 0, 12}, arm_l = {1, 0, -12}}}},
        run = {seconds = 0.64, {0, stride}, {0.25, passing}, {0.5, mirrored(stride)}, {0.75, mirrored(passing)}},
        attack = {seconds = 0.8, {0, ready},
                  {0.3, pose{move = {0, 0, -0.06}, body = {-10, 32, 0}, head = {6, -26, 0}, arm_r = {-150, 0, 20},
                             forearm_r = {-45, 0, 0}, arm_l = {-45, 0, -20}, thigh_l = {-20, 0, -4},
                             shin_l = {24, 0, 0}}},
                  {0.45, lunge(-24, {-78, 0, 4}, 62)}, {0.65, lunge(-34, {-42, 0, -8}, 70)}, {1, ready}},
        cast = {seconds = 1, {0, ready},
                {0.3, pose{move = {0, -0.08, 0}, body = {16, 0, 0}, arm_r = {-40, 0, -14}, forearm_r = {-80, 0, 0},
                           arm_l = {-40, 0, 14}, forearm_l = {-80, 0, 0}, thigh_r = {-26, 0, 4}, shin_r = {48, 0, 0},
                           thigh_l = {-26, 0, -4}, shin_l = {48, 0, 0}}},
                {0.5, pose{move = {0, 0.1, 0}, body = {-10, 0, 0}, head = {-14, 0, 0}, arm_r = {-165, 0, 14},
                           forearm_r = {0, 0, 0}, v_weapon_r = {80, 0, 0}, arm_l = {0, 0, -70}, cloak = {50, 0, 0}}},
                {0.75, pose{body = {-6, 0, 0}, head = {-10, 0, 0}, arm_r = {-160, 0, 14}, forearm_r = {0, 0, 0},
                            v_weapon_r = {76, 0, 0}, arm_l = {0, 0, -60}, cloak = {24, 0, 0}}},
                {1, ready}},
        hit = {seconds = 0.4, {0, ready},
               {0.3, pose{move = {0, -0.02, -0.12}, body = {-18, 0, 0}, head = {-12, 0, 0}, arm_l = {-30, 0, -30}}},
               {1, ready}},
        die = {seconds = 0.9, {0, ready}, {0.3, pose{move = {0, -0.04, -0.14}, body = {-22, 0, 0}, head = {-16, 0, 0}}},
               {0.8, fallen}, {1, fallen}},
        ride = {seconds = 1.6, {0, seated(3)}, {0.5, seated(7)}},
    },
}

local skin, gold, ink, wood = rgb(0xffd2ad), rgb(0xf5c04e), rgb(0x2a2233), rgb(0x7a4f33)

local function head(hair, ...)
    return assembly{
        joint = "head", color = hair,
        lathe{sides = 8, color = skin,
              {1.25, 0.06}, {1.32, 0.06}, {1.33, 0.11}, {1.42, 0.185}, {1.58, 0.195}, {1.66, 0.14}},
        lathe{sides = 8, at = {0, 0, -0.01}, {1.585, 0.222}, {1.68, 0.19}, {1.74, 0.09}},
        lathe{sides = 8, at = {0, 0, -0.065}, scale = {1, 1, 0.85}, {1.36, 0.15}, {1.46, 0.212}, {1.6, 0.215}},
        pair{
            box{at = {0.058, 1.49, 0.176}, size = {0.034, 0.066, 0.012}, color = ink},
            box{at = {0.064, 1.507, 0.18}, size = {0.013, 0.018, 0.01}, color = rgb(0xffffff)},
            rod{from = {0.16, 1.62, 0.1}, to = {0.18, 1.4, 0.09}, radii = {0.05, 0}},
            rod{from = {0.05, 1.62, 0.15}, to = {0.1, 1.53, 0.19}, radii = {0.05, 0}},
        },
        box{at = {0, 1.405, 0.162}, size = {0.04, 0.011, 0.012}, color = rgb(0xc9705f)},
        assembly{...},
    }
end

-- `hem` is the height at which the coat ends.
local function coat(cloth, trim, belt, hem, ...)
    return assembly{
        joint = "body", color = cloth,
        lathe{sides = 8, scale = {1, 1, 0.74},
              {0.84, 0.185, belt}, {0.95, 0.175, cloth}, {1.18, 0.22}, {1.27, 0.18, trim}, {1.31, 0.085}},
        pair{rod{from = {0.085, 1.28, 0.125}, to = {0, 1.07, 0.146}, radii = {0.024, 0.02}, color = trim}},
        box{at = {0, 0.895, 0.13}, size = {0.07, 0.07, 0.03}, color = gold},
        lathe{sides = 8, joint = "bip001", scale = {1, 1, 0.8}, {0.7, 0.225}, {0.86, 0.18}},
        pair{
            lathe{joint = "thigh_r", at = {0.095, 0, 0}, scale = {1, 1, 1.2},
                  {hem, 0.165, trim}, {hem + 0.05, 0.16, cloth}, {0.78, 0.125}},
            lathe{joint = "arm_r", at = {0.245, 0, 0}, {0.97, 0.075}, {1.2, 0.08}, {1.28, 0.04}},
        },
        assembly{...},
    }
end

local function cloak(color, length, width)
    return lathe{sides = 6, joint = "cloak", color = color, at = {0, 1.28, -0.15}, scale = {1, 1, 0.16},
                 turn = {5, 0, 0},
                 {-length, width}, {-0.1, 0.19}, {0, 0.14}}
end

local function sleeves(cloth, cuff, width)
    return pair{
        joint = "forearm_r", at = {0.25, 0, 0},
        lathe{{0.8, width, cuff}, {0.86, width, cloth}, {1.01, 0.07}},
        ball{at = {0, 0.755, 0}, radius = 0.058, sides = 6, color = skin},
    }
end

local function trousers(cloth)
    return pair{
        at = {0.1, 0, 0}, color = cloth,
        lathe{joint = "thigh_r", {0.41, 0.078}, {0.78, 0.1}},
        lathe{joint = "shin_r", {0.24, 0.062}, {0.34, 0.085}, {0.45, 0.078}},
    }
end

local function boots(leather, rim)
    return pair{
        joint = "shin_r", at = {0.1, 0, 0},
        lathe{{0.04, 0.062, leather}, {0.22, 0.07, rim}, {0.28, 0.082}},
        lathe{at = {0, 0, 0.04}, scale = {1, 1, 1.8}, {0, 0.075, rim}, {0.025, 0.075, leather}, {0.1, 0.05}},
    }
end

local blue, cream, scarlet, straw = rgb(0x4f8fe0), rgb(0xfff3dc), rgb(0xf0503c), rgb(0xf2cf85)
local wanderer = figure{name = "wanderer", skeleton = person, parts = {
    mod_helmet = head(rgb(0x3d2f3f),
                      lathe{sides = 10, turn = {-9, 0, 0}, at = {0, 1.66, -0.01}, {0, 0.39, straw}, {0.015, 0.39},
                            {0.095, 0.2, scarlet}, {0.12, 0.155, straw}, {0.21, 0}},
                      rod{from = {0, 1.5, -0.22}, to = {0, 1.2, -0.27}, radii = {0.06, 0}}),
    mod_chest = coat(blue, cream, rgb(0x3a3148), 0.52, cloak(scarlet, 0.68, 0.29),
                     lathe{sides = 8, color = scarlet, {1.25, 0.15}, {1.3, 0.16}, {1.35, 0.11}}),
    mod_glove = sleeves(blue, cream, 0.075), mod_leg = trousers(rgb(0x39406b)), mod_shoes = boots(wood, cream),
}}

local crimson, steel = rgb(0xc93a3f), rgb(0xc5cfe0)
local armour = {
    mod_helmet = head(ink,
                      lathe{sides = 8, {1.57, 0.24, gold}, {1.62, 0.235, steel}, {1.74, 0.17}, {1.8, 0.04, gold},
                            {1.9, 0.015}},
                      pair{box{at = {0.205, 1.48, -0.03}, size = {0.03, 0.22, 0.22}, turn = {0, 0, 12}, color = steel}},
                      rod{from = {0, 1.88, 0.02}, to = {0, 1.93, -0.14}, radii = {0.02, 0.065}, color = scarlet},
                      rod{from = {0, 1.94, -0.13}, to = {0, 1.66, -0.36}, radii = {0.065, 0}, color = scarlet}),
    mod_chest = coat(crimson, gold, ink, 0.56, cloak(rgb(0x463a6b), 0.85, 0.32),
                     lathe{sides = 8, scale = {1, 1, 0.8}, {0.97, 0.19, steel}, {1.17, 0.238, gold}, {1.2, 0.23}},
                     pair{lathe{joint = "arm_r", at = {0.26, 1.17, 0}, turn = {0, 0, -24}, {0, 0.135, gold},
                                {0.025, 0.135, steel}, {0.11, 0.085}, {0.14, 0}}}),
    mod_glove = sleeves(steel, gold, 0.08), mod_leg = trousers(ink), mod_shoes = boots(steel, gold),
}
local guard = figure{name = "guard", skeleton = person, parts = armour}

local silk, jade, rose = rgb(0xfdf6ff), rgb(0x52cdb0), rgb(0xff8fb3)
local dancer = figure{name = "dancer", skeleton = person, parts = {
    mod_helmet = head(rgb(0x54385e),
                      pair{ball{at = {0.17, 1.73, -0.03}, radius = 0.095},
                           ball{at = {0.19, 1.67, 0.07}, radius = 0.045, sides = 5, color = rose},
                           rod{from = {0.2, 1.68, -0.08}, to = {0.27, 1.3, -0.13}, radii = {0.03, 0.012},
                               color = rose}},
                      rod{from = {0, 1.5, -0.17}, to = {0, 1, -0.22}, radii = {0.13, 0.03}}),
    mod_chest = coat(silk, jade, rose, 0.26,
                     pair{rod{from = {0, 0.9, -0.15}, to = {0.17, 0.95, -0.19}, radii = {0.02, 0.07}, color = rose}}),
    mod_glove = sleeves(silk, jade, 0.125), mod_leg = trousers(jade), mod_shoes = boots(silk, rose),
}}

local moss, snow = rgb(0x74ad5c), rgb(0xeeeef5)
local hermit = figure{name = "hermit", skeleton = person, parts = {
    mod_helmet = head(snow, ball{at = {0, 1.79, -0.02}, radius = 0.075},
                      rod{from = {-0.15, 1.78, -0.02}, to = {0.15, 1.82, -0.02}, radii = {0.014, 0.01}, color = wood},
                      rod{from = {0, 1.41, 0.12}, to = {0, 1.1, 0.21}, radii = {0.095, 0}}),
    mod_chest = coat(moss, straw, wood, 0.34,
                     lathe{sides = 7, at = {0, 0, -0.26}, {0.85, 0.11, straw}, {1.2, 0.16, wood}, {1.24, 0.165}}),
    mod_glove = sleeves(moss, straw, 0.11), mod_leg = trousers(cream), mod_shoes = boots(ink, cream),
}}

-- A weapon has its grip at the origin. It is modelled upright and then turned to point forwards.
local forwards = {90, 0, 0}
local sword = model{
    name = "sword", material = "figure", turn = forwards,
    lathe{{-0.14, 0, gold}, {-0.11, 0.035}, {-0.08, 0.02, ink}, {0.08, 0.02}},
    box{at = {0, 0.09, 0}, size = {0.045, 0.035, 0.19}, color = gold},
    lathe{sides = 4, turn = {0, 45, 0}, color = rgb(0xf2f8ff), {0.1, 0.04}, {0.72, 0.036}, {0.84, 0}},
}
local glaive = model{
    name = "glaive", material = "figure", turn = forwards,
    lathe{{-0.6, 0, gold}, {-0.52, 0.026, crimson}, {0.78, 0.022, scarlet}, {0.8, 0.07},
          {0.92, 0.025, gold}, {0.96, 0.04}},
    lathe{sides = 6, scale = {0.25, 1, 1}, color = steel, {0.95, 0.04}, {1.1, 0.1}, {1.42, 0}},
}
local staff = model{
    name = "staff", material = "figure", turn = forwards,
    lathe{color = wood, {-0.5, 0.018}, {0.72, 0.026}},
    pair{rod{from = {0, 0.7, 0}, to = {0.11, 0.85, 0}, radii = {0.024, 0.018}, color = gold},
         rod{from = {0.11, 0.85, 0}, to = {0.04, 1.03, 0}, radii = {0.018, 0}, color = gold}},
    lathe{sides = 5, material = "luminous", {0.77, 0, rgb(0x5fe0d0)}, {0.87, 0.06, rgb(0xc8fff2)}, {0.99, 0}},
}

-- The hero's display has no weapon of its own, because the scripts arm it.
display{id = 1, figure = wanderer}
display{id = 2, figure = guard, weapon = glaive}
display{id = 3, figure = dancer, weapon = sword}
display{id = 4, figure = hermit, weapon = staff}

-- The test scenes and the QA cases of the client ask for these ids and names.
display{id = 80000, figure = wanderer}
display{id = 202100100, figure = hermit, weapon = staff}
display{id = 206001700, figure = wanderer}
figure{id = 20000854, name = "mg004", skeleton = person, parts = armour}
feature("mg000", dancer.id)
