-- The function `language`, for a game whose screens appear in several languages.
local bytes = require("formats.bytes")
local json = require("formats.json")

local CONFIGURATION, FIRST_TRANSLATION = 80000001, 80000002
local configurations, offered = {}, {}

local function custom(id, name, data)
    resource{id = id, name = name, type = "custom", folder = "custom/", extension = ".Qz", data = data}
end

-- The keys of the languages that the client recognises as that of the system.
local KEYS = "english french german japan korea portuguesa russia spain thailand turkey vietnam taiwan"

-- language{key = "korea", name = "한국어", texts = {["Log out"] = "로그아웃"}} offers a language, or replaces the one with
-- that key. `texts` translates the texts of the screens, and leaves those that it lacks as they are. The client takes
-- the language of the system, or else the first one, which may have any key. It learns them from the origin, so it needs
-- the setting `hotload`.
function language(spec)
    if #configurations > 0 and spec.key ~= configurations[1].language then
        checkName("language of the client", spec.key, KEYS)
    end
    local id, translation = idOf(FIRST_TRANSLATION, spec.key), "texts_" .. spec.key
    local number = id - FIRST_TRANSLATION + 1
    local function pair(text)
        return bytes.string(text) .. bytes.string(spec.texts[text])
    end
    local unused, images, imageTexts, styles = bytes.int(0), bytes.int(0), bytes.int(0), bytes.int(0)
    custom(id, translation, unused .. images .. bytes.list(sortedKeys(spec.texts), pair) .. imageTexts .. styles)
    feature(translation, id)

    configurations[number] = {language = spec.key, translationResName = translation}
    custom(CONFIGURATION, "custom_1", bytes.string(json(configurations)))
    if number == 1 then
        feature("custom_1", CONFIGURATION)
    end
    offered[number] = spec.key .. "|" .. spec.name
    startconfig{language = table.concat(offered, ";")}
end

options{language = "key name texts"}
