-- Receives the stages of the client's start-up, in the order of the functions below.
LuaGlobal = {}

function LuaGlobal.init()
    -- Loads the message schema that an earlier session cached.
    luaBridge.EngineBridge.CommonBridge.InitData()
end

function LuaGlobal.SetCSVInited(done) end
function LuaGlobal.SetEngineInit(done) end
function LuaGlobal.initComponnent() end
function LuaGlobal.SetShouldLockMsg(lock) end

-- The client calls it before it restarts the scripts. Sounds, the map and the connection outlive the scripts, so the game
-- ends them here.
function LuaGlobal.ResetData()
    LuaEventMgr.InstRaiseEvent("Quit")
    SocketManager.InstF_CloseSocketCon(false)
    LuaSoundBridgeMgr.Reset()
end
