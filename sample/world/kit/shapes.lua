-- Functions that build the geometry of the sample's models. Lengths are in metres, y is up, and a figure looks along z.
--
-- A shape is a list of flat faces, and a face is a list of points {x, y, z}. The description of any shape may have:
--     scale = 2 or {x, y, z}, turn = {x, y, z} in degrees, at = {x, y, z}     applied in this order
--     color = rgb(0x80c0ff), material, joint                                  for the faces that have none yet
local sin, cos, pi = math.sin, math.cos, math.pi

function rgb(hex, alpha)
    return {math.floor(hex / 0x10000) / 255, math.floor(hex / 0x100) % 0x100 / 255, hex % 0x100 / 255, alpha or 1}
end

-- Blends two colours. `amount` is clamped to the range from 0 to 1.
function mix(from, to, amount)
    local b = math.max(0, math.min(1, amount))
    local a = 1 - b
    return {from[1] * a + to[1] * b, from[2] * a + to[2] * b, from[3] * a + to[3] * b, from[4] * a + to[4] * b}
end

-- Returns the next number between `low` and `high` of a sequence that is the same in every bake.
local seed = 1
function random(low, high)
    seed = seed * 16807 % 2147483647
    return low + (high - low) * seed / 2147483647
end

-- Returns a copy of the face whose points have gone through `move`. A reflection must reverse their order.
local function moved(face, move, reverse)
    local copy = {color = face.color, colors = face.colors, material = face.material, joint = face.joint}
    for i = 1, #face do
        copy[reverse and #face + 1 - i or i] = move(face[i])
    end
    if reverse and face.colors then
        copy.colors = {}
        for i = 1, #face do
            copy.colors[#face + 1 - i] = face.colors[i]
        end
    end
    return copy
end

local function placement(spec)
    local scale, turn, at = spec.scale or 1, spec.turn or {0, 0, 0}, spec.at or {0, 0, 0}
    scale = type(scale) == "number" and {scale, scale, scale} or scale
    local ax, ay, az = math.rad(turn[1]), math.rad(turn[2]), math.rad(turn[3])
    local sx, cx, sy, cy, sz, cz = sin(ax), cos(ax), sin(ay), cos(ay), sin(az), cos(az)
    return function(point)
        local x, y, z = point[1] * scale[1], point[2] * scale[2], point[3] * scale[3]
        x, y = x * cz - y * sz, x * sz + y * cz
        y, z = y * cx - z * sx, y * sx + z * cx
        z, x = z * cy - x * sy, z * sy + x * cy
        return {x + at[1], y + at[2], z + at[3]}
    end
end

local function placed(spec, shapes)
    local move, faces = placement(spec), {}
    for _, shape in ipairs(shapes) do
        for _, face in ipairs(shape) do
            local copy = moved(face, move)
            copy.color, copy.material = face.color or spec.color, face.material or spec.material
            copy.joint = face.joint or spec.joint
            faces[#faces + 1] = copy
        end
    end
    return faces
end

-- assembly{at = {0, 1, 0}, shape, shape, ...} joins shapes.
function assembly(spec)
    return placed(spec, spec)
end

-- times(3, function(i) return shape end) joins the shapes that the function returns.
function times(count, make)
    local faces = {}
    for i = 1, count do
        for _, face in ipairs(make(i)) do
            faces[#faces + 1] = face
        end
    end
    return faces
end

-- polygon{point, point, ...} is one convex face, seen from the side on which its points run clockwise. `colors` may
-- give each point a colour.
function polygon(spec)
    return placed(spec, {{{colors = spec.colors, unpack(spec)}}})
end

-- lathe{sides = 6, {y, radius}, {y, radius, color}, ...} is a closed body around the y axis, from the bottom up. A
-- ring's colour paints the band above it. With `rough = 0.1`, each point strays by up to a tenth of its radius.
function lathe(spec)
    local sides, rough, rings = spec.sides or 6, spec.rough or 0, {}
    for i, ring in ipairs(spec) do
        rings[i] = {}
        for side = 1, sides do
            local angle, radius = (side - 0.5) * 2 * pi / sides, ring[2]
            local stray = radius * rough
            radius = radius + random(-stray, stray)
            rings[i][side] = {sin(angle) * radius, ring[1] + random(-stray, stray) / 2, cos(angle) * radius}
        end
    end

    local faces, color = {}, nil
    for i = 1, #rings - 1 do
        color = spec[i][3] or color
        for side = 1, sides do
            local lower, upper, nextSide = rings[i], rings[i + 1], side % sides + 1
            local a, b, c, d = lower[side], lower[nextSide], upper[nextSide], upper[side]
            if spec[i][2] == 0 then
                faces[#faces + 1] = {a, c, d, color = color}
            elseif spec[i + 1][2] == 0 then
                faces[#faces + 1] = {a, b, c, color = color}
            elseif rough > 0 then
                faces[#faces + 1] = {a, b, c, color = color}
                faces[#faces + 1] = {a, c, d, color = color}
            else
                faces[#faces + 1] = {a, b, c, d, color = color}
            end
        end
    end
    if spec[1][2] > 0 then
        faces[#faces + 1] = moved({color = spec[1][3], unpack(rings[1])}, function(point) return point end, true)
    end
    if spec[#spec][2] > 0 then
        faces[#faces + 1] = {color = spec[#spec][3] or color, unpack(rings[#rings])}
    end
    return placed(spec, {faces})
end

-- box{size = {x, y, z}} is centred on its position.
function box(spec)
    local radius = math.sqrt(0.5)
    return placed(spec, {lathe{sides = 4, scale = spec.size, {-0.5, radius}, {0.5, radius}}})
end

-- ball{radius = 1, sides = 7, rough = 0.2} is centred on its position.
function ball(spec)
    return placed(spec, {lathe{sides = spec.sides or 7, rough = spec.rough, scale = spec.radius,
                               {-1, 0}, {-0.75, 0.66}, {-0.25, 0.98}, {0.3, 0.96}, {0.78, 0.62}, {1, 0}}})
end

-- rod{from = point, to = point, radii = {0.2, 0.1}, sides = 5} tapers from one point to the other.
function rod(spec)
    local from, to, radii = spec.from, spec.to, spec.radii
    local dx, dy, dz = to[1] - from[1], to[2] - from[2], to[3] - from[3]
    local across = math.sqrt(dx * dx + dz * dz)
    local turn = {math.deg(math.atan2(across, dy)), math.deg(math.atan2(dx, dz)), 0}
    return placed(spec, {lathe{sides = spec.sides or 5, at = from, turn = turn,
                               {0, radii[1]}, {math.sqrt(across ^ 2 + dy ^ 2), radii[2]}}})
end

-- disc{{radius, color}, {radius, color}, ...} faces the camera and blends its colours from the centre outwards.
function disc(spec)
    local sides = spec.sides or 12
    local function point(side, ring)
        return {sin(side * 2 * pi / sides) * ring[1], cos(side * 2 * pi / sides) * ring[1], 0}
    end
    local faces = {}
    for i = 1, #spec - 1 do
        local inner, outer = spec[i], spec[i + 1]
        for side = 1, sides do
            faces[#faces + 1] = {point(side, inner), point(side, outer), point(side + 1, outer), point(side + 1, inner),
                                 colors = {inner[2], outer[2], outer[2], inner[2]}}
        end
    end
    return placed(spec, {faces})
end

local function withReflection(shape, move, rename)
    local faces = {}
    for i, face in ipairs(shape) do
        local copy = moved(face, move, true)
        copy.joint = rename and face.joint and rename(face.joint)
        faces[2 * i - 1], faces[2 * i] = face, copy
    end
    return faces
end

-- Returns the name of the joint on the other side of the body: "arm_l" for "arm_r".
function opposite(joint)
    return (joint:gsub("_([lr])$", {l = "_r", r = "_l"}))
end

-- pair{...} is an assembly on the right side together with its mirror image on the left.
function pair(spec)
    return withReflection(assembly(spec), function(point) return {-point[1], point[2], point[3]} end, opposite)
end

-- Returns the shape together with its mirror image in water at the height `level`.
function reflected(level, shape)
    return withReflection(shape, function(point) return {point[1], 2 * level - point[2], point[3]} end)
end

local shape = "scale turn at color material joint "
options{
    assembly = shape, pair = shape, polygon = shape .. "colors", lathe = shape .. "sides rough", box = shape .. "size",
    ball = shape .. "radius sides rough", rod = shape .. "from to radii sides", disc = shape .. "sides",
}
