-- The function `sound`, which synthesises a sound and adds it to a bank and to the sound configuration.
local ffi = require("ffi")
local format = require("formats.sound")

local RATE = 16000
local FULL_VOLUME_DISTANCE = 10  -- in metres from the camera, where the listener is

-- Each bank has a VCA of the same name, through which lua/Core/Sound sets its volume.
local banks = {{name = "music", id = 90000001}, {name = "effects", id = 90000002}}
local events, positions = {}, {}  -- The second maps the names to indexes of the first.

-- Adds a sine that rises for `attack` seconds and then dies away. In a loop, what passes the end sounds at the start.
local function addPartial(samples, count, loop, at, frequency, level, attack, decay)
    local angle, fading, rising = 2 * math.pi * frequency / RATE, math.exp(-1 / (decay * RATE)), 1 / (attack * RATE)
    local cosine, sine = fading * math.cos(angle), fading * math.sin(angle)
    local first, x, y = math.floor(at * RATE), level, 0
    local length = math.floor(7 * decay * RATE)
    for i = 0, (loop and length or math.min(length, count - first)) - 1 do
        local index = (first + i) % count
        samples[index] = samples[index] + y * math.min(i * rising, 1)
        x, y = x * cosine - y * sine, x * sine + y * cosine
    end
end

local function synthesise(spec)
    local count = math.floor(spec.seconds * RATE)
    local samples = ffi.new("float[?]", count)
    for _, note in ipairs(spec.notes or {}) do
        local frequency = 440 * 2 ^ ((note.key - 69) / 12)
        for harmonic, share in ipairs(note.harmonics or {1}) do
            addPartial(samples, count, spec.loop, note.at or 0, frequency * harmonic, note.level * share,
                       note.attack or 0.004, note.decay / harmonic)
        end
    end
    for i = 0, spec.wave and count - 1 or -1 do
        samples[i] = samples[i] + spec.wave(i / RATE)
    end
    return format.wav(samples, count, RATE)
end

local function addResources(bankNumber)
    local index, clips, bank = {events = {}}, {}, banks[bankNumber]
    for _, event in ipairs(events) do
        if event.bank == bankNumber then
            index.events[event.path] = event.settings
            clips[#clips + 1] = {name = event.settings.clip, content = event.clip}
        end
    end
    resource{id = bank.id, name = bank.name, type = "sound", folder = "sound/", extension = ".Qz",
             data = format.bank(index, clips)}
    local master = format.bank({vcas = {banks[1].name, banks[2].name}}, {})
    resource{id = 16, name = "soundcfg", type = "soundcfg", folder = "bytes/", extension = ".bytes",
             data = format.config(master, format.bank({vcas = {banks[1].name}}, {}), banks, events)}
end

-- sound{name = "chime", seconds = 1, notes = {{key = 81, level = 0.2, decay = 0.2}}}. Scripts and tracks play it by its
-- name, which is in lower case. It replaces an earlier sound of that name. It returns the name with the id of its bank,
-- for tracks to refer to.
--     notes = {{key, level, decay, at, attack, harmonics}}   key 69 is 440 Hz; times are in seconds
--     wave = function(seconds) return amplitude end          added to the notes, such as noise
--     music = true                                           the bank "music" in place of "effects"
--     positional = true                                      a 3D sound, for sound objects and attachments
--     loop = true, fadeOut = 1
function sound(spec)
    local bank = spec.music and 1 or 2
    positions[spec.name] = positions[spec.name] or #events + 1
    events[positions[spec.name]] = {
        name = spec.name, path = "event:/" .. spec.name, bank = bank, clip = synthesise(spec),
        settings = {clip = spec.name .. ".wav", vca = banks[bank].name, loop = spec.loop, fadeOut = spec.fadeOut,
                    ["3d"] = spec.positional, volume = spec.positional and FULL_VOLUME_DISTANCE or nil},
    }
    addResources(bank)
    return {name = spec.name, id = banks[bank].id}
end

options({sound = "name seconds notes wave music positional loop fadeOut"},
        {notes = "key level decay at attack harmonics"})
