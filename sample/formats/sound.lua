-- Encodes clips, banks and the sound configuration. src/runtime/sound/SoundBank.h has the layout of a bank, and
-- src/objects/sound/backends/BankCollection.h that of the configuration.
local bundle = require("formats.bundle")
local bytes = require("formats.bytes")
local ffi = require("ffi")
local json = require("formats.json")

local sound = {}

-- A mono WAV file of `count` samples from -1 to 1, counted from 0.
function sound.wav(samples, count, rate)
    local pcm = ffi.new("int16_t[?]", count)
    for i = 0, count - 1 do
        pcm[i] = math.max(-1, math.min(1, samples[i])) * 32767
    end
    local format = bytes.short(1) .. bytes.short(1) .. bytes.int(rate) .. bytes.int(2 * rate) .. bytes.short(2) ..
                   bytes.short(16)
    local chunks = "WAVEfmt " .. bytes.blob(format) .. "data" .. bytes.blob(ffi.string(pcm, 2 * count))
    return "RIFF" .. bytes.blob(chunks)
end

-- `index` is the bank's JSON as a table. Each clip is {name, content}.
function sound.bank(index, clips)
    local assets = {{name = "index.json", kind = "bytes", content = json(index)}}
    for _, clip in ipairs(clips) do
        assets[#assets + 1] = {name = clip.name, kind = "audio", content = clip.content}
    end
    return bundle(assets)
end

-- `master` and `strings` are bank files. Each bank is {name, id}, and each event {name, path, bank}, where `bank`
-- counts from 1.
function sound.config(master, strings, banks, events)
    local function record(name, id)
        return bytes.string(name) .. bytes.string(name) .. bytes.int(id)
    end
    return record("master", 0) .. bytes.blob(master) .. record("master.strings", 0) .. bytes.blob(strings) ..
           bytes.list(banks, function(bank) return record(bank.name, bank.id) end) ..
           bytes.list(events, function(event)
               return bytes.string(event.name) .. bytes.string(event.path) .. bytes.int(event.bank - 1)
           end)
end

return sound
