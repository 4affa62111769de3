-- The click of buttons and the music of the login screen.
sound{name = "click", seconds = 0.15, notes = {
    {key = 86, level = 0.14, attack = 0.001, decay = 0.018, harmonics = {1, 0.3}},
    {key = 74, level = 0.1, attack = 0.001, decay = 0.012},
}}

-- Four bars in D major pentatonic: a plucked melody with an echo, over slowly swelling chords.
local BEAT = 0.6
local chords = {{50, 57, 66}, {47, 54, 62}, {43, 55, 62}, {45, 57, 64}}
local melody = {  -- pairs of a beat and a key
    {0, 74}, {1.5, 78}, {2, 81}, {4, 78}, {5, 76}, {6, 74},
    {8, 71}, {9.5, 74}, {10, 78}, {12, 76}, {14, 74},
    {16, 71}, {17, 74}, {18, 83}, {20, 81}, {21.5, 78}, {22, 74},
    {24, 76}, {26, 69}, {27, 71}, {28, 76},
}

local notes = {}
for bar, chord in ipairs(chords) do
    for i, key in ipairs(chord) do
        notes[#notes + 1] = {at = ((bar - 1) * 8 + (i - 1) / 2) * BEAT, key = key, level = 0.06, attack = 0.9,
                             decay = 2, harmonics = {1, 0.25}}
    end
end
for _, note in ipairs(melody) do
    local at, key = note[1] * BEAT, note[2]
    notes[#notes + 1] = {at = at, key = key, level = 0.07, decay = 0.7, harmonics = {1, 0.35, 0.12}}
    notes[#notes + 1] = {at = at + 0.75 * BEAT, key = key, level = 0.016, attack = 0.03, decay = 0.6}
end
sound{name = "lake", music = true, loop = true, fadeOut = 1.5, seconds = 32 * BEAT, notes = notes}
