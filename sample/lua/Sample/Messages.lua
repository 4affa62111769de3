-- The game's messages: their ids, and the names and types of their fields in the order on the wire. The server's schema
-- (servers/GameServer.cpp) must agree with them.
return {
    Login = {id = 1, {"name", "string"}},
    EnterWorld = {id = 2, {"map", "int"}, {"display", "int"}, {"x", "float"}, {"z", "float"}},
    LookAround = {id = 3},
    PlayerAppears = {id = 4, {"id", "int"}, {"display", "int"}, {"name", "string"}, {"x", "float"}, {"z", "float"}},
    PlayerWalks = {id = 5, {"id", "int"}, {"x", "float"}, {"z", "float"}},
    PlayerLeaves = {id = 6, {"id", "int"}},
}
